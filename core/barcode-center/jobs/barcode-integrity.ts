import { backgroundThreads } from '#core/database/background-threads';
import { queryValue } from '#core/database/connection';
import { log } from '#core/logging/log';
import { unfinishedJobSql } from '#core/stock/label-rules';

const CHECK_INTERVAL_MS = 60_000;

const count = (rowsSql: string) => queryValue<number>(`SELECT COUNT(*) FROM (${rowsSql})`) ?? 0;

/** Counts of items, barcodes and open jobs that point at nothing. Each reads a whole table. */
export function barcodeIntegrity() {
  return {
    // Units that share their SKU's barcode rightly have none of their own.
    productItemWithoutBarcode: count(
      `SELECT 1 FROM product_items item
       WHERE NOT EXISTS (SELECT 1 FROM barcodes WHERE product_item_id = item.id AND is_primary = 1)
         AND NOT EXISTS (SELECT 1 FROM products WHERE id = item.product_id AND barcode_mode = 'PER_SKU')`,
    ),
    barcodeWithoutProductItem: count(
      `SELECT 1 FROM barcodes barcode
       WHERE NOT EXISTS (SELECT 1 FROM product_items WHERE id = barcode.product_item_id)`,
    ),
    duplicatePrimaryBarcode: count(
      'SELECT 1 FROM barcodes WHERE is_primary = 1 GROUP BY product_item_id HAVING COUNT(*) > 1',
    ),
    pendingJobWithoutBarcode: count(
      `SELECT 1 FROM barcode_print_jobs job
       WHERE ${unfinishedJobSql('job')} AND NOT EXISTS (SELECT 1 FROM barcodes WHERE id = job.barcode_id)`,
    ),
    pendingJobWithoutProductItem: count(
      `SELECT 1 FROM barcode_print_jobs job
       WHERE ${unfinishedJobSql('job')} AND NOT EXISTS (SELECT 1 FROM product_items WHERE id = job.product_item_id)`,
    ),
  };
}

export const INTEGRITY_TASKS = { barcodeIntegrity };
const inBackground = backgroundThreads.callerOf<typeof INTEGRITY_TASKS>();

/** The counts only feed a warning, so a screen that refreshes often pays for them once a minute. */
export class IntegrityWatch {
  private checkedAt = -Infinity;

  /** Never fails. */
  async warnAboutViolations(): Promise<void> {
    if (Math.abs(Date.now() - this.checkedAt) < CHECK_INTERVAL_MS) {
      return;
    }
    this.checkedAt = Date.now();
    try {
      const counts = await (await inBackground('barcodeIntegrity')).read();
      if (Object.values(counts).some((violations) => violations > 0)) {
        log.warn('[BarcodeLifecycle] Integrity violations', counts);
      }
    } catch (failure) {
      log.info('[BarcodeLifecycle] The integrity counts were not taken.', failure);
    }
  }
}
