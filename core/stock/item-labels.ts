// Which label job serves which unit, as pieces of SQL. `item` and `job` are aliases of the surrounding query.
// A unit with a barcode of its own has a job of its own. Units that share their SKU's barcode have one job for each
// receipt, stored under its first unit whatever has become of that unit since.
import { CORRECTION_REASON } from '#common/labels/job-records';
import { availableForInventorySql, sharedBarcodeSql } from './item-rules.ts';
import { initialPrintSql, unfinishedJobSql } from './label-rules.ts';

/** The id of the job that printed the item's first label, or null. */
export function printedJobSql(item: string): string {
  const isPrinted = `EXISTS (
    SELECT 1
    FROM print_history label_print
    WHERE label_print.print_job_id = label_job.id AND ${initialPrintSql('label_print', 'label_job')}
  )`;
  return firstLabelJobSql(item, isPrinted);
}

/** The id of the job that still owes the item's first label, or null. The plus keeps SQLite off the status index. */
export function openJobSql(item: string): string {
  return firstLabelJobSql(item, `${unfinishedJobSql('+label_job')} AND label_job.remaining_copies > 0`);
}

/** The id of a unit that the job's label is for and that `isThere`, or null when none is left. */
export function labelledItemSql(job: string, isThere = availableForInventorySql): string {
  const namedUnit = `
    SELECT named.id
    FROM product_items named
    WHERE named.id = ${job}.product_item_id AND ${isThere('named.id')} AND ${showsBarcodeOfSql(job, 'named')}`;
  const unitOfReceipt = `
    SELECT fellow.id
    FROM barcodes shared_row
    CROSS JOIN product_items holder ON holder.id = shared_row.product_item_id
    CROSS JOIN product_items fellow
      ON fellow.product_id = holder.product_id AND fellow.product_sku_id = holder.product_sku_id
     AND fellow.source_type = ${job}.source AND fellow.source_id = ${job}.source_reference
    WHERE shared_row.id = ${job}.barcode_id AND shared_row.barcode = ${sharedBarcodeSql('holder.product_sku_id')}
      AND ${isThere('fellow.id')} AND ${firstLabelJobSql('fellow', 'TRUE')} = ${job}.id
    LIMIT 1`;
  // The till books the oldest unit for whichever piece is scanned, and a write-off takes any. So a moved or repriced
  // unit can leave in the books while a piece still hangs there with the label of the former SKU or price. A repriced
  // fellow whose own label waits needs no second one.
  const inPlaceOfCorrectedUnit = `
    SELECT fellow.id
    FROM product_items corrected
    CROSS JOIN product_items fellow
      ON fellow.product_id = corrected.product_id AND fellow.product_sku_id = corrected.product_sku_id
    WHERE corrected.id = ${job}.product_item_id AND ${job}.reprint_reason = '${CORRECTION_REASON}'
      AND NOT ${availableForInventorySql('corrected.id')} AND ${isThere('fellow.id')}
      AND (
        ${job}.source = 'MANUAL'
        OR ${sharedBarcodeSql('corrected.product_sku_id')} IS NOT NULL
          AND fellow.selling_price_snapshot IS corrected.selling_price_snapshot
          AND NOT EXISTS (
            SELECT 1
            FROM barcode_print_jobs own_job
            WHERE own_job.product_item_id = fellow.id AND own_job.reprint_reason = '${CORRECTION_REASON}'
              AND ${unfinishedJobSql('+own_job')}
          )
      )
    ORDER BY fellow.created_at, fellow.id
    LIMIT 1`;
  return `COALESCE((${namedUnit}), (${unitOfReceipt}), (${inPlaceOfCorrectedUnit}))`;
}

/** False for the labels that a unit left behind when it moved away from a shared barcode. */
export function showsBarcodeOfSql(job: string, item: string): string {
  return `EXISTS (
    SELECT 1
    FROM barcodes shown
    WHERE shown.id = ${job}.barcode_id
      AND (shown.product_item_id = ${item}.id AND shown.status = 'ACTIVE'
           OR shown.barcode = ${sharedBarcodeSql(item + '.product_sku_id')})
  )`;
}

/** The item's own job or, when it has none, that of its receipt. `condition` calls the job `label_job`. */
function firstLabelJobSql(item: string, condition: string): string {
  const ownJobs = `
    SELECT label_job.id
    FROM barcode_print_jobs label_job
    WHERE label_job.product_item_id = ${item}.id AND label_job.source NOT IN ('REPRINT', 'SHARED_LABEL')`;
  const isCurrent = showsBarcodeOfSql('label_job', item);
  const receiptJob = `
    SELECT label_job.id
    FROM barcodes label_row
    CROSS JOIN barcode_print_jobs label_job
      ON label_job.source = ${item}.source_type AND label_job.source_reference = ${item}.source_id
     AND label_job.barcode_id = label_row.id
    CROSS JOIN product_items first_unit ON first_unit.id = label_job.product_item_id
    WHERE label_row.barcode = ${sharedBarcodeSql(item + '.product_sku_id')}
      AND first_unit.source_line_id IS ${item}.source_line_id`;
  return `COALESCE(
    (${ownJobs} AND ${condition} AND ${isCurrent}),
    (${receiptJob} AND ${condition} AND NOT EXISTS (${ownJobs} AND ${isCurrent}))
  )`;
}
