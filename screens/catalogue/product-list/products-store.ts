import { computed, DestroyRef, inject, Injectable, signal } from '@angular/core';
import type { Product, ProductChanges } from '#common/catalogue/product';
import type { StockBatch } from '#common/inventory/stock-records';
import { InventoryClient } from '#screens/shared/clients/inventory-client';
import { PosLookupService } from '#screens/shared/clients/pos-lookup-service';
import { ProductClient } from '#screens/shared/clients/product-client';
import { namedFirst } from '#screens/shared/format/names';
import { Busy } from '#screens/shared/state/busy';
import { Feedback } from '#screens/shared/state/feedback';
import { LatestRequest } from '#screens/shared/state/latest-request';
import { readOnceConnected } from '#screens/shared/state/once-connected';
import { barcodeSearchForms, bestScannedMatches, preferredScanCode } from '#screens/shared/stock/barcode-candidates';
import { barcodeOf, itemsOfBatches } from '#screens/shared/stock/batch-items';
import { CatalogueRights } from '../shared/catalogue-rights';
import { activationNotice } from '../shared/record-messages';
import { type ProductRow, productRow } from './product-row';

const LIST_LIMIT = 500;
const PRODUCTS_READ_TOGETHER = 15;

/** A product that the core found for the current search, and the words under which the grid must find it too. */
interface Find {
  product: Product;
  terms: string[];
}

type StockByProduct = ReadonlyMap<string, readonly StockBatch[]>;

function looksScanned(text: string): boolean {
  return /^\d{6,}$/.test(preferredScanCode(text));
}

@Injectable()
export class ProductsStore {
  private readonly client = inject(ProductClient);
  private readonly inventory = inject(InventoryClient);
  private readonly posLookup = inject(PosLookupService);
  private readonly rights = inject(CatalogueRights);
  private readonly lifetime = inject(DestroyRef);
  private readonly searching = new LatestRequest();
  private readonly switching = new Busy();
  private readonly listed = signal<readonly Product[]>([]);
  private readonly finds = signal<readonly Find[]>([]);
  private readonly stock = signal<StockByProduct>(new Map());
  /** A row's search text is costly, so a row is built again only when its product or stock was read again. */
  private readonly builtRows = new WeakMap<Product, { batches?: readonly StockBatch[]; row: ProductRow }>();
  private loadCount = 0;

  readonly feedback = new Feedback();
  readonly listing = new LatestRequest();
  /** The grid's search text, trimmed. */
  readonly currentSearch = signal('');
  readonly rows = computed(() => {
    const rows = new Map(this.listed().map((product) => [product.id, this.rowOf(product)]));
    for (const { product, terms } of this.finds()) {
      const row = rows.get(product.id) ?? this.rowOf(product);
      rows.set(row.id, terms.length > 0 ? { ...row, searchIndex: [row.searchIndex, ...terms].join(' ') } : row);
    }
    return namedFirst([...rows.values()], this.currentSearch());
  });

  readonly moreExist = computed(() => (this.currentSearch() ? this.finds() : this.listed()).length >= LIST_LIMIT);

  constructor() {
    readOnceConnected(this.listing.failed, () => this.loadProducts());
  }

  /** The rows show at once; their stock follows. */
  async loadProducts(): Promise<void> {
    const thisLoad = ++this.loadCount;
    const fail = (failure: unknown) => this.feedback.fail(failure, 'Unable to load products.');
    this.feedback.error.set('');
    await this.listing.run(
      () => this.client.search({ includeInactive: true, limit: LIST_LIMIT }),
      (products) => this.listed.set(products),
      fail,
    );
    if (thisLoad === this.loadCount && this.listed().length > 0) {
      const stock = this.isPartial()
        ? this.readStockOf(this.listed(), () => thisLoad === this.loadCount)
        : this.readAllStock();
      await Promise.all([this.askCore(), stock.catch(fail)]);
    }
  }

  handleSearchChanged(text: string): Promise<void> {
    this.currentSearch.set(text.trim());
    // Earlier finds stay until the answer comes, so that the rows do not blink while a name is typed.
    this.finds.update((finds) => (text.trim() ? finds.map(({ product }) => ({ product, terms: [] })) : []));
    return this.askCore();
  }

