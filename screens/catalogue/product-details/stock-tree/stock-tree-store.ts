import { computed, inject, Injectable, signal } from '@angular/core';
import { bestScannedMatches, scannedCodeCandidates } from '#screens/shared/stock/barcode-candidates';
import { barcodeOf, type BatchItem, itemsOfBatches } from '../../shared/batch-items';
import { OpenKeys } from '../../shared/open-keys';
import { ProductDetailsStore } from '../product-details-store';
import { buildModelGroups, colorGroups, filterModelGroups, isExpandable, type StockVariantNode } from './stock-nodes';

/** The product's stock by model, color and size: what the search leaves of it, and which rows are open. */
@Injectable()
export class StockTreeStore {
  private readonly details = inject(ProductDetailsStore);
  private readonly allModels = computed(() => buildModelGroups(this.details.batches(), this.details.skus()));
  private readonly allVariants = computed(() => this.allModels().flatMap((model) => model.variants));

  readonly searchText = signal('');
  readonly focusedItemId = signal<string | null>(null);
  readonly openModels = new OpenKeys();
  readonly openColors = new OpenKeys();
  readonly openSizes = new OpenKeys();
  readonly models = computed(() => {
    const { brand, category } = this.details.masterNames();
    const productTexts = [this.details.product()?.productName ?? '', brand, category];
    const shown = filterModelGroups(this.allModels(), this.searchText(), productTexts);
    return shown.map((model) => ({ ...model, colors: colorGroups(model) }));
  });

  /** With all its items, whatever the search shows. */
  wholeVariant(skuId: string): StockVariantNode | undefined {
    return this.allVariants().find((variant) => variant.skuId === skuId);
  }

  search(text: string): void {
    this.searchText.set(text);
    this.focusedItemId.set(null);
    if (!text.trim()) {
      [this.openModels, this.openColors, this.openSizes].forEach((keys) => keys.openOnly());
      return;
    }
    const [code = ''] = scannedCodeCandidates(text);
    if (/^\d{7,}$/.test(code)) {
      const items = this.allVariants().flatMap((variant) => variant.items);
      const ofLikeLength = items.filter(({ barcode }) => Math.abs(barcode.length - code.length) <= 1);
      this.focus(bestScannedMatches(ofLikeLength, barcodeOf, code)[0]);
    }
  }

  focusOnEntry(barcode: string): void {
    const [item] = bestScannedMatches(itemsOfBatches(this.details.batches()), barcodeOf, barcode);
    if (item) {
      this.searchText.set(barcode);
      this.focus(item);
    }
  }

  private focus(item: BatchItem | undefined): void {
    const variant = item && this.wholeVariant(item.batch.productSkuId);
    if (variant) {
      this.openModels.openOnly(variant.modelKey);
      this.openColors.openOnly(variant.colorKey);
      this.openSizes.openOnly(...(isExpandable(variant) ? [variant.skuId] : []));
      this.focusedItemId.set(item.id);
    }
  }
}
