import { isStopped, type PrintExecutionRow, type PrintJobsRequest } from '#common/labels/execution-records';
import { sum } from '#common/plain-values';
import { transaction } from '#core/database/connection';
import { log } from '#core/logging/log';
import { changeJob } from '../jobs/job-rows.ts';
import { bindingColumns, requirePrintTarget } from '../print-target.ts';
import type { WindowsPrinterAdapter } from '../printers/windows-printer-adapter.ts';
import { resolvePrintTemplate } from '../templates/template-choice.ts';
import { type ActiveExecutions, ALREADY_PRINTING } from './active-executions.ts';
import { getBatchSize } from './batches.ts';
import {
  changeExecution,
  finishExecution,
  getPrintExecution,
  hasJobPrintingElsewhere,
  insertExecution,
  jobIdsOf,
  presentCounts,
  requireExecution,
} from './execution-rows.ts';
import { NOTHING_LEFT, printableJobs, selectedJobIds } from './job-selection.ts';
import { releaseAbandonedJobs } from './recovery.ts';
import { runExecution } from './run-loop.ts';

/** Starts, pauses, cancels and resumes print runs. A run goes on after its request has answered. */
export class PrintExecutions {
  private readonly adapter: WindowsPrinterAdapter;
  private readonly active: ActiveExecutions;

  constructor(adapter: WindowsPrinterAdapter, active: ActiveExecutions) {
    this.adapter = adapter;
    this.active = active;
  }

  start(request: PrintJobsRequest): PrintExecutionRow {
    const jobIds = selectedJobIds(request.ids);
    releaseAbandonedJobs(jobIds);
    const target = requirePrintTarget(
      resolvePrintTemplate(request.templateId),
      'No active default printer is configured for the selected label template. Configure it in Settings or Printers.',
    );
    const jobs = printableJobs(jobIds, request.copies);
    this.active.assertNoneHolds(jobIds);

    const id = transaction(() => {
      for (const job of jobs) {
        const { requested_copies, remaining_copies } = job;
        changeJob(job, { requested_copies, remaining_copies, ...bindingColumns(target) });
      }
      const labels = sum(jobs, (job) => job.remaining_copies);
      const { printedBy } = request;
      const printedIds = jobs.map((job) => job.id);
      return insertExecution({
        jobIds: printedIds,
        templateId: target.template.id,
        printedBy,
        labels,
        batchSize: getBatchSize(),
      });
    });
    return this.run(id);
  }

  pause(id: string): PrintExecutionRow {
    const execution = getPrintExecution(id);
    if (execution?.status !== 'RUNNING') {
      throw new Error('Only a running execution can be paused.');
    }
    changeExecution(execution.id, { status: 'PAUSE_REQUESTED' });
    return requireExecution(id);
  }

  cancel(id: string): PrintExecutionRow {
    const execution = requireExecution(id);
    switch (execution.status) {
      case 'RUNNING':
      case 'PAUSE_REQUESTED':
        changeExecution(execution.id, { status: 'CANCEL_REQUESTED' });
        break;
      case 'RECOVERY_REQUIRED':
        finishExecution(execution, 'CANCELLED');
        break;
      case 'PAUSED':
      case 'FAILED':
        // Such a run has let go of its jobs. One that is printing now belongs to another run or computer.
        changeExecution(execution.id, { status: 'CANCELLED', cancelled_at: Date.now() });
        break;
      default:
        throw new Error('This execution cannot be cancelled.');
    }
    return requireExecution(id);
  }

  resume(id: string): PrintExecutionRow {
    const execution = getPrintExecution(id);
    if (!execution || !isStopped(execution) || execution.remaining_labels <= 0) {
      throw new Error('This execution cannot be resumed.');
    }
    this.active.assertNoneHolds(jobIdsOf(execution));
    if (hasJobPrintingElsewhere(execution)) {
      throw new Error(ALREADY_PRINTING);
    }
    const counts = presentCounts(execution);
    if (counts.remaining_labels === 0) {
      throw new Error(NOTHING_LEFT);
    }
    changeExecution(execution.id, {
      ...counts,
      status: 'RUNNING',
      paused_at: null,
      error_code: null,
      error_message: null,
    });
    return this.run(execution.id);
  }

  /** The loop gets as far as its first status read before the row is answered. */
  private run(id: string): PrintExecutionRow {
    this.active
      .whileActive(id, () => runExecution(requireExecution(id), this.adapter))
      .catch((failure: unknown) => {
        // The database closed under the run. The next start finds the run interrupted.
        log.warn('[Barcode Center] The end of a print run could not be recorded.', failure);
      });
    return requireExecution(id);
  }
}
