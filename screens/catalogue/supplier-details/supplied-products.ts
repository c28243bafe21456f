import type { Purchase } from '#common/purchases/purchase';

export interface SuppliedProduct {
  productId: string;
  productCode: string;
  productName: string;
  skuIds: Set<string>;
  totalReceived: number;
  latestPurchaseDate: string;
  latestPurchaseCost: number;
}

/** Newest first. */
export function completedPurchases(purchases: readonly Purchase[]): Purchase[] {
  return purchases
    .filter(({ status }) => status === 'VERIFIED' || status === 'POSTED')
    .sort(
      (left, right) =>
        Date.parse(right.purchaseDate) - Date.parse(left.purchaseDate) || right.createdAt - left.createdAt,
    );
}

/** The history is newest first, so a product's first line gives its latest date and cost. */
export function suppliedProducts(history: readonly Purchase[]): SuppliedProduct[] {
  const products = new Map<string, SuppliedProduct>();
  for (const { items, purchaseDate } of history) {
    for (const { productId, productCode, productName, productSkuId, quantity, purchasePrice } of items) {
      const product = products.get(productId) ?? {
        productId,
        productCode,
        productName,
        skuIds: new Set(),
        totalReceived: 0,
        latestPurchaseDate: purchaseDate,
        latestPurchaseCost: purchasePrice,
      };
      product.skuIds.add(productSkuId);
      product.totalReceived += quantity;
      products.set(productId, product);
    }
  }
  return [...products.values()];
}
