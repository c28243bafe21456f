import type { PrintExecutionRow } from '#common/labels/execution-records';
import { execute, queryAll } from '#core/database/connection';
import type { ActiveExecutions } from './active-executions.ts';
import { changeExecution, presentCounts } from './execution-rows.ts';

const INTERRUPTED = 'Printing was interrupted before completion.';
const ABANDONED_AFTER_MS = 60 * 60_000;

/** Marks the runs that the end of the application cut short, then lists every run that can be resumed. */
export function getRecoverableExecutions(active: ActiveExecutions): PrintExecutionRow[] {
  const unfinished = queryAll<{ id: string }>(
    `SELECT id FROM barcode_print_executions
     WHERE status IN ('RUNNING', 'PAUSE_REQUESTED', 'CANCEL_REQUESTED') AND remaining_labels > 0`,
  );
  for (const { id } of unfinished.filter((execution) => !active.has(execution.id))) {
    changeExecution(id, { status: 'RECOVERY_REQUIRED', error_code: 'INTERRUPTED', error_message: INTERRUPTED });
  }
  const stopped = queryAll<PrintExecutionRow>(
    `SELECT * FROM barcode_print_executions
     WHERE status IN ('PAUSED', 'RECOVERY_REQUIRED', 'FAILED') AND remaining_labels > 0
     ORDER BY updated_at DESC, rowid DESC`,
  );
  return stopped.map((run) => ({ ...run, ...presentCounts(run) })).filter((run) => run.remaining_labels > 0);
}

/** Frees the jobs that an Additional System reserved and never reported on. A run's own jobs wait for its recovery. */
export function releaseAbandonedJobs(): void {
  execute(
    `UPDATE barcode_print_jobs
     SET status = 'FAILED', failure_message = @message
     WHERE status = 'PRINTING' AND last_attempt_at < @cutoff AND id NOT IN (
       SELECT listed.value
       FROM barcode_print_executions execution, json_each(execution.job_ids_json) listed
       WHERE execution.status IN ('RUNNING', 'PAUSE_REQUESTED', 'CANCEL_REQUESTED', 'RECOVERY_REQUIRED')
     )`,
    { message: INTERRUPTED, cutoff: Date.now() - ABANDONED_AFTER_MS },
  );
}
