/*
 * Holds what the details page knows of one product: the record, its stock batches, the names of
 * its masters and the figures derived from them. load() sets the product id first, because the
 * reloads, the figures and the deletion all use it. The product is fetched before the rest, as the
 * master ids come from it. Histories and counts are computed from the signals, so a reload of
 * product or batches is enough to refresh them. Failures end up in feedback, which the views can
 * show.
 */
import { computed, inject, Injectable, signal } from '@angular/core';
import type { Master } from '#common/catalogue/master';
import type { Product, ProductDeletePreview } from '#common/catalogue/product';
import type { StockBatch } from '#common/inventory/stock-records';
import { sum } from '#common/plain-values';
import { InventoryClient } from '#screens/shared/clients/inventory-client';
import { MasterClient } from '#screens/shared/clients/master-client';
import { ProductClient } from '#screens/shared/clients/product-client';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { NO_VALUE } from '#screens/shared/format/numbers';
import { Busy } from '#screens/shared/state/busy';
import { Feedback } from '#screens/shared/state/feedback';
import { summarizeProductItems } from '#screens/shared/stock/product-item-summary';
import { CatalogueRights } from '../shared/catalogue-rights';
import { OpenKeys } from '../shared/open-keys';
import { choicesOfVariants, distinctChoices, searchActiveMasters } from '../shared/variant-choices';
import { buildPurchaseHistory, buildSupplierHistory } from './product-history';

@Injectable()
export class ProductDetailsStore {
  private readonly products = inject(ProductClient);
  private readonly masters = inject(MasterClient);
  private readonly inventory = inject(InventoryClient);
  private readonly boxes = inject(MessageBoxes);
  private readonly rights = inject(CatalogueRights);
  private readonly activeColors = signal<readonly Master[]>([]);
  private readonly activeSizes = signal<readonly Master[]>([]);
  /**
   * A plain field, not a signal: a change of id alone recomputes nothing.
   */
  private productId = '';

  readonly feedback = new Feedback();
  readonly deleting = new Busy();
  /**
   * Starts as true and is lowered at the end of load(). This class never raises it again, so later
   * reloads do not bring the loading state back.
   */
  readonly loading = signal(true);
  readonly product = signal<Product | null>(null);
  readonly inventoryBatches = signal<readonly StockBatch[]>([]);
  readonly masterNames = signal({ category: NO_VALUE, brand: NO_VALUE, unit: NO_VALUE });
  readonly expandedPurchaseIds = new OpenKeys();

  readonly skus = computed(() => this.product()?.skus ?? []);
  /** The active masters, and those of the product's own variants that are no longer active. */
  readonly colors = computed(() =>
    distinctChoices([...this.activeColors(), ...choicesOfVariants(this.skus(), 'COLOR')]),
  );
  /**
   * Built like colors, so a variant whose size has been retired still finds its own size among the
   * choices.
   */
  readonly sizes = computed(() => distinctChoices([...this.activeSizes(), ...choicesOfVariants(this.skus(), 'SIZE')]));
  readonly purchaseHistory = computed(() => buildPurchaseHistory(this.inventoryBatches()));
  /**
   * Built on the purchase history and not on the batches, so both histories group the same
   * purchases.
   */
  readonly supplierHistory = computed(() => buildSupplierHistory(this.purchaseHistory()));
  readonly figures = computed(() => {
    const skus = this.skus();
    // The summary is keyed by product id. Without stock there is no entry, and the three item
    // counts below fall back to 0.
    const stock = summarizeProductItems(this.inventoryBatches()).get(this.productId);
    return {
      skuCount: skus.length,
      activeSkuCount: skus.filter((sku) => sku.isActive).length,
      barcodeCount: skus.filter((sku) => sku.barcodeValue).length,
      averagePurchasePrice: sum(skus, (sku) => sku.purchasePrice) / (skus.length || 1),
      averageSellingPrice: sum(skus, (sku) => sku.sellingPrice) / (skus.length || 1),
      physicalItemCount: stock?.physicalItems ?? 0,
      availableItemCount: stock?.available ?? 0,
      pendingLabelCount: stock?.pendingLabels ?? 0,
    };
  });

  async load(productId: string): Promise<void> {
    this.productId = productId;
    await this.feedback.attempt('Unable to load product details.', async () => {
      await this.reloadProduct();
      const product = this.product();
      if (product) {
        // Neither call depends on the other, so they run side by side, and both are skipped if
        // there is no product.
        await Promise.all([this.loadMasters(product), this.reloadBatches()]);
      } else {
        this.feedback.refuse('The selected product could not be found.');
      }
    });
    this.loading.set(false);
  }

  async reloadProduct(): Promise<void> {
    // A lookup that finds nothing keeps the product already held. On a first load that is null,
    // which load() then reports as not found.
    this.product.set((await this.products.getById(this.productId)) ?? this.product());
  }

  async reloadBatches(): Promise<void> {
    this.inventoryBatches.set(await this.inventory.getStockBatches(this.productId));
  }

  /** Answers whether the product is gone. */
  async deleteProduct(): Promise<boolean | undefined> {
    if (!this.rights.deleteProducts()) {
      // False covers a missing right, a blocked deletion, a declined question and a failure.
      // Undefined can come only from deleting.run.
      return false;
    }
    return this.deleting.run(async () => {
      this.feedback.clear();
      try {
        // The await inside the try is needed: without it a rejected promise would leave the method
        // past the catch.
        return await this.confirmAndDelete(await this.products.getDeletePreview(this.productId));
      } catch (failure) {
        this.feedback.fail(failure, 'Unable to delete product.');
        return false;
      }
    });
  }

  private async confirmAndDelete(preview: ProductDeletePreview): Promise<boolean> {
    // The blockers are settled before the question, so nobody is asked to confirm a deletion that
    // cannot happen.
    if (!preview.canDelete) {
      this.feedback.refuse(`This product cannot be permanently deleted. ${preview.blockers.join(' ')}`);
      return false;
    }
    const question = [
      `Delete ${preview.productName} permanently?`,
      '',
      `Opening stock: ${preview.openingStockUnits} unit(s)`,
      `Physical items: ${preview.physicalItems}`,
      `Barcodes: ${preview.barcodes}`,
      '',
      'The unused opening stock, inventory items and barcode records will be removed. This cannot be undone.',
    ];
    const confirmed = await this.boxes.confirm(question.join('\n'), { danger: true });
    if (confirmed) {
      await this.products.deleteUnused(this.productId);
    }
    // Reached with true only after deleteUnused has finished, since a failure there throws to
    // deleteProduct().
    return confirmed;
  }

  private async loadMasters(product: Product): Promise<void> {
    // A null id sends no request. It gives NO_VALUE, as do an id without a master and a master
    // with an empty name.
    const nameOf = async (id: string | null) => (id && (await this.masters.getById(id))?.name) || NO_VALUE;
    // One failed lookup rejects the whole group before any signal is set, so names and choices are
    // replaced together or not at all.
    const [category, brand, unit, colors, sizes] = await Promise.all([
      nameOf(product.categoryId),
      nameOf(product.brandId),
      nameOf(product.unitId),
      searchActiveMasters(this.masters, 'COLOR'),
      searchActiveMasters(this.masters, 'SIZE'),
    ]);
    this.masterNames.set({ category, brand, unit });
    this.activeColors.set(colors);
    this.activeSizes.set(sizes);
  }
}
