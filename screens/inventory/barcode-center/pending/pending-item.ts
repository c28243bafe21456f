/*
 * Turns the raw print queue into the items from which the pending tree, search and counts are
 * made. Each waiting job is assigned to one of three sources and gets an id, a time and a label
 * for that source, with fallbacks where the row lacks a value. The label and search helpers read
 * the same job again, so an item keeps its whole row.
 */
import { CORRECTION_REASON, type PendingLabelRow } from '#common/labels/job-records';
import { localMidnight } from '#common/local-date';
import { sum } from '#common/plain-values';
import { formatDay } from '#screens/shared/format/dates';

export const NO_DATE = 'Date unavailable';

const CORRECTED_LABELS = 'Corrected Labels';
const WAITING_STATUSES = ['PENDING', 'FAILED', 'PRINTING'];
const PURCHASE_SOURCES = ['PURCHASE', 'PURCHASE_ORDER'];
const OPENING_SOURCES = ['OPENING', 'OPENING_STOCK', 'LEGACY_REPAIR'];
const DATE_LENGTH = 'YYYY-MM-DD'.length;

/** A label job that waits to be printed, with the stock receipt that it came from. Corrections count as one source. */
export interface PendingItem {
  id: string;
  job: PendingLabelRow;
  sourceType: 'PURCHASE' | 'OPENING_STOCK' | 'CORRECTION';
  sourceId: string;
  /** 0 when unknown. */
  sourceTimestamp: number;
  sourceLabel: string;
}

export function pendingItems(queue: readonly PendingLabelRow[]): PendingItem[] {
  // Both conditions must hold: a job with copies left but another status is dropped, and so is a
  // failed job with none left.
  const waiting = queue.filter((job) => job.remaining_copies > 0 && WAITING_STATUSES.includes(job.status));
  // A job id that occurs twice keeps the place of its first row but the data of its last.
  const distinct = new Map(waiting.map((job) => [job.id, job]));
  // The jobs of one receipt share their label, and writing a date costs more than all the rest.
  const labels = new Map<string, string>();
  return [...distinct.values()].map((job) => {
    if (job.reprint_reason === CORRECTION_REASON) {
      // Corrections share one source id, so they fall into one group however many receipts they
      // concern. Their time is that of the request.
      const source = { sourceId: '', sourceTimestamp: job.requested_at, sourceLabel: CORRECTED_LABELS };
      return { id: job.id, job, sourceType: 'CORRECTION', ...source };
    }
    const sourceType = sourceTypeOf(job);
    const sourceId = job.sourceReferenceId || job.source_reference_id || job.source_reference || job.purchaseId;
    const sourceTimestamp = timeOf(job.sourceTimestamp || job.sourceDate);
    // The time is part of the key because the label contains the date. A job without a source id
    // uses its own id here, so it does not borrow the label of another job.
    const receipt = `${sourceType}:${sourceId ?? job.id}:${sourceTimestamp}`;
    const sourceLabel = labels.get(receipt) ?? sourceLabelOf(job, sourceType);
    labels.set(receipt, sourceLabel);
    return { id: job.id, job, sourceType, sourceId: sourceId || 'unknown', sourceTimestamp, sourceLabel };
  });
}

/** "PUR000012 - Jaipur Prints - 05 Mar 2026 02:30 PM" */
export function purchaseGroupLabel({ job }: PendingItem): string {
  const date = sourceDateText(job, 'dd MMM yyyy hh:mm a') ?? NO_DATE;
  return [purchaseNumberOf(job), job.supplierName, date].filter(Boolean).join(' - ');
}

/** The values by which the search finds a job, a line each. */
export function searchTextOf({ job }: PendingItem): string {
  // The line breaks keep a one-line search term from matching across the end of one value and the
  // start of the next. Null values become empty lines. The result is lower case, so the term must
  // be too.
  const values = [
    job.product_name,
    job.product_code,
    job.sku_label,
    job.sku_code,
    job.barcode,
    job.barcode_id,
    job.supplier_line_number,
    job.sourceReferenceId,
    job.source_reference_id,
    job.source_reference,
    job.sourceReferenceNo,
    job.purchaseNumber,
    job.supplierName,
  ];
  return values.join('\n').toLowerCase();
}

export function remainingCopies(items: readonly PendingItem[]): number {
  return sum(items, ({ job }) => job.remaining_copies);
}

function sourceTypeOf(job: PendingLabelRow): PendingItem['sourceType'] {
  const source = (job.source_type || job.sourceType || job.source || '').toUpperCase();
  if (PURCHASE_SOURCES.includes(source)) {
    return 'PURCHASE';
  }
  // An unknown source is reported but its job still counts as opening stock, since dropping it
  // would hide labels that wait to be printed.
  if (!OPENING_SOURCES.includes(source)) {
    console.warn('[BarcodeCenter] Unknown pending-label source; preserving row under Opening Stock', {
      source: source || '(empty)',
      jobId: job.id,
    });
  }
  return 'OPENING_STOCK';
}

function sourceLabelOf(job: PendingLabelRow, sourceType: PendingItem['sourceType']): string {
  const date = sourceDateText(job, 'dd MMM yyyy · hh:mm a');
  if (sourceType === 'OPENING_STOCK') {
    return date ? `Opening Stock · ${date}` : 'Opening Stock / Unknown Purchase';
  }
  const number = purchaseNumberOf(job);
  return number ? [number, date ?? NO_DATE, job.supplierName].filter(Boolean).join(' · ') : `Purchase · ${NO_DATE}`;
}

function purchaseNumberOf(job: PendingLabelRow): string | null {
  return job.sourceReferenceNo || job.purchaseNumber;
}

function sourceDateText(job: PendingLabelRow, pattern: string): string | undefined {
  const time = timeOf(job.sourceTimestamp || job.sourceDate || job.purchaseDate);
  // Time 0 means unknown, so it gives no text instead of a day in 1970.
  return time ? formatDay(time, pattern) : undefined;
}

/** A date without a time is its local midnight; what cannot be read is 0. */
function timeOf(value: string | number | null): number {
  // JavaScript reads '2026-03-05' as midnight UTC, which is still 4 March in zones behind UTC, so
  // text of this length goes through localMidnight. The final `|| 0` turns the NaN of an
  // unreadable date into 0.
  const isDate = typeof value === 'string' && value.length === DATE_LENGTH;
  return (isDate ? localMidnight(value) : new Date(value ?? 0).getTime()) || 0;
}
