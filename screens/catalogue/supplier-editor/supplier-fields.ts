import { FormControl, Validators } from '@angular/forms';
import type { Supplier, SupplierChanges } from '#common/catalogue/supplier';
import { GSTIN_FORM, PAN_FORM } from '#common/catalogue/tax-numbers';
import { optionalText } from '#common/plain-values';
import { type FieldChecks, hasLength, isZeroOrMore } from '../shared/checked-form';

export const MOST_CREDIT_DAYS = 3650;

export type SupplierFields = ReturnType<typeof fieldsOfSupplier>;

/** A number field holds null while it is empty. */
type TypedNumber = number | null;

export function fieldsOfSupplier(supplier: Supplier | null) {
  const numbers: Record<'creditDays' | 'openingBalance', TypedNumber> = {
    creditDays: supplier?.creditDays ?? 0,
    openingBalance: supplier?.openingBalance ?? 0,
  };
  return {
    ...numbers,
    supplierName: supplier?.supplierName ?? '',
    contactPerson: supplier?.contactPerson ?? '',
    phone: supplier?.phone ?? '',
    whatsappNumber: supplier?.whatsappNumber ?? '',
    email: supplier?.email ?? '',
    gstin: supplier?.gstin ?? '',
    pan: supplier?.pan ?? '',
    addressLine1: supplier?.addressLine1 ?? '',
    addressLine2: supplier?.addressLine2 ?? '',
    city: supplier?.city ?? '',
    district: supplier?.district ?? '',
    state: supplier?.state ?? '',
    postalCode: supplier?.postalCode ?? '',
    country: supplier?.country ?? 'India',
    paymentTerms: supplier?.paymentTerms ?? '',
    notes: supplier?.notes ?? '',
    isActive: supplier?.isActive ?? true,
  };
}

const isPhoneNumber = (text: string) => /^[\d+\-\s()]{0,20}$/.test(text);

export const SUPPLIER_CHECKS: FieldChecks<SupplierFields> = {
  supplierName: hasLength(2, 160),
  contactPerson: hasLength(0, 120),
  creditDays: (days) => isZeroOrMore(days) && Number(days) <= MOST_CREDIT_DAYS,
  phone: isPhoneNumber,
  whatsappNumber: isPhoneNumber,
  email: (text) => text.length <= 160 && Validators.email(new FormControl(text)) === null,
  gstin: (text) => text === '' || GSTIN_FORM.test(text),
  pan: (text) => text === '' || PAN_FORM.test(text),
  addressLine1: hasLength(0, 200),
  addressLine2: hasLength(0, 200),
  city: hasLength(0, 100),
  district: hasLength(0, 100),
  state: hasLength(0, 100),
  postalCode: (text) => /^[a-z\d\-\s]{0,10}$/i.test(text),
  country: hasLength(1, 100),
  paymentTerms: hasLength(0, 240),
  notes: hasLength(0, 1000),
};

/** Without the opening balance, which only a creation carries. */
export function supplierInput(fields: SupplierFields): Required<SupplierChanges> {
  return {
    supplierName: fields.supplierName.trim(),
    contactPerson: optionalText(fields.contactPerson),
    phone: optionalText(fields.phone),
    whatsappNumber: optionalText(fields.whatsappNumber),
    email: optionalText(fields.email.toLowerCase()),
    gstin: optionalText(fields.gstin.toUpperCase()),
    pan: optionalText(fields.pan.toUpperCase()),
    addressLine1: optionalText(fields.addressLine1),
    addressLine2: optionalText(fields.addressLine2),
    city: optionalText(fields.city),
    district: optionalText(fields.district),
    state: optionalText(fields.state),
    postalCode: optionalText(fields.postalCode),
    country: fields.country.trim(),
    creditDays: Math.trunc(fields.creditDays ?? 0),
    paymentTerms: optionalText(fields.paymentTerms),
    notes: optionalText(fields.notes),
    isActive: fields.isActive,
  };
}
