import { messageOf } from '#common/failure-text';
import type { PrintExecutionRow } from '#common/labels/execution-records';
import type { LabelJobRow } from '#common/labels/job-records';
import { sum } from '#common/plain-values';
import { requireJob, wantedJobs } from '../jobs/job-rows.ts';
import { labelData, shopName } from '../jobs/label-data.ts';
import { type PrintTarget, requirePrintTarget } from '../print-target.ts';
import { requireActiveProfile } from '../printers/label-profiles.ts';
import type { WindowsPrinterAdapter } from '../printers/windows-printer-adapter.ts';
import { requireActiveTemplate } from '../templates/label-templates.ts';
import { requireTemplateOfProfile } from '../templates/template-choice.ts';
import { BatchPrinter } from './batch-printer.ts';
import { acceptBatch, recordExecutionFailure, startBatch } from './batch-records.ts';
import { batchesOf, type JobCopies, type JobShare } from './batches.ts';
import { abortExecution, changeExecution, finishExecution, getPrintExecution, jobIdsOf } from './execution-rows.ts';

/** The jobs of one label profile, in the order of the request. */
interface JobGroup {
  profileId: string | null;
  jobs: LabelJobRow[];
}

/**
 * Prints what is left of a running execution. Everything between the two waits of a batch, the status read and the
 * send, is synchronous, so a pause or a cancellation takes effect only between batches.
 */
export async function runExecution(execution: PrintExecutionRow, adapter: WindowsPrinterAdapter): Promise<void> {
  try {
    const groups = jobGroups(execution);
    const planned = sum(groups, (group) => plannedBatches(execution, group, adapter));
    changeExecution(execution.id, { total_batches: execution.completed_batches + planned });

    for (const group of groups) {
      const printer = new BatchPrinter(adapter, targetOf(execution, group));
      for (const jobs of batchesOf(copiesOf(group), printer.batchSize(execution.batch_size), isStillWanted)) {
        const current = stillRunning(execution.id);
        if (!current) {
          return;
        }
        const drawing = printer.draw(withLabelData(jobs));
        const batch = startBatch(current, printer.target, jobs);
        const result = await printer.send(drawing);
        if (!result.success) {
          recordExecutionFailure(batch, result);
          return;
        }
        acceptBatch(batch, result.spoolerJobId ?? null);
      }
    }
    if (stillRunning(execution.id)) {
      finishExecution(execution, 'COMPLETED');
    }
  } catch (failure) {
    abortExecution(execution, messageOf(failure, 'Print execution failed.'));
  }
}

/** The execution as it stands now, unless it is to stop; a requested pause or cancellation is carried out here. */
function stillRunning(executionId: string): PrintExecutionRow | undefined {
  const execution = getPrintExecution(executionId);
  if (execution?.status === 'PAUSE_REQUESTED') {
    finishExecution(execution, 'PAUSED');
  } else if (execution?.status === 'CANCEL_REQUESTED') {
    finishExecution(execution, 'CANCELLED');
  }
  return execution?.status === 'RUNNING' ? execution : undefined;
}

/** A job can be cancelled, or its item sold, while it waits for its batch. */
function isStillWanted(jobId: string): boolean {
  return wantedJobs([jobId]).length > 0;
}

function jobGroups(execution: PrintExecutionRow): JobGroup[] {
  const waiting = wantedJobs(jobIdsOf(execution)).filter((job) => job.remaining_copies > 0);
  return [...Map.groupBy(waiting, (job) => job.label_profile_id)].map(([profileId, jobs]) => ({ profileId, jobs }));
}

function copiesOf({ jobs }: JobGroup): JobShare[] {
  return jobs.map((job) => ({ jobId: job.id, copies: job.remaining_copies }));
}

/** Read for each batch: prices may change while a long run prints. */
function withLabelData(batch: JobShare[]): JobCopies[] {
  const shop = shopName();
  return batch.map((share) => ({ ...share, data: labelData(requireJob(share.jobId), shop) }));
}

function plannedBatches(execution: PrintExecutionRow, group: JobGroup, adapter: WindowsPrinterAdapter): number {
  const labels = sum(group.jobs, (job) => job.remaining_copies);
  try {
    return Math.ceil(labels / new BatchPrinter(adapter, targetOf(execution, group)).batchSize(execution.batch_size));
  } catch {
    // The run fails with the reason when it reaches this group; the groups before it still print.
    return Math.ceil(labels / execution.batch_size);
  }
}

function targetOf(execution: PrintExecutionRow, group: JobGroup): PrintTarget {
  const groupProfile = requireActiveProfile(group.profileId, 'Active label profile is missing.');
  const refusal = 'Selected active template is missing.';
  const template = execution.template_id_override
    ? requireActiveTemplate(execution.template_id_override, refusal)
    : requireTemplateOfProfile(groupProfile, undefined, refusal);
  return requirePrintTarget(template);
}
