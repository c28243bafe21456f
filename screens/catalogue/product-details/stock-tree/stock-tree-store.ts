/*
 * Keeps the stock tree of one product together with the search text, the open rows and the focused
 * item. The full tree is computed from the batches and SKUs of the details store, and the shown
 * tree from the full one and the search, so typing does not rebuild the full tree. A scanned code
 * is looked up in the whole stock, and a match ends in focus, which opens the rows down to the
 * item.
 */
import { computed, inject, Injectable, signal } from '@angular/core';
import { bestScannedMatches, scannedCodeCandidates } from '#screens/shared/stock/barcode-candidates';
import { barcodeOf, type BatchItem, itemsOfBatches } from '#screens/shared/stock/batch-items';
import { OpenKeys } from '../../shared/open-keys';
import { ProductDetailsStore } from '../product-details-store';
import { buildModelGroups, colorGroups, filterModelGroups, isExpandable, type StockVariantNode } from './stock-nodes';

/** The product's stock by model, color and size: what the search leaves of it, and which rows are open. */
@Injectable()
export class StockTreeStore {
  private readonly details = inject(ProductDetailsStore);
  private readonly allInventoryVariantGroups = computed(() =>
    buildModelGroups(this.details.inventoryBatches(), this.details.skus()),
  );
  private readonly allVariants = computed(() => this.allInventoryVariantGroups().flatMap((model) => model.variants));

  readonly variantSearch = signal('');
  readonly focusedPhysicalItemId = signal<string | null>(null);
  readonly expandedModelKeys = new OpenKeys();
  readonly expandedColorKeys = new OpenKeys();
  readonly expandedVariantKeys = new OpenKeys();
  readonly inventoryVariantGroups = computed(() => {
    const { brand, category } = this.details.masterNames();
    // These words belong to all variants alike, so a search for the brand keeps the whole tree.
    const productTexts = [this.details.product()?.productName ?? '', brand, category];
    const shown = filterModelGroups(this.allInventoryVariantGroups(), this.variantSearch(), productTexts);
    return shown.map((model) => ({ ...model, colors: colorGroups(model) }));
  });

  /** With all its items, whatever the search shows. */
  wholeVariant(skuId: string): StockVariantNode | undefined {
    return this.allVariants().find((variant) => variant.skuId === skuId);
  }

  onVariantSearchChange(text: string): void {
    this.variantSearch.set(text);
    // Cleared first, so a text that leads to no item leaves none focused.
    this.focusedPhysicalItemId.set(null);
    if (!text.trim()) {
      [this.expandedModelKeys, this.expandedColorKeys, this.expandedVariantKeys].forEach((keys) => keys.openOnly());
      return;
    }
    const [code = ''] = scannedCodeCandidates(text);
    // Fewer than seven digits only filter the tree and do not jump to an item.
    if (/^\d{7,}$/.test(code)) {
      const items = this.allVariants().flatMap((variant) => variant.items);
      // A code of 12 digits is compared with barcodes of 11 to 13 characters, so a partly typed
      // code does not jump to a much longer one.
      const ofLikeLength = items.filter(({ barcode }) => Math.abs(barcode.length - code.length) <= 1);
      this.focus(bestScannedMatches(ofLikeLength, barcodeOf, code)[0]);
    }
  }

  focusOnEntry(barcode: string): void {
    // Has no limit on length, unlike the search. An unknown barcode leaves search and focus as
    // they are.
    const [item] = bestScannedMatches(itemsOfBatches(this.details.inventoryBatches()), barcodeOf, barcode);
    if (item) {
      this.variantSearch.set(barcode);
      this.focus(item);
    }
  }

  private focus(item: BatchItem | undefined): void {
    const variant = item && this.wholeVariant(item.batch.productSkuId);
    if (variant) {
      this.expandedModelKeys.openOnly(variant.modelKey);
      this.expandedColorKeys.openOnly(variant.colorKey);
      // A variant with at most one available item does not expand, so no key is passed for it.
      this.expandedVariantKeys.openOnly(...(isExpandable(variant) ? [variant.skuId] : []));
      this.focusedPhysicalItemId.set(item.id);
    }
  }
}
