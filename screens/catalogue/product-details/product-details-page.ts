/*
 * Ties the product in the route to the two stores behind the details tabs. The constructor starts
 * a load, which fills ProductDetailsStore first and then points StockTreeStore at a barcode named
 * in the address. The stores are provided here, so the child panels read the same loaded product
 * and stock. Deleting runs through the store, and the page moves on only if the product is really
 * gone.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { ActivatedRoute, RouterLink } from '@angular/router';
import type { Product } from '#common/catalogue/product';
import { LayoutPreferenceService } from '#screens/shared/session/layout-preference-service';
import { readOnceConnected } from '#screens/shared/state/once-connected';
import { injectOnwardNavigation } from '#screens/shared/state/onward-navigation';
import type { Option } from '#screens/shared/ui/option';
import { UI_KIT } from '#screens/shared/ui-kit';
import { CatalogueRights } from '../shared/catalogue-rights';
import { RecordHeader } from '../shared/record-header';
import { ProductDetailsStore } from './product-details-store';
import { type FactsTab, ProductFactsPanel } from './product-facts-panel';
import { type HistoryTab, ProductHistoryPanel } from './product-history-panel';
import { StockCorrections } from './stock-tree/stock-corrections';
import { StockTree } from './stock-tree/stock-tree';
import { StockTreeStore } from './stock-tree/stock-tree-store';

/**
 * Joins the tabs of both panels with the stock tree's own tab, so a new panel tab is accepted here
 * but still needs an entry in tabs.
 */
type Tab = FactsTab | HistoryTab | 'variants';

@Component({
  selector: 'app-product-details-page',
  imports: [UI_KIT, ProductFactsPanel, ProductHistoryPanel, RecordHeader, RouterLink, StockTree],
  providers: [ProductDetailsStore, StockTreeStore, StockCorrections],
  templateUrl: './product-details-page.html',
  styles: 'img { object-fit: cover; } app-stat { white-space: nowrap; }',
  host: { class: 'om-page' },
})
export class ProductDetailsPage {
  private readonly navigate = injectOnwardNavigation();
  /**
   * Taken once at construction, so id, tab and focusBarcode are the values the page was opened
   * with.
   */
  private readonly route = inject(ActivatedRoute).snapshot;
  private readonly tree = inject(StockTreeStore);

  protected readonly store = inject(ProductDetailsStore);
  protected readonly rights = inject(CatalogueRights);
  /**
   * Only 'variants' is taken from the address; any other value, such as 'audit', opens the
   * overview.
   */
  protected readonly activeTab = signal<Tab>(
    this.route.queryParamMap.get('tab') === 'variants' ? 'variants' : 'overview',
  );
  /**
   * Computed for the sake of the variant count, which changes when the product is reloaded.
   */
  protected readonly tabs = computed((): Option<Tab>[] => [
    { value: 'overview', label: 'Overview' },
    { value: 'variants', label: 'Variants', note: String(this.store.skus().length) },
    { value: 'inventory', label: 'Inventory' },
    { value: 'suppliers', label: 'Suppliers' },
    { value: 'purchases', label: 'Purchase History' },
    { value: 'barcodes', label: 'Barcodes' },
    { value: 'audit', label: 'Audit' },
  ]);
  protected readonly headerFacts = computed(() => {
    const product = this.store.product();
    if (!product) {
      // Empty until the product has loaded, so no fact is stated about a missing product.
      return [];
    }
    return [
      this.store.masterNames().category,
      product.productType === 'VARIANT' ? 'Variant product' : 'Simple product',
      product.isReturnable ? 'Returnable' : 'Non-returnable',
    ];
  });

  constructor() {
    inject(LayoutPreferenceService).setLayoutMode('WORKSPACE');
    void this.load();
    // Offers a second chance to load: the first function tells whether the product is still
    // lacking, the second fetches it.
    readOnceConnected(
      () => !this.store.product(),
      () => this.load(),
    );
  }

  protected async deleteProduct({ productName }: Product): Promise<void> {
    // Both false and undefined mean that the product still stands, so the page stays.
    if (await this.store.deleteProduct()) {
      const successMessage = `${productName} and its unused opening stock were deleted.`;
      // The message travels in the navigation state, since this page and its stores do not outlive
      // the move.
      await this.navigate(['/products'], { state: { successMessage }, queryParamsHandling: 'preserve' });
    }
  }

  private async load(): Promise<void> {
    await this.store.load(this.route.paramMap.get('id') ?? '');
    // Must follow the load, which is what brings in the batches that hold the items.
    this.tree.focusOnEntry(this.route.queryParamMap.get('focusBarcode') ?? '');
  }
}
