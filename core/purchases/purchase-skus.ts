import type { PurchaseLine, PurchaseLineInput } from '#common/purchases/purchase';
import { queryAll } from '#core/database/connection';

type SkuReference = Pick<
  PurchaseLine,
  'productId' | 'productCode' | 'productName' | 'productSkuId' | 'skuCode' | 'skuLabel'
>;

export type ResolvedLine = PurchaseLineInput & SkuReference;

/** Gives each line the current codes and names of its live SKU, found by id or else by SKU code. */
export function resolveItemReferences(lines: PurchaseLineInput[]): ResolvedLine[] {
  const skus = findLiveSkus(lines);
  const byId = new Map(skus.map((sku) => [sku.productSkuId, sku]));
  const byCode = new Map(skus.map((sku) => [sku.skuCode, sku]));
  return lines.map((line) => {
    const sku = byId.get(line.productSkuId ?? '') ?? byCode.get(line.skuCode ?? '');
    if (!sku) {
      throw unavailable(line);
    }
    return { ...line, ...sku };
  });
}

export function assertSkusAreLive(lines: PurchaseLine[]): void {
  const liveIds = new Set(findLiveSkus(lines).map((sku) => sku.productSkuId));
  const orphan = lines.find((line) => !liveIds.has(line.productSkuId));
  if (orphan) {
    throw unavailable(orphan);
  }
}

function unavailable(line: PurchaseLineInput): Error {
  return new Error(`Product "${line.productName}" is no longer available. Select it again before saving.`);
}

function findLiveSkus(lines: PurchaseLineInput[]): SkuReference[] {
  return queryAll<SkuReference>(
    `SELECT product.id AS productId,
            product.product_code AS productCode,
            product.product_name AS productName,
            sku.id AS productSkuId,
            sku.sku_code AS skuCode,
            sku.sku_label AS skuLabel
       FROM product_skus sku
      CROSS JOIN products product ON product.id = sku.product_id AND product.is_deleted = 0
      WHERE sku.is_deleted = 0
        AND (sku.id IN (SELECT value FROM json_each(@ids)) OR sku.sku_code IN (SELECT value FROM json_each(@codes)))`,
    {
      ids: JSON.stringify(lines.map((line) => line.productSkuId)),
      codes: JSON.stringify(lines.map((line) => line.skuCode)),
    },
  );
}
