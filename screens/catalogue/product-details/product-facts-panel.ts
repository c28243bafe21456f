/*
 * Turns one product into lists of labelled facts for the overview, barcodes and audit tabs. The
 * product comes in as an input, while master names and counts are read from ProductDetailsStore,
 * so both have to concern the same product. The lists are computed, so they follow when the
 * product or its stock is reloaded.
 */
import { Component, computed, inject, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import type { Product } from '#common/catalogue/product';
import { formatDayTime } from '#screens/shared/format/dates';
import { UI_KIT } from '#screens/shared/ui-kit';
import { type Fact, FactList } from '#screens/shared/ui/fact-list';
import { ProductDetailsStore } from './product-details-store';

/**
 * Kept apart from the other tabs so that this panel accepts only those it has lists for; the page
 * joins it into its own tab type.
 */
export type FactsTab = 'overview' | 'barcodes' | 'audit';

function usage(isUsed: boolean): string {
  return isUsed ? 'Enabled' : 'Not used';
}

/** The tabs that state facts about the product itself. */
@Component({
  selector: 'app-product-facts-panel',
  imports: [UI_KIT, FactList, RouterLink],
  templateUrl: './product-facts-panel.html',
  styles: ':host { --om-column-width: 156px; } .description { white-space: pre-line; overflow-wrap: anywhere; }',
})
export class ProductFactsPanel {
  readonly tab = input.required<FactsTab>();
  /**
   * Required and never null, so the parent can render the panel only once the product has loaded.
   */
  readonly product = input.required<Product>();

  private readonly store = inject(ProductDetailsStore);
  /**
   * The lists know two cases: any mode other than 'PER_ITEM' is worded as one barcode per SKU.
   */
  private readonly perItem = computed(() => this.product().barcodeMode === 'PER_ITEM');
  /**
   * Shared by summary and barcodes, so both tabs state the same number. It counts items from the
   * stock batches, not variants, and is 0 while no batches are loaded.
   */
  private readonly itemBarcodes = computed((): Fact => ({
    label: 'Physical item barcodes',
    value: this.store.figures().physicalItemCount,
  }));

  protected readonly information = computed((): Fact[] => {
    const product = this.product();
    // These hold a placeholder until the store has fetched the masters, and keep it where the
    // product names none, so the rows are there from the start.
    const { category, brand, unit } = this.store.masterNames();
    return [
      { label: 'Product code', value: product.productCode },
      { label: 'Product type', value: product.productType === 'VARIANT' ? 'Variant' : 'Simple' },
      { label: 'Category', value: category },
      { label: 'Brand', value: brand },
      { label: 'Unit', value: unit },
      { label: 'HSN code', value: product.hsnCode },
      { label: 'GST', value: `${product.gstRate}% · ${product.gstMode}` },
      { label: 'Barcode mode', value: this.perItem() ? 'Per physical item' : 'Per SKU' },
      { label: 'Model variants', value: usage(product.hasModelVariants) },
      { label: 'Color variants', value: usage(product.hasColorVariants) },
      { label: 'Size variants', value: usage(product.hasSizeVariants) },
      { label: 'Return policy', value: product.isReturnable ? 'Returnable' : 'Non-returnable' },
      { label: 'Status', value: product.isActive ? 'Active' : 'Inactive' },
    ];
  });

  protected readonly summary = computed((): Fact[] => {
    // Counts come from the product's variants: with 3 of 4 active the row reads '3 / 4'.
    const { activeSkuCount, skuCount, barcodeCount } = this.store.figures();
    return [
      { label: 'Created', value: formatDayTime(this.product().createdAt) },
      { label: 'Last updated', value: formatDayTime(this.product().updatedAt) },
      { label: 'Active SKUs', value: `${activeSkuCount} / ${skuCount}` },
      this.perItem() ? this.itemBarcodes() : { label: 'Configured barcodes', value: barcodeCount },
    ];
  });

  protected readonly barcodes = computed((): Fact[] => {
    // Which count is shown depends on the mode. Per item, the number of physical items is given;
    // per SKU, the share of variants that have a barcode, such as '2 / 5', which shows how many
    // still lack one.
    const { skuCount, barcodeCount } = this.store.figures();
    return [
      { label: 'Mode', value: this.perItem() ? 'One barcode per physical item' : 'One barcode per SKU' },
      this.perItem() ? this.itemBarcodes() : { label: 'SKUs with barcode', value: `${barcodeCount} / ${skuCount}` },
      { label: 'Physical labels', value: this.perItem() ? 'Generated during stock-in' : 'Uses SKU barcode' },
      { label: 'Label size', value: 'Configured in Barcode Center' },
    ];
  });

  /**
   * Reads the product input alone, so loading stock or masters does not affect it.
   */
  protected readonly audit = computed((): Fact[] => [
    { label: 'Product created', value: formatDayTime(this.product().createdAt) },
    { label: 'Last updated', value: formatDayTime(this.product().updatedAt) },
    { label: 'Sync status', value: this.product().syncStatus },
    { label: 'Record version', value: this.product().version },
  ]);
}