  /** The product that owns the scanned item, which need not be the clicked one. Nothing when the search is no scan. */
  async scannedProductId(clicked: Product): Promise<string | undefined> {
    const text = this.currentSearch();
    if (!looksScanned(text)) {
      return undefined;
    }
    try {
      const stock = new Map(this.stock()).set(clicked.id, await this.inventory.getStockBatches(clicked.id));
      return bestScannedMatches(itemsOfBatches([...stock.values()].flat()), barcodeOf, text)[0]?.batch.productId;
    } catch {
      return undefined;
    }
  }

  async toggleActive(product: Product): Promise<void> {
    if (!this.rights.manageProducts()) {
      return;
    }
    await this.switching.run(() =>
      this.feedback.attempt('Unable to update product.', async () => {
        const present = (await this.client.getById(product.id)) ?? product;
        const change = activationChange(present, !product.isActive);
        const saved = await this.client.update(product.id, change, present.version);
        this.feedback.succeed(activationNotice(saved.productName, saved.isActive));
        void this.loadProducts();
      }),
    );
  }

  private isPartial(): boolean {
    return this.listed().length >= LIST_LIMIT;
  }

  private async askCore(): Promise<void> {
    const text = this.currentSearch();
    let found: readonly Find[] = [];
    await this.searching.run(
      // Either request may fail without a word: the grid still filters the rows it has.
      () => Promise.allSettled([this.findBeyondList(text), this.findByBarcode(text)]),
      (answers) => {
        found = answers.flatMap((answer) => (answer.status === 'fulfilled' ? answer.value : []));
        this.finds.set(found);
      },
      () => undefined,
    );
    const listedIds = new Set(this.listed().map(({ id }) => id));
    const unlisted = found.map(({ product }) => product).filter(({ id }) => !listedIds.has(id));
    await this.readStockOf(unlisted, () => text === this.currentSearch()).catch(() => undefined);
  }

  private async findBeyondList(query: string): Promise<Find[]> {
    if (!query || !this.isPartial()) {
      return [];
    }
    const products = await this.client.search({ query, byClass: true, includeInactive: true, limit: LIST_LIMIT });
    return products.map((product) => ({ product, terms: [] }));
  }

  private async findByBarcode(text: string): Promise<Find[]> {
    const match = looksScanned(text) ? await this.posLookup.lookupBarcode(text) : null;
    if (!match) {
      return [];
    }
    const product =
      this.listed().find(({ id }) => id === match.productId) ?? (await this.client.getById(match.productId));
    const forms = [match.barcode, match.canonicalBarcode ?? ''].flatMap(barcodeSearchForms);
    return product ? [{ product, terms: [...forms, text, preferredScanCode(text)] }] : [];
  }

  private async readAllStock(): Promise<void> {
    const byProduct = Map.groupBy(await this.inventory.getStockBatches(), (batch) => batch.productId);
    this.stock.set(new Map(this.listed().map(({ id }) => [id, byProduct.get(id) ?? []])));
  }

  /** A few products at a time: reading a large shop whole would hold up the core, and the tills with it. */
  private async readStockOf(products: readonly Product[], isWanted: () => boolean): Promise<void> {
    for (
      let start = 0;
      start < products.length && isWanted() && !this.lifetime.destroyed;
      start += PRODUCTS_READ_TOGETHER
    ) {
      const group = products.slice(start, start + PRODUCTS_READ_TOGETHER);
      const read = await Promise.all(
        group.map(async ({ id }) => [id, await this.inventory.getStockBatches(id)] as const),
      );
      this.stock.update((stock) => new Map([...stock, ...read]));
    }
  }

  private rowOf(product: Product): ProductRow {
    const batches = this.stock().get(product.id);
    const built = this.builtRows.get(product);
    if (built && built.batches === batches) {
      return built.row;
    }
    const row = productRow(product, batches);
    this.builtRows.set(product, { batches, row });
    return row;
  }
}

/** A simple product's one SKU follows the product. */
function activationChange(product: Product, isActive: boolean): ProductChanges {
  if (product.productType === 'VARIANT') {
    return { isActive };
  }
  const {
    purchasePrice = 0,
    sellingPrice = 0,
    marginPercent = 0,
    mrp = 0,
    gstRate = product.gstRate,
  } = product.skus[0] ?? {};
  return { isActive, simpleSku: { purchasePrice, sellingPrice, marginPercent, mrp, gstRate, isActive } };
}
