import { MAX_COPIES_OVERRIDE } from '#common/labels/copy-limits';
import type { LabelJobRow } from '#common/labels/job-records';
import { isCount, listOrEmpty } from '#common/plain-values';
import { requireJob, wantedJobs } from '../jobs/job-rows.ts';
import { requiredId } from '../request-values.ts';

export const NOTHING_LEFT =
  'Nothing is left to print: these labels have since been printed or withdrawn, or their items have left the shelf.';

/** The ids of a print request in their order, without repeats. */
export function selectedJobIds(ids: unknown): string[] {
  const listed = listOrEmpty(ids);
  if (listed.length === 0) {
    throw new Error('Select at least one pending label.');
  }
  return [...new Set(listed.map((id) => requiredId(id, 'Job ID')))];
}

/**
 * The selected jobs as they will be printed, without those whose goods have left the shelf since. A copies override
 * shows in the answer but is not written here, so that a request refused later has changed nothing.
 */
export function printableJobs(ids: readonly string[], copiesOverride?: number | null): LabelJobRow[] {
  const jobs = copiesOverride == null ? ids.map(requireJob) : withCopies(ids, copiesOverride);
  if (!jobs.every((job) => (job.status === 'PENDING' || job.status === 'FAILED') && job.remaining_copies > 0)) {
    throw new Error('Only pending or failed labels with remaining copies can be printed.');
  }
  const wantedIds = new Set(wantedJobs(ids).map((job) => job.id));
  if (wantedIds.size === 0) {
    throw new Error(NOTHING_LEFT);
  }
  return jobs.filter((job) => wantedIds.has(job.id));
}

/** The columns that store a job's copies, overridden or not. */
export function copiesColumns({ requested_copies, remaining_copies }: LabelJobRow) {
  return { requested_copies, remaining_copies };
}

function withCopies(ids: readonly string[], copies: number): LabelJobRow[] {
  if (!isCount(copies, MAX_COPIES_OVERRIDE)) {
    throw new Error('Labels to print must be between 1 and 100 per selected barcode.');
  }
  const jobs = ids.map(requireJob);
  if (jobs.some((job) => job.printed_copies > 0)) {
    throw new Error('Copies cannot be changed after printing has started for any selected item.');
  }
  return jobs.map((job) => ({ ...job, requested_copies: copies, remaining_copies: copies }));
}
