import { PRINT_JOB_IS_GONE } from '#common/known-failures';
import { LABEL_JOB_STATUSES, type LabelJobRow, type QueueSummaryRow } from '#common/labels/job-records';
import { isOneOf } from '#common/plain-values';
import { queryAll, queryOne, queryValue, updateRow } from '#core/database/connection';
import { requiredText } from '#core/repositories/field-rules';
import { labelledItemSql } from '#core/stock/item-labels';
import { owedLabelSql } from '#core/stock/label-rules';

export function findJob(id: unknown): LabelJobRow | undefined {
  return queryOne<LabelJobRow>('SELECT * FROM barcode_print_jobs WHERE id = ?', [requiredText(id, 'Job ID')]);
}

export function requireJob(id: unknown): LabelJobRow {
  const job = findJob(id);
  if (!job) {
    throw new Error(PRINT_JOB_IS_GONE);
  }
  return job;
}

/** Its label is drawn already, so it shows the item as it was. */
export function isBeingPrinted(jobId: string | null): boolean {
  return jobId !== null && requireJob(jobId).status === 'PRINTING';
}

const LABELLED_ITEM_SQL = `SELECT ${labelledItemSql('job')} FROM barcode_print_jobs job WHERE job.id = ?`;

/** The unit whose price the job's label shows: one that is still on the shelf, if any is. */
export function labelledItemOf(job: LabelJobRow): string {
  return queryValue<string | null>(LABELLED_ITEM_SQL, [job.id]) ?? job.product_item_id;
}

/** False for the label of a unit that has left the shelf: that waits in case the unit comes back. */
export const IS_WANTED_SQL = `(
  job.status <> 'CANCELLED' AND (NOT ${owedLabelSql('job')} OR ${labelledItemSql('job')} IS NOT NULL)
)`;

/** Those of the jobs that are still to be printed, in the order given. */
export function wantedJobs(ids: readonly string[]): LabelJobRow[] {
  return queryAll<LabelJobRow>(
    `SELECT job.*
     FROM json_each(?) listed
     CROSS JOIN barcode_print_jobs job ON job.id = listed.value
     WHERE ${IS_WANTED_SQL}
     ORDER BY listed.key`,
    [JSON.stringify(ids)],
  );
}

export function changeJob(job: LabelJobRow, changes: Partial<LabelJobRow>): LabelJobRow {
  updateRow('barcode_print_jobs', job.id, changes);
  return { ...job, ...changes };
}

/** Counts copies that a printer accepted. The job is printed with its last copy; until then it takes `unfinished`. */
export function addPrintedCopies(
  job: LabelJobRow,
  copies: number,
  unfinished: Pick<LabelJobRow, 'status'> & Partial<LabelJobRow>,
  spoolerJobId = job.spooler_job_id,
): LabelJobRow {
  const now = Date.now();
  const remaining = Math.max(0, job.remaining_copies - copies);
  return changeJob(job, {
    printed_copies: job.printed_copies + copies,
    remaining_copies: remaining,
    last_attempt_at: now,
    failure_message: null,
    spooler_job_id: spoolerJobId,
    ...(remaining === 0 ? { status: 'PRINTED', printed_at: now } : { ...unfinished, printed_at: null }),
  });
}

/** Fails the job if it is being printed; a job in any other status, or one that is gone, is left alone. */
export function failIfPrinting(id: unknown, message: string): void {
  const job = findJob(id);
  if (job?.status === 'PRINTING') {
    changeJob(job, { status: 'FAILED', failure_message: message, last_attempt_at: Date.now() });
  }
}

export function getQueue(status?: string): LabelJobRow[] {
  if (!status) {
    return queryAll<LabelJobRow>('SELECT * FROM barcode_print_jobs ORDER BY requested_at DESC, rowid DESC');
  }
  if (!isOneOf(LABEL_JOB_STATUSES, status)) {
    throw new Error('Invalid print job status.');
  }
  return queryAll<LabelJobRow>(
    'SELECT * FROM barcode_print_jobs WHERE status = ? ORDER BY requested_at DESC, rowid DESC',
    [status],
  );
}

export function getQueueSummary(): QueueSummaryRow[] {
  return queryAll<QueueSummaryRow>(
    'SELECT status, COUNT(*) AS count, SUM(remaining_copies) AS labels FROM barcode_print_jobs GROUP BY status',
  );
}
