/*
 * Refuses malformed bill rows and unknown payment modes by throwing, and gathers the unit ids of
 * the rows. A row's line type decides its rules: a manual row carries its own name, quantity and
 * price and no stock ids, an inventory row names a product and at least one unit.
 */
import { isOneOf, isRecord, trimmedText } from '#common/plain-values';
import { PAYMENT_MODES } from '#common/sales/bill';
import type { SaleSubmissionRow } from '#common/sales/bill-requests';

/** The rows come from a screen or from another computer, so their types are not taken on trust. */
export function validateItems(rows: unknown[]): void {
  // An empty list passes here, so a caller that needs at least one row has to check that itself.
  if (!rows.every(isValidRow)) {
    throw new Error('Invalid bill item allocation.');
  }
}

export function validatePaymentMode(mode: unknown): void {
  if (!isOneOf(PAYMENT_MODES, mode)) {
    throw new Error('Select a supported payment mode.');
  }
}

export function itemIdsOf(rows: SaleSubmissionRow[]): string[] {
  return rows.flatMap((row) => row.productItemIds);
}

function isValidRow(row: unknown): boolean {
  if (!isRecord(row)) {
    return false;
  }
  // Any type other than 'MANUAL', a missing one included, is held to the inventory rules.
  return row.lineType === 'MANUAL' ? isValidManualRow(row) : isValidInventoryRow(row);
}

function isValidManualRow(row: Record<string, unknown>): boolean {
  // A price or tax of 0 is fine, but a quantity of 0 is refused; a missing tax rate counts as 0.
  return (
    typeof row.manualName === 'string' &&
    row.manualName.trim() !== '' &&
    isZeroOrMore(row.quantity) &&
    row.quantity !== 0 &&
    isZeroOrMore(row.unitPrice) &&
    isZeroOrMore(row.taxRate ?? 0) &&
    row.productId === null &&
    row.skuId === null &&
    Array.isArray(row.productItemIds) &&
    row.productItemIds.length === 0
  );
}

function isValidInventoryRow(row: Record<string, unknown>): boolean {
  return (
    trimmedText(row.productId) !== '' &&
    trimmedText(row.skuId) !== '' &&
    Array.isArray(row.productItemIds) &&
    row.productItemIds.length > 0 &&
    (row.chosenItemIds === undefined || Array.isArray(row.chosenItemIds)) &&
    (row.originalStockStatus === 'AVAILABLE' || row.originalStockStatus === 'DAMAGED') &&
    typeof row.sellOverride === 'boolean'
  );
}

function isZeroOrMore(value: unknown): boolean {
  // NaN, Infinity and numbers sent as text, such as '5', all fail.
  return typeof value === 'number' && Number.isFinite(value) && value >= 0;
}
