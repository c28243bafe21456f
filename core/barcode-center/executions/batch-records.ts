import { randomUUID } from 'node:crypto';
import type { PrintExecutionRow } from '#common/labels/execution-records';
import type { PrinterResult } from '#common/labels/printer-records';
import { insertRow, transaction, updateRow } from '#core/database/connection';
import { addPrintedCopies, changeJob, failIfPrinting, requireJob } from '../jobs/job-rows.ts';
import { insertHistory } from '../jobs/print-history.ts';
import { bindingColumns, type PrintTarget } from '../print-target.ts';
import { refusalText } from './batch-printer.ts';
import { type JobShare, labelCount } from './batches.ts';
import { changeExecution, countAcceptedBatch } from './execution-rows.ts';

/** A batch on its way to the printer. */
interface SpoolingBatch {
  id: string;
  number: number;
  startedAt: number;
  execution: PrintExecutionRow;
  target: PrintTarget;
  jobs: JobShare[];
}

export function startBatch(execution: PrintExecutionRow, target: PrintTarget, jobs: JobShare[]): SpoolingBatch {
  const batch = { id: randomUUID(), number: execution.completed_batches + 1, startedAt: Date.now() };
  transaction(() => {
    insertRow('barcode_print_batches', {
      id: batch.id,
      execution_id: execution.id,
      batch_number: batch.number,
      requested: labelCount(jobs),
      remaining_after: Math.max(0, execution.remaining_labels - labelCount(jobs)),
      status: 'SPOOLING',
      printer_id: target.printer.id,
      started_at: batch.startedAt,
    });
    changeExecution(execution.id, { current_printer_id: target.printer.id });
    for (const { jobId } of jobs) {
      changeJob(requireJob(jobId), {
        ...bindingColumns(target),
        status: 'PRINTING',
        last_attempt_at: batch.startedAt,
        failure_message: null,
        zpl_batch_id: batch.id,
      });
    }
  });
  return { ...batch, execution, target, jobs };
}

export function acceptBatch(batch: SpoolingBatch, spoolerJobId: number | null): void {
  const { execution, target } = batch;
  const completedAt = Date.now();
  transaction(() => {
    for (const { jobId, copies } of batch.jobs) {
      const job = addPrintedCopies(requireJob(jobId), copies, { status: 'PRINTING' }, spoolerJobId);
      insertHistory(job, {
        templateId: target.template.id,
        printerId: target.printer.id,
        copies,
        printedBy: execution.printed_by,
        source: job.source,
        reason: job.reprint_reason,
        batch: {
          execution_id: execution.id,
          batch_number: batch.number,
          requested: copies,
          remaining: job.remaining_copies,
          started_at: batch.startedAt,
          completed_at: completedAt,
        },
      });
    }
    updateRow('barcode_print_batches', batch.id, {
      status: 'ACCEPTED',
      printed: labelCount(batch.jobs),
      spooler_job_id: spoolerJobId,
      completed_at: completedAt,
    });
    countAcceptedBatch(execution.id, labelCount(batch.jobs));
  });
}

/** The printer was not ready or refused the batch. Jobs of later batches keep their status. */
export function recordExecutionFailure(batch: SpoolingBatch, refusal: PrinterResult): void {
  const failure = { status: 'FAILED', error_code: refusal.code, error_message: refusal.message } as const;
  transaction(() => {
    updateRow('barcode_print_batches', batch.id, { ...failure, completed_at: Date.now() });
    changeExecution(batch.execution.id, failure);
    for (const { jobId } of batch.jobs) {
      failIfPrinting(jobId, refusalText(refusal));
    }
  });
}
