import { computed, inject, Injectable, signal } from '@angular/core';
import type { Master, MasterInput, MasterType } from '#common/catalogue/master';
import type { Product } from '#common/catalogue/product';
import type { Supplier } from '#common/catalogue/supplier';
import { compareText } from '#common/plain-values';
import { MasterClient } from '#screens/shared/clients/master-client';
import { ProductClient } from '#screens/shared/clients/product-client';
import { SupplierClient } from '#screens/shared/clients/supplier-client';
import { sameName } from '#screens/shared/format/names';
import { createOrFindMaster } from '#screens/shared/masters/create-or-find-master';

export const LIST_LIMIT = 500;
export const SEARCH_DELAY_MS = 180;
/** So few that the products which they name fit into one answer. */
const TEXTS_PER_SEARCH = 100;

/** The active suppliers, products and masters that a screen works with, kept current with what it creates. */
@Injectable()
export class PurchaseLists {
  private readonly supplierClient = inject(SupplierClient);
  private readonly productClient = inject(ProductClient);
  private readonly masterClient = inject(MasterClient);
  private readonly allMasters = signal<readonly Master[]>([]);
  private readonly mastersByType = computed(() => Map.groupBy(this.allMasters(), (master) => master.masterType));
  private readonly mastersById = computed(() => new Map(this.allMasters().map((master) => [master.id, master])));
  private readonly productsById = computed(() => new Map(this.products().map((product) => [product.id, product])));

  readonly suppliers = signal<readonly Supplier[]>([]);
  readonly products = signal<readonly Product[]>([]);
  readonly activeProducts = computed(() => this.products().filter((product) => product.isActive));

  /** When one list fails, none is kept. */
  async load(masterTypes: readonly MasterType[], withSuppliers = true): Promise<void> {
    const filter = { includeInactive: false, limit: LIST_LIMIT };
    const [suppliers, products, ...masters] = await Promise.all([
      withSuppliers ? this.supplierClient.search(filter) : [],
      this.productClient.search(filter),
      ...masterTypes.map((masterType) => this.masterClient.search({ masterType, ...filter })),
    ]);
    this.suppliers.set(suppliers);
    this.products.set(products);
    this.allMasters.set(masters.flat());
  }

  /** The list begins with the first suppliers only. A newer copy takes the place of the older. */
  async addSuppliersFoundBy(query: string): Promise<void> {
    const found = await this.supplierClient.search({ query, includeInactive: false, limit: LIST_LIMIT });
    const byId = new Map([...this.suppliers(), ...found].map((supplier) => [supplier.id, supplier]));
    this.suppliers.set([...byId.values()]);
  }

  /** The list begins with the head of the catalogue only. These three fetch from all of it. */
  async addProductsNamedIn(texts: readonly string[]): Promise<void> {
    for (let first = 0; first < texts.length; first += TEXTS_PER_SEARCH) {
      const namedIn = texts.slice(first, first + TEXTS_PER_SEARCH);
      this.addMissingProducts(await this.productClient.search({ namedIn, limit: LIST_LIMIT }));
    }
  }

  async addProductsFoundBy(query: string, limit: number): Promise<Product[]> {
    const search = { query, includeInactive: false, limit };
    const named = await this.productClient.search(search);
    // The whole text narrows a long list down best, but its words may stand apart in the name. A single word would only
    // find what is of that category, brand or supplier, and Enter adds the first of them.
    const mayStandApart = named.length === 0 && /\s/.test(query.trim());
    const products = mayStandApart ? await this.productClient.search({ ...search, byClass: true }) : named;
    this.addMissingProducts(products);
    return products;
  }

  async addProductsWithIds(ids: readonly string[]): Promise<void> {
    const missingIds = [...new Set(ids)].filter((id) => !this.product(id));
    const products = await Promise.all(missingIds.map((id) => this.productClient.getById(id)));
    this.addMissingProducts(products.filter((product) => product !== null));
  }

  product(id: string | null): Product | undefined {
    return this.productsById().get(id ?? '');
  }

  /** In place of its older copy, else at the end. A newer copy stays: a search result can outlive an update. */
  putProduct(product: Product): void {
    const isOlderCopy = (held: Product) => held.id === product.id && held.version <= product.version;
    this.addMissingProducts([product]);
    this.products.update((products) => products.map((held) => (isOlderCopy(held) ? product : held)));
  }

  private addMissingProducts(products: readonly Product[]): void {
    const missing = products.filter((product) => !this.product(product.id));
    if (missing.length > 0) {
      this.products.update((held) => [...held, ...missing]);
    }
  }

  masters(masterType: MasterType): readonly Master[] {
    return this.mastersByType().get(masterType) ?? [];
  }

  masterNames(masterType: MasterType): string[] {
    return this.masters(masterType).map((master) => master.name);
  }

  master(id: string | null | undefined): Master | undefined {
    return this.mastersById().get(id ?? '');
  }

  masterNamed(masterType: MasterType, name: string): Master | undefined {
    return this.masters(masterType).find((master) => sameName(master.name, name));
  }

  async createMaster(input: MasterInput): Promise<Master> {
    const master = await createOrFindMaster(this.masterClient, input);
    this.addMissingMaster(master);
    return master;
  }

  addMissingMaster(master: Master): void {
    if (!this.master(master.id)) {
      this.allMasters.update((masters) => [...masters, master].sort(inDisplayOrder));
    }
  }
}

function inDisplayOrder(first: Master, second: Master): number {
  return first.displayOrder - second.displayOrder || compareText(first.name, second.name);
}
