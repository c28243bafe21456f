/**
 * The units that the shared code of replacement labels stands for: those of its own batch, whatever has become of them.
 * It may be narrowed with `AND`, and the columns are called `pool` and `item`.
 */
export const POOL_UNITS_SQL = `
  FROM shared_barcode_pools pool
  CROSS JOIN product_skus sku ON sku.id = pool.product_sku_id
  CROSS JOIN product_items item ON item.product_sku_id = sku.id
  WHERE pool.active = 1
    AND +item.product_id = pool.product_id
    AND +item.source_type = pool.source_type
    AND +item.source_id = pool.source_id
    AND COALESCE(item.purchase_price_snapshot, sku.purchase_price) IS pool.purchase_price_snapshot
    AND COALESCE(item.selling_price_snapshot, sku.selling_price) IS pool.selling_price_snapshot`;
