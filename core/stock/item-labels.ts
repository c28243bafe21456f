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

/** The item hangs with a label that is to be replaced by a corrected one. */
export function correctionWaitsSql(itemId: string): string {
  return `EXISTS (
    SELECT 1
    FROM barcode_print_jobs correction
    WHERE correction.product_item_id = ${itemId} AND correction.source = 'REPRINT'
      AND correction.reprint_reason = '${CORRECTION_REASON}' AND ${unfinishedJobSql('+correction')}
  )`;
}

/** Labels with the barcode that the SKU's units share wait to be printed. */
export function sharedLabelsWaitSql(skuId: string): string {
  return `EXISTS (
    SELECT 1
    FROM barcodes shared_row
    CROSS JOIN barcode_print_jobs waiting ON waiting.barcode_id = shared_row.id
    WHERE shared_row.barcode = ${sharedBarcodeSql(skuId)} AND ${unfinishedJobSql('+waiting')}
  )`;
}

/**
 * The order in which the till sells a SKU's units: the oldest first. The scan of a shared barcode proves that a labelled
 * garment leaves, so while `labelsWait` the units that lack theirs come last.
 */
export function sellingOrderSql(item: string, labelsWait: string): string {
  return `IIF(${labelsWait}, ${lackOfLabelSql(item)}, 0), ${item}.created_at, ${item}.id`;
}

/** 0 for an item that hangs with the right label, 1 for one that may do so or has an outdated one, and 2 for none. */
function lackOfLabelSql(item: string): string {
  const mayBeWrong = `${openJobSql(item)} IS NOT NULL OR ${correctionWaitsSql(`${item}.id`)}`;
  return `IIF(${printedJobSql(item)} IS NULL, 2, ${mayBeWrong})`;
}

/** The id of a unit that the job's label is for and that `isThere`, or null when none is left. */
export function labelledItemSql(job: string, isThere = availableForInventorySql): string {
  const namedUnit = `
    SELECT named.id
    FROM product_items named
    WHERE named.id = ${job}.product_item_id AND ${isThere('named.id')} AND ${showsBarcodeOfSql(job, 'named')}
      AND NOT ${isReplacedSql(job)}`;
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
  return `COALESCE((${namedUnit}), (${unitOfReceipt}))`;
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

/** The unit was given a first label once more, because it moved or was repriced, and may have moved back since. */
function isReplacedSql(job: string): string {
  return `(${job}.source <> 'REPRINT' AND EXISTS (
    SELECT 1
    FROM barcode_print_jobs later
    WHERE later.product_item_id = ${job}.product_item_id AND later.rowid > ${job}.rowid
      AND later.source = 'MANUAL' AND later.reprint_reason = '${CORRECTION_REASON}'
  ))`;
}

/** The item's own job or, when it has none, that of its receipt. `condition` calls the job `label_job`. */
function firstLabelJobSql(item: string, condition: string): string {
  const ownJobs = `
    SELECT label_job.id
    FROM barcode_print_jobs label_job
    WHERE label_job.product_item_id = ${item}.id AND label_job.source NOT IN ('REPRINT', 'SHARED_LABEL')
      AND NOT ${isReplacedSql('label_job')}`;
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
