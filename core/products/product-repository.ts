import type {
  Product,
  ProductChanges,
  ProductDeletePreview,
  ProductInput,
  ProductSearchInput,
  ProductSku,
  SkuInput,
} from '#common/catalogue/product';
import { GONE_RECORDS } from '#common/known-failures';
import { transaction } from '#core/database/connection';
import { IdentityService } from '#core/identity/identity-service';
import { deleteMasterReferences, insertMasterReference } from '#core/masters/master-references';
import { singleInstance } from '#core/platform/single-instance';
import { BaseRepository } from '#core/repositories/base-repository';
import { validateNewProduct, validateProductChanges } from './product-checks.ts';
import { deletePermanently, previewDeletion } from './product-deletion.ts';
import {
  changedProductColumns,
  newProductColumns,
  toProduct,
  type NewProduct,
  type ProductColumns,
  type ProductRow,
} from './product-row.ts';
import { searchProducts } from './product-search.ts';
import { readSkus } from './sku-reads.ts';
import { createSkus, synchronizeSkus, updateSimpleSku } from './sku-writes.ts';
import { addVariant } from './variant-addition.ts';

const MASTER_FIELDS = ['categoryId', 'unitId', 'brandId'] as const;

export class ProductRepository extends BaseRepository<Product, ProductColumns, NewProduct, ProductChanges> {
  constructor() {
    super('products', 'PRODUCT');
  }

  static getInstance(): ProductRepository {
    return singleInstance(ProductRepository);
  }

  createProduct(input: ProductInput, userId: string | null = null, deviceId: string | null = null): Product {
    const repeated = this.findRepeated(input);
    if (repeated) {
      return this.updateProduct(repeated.id, input, repeated.version, userId, deviceId);
    }
    validateNewProduct(input);
    return transaction(() => {
      const productCode = IdentityService.getInstance().generate('PRODUCT').formattedValue;
      const product = this.create({ ...input, productCode }, { newId: input.newId, userId, deviceId });
      createSkus(product, input.skus, { userId, now: Date.now() });
      rebuildMasterReferences(product);
      return this.requireProductById(product.id);
    });
  }

  updateProduct(
    id: string,
    input: ProductChanges,
    expectedVersion: number,
    userId: string | null = null,
    deviceId: string | null = null,
  ): Product {
    validateProductChanges(this.requireProductById(id), input);
    return transaction(() => {
      const product = this.update(id, input, expectedVersion, { userId, deviceId });
      if (MASTER_FIELDS.some((field) => input[field] !== undefined)) {
        rebuildMasterReferences(product);
      }
      const stamp = { userId, now: Date.now() };
      if (input.skus !== undefined) {
        synchronizeSkus(product, input.skus, stamp);
      } else if (input.simpleSku) {
        updateSimpleSku(product, input.simpleSku, stamp);
      }
      return this.requireProductById(id);
    });
  }

  createVariantSku(productId: string, input: SkuInput, userId: string | null = null): ProductSku {
    return addVariant(this.requireProductById(productId), input, { userId, now: Date.now() });
  }

  search(input: ProductSearchInput = {}): Product[] {
    return searchProducts(input);
  }

  getProductById(id: string): Product | null {
    return this.findById(id);
  }

  requireProductById(id: string): Product {
    const product = this.findById(id);
    if (!product) {
      throw new Error(GONE_RECORDS.product + id);
    }
    return product;
  }

  getSkusByProductId(productId: string): ProductSku[] {
    return readSkus([productId]);
  }

  getDeletePreview(productId: string): ProductDeletePreview {
    return previewDeletion(this.requireProductById(productId));
  }

  deleteUnusedProduct(productId: string): ProductDeletePreview {
    return deletePermanently(this.requireProductById(productId));
  }

  protected mapCreateInputToRow(input: NewProduct): ProductColumns {
    return newProductColumns(input);
  }

  protected mapUpdateInputToRow(input: ProductChanges): Partial<ProductColumns> {
    return changedProductColumns(input);
  }

  protected mapRowToEntity(row: ProductRow): Product {
    return toProduct(row, readSkus([row.id]));
  }
}

function rebuildMasterReferences(product: Product): void {
  deleteMasterReferences('PRODUCT', product.id);
  for (const field of MASTER_FIELDS) {
    const masterId = product[field];
    if (masterId) {
      insertMasterReference(masterId, 'PRODUCT', product.id, field);
    }
  }
}
