import type { StockBatch } from '#common/inventory/stock-records';
import { queryAll } from '#core/database/connection';
import { InventoryRepository } from '#core/inventory/inventory-repository';

interface Sku {
  id: string;
}

export interface StockedUnit {
  id: string;
  /** Empty for a unit without an active barcode of its own. */
  barcode: string;
}

export function inventory(): InventoryRepository {
  return InventoryRepository.getInstance();
}

/** The nth unit of the SKU in the order of creation, counted from 0. */
export function unitOf(sku: Sku, position: number): StockedUnit {
  const unit = unitsOf(sku)[position];
  if (!unit) {
    throw new Error(`The SKU has no unit ${position}.`);
  }
  return unit;
}

export function unitsOf(sku: Sku): StockedUnit[] {
  return queryAll<StockedUnit>(
    `SELECT item.id, COALESCE(barcode.barcode, '') AS barcode
     FROM product_items item
     LEFT JOIN barcodes barcode ON barcode.product_item_id = item.id AND barcode.status = 'ACTIVE'
     WHERE item.product_sku_id = ?
     ORDER BY item.item_code`,
    [sku.id],
  );
}

/** The SKU's first batch. */
export function batchOf(sku: Sku): StockBatch {
  const batch = inventory()
    .getStockBatches()
    .find((candidate) => candidate.productSkuId === sku.id);
  if (!batch) {
    throw new Error('The SKU has no stock batch.');
  }
  return batch;
}

/** In the order of queueing. */
export function labelJobs(): Record<string, unknown>[] {
  return queryAll('SELECT * FROM barcode_print_jobs ORDER BY rowid');
}
