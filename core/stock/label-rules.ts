import { randomUUID } from 'node:crypto';
import { CORRECTION_REASON } from '#common/labels/job-records';
import { queryValue } from '#core/database/connection';

/** The history row records a first label, not a duplicate. The arguments are aliases of the history and its job. */
export function initialPrintSql(history: string, job: string): string {
  return `${history}.success = 1 AND COALESCE(${history}.is_reprint, 0) = 0 AND ${job}.source <> 'REPRINT'`;
}

/** The label is a first or a corrected one, which a unit on the shelf needs. Any other job was asked for as such. */
export function owedLabelSql(job: string): string {
  return `(+${job}.source IN ('OPENING_STOCK', 'PURCHASE', 'LEGACY_REPAIR') OR ${job}.reprint_reason IS '${CORRECTION_REASON}')`;
}

/** The job is neither printed nor cancelled. `job` is an alias of `barcode_print_jobs`. */
export function unfinishedJobSql(job: string): string {
  return `${job}.status IN ('PENDING', 'FAILED', 'PRINTING')`;
}

/**
 * A job code that no job has yet. All jobs of a receipt share their time, and among a thousand of them six random
 * characters do repeat now and then.
 */
export function newLabelJobCode(time: number): string {
  const code = `BP-${time}-${randomUUID().slice(0, 6)}`;
  const isTaken = queryValue<number>('SELECT EXISTS (SELECT 1 FROM barcode_print_jobs WHERE job_code = ?)', [code]);
  return isTaken === 1 ? newLabelJobCode(time) : code;
}
