/*
 * Carries out stock corrections through the inventory and product clients: adding, moving,
 * repricing and removing items. Paths that need a target SKU go through ensureSku, which reuses an
 * active SKU of the same combination or creates one and reloads the product. editVariants takes
 * its drafts in order and for each one moves and reprices the items before it changes the
 * quantity. Nothing here catches a failure, so a rejected request ends the run and the requests
 * before it stay done.
 */
import { inject } from '@angular/core';
import type { Product, ProductSku } from '#common/catalogue/product';
import { marginBetween } from '#common/catalogue/two-way-pricing';
import { variantKey } from '#common/catalogue/variant-key';
import { MOST_ITEMS_PER_UPDATE, type UpdateItemsResult } from '#common/inventory/stock-changes';
import { InventoryClient } from '#screens/shared/clients/inventory-client';
import { ProductClient } from '#screens/shared/clients/product-client';
import { type BatchItem, isLabelled } from '#screens/shared/stock/batch-items';
import { refuseUnwantedStock } from '#screens/shared/stock/unwanted-stock';
import { ProductDetailsStore } from '../product-details-store';
import { changedPrices, combinationOf, isMoved, pricesOf, type StockDraft } from './stock-drafts';
import { availableItems, type PriceName } from './stock-nodes';
import { StockTreeStore } from './stock-tree-store';

/** What the editor of one item changes. */
export interface ItemFields extends Record<PriceName, number> {
  targetProductSkuId: string;
}

/** The requests that carry out a checked correction, strictly one after another. */
export class StockRequests {
  private readonly products = inject(ProductClient);
  private readonly inventory = inject(InventoryClient);
  private readonly details = inject(ProductDetailsStore);
  private readonly tree = inject(StockTreeStore);

  async addStock(product: Product, draft: StockDraft) {
    const wanted = [this.existingSku(draft)?.id];
    // Checks batches fetched just now, and before ensureSku, so that a check that throws leaves no
    // newly created SKU behind.
    refuseUnwantedStock(await this.inventory.getStockBatches(product.id), draft.sourceId, wanted);
    const sku = await this.ensureSku(product, draft);
    return this.addItems(sku, draft.quantity ?? 0, draft, 'Added from Product Details hierarchy');
  }

  /**
   * Not a plain read: it creates the SKU when the draft's combination has none yet.
   */
  async itemFieldsOf(product: Product, draft: StockDraft): Promise<ItemFields> {
    const { id: targetProductSkuId } = await this.ensureSku(product, draft);
    return { ...pricesOf(draft), targetProductSkuId };
  }

  /**
   * Sends only the fields present in changes, but asks for a new label in any case.
   */
  correctItem(item: BatchItem, changes: Partial<ItemFields>): Promise<UpdateItemsResult> {
    return this.inventory.updateItems({
      productItemIds: [item.id],
      ...changes,
      reason: `Physical item correction from Product Details · ${item.barcode}`,
      reprint: true,
    });
  }

  async editVariants(product: Product, drafts: readonly StockDraft[]) {
    const updates: UpdateItemsResult[] = [];
    const voidBarcodes: string[] = [];
    for (const draft of drafts) {
      // Looked up in the whole tree, since a search may hide some of the variant's items and the
      // quantity would then be compared with too few. A draft whose variant is gone is skipped.
      const variant = this.tree.wholeVariant(draft.source.skuId);
      if (variant) {
        // Both steps share this list, taken before any move: the quantity is compared with what
        // the source SKU held, and surplus units are removed by item id even after they have
        // moved.
        const items = availableItems(variant);
        updates.push(...(await this.moveAndReprice(product, draft, items)));
        voidBarcodes.push(...(await this.changeQuantity(product, draft, items)));
      }
    }
    return { updates, voidBarcodes };
  }

  /** Answers the barcodes of the labels that hang on goods and are void now. */
  async removeItems(items: readonly BatchItem[], reason: string): Promise<string[]> {
    const voidBarcodes: string[] = [];
    for (const item of items) {
      const { barcode, labelWasPrinted } = await this.removeItem(item, reason);
      // A barcode shared within the batch is not one item's own, so removing a unit does not
      // report it as void.
      if (labelWasPrinted && !item.batch.sharesBarcode) {
        voidBarcodes.push(barcode);
      }
    }
    return voidBarcodes;
  }

  removeItem(item: BatchItem, reason: string) {
    return this.inventory.removeItem({ productItemId: item.id, reason });
  }

