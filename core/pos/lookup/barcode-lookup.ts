import { barcodeLookupCandidates } from '#common/barcodes/barcode-normalizer';
import type { ItemState } from '#common/inventory/stock-records';
import { type BarcodeMatch, offeredPrice } from '#common/sales/lookup-candidate';
import { queryOne, queryValue } from '#core/database/connection';
import { itemBarcodeSql } from '#core/stock/item-rules';
import { getCandidate, pricedAtItem } from './candidates.ts';
import { uniqueNumericAlias } from './numeric-alias.ts';
import { IS_AVAILABLE_SQL, SCANNED_STATUS_SQL } from './sale-status.ts';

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

export function lookupBarcode(scannedValue: string, excludedItemIds: string[]): BarcodeMatch | null {
  const values = barcodeLookupCandidates(scannedValue);
  for (const value of values) {
    const match = lookupBarcodeCandidate(value, excludedItemIds);
    if (match) {
      return match;
    }
  }
  return lookupUniqueNumericAlias(values, excludedItemIds);
}

function lookupUniqueNumericAlias(values: string[], excludedItemIds: string[]): BarcodeMatch | null {
  const alias = uniqueNumericAlias(values);
  return alias === null ? null : lookupBarcodeCandidate(alias, excludedItemIds);
}

function lookupBarcodeCandidate(value: string, excludedItemIds: string[]): BarcodeMatch | null {
  const sku = findSkuByBarcode(value);
  // One unit holds the row of a barcode that all units of the SKU carry, but a scan does not mean that unit.
  const item = sku?.unitsShareBarcode ? undefined : findItemByBarcode(value);
  if (item) {
    return itemMatch(item, item.barcode, 'CANONICAL');
  }
  const poolId = queryValue<string>('SELECT id FROM shared_barcode_pools WHERE scan_code = ? AND active = 1', [value]);
  if (poolId) {
    return itemMatch(oldestItemOfPool(poolId, excludedItemIds), value, 'SHARED');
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

/** A replacement label names a stock batch, not a unit. */
function oldestItemOfPool(poolId: string, excludedItemIds: string[]): ScannedItem {
  const item = queryOne<ScannedItem>(
    `SELECT item.id, sku.id AS skuId, ${itemBarcodeSql('item')} AS barcode, 'AVAILABLE' AS status
     FROM shared_barcode_pools pool
     CROSS JOIN product_skus sku ON sku.id = pool.product_sku_id
     CROSS JOIN product_items item ON item.product_sku_id = sku.id
     WHERE pool.id = @poolId
       AND +item.product_id = pool.product_id
       AND +item.source_type = pool.source_type
       AND +item.source_id = pool.source_id
       AND COALESCE(item.purchase_price_snapshot, sku.purchase_price) IS pool.purchase_price_snapshot
       AND COALESCE(item.selling_price_snapshot, sku.selling_price) IS pool.selling_price_snapshot
       AND item.id NOT IN (SELECT value FROM json_each(@excluded))
       AND ${IS_AVAILABLE_SQL}
     ORDER BY item.created_at, item.id
     LIMIT 1`,
    { poolId, excluded: JSON.stringify(excludedItemIds) },
  );
  if (!item) {
    throw new Error('No available inventory remains for this shared barcode.');
  }
  return item;
}

function itemMatch(item: ScannedItem, barcode: string, barcodeType: BarcodeMatch['barcodeType']): BarcodeMatch | null {
  const candidate = getCandidate(item.skuId);
  if (!candidate) {
    return null;
  }
  return {
    ...pricedAtItem(candidate, item.id),
    barcode,
    barcodeType,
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
