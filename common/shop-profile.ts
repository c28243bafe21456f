import type { RecordEnvelope } from './record-envelope.ts';

interface ShopDetails {
  shopName: string;
  legalName: string | null;
  ownerName: string | null;
  /** The logo as a data URL. */
  logoPath: string | null;
  gstin: string | null;
  pan: string | null;
  phone: string | null;
  whatsappNumber: string | null;
  email: string | null;
  website: string | null;
  addressLine1: string | null;
  addressLine2: string | null;
  city: string | null;
  district: string | null;
  state: string | null;
  postalCode: string | null;
  country: string;
  currencyCode: string;
  timezone: string;
  financialYearStartMonth: number;
  isActive: boolean;
}

export interface ShopProfile extends RecordEnvelope, ShopDetails {}

/** A save changes only the fields that are present. */
export interface ShopProfileInput extends Partial<ShopDetails> {
  shopName: string;
  /** Of the stored profile that this was entered over. */
  expectedVersion?: number;
}

export const SHOP_PROFILE_DEFAULTS = {
  country: 'India',
  currencyCode: 'INR',
  timezone: 'Asia/Kolkata',
  financialYearStartMonth: 4,
} as const;
