import { trimmedText } from '#common/plain-values';
import { execute, queryOne } from '#core/database/connection';
import { randomIdNear } from '#core/repositories/row-id';
import { allocateBarcode } from './barcode-allocator.ts';
import { ownBarcodeSql } from './item-rules.ts';

export interface BarcodeConfig {
  barcodeMode: 'PER_ITEM' | 'PER_SKU';
  /** The value that every unit of the SKU carries in "PER_SKU" mode. */
  skuBarcode: string | null;
}

interface NewHolder {
  productItemId: string;
  productSkuId: string;
  createdAt: number;
}

export function barcodeConfigForSku(productSkuId: string): BarcodeConfig {
  const config = queryOne<BarcodeConfig>(
    `SELECT product.barcode_mode AS barcodeMode, sku.barcode_value AS skuBarcode
     FROM product_skus sku
     JOIN products product ON product.id = sku.product_id
     WHERE sku.id = ?`,
    [productSkuId],
  );
  return config ?? { barcodeMode: 'PER_ITEM', skuBarcode: null };
}

/** Gives the item a barcode of its own and answers the row's id. */
export function issueItemBarcode(holder: NewHolder): string {
  return insertBarcode(allocateBarcode(), holder);
}

/**
 * Answers the id of the one row that stands for a SKU's shared barcode. The given item becomes its holder only when
 * no item holds it: at the SKU's first receipt, or after the last holder left.
 */
export function claimSharedBarcode(skuBarcode: string | null | undefined, holder: NewHolder): string {
  const value = trimmedText(skuBarcode);
  if (value === '') {
    throw new Error('A shared SKU barcode is required before stock can be received.');
  }
  const row = queryOne<{
    id: string;
    status: string;
    holderSkuId: string | null;
  }>(
    `SELECT barcode.id, barcode.status, item.product_sku_id AS holderSkuId
     FROM barcodes barcode
     LEFT JOIN product_items item ON item.id = barcode.product_item_id
     WHERE barcode.barcode = ?`,
    [value],
  );
  if (!row) {
    return insertBarcode(value, holder);
  }
  if (row.status !== 'ACTIVE' || row.holderSkuId === null) {
    assignBarcode(row.id, holder.productItemId);
  } else if (row.holderSkuId !== holder.productSkuId) {
    throw new Error('This shared SKU barcode is already assigned to a different SKU.');
  }
  return row.id;
}

/**
 * For an item that is about to leave a SKU with a shared barcode: when it holds the row, that passes to another unit,
 * or rests as "VOID" until the SKU has one again.
 */
export function releaseSharedBarcode(productItemId: string): void {
  const held = queryOne<{ barcodeId: string; successorId: string | null }>(
    `SELECT barcode.id AS barcodeId,
            (SELECT id FROM product_items WHERE product_sku_id = item.product_sku_id AND id <> item.id) AS successorId
     FROM product_items item
     JOIN barcodes barcode ON ${ownBarcodeSql('barcode', 'item.id')}
     WHERE item.id = ?`,
    [productItemId],
  );
  if (held?.successorId) {
    assignBarcode(held.barcodeId, held.successorId);
  } else if (held) {
    execute(`UPDATE barcodes SET status = 'VOID', is_primary = 0 WHERE id = ?`, [held.barcodeId]);
  }
}

export function voidOwnBarcode(productItemId: string): void {
  execute(`UPDATE barcodes SET status = 'VOID' WHERE ${ownBarcodeSql('barcodes', '?')}`, [productItemId]);
}

function assignBarcode(barcodeId: string, productItemId: string): void {
  execute(`UPDATE barcodes SET product_item_id = ?, is_primary = 1, status = 'ACTIVE' WHERE id = ?`, [
    productItemId,
    barcodeId,
  ]);
}

function insertBarcode(value: string, holder: NewHolder): string {
  const id = randomIdNear(holder.productItemId);
  execute(
    `INSERT INTO barcodes (id, barcode, product_item_id, barcode_type, is_primary, status, created_at)
     VALUES (?, ?, ?, 'CODE128', 1, 'ACTIVE', ?)`,
    [id, value, holder.productItemId, holder.createdAt],
  );
  return id;
}
