import type { Supplier, SupplierChanges, SupplierInput } from '#common/catalogue/supplier';
import { toEnvelope, type EnvelopeRow } from '#core/repositories/envelope-row';
import {
  flag,
  ifPresent,
  limitedText,
  presentColumns,
  requiredText,
  roundedAmount,
} from '#core/repositories/field-rules';

const MAX_CREDIT_DAYS = 3650;

export interface SupplierColumns {
  supplier_code: string;
  supplier_name: string;
  contact_person: string | null;
  phone: string | null;
  whatsapp_number: string | null;
  email: string | null;
  gstin: string | null;
  pan: string | null;
  address_line_1: string | null;
  address_line_2: string | null;
  city: string | null;
  district: string | null;
  state: string | null;
  postal_code: string | null;
  country: string;
  credit_days: number;
  payment_terms: string | null;
  notes: string | null;
  opening_balance: number;
  is_active: number;
}

export type SupplierRow = SupplierColumns & EnvelopeRow;

export type NewSupplier = SupplierInput & { supplierCode: string };

const BLANK_DETAILS = {
  contact_person: null,
  phone: null,
  whatsapp_number: null,
  email: null,
  gstin: null,
  pan: null,
  address_line_1: null,
  address_line_2: null,
  city: null,
  district: null,
  state: null,
  postal_code: null,
  country: 'India',
  credit_days: 0,
  payment_terms: null,
  notes: null,
};

export function supplierName(name: string): string {
  return requiredText(name, 'Supplier name', 160);
}

export function supplierGstin(gstin: string | null | undefined): string | null {
  return limitedText(gstin?.toUpperCase(), 15);
}

export function newSupplierColumns(input: NewSupplier): SupplierColumns {
  return {
    ...BLANK_DETAILS,
    ...changedSupplierColumns(input),
    supplier_code: input.supplierCode,
    supplier_name: supplierName(input.supplierName),
    opening_balance: roundedAmount(input.openingBalance ?? 0, 'Opening balance'),
    is_active: flag(input.isActive !== false),
  };
}

export function changedSupplierColumns(input: SupplierChanges): Partial<SupplierColumns> {
  return presentColumns<Omit<SupplierColumns, 'supplier_code' | 'opening_balance'>>({
    supplier_name: ifPresent(input.supplierName, supplierName),
    contact_person: changedText(input.contactPerson, 120),
    phone: changedText(input.phone, 20),
    whatsapp_number: changedText(input.whatsappNumber, 20),
    email: ifPresent(input.email, (email) => limitedText(email?.toLowerCase(), 160)),
    gstin: ifPresent(input.gstin, supplierGstin),
    pan: ifPresent(input.pan, (pan) => limitedText(pan?.toUpperCase(), 10)),
    address_line_1: changedText(input.addressLine1, 200),
    address_line_2: changedText(input.addressLine2, 200),
    city: changedText(input.city, 100),
    district: changedText(input.district, 100),
    state: changedText(input.state, 100),
    postal_code: changedText(input.postalCode, 10),
    country: ifPresent(input.country, (country) => requiredText(country, 'Country', 100)),
    credit_days: ifPresent(input.creditDays, (days) => Math.min(days, MAX_CREDIT_DAYS)),
    payment_terms: changedText(input.paymentTerms, 240),
    notes: changedText(input.notes, 1000),
    is_active: ifPresent(input.isActive, flag),
  });
}

export function toSupplier(row: SupplierRow, currentBalance: number): Supplier {
  return {
    supplierCode: row.supplier_code,
    supplierName: row.supplier_name,
    contactPerson: row.contact_person,
    phone: row.phone,
    whatsappNumber: row.whatsapp_number,
    email: row.email,
    gstin: row.gstin,
    pan: row.pan,
    addressLine1: row.address_line_1,
    addressLine2: row.address_line_2,
    city: row.city,
    district: row.district,
    state: row.state,
    postalCode: row.postal_code,
    country: row.country,
    creditDays: row.credit_days,
    paymentTerms: row.payment_terms,
    notes: row.notes,
    openingBalance: row.opening_balance,
    currentBalance,
    isActive: row.is_active === 1,
    ...toEnvelope(row),
  };
}

function changedText(value: string | null | undefined, maxLength: number): string | null | undefined {
  return ifPresent(value, (text) => limitedText(text, maxLength));
}
