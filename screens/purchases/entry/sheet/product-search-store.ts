import { computed, inject, Injectable, signal } from '@angular/core';
import type { Product } from '#common/catalogue/product';
import { clamp } from '#common/plain-values';
import { ProductClient } from '#screens/shared/clients/product-client';
import { namedFirst } from '#screens/shared/format/names';
import { Busy } from '#screens/shared/state/busy';
import { LatestRequest } from '#screens/shared/state/latest-request';
import { Timer } from '#screens/shared/state/timer';
import { PurchaseDraftStore } from '../../draft/purchase-draft-store';
import { PurchaseLists, SEARCH_DELAY_MS } from '../../purchase-lists';
import { EntryFeedback } from '../entry-feedback';

const SEARCH_LIMIT = 20;

/** The search in the sheet's last row, which adds a line for the chosen product. */
@Injectable()
export class ProductSearchStore {
  private readonly client = inject(ProductClient);
  private readonly drafts = inject(PurchaseDraftStore);
  private readonly lists = inject(PurchaseLists);
  private readonly feedback = inject(EntryFeedback);
  private readonly timer = new Timer();
  private readonly adding = new Busy();
  /** The last answer and the text that it belongs to; null while the loaded products are shown. */
  private readonly found = signal<{ query: string; products: Product[] } | null>(null);

  readonly text = signal('');
  readonly query = computed(() => this.text().trim());
  readonly highlighted = signal(0);
  readonly searching = new LatestRequest();
  readonly results = computed(() => this.found()?.products ?? this.lists.activeProducts());
  readonly isCut = computed(() => this.found()?.products.length === SEARCH_LIMIT);

  onProductQuery(text: string): void {
    this.text.set(text);
    this.highlighted.set(0);
    this.searching.cancel();
    this.timer.cancel();
    if (this.query()) {
      this.timer.after(SEARCH_DELAY_MS, () => this.searchProducts());
    } else {
      this.found.set(null);
    }
  }

  moveHighlight(step: 1 | -1): void {
    this.highlighted.update((index) => clamp(index + step, 0, Math.max(0, this.results().length - 1)));
  }

  /** Enter can come before the answer, and must not add a result of an earlier text. */
  async addHighlighted(): Promise<void> {
    const query = this.query();
    if (query && this.found()?.query !== query) {
      await this.searchProducts();
      if (this.found()?.query !== query) {
        return;
      }
    }
    const product = this.results()[this.highlighted()] ?? this.results()[0];
    if (product) {
      await this.addProduct(product);
    }
  }

  async addProduct(chosen: Product): Promise<void> {
    await this.adding.run(async () => {
      try {
        const product = chosen.skus.length > 0 ? chosen : ((await this.client.getById(chosen.id)) ?? chosen);
        if (product.skus.length === 0) {
          throw new Error(`${product.productName} has no active SKU. Add a SKU in Product before purchasing.`);
        }
        this.lists.putProduct(product);
        this.drafts.addProduct(product);
        this.feedback.clear();
        this.onProductQuery('');
      } catch (failure) {
        this.feedback.showError(failure, 'Product could not be added');
      }
    });
  }

  /** "Shirts • Raymond", and then whatever else is given. */
  describe(product: Product | undefined, ...more: string[]): string {
    const masters = [product?.categoryId, product?.brandId].map((id) => this.lists.master(id)?.name);
    return [...masters, ...more].filter(Boolean).join(' • ');
  }

  private searchProducts(): Promise<void> {
    const query = this.query();
    this.timer.cancel();
    return this.searching.run(
      () => this.lists.addProductsFoundBy(query, SEARCH_LIMIT),
      (products) => this.found.set({ query, products: namedFirst(products, query) }),
      (failure) => {
        this.found.set({ query, products: [] });
        this.feedback.showError(failure, 'Product search failed');
      },
    );
  }
}