  private async moveAndReprice(product: Product, draft: StockDraft, items: BatchItem[]): Promise<UpdateItemsResult[]> {
    const prices = changedPrices(draft);
    const move = isMoved(draft) ? moveTo(await this.ensureSku(product, draft), draft.source.skuId) : {};
    // moveTo leaves the key out when the target is the current SKU, so the presence of the key
    // tells a real move.
    const moves = 'targetProductSkuId' in move;
    // Compares with each item's own batch, as batches of one SKU can differ in price. A price that
    // was not changed falls back to the batch's own and counts as equal. With a new selling price
    // of 120, items from a batch at 100 are sent and those from a batch at 120 are not.
    const isRepriced = ({ batch }: BatchItem) =>
      (prices.purchasePrice ?? batch.purchaseCost) !== batch.purchaseCost ||
      (prices.sellingPrice ?? batch.sellingPrice) !== batch.sellingPrice;
    const ids = items.filter((item) => moves || isRepriced(item)).map(({ id }) => id);
    const reason = `Product details hierarchy edit · ${draft.source.skuLabel}`;
    // A label does not show the cost.
    const change = { ...prices, ...move, reason, reprint: moves || 'sellingPrice' in prices };
    const updates: UpdateItemsResult[] = [];
    // splice takes the ids off the list, which ends the loop. With a limit of 100, 250 ids would
    // go out as 100, 100 and 50; with no ids no request is made.
    while (ids.length > 0) {
      updates.push(
        await this.inventory.updateItems({ ...change, productItemIds: ids.splice(0, MOST_ITEMS_PER_UPDATE) }),
      );
    }
    return updates;
  }

  private async changeQuantity(product: Product, draft: StockDraft, items: BatchItem[]): Promise<string[]> {
    // An empty quantity counts as 0 and so removes all the available items; drafts must be checked
    // before they get here.
    const quantity = draft.quantity ?? 0;
    if (quantity > items.length) {
      const sku = await this.ensureSku(product, draft);
      // The count is that of the source SKU, so it says nothing about another target and is sent
      // only when the units stay with the same SKU.
      const expectedAvailable = sku.id === draft.source.skuId ? items.length : undefined;
      const cause = 'Quantity increased from Product Details';
      await this.addItems(sku, quantity - items.length, draft, cause, expectedAvailable);
      return [];
    }
    // Of units that are all alike one that hangs is missing, as the labels that wait are for the others.
    const hangs = (item: BatchItem) => Number(item.batch.sharesBarcode && isLabelled(item));
    // The sort is stable and puts the units that hang at the end, so they are the first to go. Of
    // five items with a quantity of 3, the fifth is removed and then the fourth. An unchanged
    // quantity leaves no surplus and sends nothing.
    const hangingLast = items.toSorted((first, second) => hangs(first) - hangs(second));
    const surplus = hangingLast.slice(quantity).reverse();
    return this.removeItems(surplus, `Quantity reduced from Product Details · ${draft.source.skuLabel}`);
  }

  private addItems(sku: ProductSku, quantity: number, draft: StockDraft, cause: string, expectedAvailable?: number) {
    const reason = `${cause} · ${sku.skuLabel}`;
    const { sourceId } = draft;
    const units = { productSkuId: sku.id, quantity, ...pricesOf(draft) };
    return this.inventory.addItems({ ...units, reason, sourceId, expectedAvailable });
  }

  /**
   * Inactive SKUs are passed over, so a combination that has only an inactive one counts as
   * missing.
   */
  private existingSku(draft: StockDraft): ProductSku | undefined {
    const key = variantKey(combinationOf(draft));
    return this.details.skus().find((sku) => sku.isActive && variantKey(sku) === key);
  }

  private async ensureSku(product: Product, draft: StockDraft): Promise<ProductSku> {
    const existing = this.existingSku(draft);
    if (existing) {
      return existing;
    }
    const { purchasePrice, sellingPrice } = pricesOf(draft);
    // The margin is held at 0 when the selling price is below the purchase price, where it would
    // be negative.
    const created = await this.products.createVariantSku(product.id, {
      ...combinationOf(draft),
      purchasePrice,
      sellingPrice,
      marginPercent: Math.max(0, marginBetween(purchasePrice, sellingPrice)),
      mrp: sellingPrice,
      gstRate: product.gstRate,
    });
    // existingSku reads the store, so the reload lets a later draft with the same combination find
    // this SKU instead of creating it again.
    await this.details.reloadProduct();
    return created;
  }
}

/**
 * Answers an empty object rather than an undefined id, so that spreading it adds no key to the
 * request.
 */
function moveTo(target: ProductSku, currentSkuId: string): { targetProductSkuId?: string } {
  return target.id === currentSkuId ? {} : { targetProductSkuId: target.id };
}
