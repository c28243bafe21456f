import type { DesktopBridge } from '#common/bridge/desktop-bridge';
import type { MasterType } from '#common/catalogue/master';
import type { Product, ProductInput, ProductSku } from '#common/catalogue/product';

/** A computer of any kind: one in its own process, or a core in the test's. */
interface Bridged {
  bridge: DesktopBridge;
}

/** A variant and its opening stock. It is bought at 100 and sold at 200 unless it says otherwise. */
interface SeededVariant {
  model?: string;
  color?: string;
  size?: string;
  quantity?: number;
  purchasePrice?: number;
  sellingPrice?: number;
  marginPercent?: number;
}

/** Answers the id of the existing master when there is one of that name. A new one comes last in its list. */
export async function seedMaster({ bridge }: Bridged, masterType: MasterType, name: string): Promise<string> {
  const masters = await bridge.masters.search({ masterType, includeInactive: true });
  const existing = masters.find((master) => master.name === name);
  return (existing ?? (await bridge.masters.create({ masterType, name, displayOrder: masters.length }))).id;
}

/**
 * A product without GST in the category "Apparel", unless the fields say otherwise.
 * It is simple when no variant names a model, color or size.
 */
export async function seedProduct(
  computer: Bridged,
  productName: string,
  variants: SeededVariant[],
  fields: Partial<ProductInput> = {},
): Promise<Product> {
  const skus = [];
  for (const { model, color, size, purchasePrice = 100, sellingPrice = 200, marginPercent } of variants) {
    const colorId = color && (await seedMaster(computer, 'COLOR', color));
    const sizeId = size && (await seedMaster(computer, 'SIZE', size));
    const skuLabel = [model, color, size].filter(Boolean).join(' / ');
    const pricing = { purchasePrice, sellingPrice, mrp: sellingPrice, marginPercent, gstRate: fields.gstRate };
    skus.push({ skuLabel, modelName: model, colorId, sizeId, ...pricing });
  }
  const product = await computer.bridge.products.create({
    productName,
    productType: skus.some((sku) => sku.skuLabel) ? 'VARIANT' : 'SIMPLE',
    categoryId: fields.categoryId ?? (await seedMaster(computer, 'CATEGORY', 'Apparel')),
    unitId: await seedMaster(computer, 'UNIT', 'Piece'),
    skus,
    ...fields,
  });
  for (const [position, sku] of product.skus.entries()) {
    const quantity = variants[position]?.quantity;
    if (quantity) {
      await seedOpeningStock(computer, sku, quantity);
    }
  }
  return product;
}

export async function seedOpeningStock({ bridge }: Bridged, sku: ProductSku, quantity: number): Promise<void> {
  await bridge.inventory.createOpeningStock({ productSkuId: sku.id, quantity, unitCost: sku.purchasePrice });
}

export function firstSkuOf({ productName, skus: [sku] }: Product): ProductSku {
  if (!sku) {
    throw new Error(`${productName} has no SKU.`);
  }
  return sku;
}
