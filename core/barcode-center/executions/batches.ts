import { LABEL_BATCH_SIZES } from '#common/labels/execution-records';
import type { LabelData } from '#common/labels/label-data';
import { isCount, isOneOf, sum } from '#common/plain-values';
import { queryValue, updateRow } from '#core/database/connection';

const DEFAULT_BATCH_SIZE = 20;

/** Some copies of one job's label. */
export interface JobShare {
  jobId: string;
  copies: number;
}

export interface JobCopies extends JobShare {
  data: LabelData;
}

export function getBatchSize(): number {
  return queryValue<number>('SELECT batch_size FROM barcode_print_settings WHERE id = 1') ?? DEFAULT_BATCH_SIZE;
}

export function setBatchSize(batchSize: number): { batchSize: number } {
  if (!isOneOf(LABEL_BATCH_SIZES, batchSize)) {
    throw new Error('Batch size must be 10, 20, 25, 50, or 100.');
  }
  updateRow('barcode_print_settings', 1, { batch_size: batchSize, updated_at: Date.now() });
  return { batchSize };
}

/** Whole rows only: the next batch starts on a fresh row, so a split row would leave blank labels on the roll. */
export function physicalBatchSize(batchSize: number, columnCount: number): number {
  return isCount(columnCount) ? Math.max(columnCount, batchSize - (batchSize % columnCount)) : batchSize;
}

export function labelCount(jobs: readonly { copies: number }[]): number {
  return sum(jobs, (job) => job.copies);
}

/**
 * Deals the jobs' copies into batches, in order. Each batch is filled only when it is asked for, so a job that is
 * no longer wanted by then leaves no gap in a row.
 */
export function* batchesOf<Share extends JobShare>(
  jobs: readonly Share[],
  batchSize: number,
  isWanted: (jobId: string) => boolean = () => true,
): Generator<Share[]> {
  let batch: Share[] = [];
  for (const job of jobs) {
    let left = job.copies;
    while (left > 0 && isWanted(job.jobId)) {
      const copies = Math.min(left, batchSize - labelCount(batch));
      batch.push({ ...job, copies });
      left -= copies;
      if (labelCount(batch) === batchSize) {
        yield batch;
        batch = [];
      }
    }
  }
  if (batch.length > 0) {
    yield batch;
  }
}
