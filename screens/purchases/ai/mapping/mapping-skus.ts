import { inject, Injectable } from '@angular/core';
import type { Product, ProductSku, SkuInput } from '#common/catalogue/product';
import { variantLike } from '#common/catalogue/variant-combinations';
import { ProductClient } from '#screens/shared/clients/product-client';
import { PurchaseLists } from '../../purchase-lists';
import { activeSkus, matchingMappingSku, type NameCombination } from '../rows/name-combinations';
import type { ReviewRow } from '../rows/review-row';
import { variantValues } from '../rows/row-variants';
import { VariantMasters } from './variant-masters';

/** Gives every combination of a mapping its SKU. The screen's product list follows each step, also of a failed run. */
@Injectable()
export class MappingSkus {
  private readonly client = inject(ProductClient);
  private readonly lists = inject(PurchaseLists);
  private readonly masters = inject(VariantMasters);

  /** Missing SKUs are created one by one; `onAdded` hears of each. */
  async ensure(
    chosen: Product,
    combinations: readonly NameCombination[],
    row: ReviewRow,
    onAdded: () => void,
  ): Promise<{ product: Product; skus: ProductSku[] }> {
    const stored = await this.readAgain(chosen);
    assertUsable(stored, combinations);
    const identityOf = this.masters.startLookUp();
    let product = stored;
    const skus: ProductSku[] = [];
    for (const combination of combinations) {
      let sku = matchingMappingSku(product, combination);
      if (!sku) {
        const displayOrder = 1 + Math.max(0, ...product.skus.map((other) => other.displayOrder));
        const identity = await identityOf(combination);
        const like = variantLike(activeSkus(product), identity);
        sku = await this.createSku(product, { ...identity, ...pricesOf(row, like), displayOrder });
        product = { ...product, skus: [...product.skus, sku] };
        this.lists.putProduct(product);
        onAdded();
      }
      skus.push(sku);
    }
    return { product: product === stored ? stored : await this.refresh(product), skus };
  }

  private async readAgain(chosen: Product): Promise<Product> {
    const product = await this.client.getById(chosen.id);
    if (product) {
      this.lists.putProduct(product);
    }
    if (!product?.isActive) {
      throw new Error('This product is no longer active or available. Choose another product.');
    }
    if (product.productType !== chosen.productType) {
      throw new Error('The product type changed. Go back and select the product again.');
    }
    return product;
  }

  private async createSku(product: Product, input: SkuInput): Promise<ProductSku> {
    const sku = await this.client.createVariantSku(product.id, { ...input, gstRate: product.gstRate });
    if (!sku.isActive) {
      throw new Error('The selected variant exists but is inactive. Activate it in the product master first.');
    }
    return sku;
  }

  private async refresh({ id }: Product): Promise<Product> {
    const product = await this.client.getById(id);
    if (!product) {
      throw new Error('The product could not be refreshed after adding its variants.');
    }
    this.lists.putProduct(product);
    return product;
  }
}

function assertUsable(product: Product, combinations: readonly NameCombination[]): void {
  if (combinations.some((combination) => matchingMappingSku(product, combination)?.isActive === false)) {
    throw new Error('A selected variant is inactive. Remove it or activate it in the product master first.');
  }
  if (product.productType === 'SIMPLE' && activeSkus(product).length === 0) {
    throw new Error('This simple product has no active SKU. Update its product master before mapping.');
  }
}

/** Those of a new variant: like the one that is most like it, else the row's own. */
export function pricesOf(row: ReviewRow, like?: ProductSku): SkuInput {
  const { purchasePrice, marginPercent, sellingPrice } = variantValues(row, like, 1, 0);
  return {
    purchasePrice,
    marginPercent: Math.max(0, marginPercent),
    sellingPrice,
    mrp: Math.max(sellingPrice, row.mrp),
  };
}
