import type { MasterType } from '#common/catalogue/master';
import type { Product } from '#common/catalogue/product';
import type { Computer } from './computer.ts';

/** A variant and its opening stock. It is bought at 100 and sold at 200 unless it says otherwise. */
interface SeededVariant {
  model?: string;
  color?: string;
  size?: string;
  quantity?: number;
  purchasePrice?: number;
  sellingPrice?: number;
}

/** Answers the id of the existing master when there is one of that name. A new one comes last in its list. */
async function seedMaster({ bridge }: Computer, masterType: MasterType, name: string): Promise<string> {
  const masters = await bridge.masters.search({ masterType, includeInactive: true });
  const existing = masters.find((master) => master.name === name);
  return (existing ?? (await bridge.masters.create({ masterType, name, displayOrder: masters.length }))).id;
}

/** A product without GST in the category "Apparel"; it is simple when no variant names a model, color or size. */
export async function seedProduct(
  computer: Computer,
  productName: string,
  variants: SeededVariant[],
): Promise<Product> {
  const skus = [];
  for (const { model, color, size, purchasePrice = 100, sellingPrice = 200 } of variants) {
    const colorId = color && (await seedMaster(computer, 'COLOR', color));
    const sizeId = size && (await seedMaster(computer, 'SIZE', size));
    const skuLabel = [model, color, size].filter(Boolean).join(' / ');
    skus.push({ skuLabel, modelName: model, colorId, sizeId, purchasePrice, sellingPrice, mrp: sellingPrice });
  }
  const product = await computer.bridge.products.create({
    productName,
    productType: skus.some((sku) => sku.skuLabel) ? 'VARIANT' : 'SIMPLE',
    categoryId: await seedMaster(computer, 'CATEGORY', 'Apparel'),
    unitId: await seedMaster(computer, 'UNIT', 'Piece'),
    skus,
  });
  for (const [position, { id, purchasePrice }] of product.skus.entries()) {
    const quantity = variants[position]?.quantity;
    if (quantity) {
      await computer.bridge.inventory.createOpeningStock({ productSkuId: id, quantity, unitCost: purchasePrice });
    }
  }
  return product;
}
