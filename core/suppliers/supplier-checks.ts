/*
 * Checks a supplier's fields before they are saved, and throws a message for the user at the first
 * one that fails. New and changed suppliers share the checks of form; the checks for duplicates
 * also take the supplier's own id, so that it does not clash with itself.
 */
import type { SupplierChanges, SupplierInput } from '#common/catalogue/supplier';
import { GSTIN_FORM, PAN_FORM } from '#common/catalogue/tax-numbers';
import { trimmedText } from '#common/plain-values';
import { queryOne } from '#core/database/connection';
import { supplierGstin, supplierName } from './supplier-row.ts';

const TEXT_FORMS = [
  { field: 'gstin', form: GSTIN_FORM, message: 'Enter a valid GSTIN.' },
  { field: 'pan', form: PAN_FORM, message: 'Enter a valid PAN.' },
  { field: 'email', form: /^[^\s@]+@[^\s@]+\.[^\s@]+$/, message: 'Enter a valid email address.' },
] as const;

export function validateNewSupplier(input: SupplierInput): void {
  const name = supplierName(input.supplierName);
  validateSupplierFields(input);
  assertUniqueName(name, null);
  // With null as own id no row is exempt, since a new supplier has none yet.
  assertUniqueGstin(supplierGstin(input.gstin), null);
}

export function validateSupplierChanges(id: string, input: SupplierChanges): void {
  // An absent name means that it stays as it is, so there is nothing to compare.
  if (input.supplierName !== undefined) {
    assertUniqueName(supplierName(input.supplierName), id);
  }
  assertUniqueGstin(supplierGstin(input.gstin), id);
  validateSupplierFields(input);
}

function validateSupplierFields(input: SupplierChanges): void {
  for (const { field, form, message } of TEXT_FORMS) {
    const text = trimmedText(input[field]);
    // Blank text passes, as these fields are optional; the form is tested on the trimmed text.
    if (text && !form.test(text)) {
      throw new Error(message);
    }
  }
  // 0 and 30 pass, while −1, 7.5 and NaN are refused.
  if (input.creditDays !== undefined && !(Number.isInteger(input.creditDays) && input.creditDays >= 0)) {
    throw new Error('Credit days must be a positive whole number.');
  }
}

function assertUniqueName(name: string, ownId: string | null): void {
  // NOCASE makes "Acme" and "ACME" the same name, and a deleted supplier's name is free again. IS
  // NOT is needed for a null id: with <> the comparison would be null and no duplicate would ever
  // be found.
  const other = queryOne(
    'SELECT 1 FROM suppliers WHERE supplier_name = ? COLLATE NOCASE AND is_deleted = 0 AND id IS NOT ?',
    [name, ownId],
  );
  if (other) {
    throw new Error(`Supplier "${name}" already exists.`);
  }
}

function assertUniqueGstin(gstin: string | null, ownId: string | null): void {
  if (gstin && queryOne('SELECT 1 FROM suppliers WHERE gstin = ? AND is_deleted = 0 AND id IS NOT ?', [gstin, ownId])) {
    throw new Error(`GSTIN "${gstin}" is already assigned to another supplier.`);
  }
}
