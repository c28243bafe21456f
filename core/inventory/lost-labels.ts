import { randomUUID } from 'node:crypto';
import type { LostLabelsInput, LostLabelsResult } from '#common/inventory/stock-changes';
import { MAX_JOB_COPIES } from '#common/labels/copy-limits';
import { isCount } from '#common/plain-values';
import { BarcodeCenterService } from '#core/barcode-center/barcode-center-service';
import { requireJob } from '#core/barcode-center/jobs/job-rows';
import { insertRow, queryOne, transaction } from '#core/database/connection';
import { allocateBarcode } from '#core/stock/barcode-allocator';
import { requireChosen, requirePrice } from './input-checks.ts';
import { adjustableItemsOfBatch } from './inventory-item.ts';

const NO_BATCH_SELECTED = 'Select the exact product, variant and stock source.';

type ExactBatch = Omit<LostLabelsInput, 'copies' | 'requestedBy'>;

interface PrintedItem {
  productItemId: string;
  printedJobId: string;
}

interface Pool {
  poolId: string;
  scanCode: string;
  reused: boolean;
}

/**
 * For units that lost their labels and can no longer be told apart: queues labels that all show one scan code, which
 * the till resolves to any available unit of the batch. No stock changes.
 */
export function replaceLostLabels(input: LostLabelsInput): LostLabelsResult {
  const batch = requireExactBatch(input);
  const { copies, requestedBy = null } = input;
  if (!isCount(copies)) {
    throw new Error('Number of lost labels must be at least 1.');
  }

  return transaction(() => {
    const items = printedAvailableItems(batch);
    const [representative] = items;
    if (!representative) {
      throw new Error('Initial labels have not been printed yet. Use Barcode Center Initial Print.');
    }
    if (copies > items.length) {
      throw new Error(`Only ${items.length} eligible printed ProductItems are available in this stock scope.`);
    }
    const pool = findPool(batch) ?? createPool(batch);
    const jobIds = queueLabels(pool, representative, copies, requestedBy);
    recordRequest(pool, copies, requestedBy);
    return { ...pool, jobIds, availableCount: items.length };
  });
}

function requireExactBatch(input: LostLabelsInput): ExactBatch {
  return {
    productId: requireChosen(input.productId, NO_BATCH_SELECTED),
    productSkuId: requireChosen(input.productSkuId, NO_BATCH_SELECTED),
    sourceType: requireChosen(input.sourceType, NO_BATCH_SELECTED),
    sourceId: requireChosen(input.sourceId, NO_BATCH_SELECTED),
    purchasePrice: requirePrice(input.purchasePrice, 'Purchase price'),
    sellingPrice: requirePrice(input.sellingPrice, 'Selling price'),
  };
}

/** In the order of receipt. */
function printedAvailableItems(batch: ExactBatch): PrintedItem[] {
  return adjustableItemsOfBatch(batch.productId, batch).flatMap(({ id, printedJobId }) =>
    printedJobId === null ? [] : { productItemId: id, printedJobId },
  );
}

function findPool(batch: ExactBatch): Pool | undefined {
  const pool = queryOne<Omit<Pool, 'reused'>>(
    `SELECT id AS poolId, scan_code AS scanCode
     FROM shared_barcode_pools
     WHERE active = 1 AND product_id = @productId AND product_sku_id = @productSkuId
       AND source_type = @sourceType AND source_id = @sourceId
       AND purchase_price_snapshot = @purchasePrice AND selling_price_snapshot = @sellingPrice`,
    batch,
  );
  return pool && { ...pool, reused: true };
}

function createPool(batch: ExactBatch): Pool {
  const pool = { poolId: randomUUID(), scanCode: allocateBarcode(), reused: false };
  const now = Date.now();
  insertRow('shared_barcode_pools', {
    id: pool.poolId,
    scan_code: pool.scanCode,
    product_id: batch.productId,
    product_sku_id: batch.productSkuId,
    source_type: batch.sourceType,
    source_id: batch.sourceId,
    purchase_price_snapshot: batch.purchasePrice,
    selling_price_snapshot: batch.sellingPrice,
    active: 1,
    created_at: now,
    updated_at: now,
  });
  return pool;
}

function queueLabels(pool: Pool, item: PrintedItem, copies: number, requestedBy: string | null): string[] {
  const firstLabel = requireJob(item.printedJobId);
  const jobIds: string[] = [];
  for (let remaining = copies; remaining > 0; remaining -= MAX_JOB_COPIES) {
    const job = BarcodeCenterService.getInstance().createSharedLabelJob({
      productItemId: item.productItemId,
      barcodeId: firstLabel.barcode_id,
      poolId: pool.poolId,
      scanCode: pool.scanCode,
      reprint: pool.reused,
      copies: Math.min(MAX_JOB_COPIES, remaining),
      requestedBy,
    });
    jobIds.push(job.id);
  }
  return jobIds;
}

function recordRequest(pool: Pool, copies: number, requestedBy: string | null): void {
  insertRow('shared_barcode_audit', {
    id: randomUUID(),
    pool_id: pool.poolId,
    event_type: pool.reused ? 'SHARED_LABEL_REPRINT' : 'SHARED_LABEL_CREATED',
    copies,
    reason: 'Original labels lost / identities unknown',
    requested_by: requestedBy,
    created_at: Date.now(),
  });
}
