import type { ItemState } from '#common/inventory/stock-records';
import { type BarcodeMatch, offeredPrice } from '#common/sales/lookup-candidate';
import { queryAll, queryOne } from '#core/database/connection';
import { printedJobSql } from '#core/stock/item-labels';
import { findByScan } from '#core/stock/scanned-code';
import { getCandidate, pricedAtItem } from './candidates.ts';
import { POOL_UNITS_SQL } from './pool-units.ts';
import { SCANNED_STATUS_SQL } from './sale-status.ts';

interface ScannedItem {
  id: string;
  skuId: string;
  barcode: string;
  status: ItemState;
}

interface ScannedSku {
  id: string;
  unitsShareBarcode: number;
}

interface Pool {
  id: string;
  skuId: string;
}

export function lookupBarcode(scannedValue: string, excludedItemIds: string[]): BarcodeMatch | null {
  return findByScan(scannedValue, (value) => lookupBarcodeCandidate(value, excludedItemIds)) ?? null;
}

function lookupBarcodeCandidate(value: string, excludedItemIds: string[]): BarcodeMatch | null {
  const sku = findSkuByBarcode(value);
  // One unit holds the row of a barcode that all units of the SKU carry, but a scan does not mean that unit.
  const item = sku?.unitsShareBarcode ? undefined : findItemByBarcode(value);
  if (item) {
    return itemMatch(item);
  }
  const pool = queryOne<Pool>(
    `SELECT id, product_sku_id AS skuId FROM shared_barcode_pools WHERE scan_code = ? AND active = 1`,
    [value],
  );
  if (pool) {
    return poolMatch(pool, value, excludedItemIds);
  }
  return sku ? skuMatch(sku, value, excludedItemIds) : null;
}

/** A removed variant still answers to its shared barcode: a unit of it may have been returned since. */
function findSkuByBarcode(value: string): ScannedSku | undefined {
  return queryOne<ScannedSku>(
    `SELECT sku.id, product.barcode_mode = 'PER_SKU' AS unitsShareBarcode
     FROM product_skus sku
     CROSS JOIN products product ON product.id = sku.product_id
     WHERE sku.barcode_value = ? COLLATE NOCASE AND (sku.is_deleted = 0 OR unitsShareBarcode)
     ORDER BY sku.is_deleted
     LIMIT 1`,
    [value],
  );
}

function findItemByBarcode(value: string): ScannedItem | undefined {
  return queryOne<ScannedItem>(
    `SELECT item.id, item.product_sku_id AS skuId, scanned.barcode, ${SCANNED_STATUS_SQL} AS status
     FROM barcodes scanned
     CROSS JOIN product_items item ON item.id = scanned.product_item_id
     WHERE scanned.barcode = ? COLLATE NOCASE AND +scanned.status = 'ACTIVE'
     ORDER BY scanned.is_primary DESC, scanned.created_at
     LIMIT 1`,
    [value],
  );
}

/**
 * A replacement label hangs in place of a printed one, so the units of its batch that still wait for their first come
 * behind the others. An edited bill may have sold ones back, so a batch without a free unit is answered too.
 */
function poolMatch({ id, skuId }: Pool, scanCode: string, excludedItemIds: string[]): BarcodeMatch | null {
  const candidate = getCandidate(skuId);
  if (!candidate) {
    return null;
  }
  const units = queryAll<{ id: string; lacksLabel: 0 | 1 }>(
    `SELECT item.id, ${printedJobSql('item')} IS NULL AS lacksLabel ${POOL_UNITS_SQL} AND pool.id = ?`,
    [id],
  );
  const lacksLabel = new Map(units.map((unit) => [unit.id, unit.lacksLabel]));
  const freeOfBatch = [0, 1].flatMap((lack) =>
    candidate.availableItems.filter((unit) => lacksLabel.get(unit.productItemId) === lack),
  );
  const next = freeOfBatch.find((unit) => !excludedItemIds.includes(unit.productItemId));
  return {
    ...candidate,
    sellingPrice: (next ?? candidate).sellingPrice,
    availableItems: [...new Set([...freeOfBatch, ...candidate.availableItems])],
    batchItemIds: units.map((unit) => unit.id),
    barcode: scanCode,
    barcodeType: 'SHARED',
    canonicalBarcode: next?.barcode ?? null,
    matchedProductItemId: next?.productItemId ?? null,
    itemStatus: next ? 'AVAILABLE' : null,
  };
}

function itemMatch(item: ScannedItem): BarcodeMatch | null {
  const candidate = getCandidate(item.skuId);
  if (!candidate) {
    return null;
  }
  return {
    ...pricedAtItem(candidate, item.id),
    barcode: item.barcode,
    barcodeType: 'CANONICAL',
    canonicalBarcode: item.barcode,
    matchedProductItemId: item.id,
    itemStatus: item.status,
  };
}

function skuMatch(sku: ScannedSku, barcode: string, excludedItemIds: string[]): BarcodeMatch | null {
  const candidate = getCandidate(sku.id);
  if (!candidate) {
    return null;
  }
  return {
    ...candidate,
    sellingPrice: sku.unitsShareBarcode ? offeredPrice(candidate, excludedItemIds) : candidate.sellingPrice,
    barcode,
    barcodeType: 'CANONICAL',
    canonicalBarcode: null,
    matchedProductItemId: null,
    itemStatus: null,
  };
}
