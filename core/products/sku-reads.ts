import type { ProductSku } from '#common/catalogue/product';
import { queryAll } from '#core/database/connection';
import { toEnvelope, type EnvelopeRow } from '#core/repositories/envelope-row';

interface SkuRow extends EnvelopeRow {
  product_id: string;
  sku_code: string;
  sku_label: string;
  model_name: string | null;
  color_id: string | null;
  color_name: string | null;
  size_id: string | null;
  size_name: string | null;
  purchase_price: number;
  selling_price: number;
  margin_percent: number;
  mrp: number;
  gst_rate: number;
  barcode_value: string | null;
  display_order: number;
  is_active: number;
}

/** The live SKUs of the products, each product's in display order. */
export function readSkus(productIds: string[]): ProductSku[] {
  return skusOf(productIds, 0);
}

export function readRemovedSkus(productId: string): ProductSku[] {
  return skusOf([productId], 1);
}

function skusOf(productIds: string[], isDeleted: 0 | 1): ProductSku[] {
  const rows = queryAll<SkuRow>(
    `SELECT sku.*, color.name AS color_name, size.name AS size_name
       FROM json_each(?) wanted
      CROSS JOIN product_skus sku ON sku.product_id = wanted.value AND sku.is_deleted = ?
       LEFT JOIN masters color ON color.id = sku.color_id AND color.master_type = 'COLOR'
       LEFT JOIN masters size ON size.id = sku.size_id AND size.master_type = 'SIZE'
      ORDER BY sku.display_order, sku.created_at, sku.sku_label COLLATE NOCASE`,
    [JSON.stringify(productIds), isDeleted],
  );
  return rows.map(toSku);
}

function toSku(row: SkuRow): ProductSku {
  return {
    productId: row.product_id,
    skuCode: row.sku_code,
    skuLabel: row.sku_label,
    modelName: row.model_name,
    colorId: row.color_id,
    colorName: row.color_name,
    sizeId: row.size_id,
    sizeName: row.size_name,
    purchasePrice: row.purchase_price,
    sellingPrice: row.selling_price,
    marginPercent: row.margin_percent,
    mrp: row.mrp,
    gstRate: row.gst_rate,
    barcodeValue: row.barcode_value,
    displayOrder: row.display_order,
    isActive: row.is_active === 1,
    ...toEnvelope(row),
  };
}
