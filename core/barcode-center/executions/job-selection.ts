import { MAX_COPIES_OVERRIDE } from '#common/labels/copy-limits';
import type { LabelJobRow } from '#common/labels/job-records';
import { isCount, listOrEmpty } from '#common/plain-values';
import { requiredText } from '#core/repositories/field-rules';
import { requireJob, wantedJobs } from '../jobs/job-rows.ts';

export const NOTHING_LEFT =
  'Nothing is left to print: these labels have since been printed or withdrawn, or their items have left the shelf.';

/** The ids of a print request in their order, without repeats. */
export function selectedJobIds(ids: unknown): string[] {
  const listed = listOrEmpty(ids);
  if (listed.length === 0) {
    throw new Error('Select at least one pending label.');
  }
  return [...new Set(listed.map((id) => requiredText(id, 'Job ID')))];
}

/**
 * The selected jobs as they will be printed, without those whose goods have left the shelf since. A copies override
 * shows in the answer but is not written here, so that a request refused later has changed nothing.
 */
export function printableJobs(ids: readonly string[], copies?: number | null): LabelJobRow[] {
  const jobs = ids.map(requireJob);
  if (copies != null) {
    assertCopiesCanBeChosen(jobs, copies);
  }
  if (!jobs.every((job) => (job.status === 'PENDING' || job.status === 'FAILED') && job.remaining_copies > 0)) {
    throw new Error('Only pending or failed labels with remaining copies can be printed.');
  }
  const wanted = wantedJobs(ids);
  if (wanted.length === 0) {
    throw new Error(NOTHING_LEFT);
  }
  return wanted.map((job) => (copies == null ? job : { ...job, requested_copies: copies, remaining_copies: copies }));
}

function assertCopiesCanBeChosen(jobs: readonly LabelJobRow[], copies: number): void {
  if (!isCount(copies, MAX_COPIES_OVERRIDE)) {
    throw new Error('Labels to print must be between 1 and 100 per selected barcode.');
  }
  if (jobs.some((job) => job.printed_copies > 0)) {
    throw new Error('Copies cannot be changed after printing has started for any selected item.');
  }
}
