import type { PrintExecutionRow } from '#common/labels/execution-records';
import { execute, queryAll, queryValue } from '#core/database/connection';
import type { ActiveExecutions } from './active-executions.ts';
import { changeExecution, presentCounts } from './execution-rows.ts';

export const INTERRUPTED = 'Printing was interrupted before completion.';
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

const ABANDONED_SQL = `
  status = 'PRINTING' AND last_attempt_at < @cutoff AND id IN (SELECT value FROM json_each(@ids)) AND id NOT IN (
    SELECT listed.value
    FROM barcode_print_executions execution, json_each(execution.job_ids_json) listed
    WHERE execution.status IN ('RUNNING', 'PAUSE_REQUESTED', 'CANCEL_REQUESTED', 'RECOVERY_REQUIRED')
  )`;

/**
 * An Additional System reports on its labels when it next reaches this computer, however late. When it is gone for good
 * they can be printed here: whoever chooses them and nothing else frees them. A run's own jobs wait for its recovery.
 */
export function releaseAbandonedJobs(ids: readonly string[]): void {
  const chosen = { ids: JSON.stringify(ids), cutoff: Date.now() - ABANDONED_AFTER_MS };
  const abandoned = queryValue<number>(`SELECT COUNT(*) FROM barcode_print_jobs WHERE ${ABANDONED_SQL}`, chosen);
  if (abandoned === ids.length) {
    execute(`UPDATE barcode_print_jobs SET status = 'FAILED', failure_message = @message WHERE ${ABANDONED_SQL}`, {
      ...chosen,
      message: INTERRUPTED,
    });
  }
}
