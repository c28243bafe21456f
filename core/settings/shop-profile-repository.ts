import { optionalText, trimmedText } from '#common/plain-values';
import { SHOP_PROFILE_DEFAULTS, type ShopProfile, type ShopProfileInput } from '#common/shop-profile';
import { queryOne } from '#core/database/connection';
import { singleInstance } from '#core/platform/single-instance';
import { checkLogo } from '#core/receipts/raster/logo-file';
import { BaseRepository } from '#core/repositories/base-repository';
import { toEnvelope, type EnvelopeRow } from '#core/repositories/envelope-row';
import { flag, ifPresent, presentColumns } from '#core/repositories/field-rules';

interface ShopProfileColumns {
  shop_name: string;
  legal_name: string | null;
  owner_name: string | null;
  logo_path: string | null;
  gstin: string | null;
  pan: string | null;
  phone: string | null;
  whatsapp_number: string | null;
  email: string | null;
  website: string | null;
  address_line_1: string | null;
  address_line_2: string | null;
  city: string | null;
  district: string | null;
  state: string | null;
  postal_code: string | null;
  country: string;
  currency_code: string;
  timezone: string;
  financial_year_start_month: number;
  is_active: number;
}

type ShopProfileRow = ShopProfileColumns & EnvelopeRow;

const NEW_PROFILE: ShopProfileColumns = {
  shop_name: '',
  legal_name: null,
  owner_name: null,
  logo_path: null,
  gstin: null,
  pan: null,
  phone: null,
  whatsapp_number: null,
  email: null,
  website: null,
  address_line_1: null,
  address_line_2: null,
  city: null,
  district: null,
  state: null,
  postal_code: null,
  country: SHOP_PROFILE_DEFAULTS.country,
  currency_code: SHOP_PROFILE_DEFAULTS.currencyCode,
  timezone: SHOP_PROFILE_DEFAULTS.timezone,
  financial_year_start_month: SHOP_PROFILE_DEFAULTS.financialYearStartMonth,
  is_active: 1,
};

export class ShopProfileRepository extends BaseRepository<
  ShopProfile,
  ShopProfileColumns,
  ShopProfileInput,
  ShopProfileInput
> {
  constructor() {
    super('shop_profiles', 'SHOP_PROFILE');
  }

  static getInstance(): ShopProfileRepository {
    return singleInstance(ShopProfileRepository);
  }

  getActiveProfile(): ShopProfile | null {
    const row = queryOne<ShopProfileRow>(
      'SELECT * FROM shop_profiles WHERE is_deleted = 0 AND is_active = 1 ORDER BY created_at LIMIT 1',
    );
    return row ? this.mapRowToEntity(row) : null;
  }

  /** Creates the profile the first time. Later saves update it; without an expected version the last one wins. */
  save(input: ShopProfileInput, userId: string | null = null, deviceId: string | null = null): ShopProfile {
    nonEmptyText(input.shopName);
    assertStartMonth(input.financialYearStartMonth);
    const profile = this.getActiveProfile();
    const logo = optionalText(input.logoPath);
    if (logo && logo !== profile?.logoPath) checkLogo(logo);
    const context = { userId, deviceId };
    return profile
      ? this.update(profile.id, input, input.expectedVersion ?? profile.version, context)
      : this.create(input, context);
  }

  protected mapCreateInputToRow(input: ShopProfileInput): ShopProfileColumns {
    return { ...NEW_PROFILE, ...this.mapUpdateInputToRow(input), is_active: flag(input.isActive !== false) };
  }

  protected mapUpdateInputToRow(input: ShopProfileInput): Partial<ShopProfileColumns> {
    return presentColumns<ShopProfileColumns>({
      shop_name: nonEmptyText(input.shopName),
      legal_name: ifPresent(input.legalName, optionalText),
      owner_name: ifPresent(input.ownerName, optionalText),
      logo_path: ifPresent(input.logoPath, optionalText),
      gstin: ifPresent(input.gstin, (gstin) => optionalText(gstin?.toUpperCase())),
      pan: ifPresent(input.pan, (pan) => optionalText(pan?.toUpperCase())),
      phone: ifPresent(input.phone, optionalText),
      whatsapp_number: ifPresent(input.whatsappNumber, optionalText),
      email: ifPresent(input.email, (email) => optionalText(email?.toLowerCase())),
      website: ifPresent(input.website, optionalText),
      address_line_1: ifPresent(input.addressLine1, optionalText),
      address_line_2: ifPresent(input.addressLine2, optionalText),
      city: ifPresent(input.city, optionalText),
      district: ifPresent(input.district, optionalText),
      state: ifPresent(input.state, optionalText),
      postal_code: ifPresent(input.postalCode, optionalText),
      country: ifPresent(input.country, nonEmptyText),
      currency_code: ifPresent(input.currencyCode, nonEmptyText)?.toUpperCase(),
      timezone: ifPresent(input.timezone, nonEmptyText),
      financial_year_start_month: input.financialYearStartMonth,
      is_active: ifPresent(input.isActive, flag),
    });
  }

  protected mapRowToEntity(row: ShopProfileRow): ShopProfile {
    return {
      shopName: row.shop_name,
      legalName: row.legal_name,
      ownerName: row.owner_name,
      logoPath: row.logo_path,
      gstin: row.gstin,
      pan: row.pan,
      phone: row.phone,
      whatsappNumber: row.whatsapp_number,
      email: row.email,
      website: row.website,
      addressLine1: row.address_line_1,
      addressLine2: row.address_line_2,
      city: row.city,
      district: row.district,
      state: row.state,
      postalCode: row.postal_code,
      country: row.country,
      currencyCode: row.currency_code,
      timezone: row.timezone,
      financialYearStartMonth: row.financial_year_start_month,
      isActive: row.is_active === 1,
      ...toEnvelope(row),
    };
  }
}

function nonEmptyText(value: string): string {
  const text = trimmedText(value);
  if (!text) {
    throw new Error('A required text value cannot be empty.');
  }
  return text;
}

function assertStartMonth(month: number | undefined): void {
  if (month !== undefined && !(Number.isInteger(month) && month >= 1 && month <= 12)) {
    throw new Error('Financial year start month must be between 1 and 12.');
  }
}
