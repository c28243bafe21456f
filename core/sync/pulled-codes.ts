/*
 * Moves this computer's counters past the codes in a pulled row, so the next code issued here does
 * not repeat one that came from the cloud.
 */
import { isMasterType } from '#common/catalogue/master';
import type { IdentityEntityType } from '#common/identity-codes';
import { trimmedText } from '#common/plain-values';
import type { SyncRow } from '#common/sync/sync-exchange';
import type { SyncTable } from '#common/sync/sync-tables';
import { IdentityService } from '#core/identity/identity-service';
import { continueBillNumbersAfter } from '#core/pos/bills/bill-number';

/** Per table, the counter that issued each code column. */
const COUNTED_COLUMNS: Record<string, Record<string, IdentityEntityType>> = {
  products: { product_code: 'PRODUCT' },
  product_skus: { sku_code: 'SKU' },
  suppliers: { supplier_code: 'SUPPLIER' },
  purchases: { purchase_number: 'PURCHASE' },
  sales_payments: { payment_number: 'PAYMENT' },
  exchanges: { exchange_number: 'EXCHANGE' },
};

/** The counters do not travel, so they learn from the pulled rows which codes are taken. */
export function reserveCodesOf(table: SyncTable, row: SyncRow): void {
  if (table.name === 'sales_invoices') {
    continueBillNumbersAfter(trimmedText(row['invoice_number']));
  }
  const masterType = row['master_type'];
  // A row with a known `master_type` uses that type as the counter for its `code`, whatever its
  // table. A table without an entry gets no counters, so the loop does nothing; invoices have had
  // their number handled above.
  const counters = isMasterType(masterType) ? { code: masterType } : (COUNTED_COLUMNS[table.name] ?? {});
  for (const [column, counter] of Object.entries(counters)) {
    IdentityService.getInstance().continueAfter(counter, trimmedText(row[column]));
  }
}
