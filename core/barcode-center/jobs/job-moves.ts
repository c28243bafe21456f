import type { LabelJobRow, LabelJobStatus } from '#common/labels/job-records';
import { isCount, trimmedText } from '#common/plain-values';
import { transaction } from '#core/database/connection';
import { addPrintedCopies, changeJob, findJob, requireJob } from './job-rows.ts';
import { insertHistory } from './print-history.ts';

export function markPrinting(id: string): LabelJobRow {
  const job = requireJobIn('PENDING', id, 'Invalid job status transition: expected PENDING.');
  return changeJob(job, { status: 'PRINTING', last_attempt_at: Date.now() });
}

export function markPrinted(id: string, copies: number, printedBy?: string): LabelJobRow {
  const job = requireJobIn('PRINTING', id, 'Only printing jobs can be completed.');
  if (!isCount(copies, job.requested_copies - job.printed_copies)) {
    throw new Error('Printed copies cannot exceed requested copies.');
  }
  return transaction(() => {
    insertHistory(job, { templateId: job.template_id, printerId: job.printer_id, copies, printedBy, source: 'PRINT' });
    return addPrintedCopies(job, copies, { status: 'FAILED', failure_message: 'Print completed partially.' });
  });
}

export function markFailed(id: string, message: string): LabelJobRow {
  const failure = trimmedText(message);
  if (failure === '') {
    throw new Error('Failure message is required.');
  }
  const job = requireJobIn('PRINTING', id, 'Only printing jobs can fail.');
  return changeJob(job, { status: 'FAILED', failure_message: failure, last_attempt_at: Date.now() });
}

export function retryJob(id: string): LabelJobRow {
  return returnToQueue(requireJobIn('FAILED', id, 'Only failed jobs can be retried.'));
}

export function resumeJob(id: string): LabelJobRow {
  const job = requireJob(id);
  if (job.status !== 'FAILED' || job.printed_copies <= 0 || job.remaining_copies <= 0) {
    throw new Error('Only partially printed failed jobs can be resumed.');
  }
  return returnToQueue(job);
}

export function cancelJob(id: string): LabelJobRow {
  const job = findJob(id);
  if (job?.status !== 'PENDING' && job?.status !== 'FAILED') {
    throw new Error('Only pending or failed jobs can be cancelled.');
  }
  return changeJob(job, { status: 'CANCELLED' });
}

function requireJobIn(status: LabelJobStatus, id: string, refusal: string): LabelJobRow {
  const job = requireJob(id);
  if (job.status !== status) {
    throw new Error(refusal);
  }
  return job;
}

function returnToQueue(job: LabelJobRow): LabelJobRow {
  return changeJob(job, { status: 'PENDING', failure_message: null, last_attempt_at: Date.now() });
}
