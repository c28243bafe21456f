/** Joins `purchase`, `supplier` and `line` to a query that has a `job` and an `item`. */
export const JOB_PURCHASE_JOINS = `
  LEFT JOIN purchases purchase
    ON job.source = 'PURCHASE' AND purchase.id = job.source_reference AND purchase.is_deleted = 0
  LEFT JOIN suppliers supplier ON supplier.id = purchase.supplier_id
  LEFT JOIN purchase_items line ON line.id = item.source_line_id AND line.purchase_id = purchase.id`;

/** What the label lists show of the `item`, its `product` and `sku`, and its purchase. */
export const LABELLED_ITEM_COLUMNS = `
  item.product_id, product.product_code, product.product_name,
  item.product_sku_id, sku.sku_code, sku.sku_label,
  item.item_code, item.source_line_id,
  purchase.id AS purchase_id, purchase.purchase_number, purchase.purchase_date,
  COALESCE(NULLIF(purchase.supplier_name, ''), supplier.supplier_name) AS supplier_name,
  line.supplier_description`;
