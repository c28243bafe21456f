import { Component, computed, inject, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import type { Product } from '#common/catalogue/product';
import { formatDayTime } from '#screens/shared/format/dates';
import { UI_KIT } from '#screens/shared/ui-kit';
import { type Fact, FactList } from '../shared/fact-list';
import { ProductDetailsStore } from './product-details-store';

export type FactsTab = 'overview' | 'barcodes' | 'audit';

function usage(isUsed: boolean): string {
  return isUsed ? 'Enabled' : 'Not used';
}

/** The tabs that state facts about the product itself. */
@Component({
  selector: 'app-product-facts-panel',
  imports: [UI_KIT, FactList, RouterLink],
  templateUrl: './product-facts-panel.html',
  styles: '.description { white-space: pre-line; overflow-wrap: anywhere; }',
})
export class ProductFactsPanel {
  readonly tab = input.required<FactsTab>();
  readonly product = input.required<Product>();

  private readonly store = inject(ProductDetailsStore);
  private readonly perItem = computed(() => this.product().barcodeMode === 'PER_ITEM');
  private readonly itemBarcodes = computed((): Fact => [
    'Physical item barcodes',
    this.store.figures().physicalItemCount,
  ]);

  protected readonly information = computed((): Fact[] => {
    const product = this.product();
    const { category, brand, unit } = this.store.masterNames();
    return [
      ['Product code', product.productCode],
      ['Product type', product.productType === 'VARIANT' ? 'Variant' : 'Simple'],
      ['Category', category],
      ['Brand', brand],
      ['Unit', unit],
      ['HSN code', product.hsnCode],
      ['GST', `${product.gstRate}% · ${product.gstMode}`],
      ['Barcode mode', this.perItem() ? 'Per physical item' : 'Per SKU'],
      ['Model variants', usage(product.hasModelVariants)],
      ['Color variants', usage(product.hasColorVariants)],
      ['Size variants', usage(product.hasSizeVariants)],
      ['Return policy', product.isReturnable ? 'Returnable' : 'Non-returnable'],
      ['Status', product.isActive ? 'Active' : 'Inactive'],
    ];
  });

  protected readonly summary = computed((): Fact[] => {
    const { activeSkuCount, skuCount, barcodeCount } = this.store.figures();
    return [
      ['Created', formatDayTime(this.product().createdAt)],
      ['Last updated', formatDayTime(this.product().updatedAt)],
      ['Active SKUs', `${activeSkuCount} / ${skuCount}`],
      this.perItem() ? this.itemBarcodes() : ['Configured barcodes', barcodeCount],
    ];
  });

  protected readonly barcodes = computed((): Fact[] => {
    const { skuCount, barcodeCount } = this.store.figures();
    return [
      ['Mode', this.perItem() ? 'One barcode per physical item' : 'One barcode per SKU'],
      this.perItem() ? this.itemBarcodes() : ['SKUs with barcode', `${barcodeCount} / ${skuCount}`],
      ['Physical labels', this.perItem() ? 'Generated during stock-in' : 'Uses SKU barcode'],
      ['Label size', 'Configured in Barcode Center'],
    ];
  });

  protected readonly audit = computed((): Fact[] => [
    ['Product created', formatDayTime(this.product().createdAt)],
    ['Last updated', formatDayTime(this.product().updatedAt)],
    ['Sync status', this.product().syncStatus],
    ['Record version', this.product().version],
  ]);
}
