import type {
  Product,
  ProductChanges,
  ProductDeletePreview,
  ProductInput,
  ProductSearchInput,
  ProductSku,
  SkuInput,
} from '#common/catalogue/product';

export interface ProductsApi {
  search(input?: ProductSearchInput): Product[];
  getById(id: string): Product | null;
  create(input: ProductInput): Product;
  update(id: string, input: ProductChanges, expectedVersion: number): Product;
  getSkus(productId: string): ProductSku[];
  /** Raises the product's version when the variant is new, so read the product again before saving it. */
  createVariantSku(productId: string, input: SkuInput): ProductSku;
  deletePreview(productId: string): ProductDeletePreview;
  deleteUnused(productId: string): ProductDeletePreview;
}
