import type { Master, MasterType } from '#common/catalogue/master';
import { PRODUCT_TYPES, type Product, type ProductChanges, type ProductInput } from '#common/catalogue/product';
import { queryOne } from '#core/database/connection';
import { masterTypeWord } from '#core/masters/master-checks';
import { MasterRepository } from '#core/masters/master-repository';
import { requiredText } from '#core/repositories/field-rules';
import { productName } from './product-row.ts';
import { assertHasSkus, assertNoDuplicateVariants, validateSimpleSku, validateSkuInput } from './sku-checks.ts';

export function validateNewProduct(input: ProductInput): void {
  const name = productName(input.productName);
  if (!Object.values(PRODUCT_TYPES).includes(input.productType)) {
    throw new Error('Invalid product type.');
  }
  requiredText(input.categoryId, 'Category');
  requiredText(input.unitId, 'Unit');
  assertHasSkus(input.skus);
  if (input.productType === 'SIMPLE' && input.skus.length > 1) {
    throw new Error('A simple product must contain exactly one SKU.');
  }
  assertNoDuplicateVariants(input.skus);
  input.skus.forEach(validateSkuInput);
  assertUniqueName(name, null);

  assertUsableMaster(input.categoryId, 'CATEGORY');
  assertUsableMaster(input.unitId, 'UNIT');
  assertUsableMaster(input.brandId, 'BRAND');
  for (const sku of input.skus) {
    assertUsableMaster(sku.colorId, 'COLOR');
    assertUsableMaster(sku.sizeId, 'SIZE');
  }
}

const CHOSEN_MASTERS = [
  ['categoryId', 'CATEGORY'],
  ['unitId', 'UNIT'],
  ['brandId', 'BRAND'],
] as const;

/** A master that is switched off may stay or be chosen. One that was deleted meanwhile would leave a hole. */
export function validateProductChanges(product: Product, input: ProductChanges): void {
  if (input.productName !== undefined) {
    assertUniqueName(productName(input.productName), product.id);
  }
  if (input.categoryId !== undefined) {
    requiredText(input.categoryId, 'Category');
  }
  if (input.unitId !== undefined) {
    requiredText(input.unitId, 'Unit');
  }
  for (const [field, masterType] of CHOSEN_MASTERS) {
    if (input[field] !== product[field]) {
      assertStoredMaster(input[field], masterType);
    }
  }
  if (input.simpleSku) {
    validateSimpleSku(input.simpleSku);
    if (product.productType !== 'SIMPLE') {
      throw new Error('Simple SKU pricing can only be updated for a simple product.');
    }
  }
}

function assertUniqueName(name: string, ownId: string | null): void {
  const other = queryOne(
    'SELECT 1 FROM products WHERE product_name = ? COLLATE NOCASE AND is_deleted = 0 AND id IS NOT ?',
    [name, ownId],
  );
  if (other) {
    throw new Error(`Product "${name}" already exists.`);
  }
}

function assertStoredMaster(id: string | null | undefined, masterType: MasterType): Master | null {
  const master = id ? MasterRepository.getInstance().findById(id) : null;
  if (id && !master) {
    throw new Error(`${masterTypeWord(masterType)} was not found.`);
  }
  return master;
}

function assertUsableMaster(id: string | null | undefined, masterType: MasterType): void {
  const master = assertStoredMaster(id, masterType);
  if (master && master.masterType !== masterType) {
    throw new Error(`Selected ${masterType.toLowerCase()} is invalid.`);
  }
  if (master && !master.isActive) {
    throw new Error(`Selected ${masterType.toLowerCase()} is inactive.`);
  }
}
