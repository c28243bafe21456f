/*
 * Describes the shop profile form: its text fields with their checks, and the conversion between a
 * stored profile and form values. `profileValues` fills the form, `passesChecks` judges a text
 * against its entry in `TEXT_FIELDS`, and `profileInput` turns the values into what is saved. The
 * types derive from the object that `profileValues` returns, so that function decides which fields
 * exist.
 */
import { GSTIN_FORM, PAN_FORM } from '#common/catalogue/tax-numbers';
import { optionalText } from '#common/plain-values';
import { SHOP_PROFILE_DEFAULTS, type ShopProfile, type ShopProfileInput } from '#common/shop-profile';

interface TextField {
  label: string;
  placeholder?: string;
  required?: boolean;
  /**
   * Both lengths are inclusive; without `shortest`, the lower bound is 0.
   */
  shortest?: number;
  longest: number;
  /**
   * Tested only on text that is not empty, so an optional field may stay blank.
   */
  pattern?: RegExp;
  /** A registration code: typed in either case, shown and stored in capitals. */
  capitals?: boolean;
  /** Shown for every failed check. A field without one is only marked. */
  message?: string;
}

/**
 * Leaves out the four values that have no entry in `TEXT_FIELDS`. Any other key added to
 * `profileValues` must get an entry there, or the record no longer compiles.
 */
export type TextFieldName = Exclude<
  keyof ProfileValues,
  'logoPath' | 'currencyCode' | 'timezone' | 'financialYearStartMonth'
>;
export type ProfileValues = ReturnType<typeof profileValues>;

/**
 * Allows digits, plus, hyphen, parentheses and white space, but does not count digits. The
 * placeholder, at 15 characters, would pass. Having no message, a bad number is only marked.
 */
const PHONE = { placeholder: '+91 98765 43210', longest: 20, pattern: /^[\d+\-()\s]+$/ };

export const TEXT_FIELDS: Record<TextFieldName, TextField> = {
  shopName: {
    label: 'Shop name',
    placeholder: 'Enter shop name',
    required: true,
    shortest: 2,
    longest: 120,
    message: 'Shop name is required.',
  },
  legalName: { label: 'Legal business name', placeholder: 'Registered business name', longest: 160 },
  ownerName: { label: 'Owner name', placeholder: 'Owner or proprietor', longest: 120 },
  gstin: {
    label: 'GSTIN',
    placeholder: '33ABCDE1234F1Z5',
    longest: 15,
    pattern: GSTIN_FORM,
    capitals: true,
    message: 'Enter a valid GSTIN.',
  },
  pan: {
    label: 'PAN',
    placeholder: 'ABCDE1234F',
    longest: 10,
    pattern: PAN_FORM,
    capitals: true,
    message: 'Enter a valid PAN.',
  },
  phone: { label: 'Phone number', ...PHONE },
  whatsappNumber: { label: 'WhatsApp number', ...PHONE },
  email: {
    label: 'Email',
    placeholder: 'shop@example.com',
    longest: 160,
    pattern: /^[^\s@]+@[^\s@.]+(\.[^\s@.]+)+$/,
    message: 'Enter a valid email address.',
  },
  website: { label: 'Website', placeholder: 'www.example.com', longest: 240 },
  addressLine1: { label: 'Address line 1', placeholder: 'Door number, building and street', longest: 200 },
  addressLine2: { label: 'Address line 2', placeholder: 'Area or landmark', longest: 200 },
  city: { label: 'City', longest: 100 },
  district: { label: 'District', longest: 100 },
  state: { label: 'State', longest: 100 },
  postalCode: { label: 'PIN code', longest: 10, pattern: /^[A-Z\d\-\s]+$/i },
  country: { label: 'Country', required: true, longest: 100 },
};

/** The checks see the text as it was typed, blanks included. */
export function passesChecks({ required, shortest = 0, longest, pattern }: TextField, text: string): boolean {
  // Settles empty text before the other checks, which would fail it for a pattern such as the one
  // for phone numbers.
  if (text === '') {
    return !required;
  }
  // For the shop name, 'A' fails with length 1 below 2, while 'AB' passes because no pattern is
  // set.
  return text.length >= shortest && text.length <= longest && (pattern?.test(text) ?? true);
}

/** What the form shows for a profile, or for a shop without one. */
export function profileValues(profile: ShopProfile | null) {
  // The defaults apply as a whole, only when there is no profile; a stored profile supplies all
  // four values itself.
  const { country, currencyCode, timezone, financialYearStartMonth } = profile ?? SHOP_PROFILE_DEFAULTS;
  return {
    shopName: profile?.shopName ?? '',
    legalName: profile?.legalName ?? '',
    ownerName: profile?.ownerName ?? '',
    gstin: profile?.gstin ?? '',
    pan: profile?.pan ?? '',
    logoPath: profile?.logoPath ?? null,
    phone: profile?.phone ?? '',
    whatsappNumber: profile?.whatsappNumber ?? '',
    email: profile?.email ?? '',
    website: profile?.website ?? '',
    addressLine1: profile?.addressLine1 ?? '',
    addressLine2: profile?.addressLine2 ?? '',
    city: profile?.city ?? '',
    district: profile?.district ?? '',
    state: profile?.state ?? '',
    postalCode: profile?.postalCode ?? '',
    country,
    currencyCode,
    timezone,
    financialYearStartMonth,
  };
}

/** Every field is sent, so that an emptied one clears the stored value. */
export function profileInput(values: ProfileValues): ShopProfileInput {
  // The spread comes first so that the lines below override it. `logoPath`, `currencyCode`,
  // `timezone` and `financialYearStartMonth` are not overridden and go out as they are. Letter
  // case is settled here, whatever was typed: '33abcde1234f1z5' becomes '33ABCDE1234F1Z5', and an
  // email goes to lower case.
  return {
    ...values,
    shopName: values.shopName.trim(),
    legalName: optionalText(values.legalName),
    ownerName: optionalText(values.ownerName),
    gstin: optionalText(values.gstin.toUpperCase()),
    pan: optionalText(values.pan.toUpperCase()),
    phone: optionalText(values.phone),
    whatsappNumber: optionalText(values.whatsappNumber),
    email: optionalText(values.email.toLowerCase()),
    website: optionalText(values.website),
    addressLine1: optionalText(values.addressLine1),
    addressLine2: optionalText(values.addressLine2),
    city: optionalText(values.city),
    district: optionalText(values.district),
    state: optionalText(values.state),
    postalCode: optionalText(values.postalCode),
    country: values.country.trim(),
    isActive: true,
  };
}
