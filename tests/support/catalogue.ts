import type { Master, MasterChanges, MasterType } from '#common/catalogue/master';
import type { Product, ProductInput, ProductSku, SkuInput } from '#common/catalogue/product';
import type { Supplier, SupplierInput } from '#common/catalogue/supplier';
import type { Purchase, PurchaseLineInput, PurchaseSaveInput } from '#common/purchases/purchase';
import type { ShopProfile, ShopProfileInput } from '#common/shop-profile';
import { queryAll, queryValue } from '#core/database/connection';
import { createOpeningStock } from '#core/inventory/stock-additions';
import { MasterRepository } from '#core/masters/master-repository';
import { ProductRepository } from '#core/products/product-repository';
import { PurchaseRepository } from '#core/purchases/purchase-repository';
import { ShopProfileRepository } from '#core/settings/shop-profile-repository';
import { SupplierRepository } from '#core/suppliers/supplier-repository';

// Every builder goes through the real operations. Whatever a test leaves out gets a plain, valid value.

/** A SKU input whose colour and size may be given by name. */
interface VariantOptions extends SkuInput {
  color?: string;
  size?: string;
}

interface ProductOptions extends Partial<ProductInput>, Pick<SkuInput, 'purchasePrice' | 'sellingPrice' | 'mrp'> {
  variants?: VariantOptions[];
}

/** `sku` is the first of `skus`. */
type BuiltProduct = Product & { sku: ProductSku };

interface PhysicalItem {
  id: string;
  productSkuId: string;
  /** Its own barcode, or the one that its SKU shares. */
  barcode: string;
}

interface PurchaseOptions extends Partial<PurchaseSaveInput> {
  supplier?: Supplier;
  lines?: (Partial<PurchaseLineInput> & { sku: ProductSku })[];
}

export function aShopProfile(fields: Partial<ShopProfileInput> = {}): ShopProfile {
  return ShopProfileRepository.getInstance().save({ shopName: 'Meera Textiles', ...fields });
}

/** Answers the existing master when there is one of that name. */
export function aMaster(
  masterType: MasterType,
  name = nextName('masters', masterType),
  fields: MasterChanges = {},
): Master {
  const masters = MasterRepository.getInstance();
  const existing = masters
    .search({ masterType, query: name, includeInactive: true })
    .find((master) => master.name === name);
  return existing ?? masters.createMaster({ masterType, name, ...fields });
}

/** By default a simple product without GST, bought at 100 and sold at 200, whose units have their own barcodes. */
export function aProductInput(options: ProductOptions = {}): ProductInput {
  const { variants, purchasePrice = 100, sellingPrice = 200, mrp, ...fields } = options;
  return {
    productName: fields.productName ?? nextName('products', 'Product'),
    productType: variants ? 'VARIANT' : 'SIMPLE',
    categoryId: fields.categoryId ?? aMaster('CATEGORY', 'Apparel').id,
    unitId: fields.unitId ?? aMaster('UNIT', 'Piece').id,
    skus: (variants ?? [{}]).map((variant) => aSkuInput({ purchasePrice, sellingPrice, mrp, ...variant })),
    ...fields,
  };
}

export function aSkuInput({ color, size, ...fields }: VariantOptions): SkuInput {
  return {
    colorId: color ? aMaster('COLOR', color).id : null,
    sizeId: size ? aMaster('SIZE', size).id : null,
    ...fields,
    mrp: fields.mrp ?? fields.sellingPrice,
  };
}

export function aProduct(options: ProductOptions = {}): BuiltProduct {
  const product = ProductRepository.getInstance().createProduct(aProductInput(options));
  const [sku] = product.skus;
  if (!sku) {
    throw new Error('The product was created without a SKU.');
  }
  return { ...product, sku };
}

/** A product with `quantity` units of opening stock on each of its SKUs. */
export function aStockedProduct({
  quantity = 5,
  ...options
}: ProductOptions & { quantity?: number } = {}): BuiltProduct & { items: PhysicalItem[] } {
  const product = aProduct(options);
  for (const sku of product.skus) {
    createOpeningStock({
      productSkuId: sku.id,
      quantity,
      unitCost: sku.purchasePrice,
    });
  }
  return { ...product, items: product.skus.flatMap(itemsOf) };
}

/** Every unit that the SKU ever received, oldest first. */
export function itemsOf(sku: { id: string }): PhysicalItem[] {
  return queryAll<PhysicalItem>(
    `SELECT item.id, item.product_sku_id AS productSkuId, COALESCE(own.barcode, sku.barcode_value) AS barcode
       FROM product_items item
       JOIN product_skus sku ON sku.id = item.product_sku_id
       LEFT JOIN barcodes own ON own.product_item_id = item.id AND own.is_primary = 1 AND own.status = 'ACTIVE'
      WHERE item.product_sku_id = ?
      ORDER BY item.item_code`,
    [sku.id],
  );
}

export function aSupplier(fields: Partial<SupplierInput> = {}): Supplier {
  return SupplierRepository.getInstance().createSupplier({
    supplierName: nextName('suppliers', 'Supplier'),
    ...fields,
  });
}

/** A line takes its SKU's prices and one unit unless it says otherwise. */
export function aPurchaseInput(options: PurchaseOptions = {}): PurchaseSaveInput {
  const { supplier = aSupplier(), lines = [{ sku: aProduct().sku }], ...fields } = options;
  return {
    supplierId: supplier.id,
    supplierName: supplier.supplierName,
    purchaseDate: '2026-03-31',
    items: lines.map(({ sku, ...line }) => ({
      productName: sku.skuLabel,
      productSkuId: sku.id,
      quantity: 1,
      purchasePrice: sku.purchasePrice,
      sellingPrice: sku.sellingPrice,
      mrp: sku.mrp,
      ...line,
    })),
    ...fields,
  };
}

export function aDraftPurchase(options: PurchaseOptions = {}): Purchase {
  return PurchaseRepository.getInstance().save(aPurchaseInput(options));
}

export function aVerifiedPurchase(options: PurchaseOptions = {}): Purchase {
  const draft = aDraftPurchase(options);
  return PurchaseRepository.getInstance().changeStatus(draft.id, 'VERIFIED', draft.version);
}

function nextName(table: 'masters' | 'products' | 'suppliers', word: string): string {
  return `${word} ${queryValue<number>(`SELECT COALESCE(MAX(rowid), 0) + 1 FROM ${table}`)}`;
}
