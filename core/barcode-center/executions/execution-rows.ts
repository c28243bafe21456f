import { randomUUID } from 'node:crypto';
import type { PrintBatchRow, PrintExecutionRow } from '#common/labels/execution-records';
import { listOrEmpty, parseJson } from '#common/plain-values';
import { execute, insertRow, queryAll, queryOne, queryValue, transaction, updateRow } from '#core/database/connection';
import { requiredText } from '#core/repositories/field-rules';
import { IS_WANTED_SQL } from '../jobs/job-rows.ts';

const END_TIME_COLUMNS = { COMPLETED: 'completed_at', PAUSED: 'paused_at', CANCELLED: 'cancelled_at' } as const;

const PRINTING_JOBS_OF_LIST = `status = 'PRINTING' AND id IN (
  SELECT listed.value
  FROM barcode_print_executions execution, json_each(execution.job_ids_json) listed
  WHERE execution.id = @executionId
)`;

/** The job's latest batch was one of this execution. Any other job in "PRINTING" is held by someone else. */
const CARRIED_BY_EXECUTION = `EXISTS (
  SELECT 1 FROM barcode_print_batches batch
  WHERE batch.id = barcode_print_jobs.zpl_batch_id AND batch.execution_id = @executionId
)`;

interface NewExecution {
  jobIds: string[];
  templateId: string;
  printedBy?: string;
  labels: number;
  batchSize: number;
}

export function getPrintExecution(executionId: string): PrintExecutionRow | null {
  const id = requiredText(executionId, 'Execution ID');
  return queryOne<PrintExecutionRow>('SELECT * FROM barcode_print_executions WHERE id = ?', [id]) ?? null;
}

export function requireExecution(id: string): PrintExecutionRow {
  const execution = getPrintExecution(id);
  if (!execution) {
    throw new Error('Print execution not found.');
  }
  return execution;
}

/** A batch that failed and its repeat share their number. */
export function getExecutionBatches(executionId: string): PrintBatchRow[] {
  return queryAll<PrintBatchRow>(
    'SELECT * FROM barcode_print_batches WHERE execution_id = ? ORDER BY batch_number, rowid',
    [requiredText(executionId, 'Execution ID')],
  );
}

export function jobIdsOf(execution: PrintExecutionRow): string[] {
  return listOrEmpty(parseJson(execution.job_ids_json)).map(String);
}

/** The figures of a stopped run as they are now: its labels may have been printed or withdrawn since. */
export function presentCounts(execution: PrintExecutionRow) {
  const left = queryValue<number>(
    `SELECT TOTAL(job.remaining_copies)
     FROM json_each(?) listed
     CROSS JOIN barcode_print_jobs job ON job.id = listed.value
     WHERE ${IS_WANTED_SQL}`,
    [execution.job_ids_json],
  );
  return { remaining_labels: left ?? 0, requested_labels: execution.printed_labels + (left ?? 0) };
}

/** Answers the new execution's id. */
export function insertExecution(execution: NewExecution): string {
  const id = randomUUID();
  const now = Date.now();
  insertRow('barcode_print_executions', {
    id,
    job_ids_json: JSON.stringify(execution.jobIds),
    template_id_override: execution.templateId,
    printed_by: execution.printedBy ?? null,
    status: 'RUNNING',
    requested_labels: execution.labels,
    remaining_labels: execution.labels,
    batch_size: execution.batchSize,
    started_at: now,
    updated_at: now,
  });
  return id;
}

export function changeExecution(id: string, changes: Partial<PrintExecutionRow>): void {
  updateRow('barcode_print_executions', id, { ...changes, updated_at: Date.now() });
}

export function countAcceptedBatch(id: string, labels: number): void {
  execute(
    `UPDATE barcode_print_executions
     SET printed_labels = printed_labels + @labels,
         remaining_labels = MAX(0, remaining_labels - @labels),
         completed_batches = completed_batches + 1,
         updated_at = @now
     WHERE id = @id`,
    { id, labels, now: Date.now() },
  );
}

/** Ends a run and hands the jobs it was printing back to the queue. */
export function finishExecution(execution: PrintExecutionRow, status: keyof typeof END_TIME_COLUMNS): void {
  transaction(() => {
    const isDone = status === 'COMPLETED';
    changeExecution(execution.id, {
      status,
      [END_TIME_COLUMNS[status]]: Date.now(),
      ...(isDone && { remaining_labels: 0 }),
    });
    execute(
      `UPDATE barcode_print_jobs
       SET status = CASE WHEN remaining_copies > 0 THEN 'PENDING' ELSE 'PRINTED' END
       WHERE ${PRINTING_JOBS_OF_LIST} AND ${CARRIED_BY_EXECUTION}`,
      { executionId: execution.id },
    );
  });
}

/** Ends a run that raised an error. A batch that was being sent stays "SPOOLING". */
export function abortExecution(execution: PrintExecutionRow, message: string): void {
  transaction(() => {
    changeExecution(execution.id, { status: 'FAILED', error_code: 'EXECUTION_ERROR', error_message: message });
    execute(
      `UPDATE barcode_print_jobs SET status = 'FAILED', failure_message = @message WHERE ${PRINTING_JOBS_OF_LIST}`,
      { executionId: execution.id, message },
    );
  });
}

/** For a stopped run. Only an interrupted one still holds jobs itself: those of the batch that it was sending. */
export function hasJobPrintingElsewhere(execution: PrintExecutionRow): boolean {
  const isOwn = execution.status === 'RECOVERY_REQUIRED' ? CARRIED_BY_EXECUTION : 'FALSE';
  const job = queryOne(`SELECT 1 FROM barcode_print_jobs WHERE ${PRINTING_JOBS_OF_LIST} AND NOT ${isOwn}`, {
    executionId: execution.id,
  });
  return job !== undefined;
}
