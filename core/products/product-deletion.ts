import type { Product, ProductDeletePreview } from '#common/catalogue/product';
import { execute, queryValue, transaction } from '#core/database/connection';
import { deleteMasterReferences } from '#core/masters/master-references';

const ITEM_IDS = 'SELECT id FROM product_items WHERE product_id = @productId';
const BARCODE_IDS = `SELECT id FROM barcodes WHERE product_item_id IN (${ITEM_IDS})`;
const POOL_IDS = 'SELECT id FROM shared_barcode_pools WHERE product_id = @productId';

/** Any row that one of these queries finds is history that must not be lost. */
const BLOCKERS = [
  {
    message: 'Purchase history exists.',
    rows: 'SELECT 1 FROM purchase_items WHERE product_id = @productId',
  },
  {
    message: 'Sales history exists.',
    rows: 'SELECT 1 FROM sales_invoice_items WHERE product_id = @productId',
  },
  {
    message: 'Inventory adjustments, sales, returns or other stock movements exist.',
    rows: `SELECT 1 FROM inventory_stock_movements WHERE product_id = @productId AND source_type <> 'OPENING_STOCK'`,
  },
  {
    message: 'Physical inventory exists from a source other than opening stock.',
    rows: `${ITEM_IDS} AND source_type <> 'OPENING_STOCK'`,
  },
  {
    message: 'One or more physical items have already been reserved, sold, exchanged, stock-counted or adjusted.',
    rows: `SELECT 1 FROM sales_invoice_product_items WHERE product_item_id IN (${ITEM_IDS})
           UNION ALL
           SELECT 1 FROM sales_stock_reservations WHERE product_item_id IN (${ITEM_IDS})
           UNION ALL
           SELECT 1 FROM exchange_items WHERE original_product_item_id IN (${ITEM_IDS})
           UNION ALL
           SELECT 1 FROM inventory_stocktake_items WHERE product_item_id IN (${ITEM_IDS})
           UNION ALL
           SELECT 1 FROM inventory_product_item_state_events
            WHERE product_item_id IN (${ITEM_IDS}) AND state <> 'AVAILABLE'`,
  },
];

/** Rows go before the rows that they point at, so the foreign keys hold at every step. */
const DELETIONS = [
  `DELETE FROM print_history WHERE barcode_id IN (${BARCODE_IDS})`,
  `DELETE FROM barcode_print_jobs WHERE product_item_id IN (${ITEM_IDS})`,
  `DELETE FROM shared_barcode_audit WHERE pool_id IN (${POOL_IDS})`,
  'DELETE FROM shared_barcode_pools WHERE product_id = @productId',
  `DELETE FROM barcodes WHERE product_item_id IN (${ITEM_IDS})`,
  `DELETE FROM inventory_product_item_state_events WHERE product_item_id IN (${ITEM_IDS})`,
  'DELETE FROM product_items WHERE product_id = @productId',
  `DELETE FROM inventory_stock_movements WHERE product_id = @productId AND source_type = 'OPENING_STOCK'`,
  'DELETE FROM product_skus WHERE product_id = @productId',
  'DELETE FROM products WHERE id = @productId',
];

export function previewDeletion({ id: productId, productName }: Product): ProductDeletePreview {
  const count = (rows: string) => queryValue<number>(`SELECT COUNT(*) FROM (${rows})`, { productId }) ?? 0;
  const blockers = BLOCKERS.filter(({ rows }) => count(rows) > 0).map(({ message }) => message);
  return {
    productId,
    productName,
    canDelete: blockers.length === 0,
    openingStockUnits: count(`${ITEM_IDS} AND source_type = 'OPENING_STOCK'`),
    physicalItems: count(ITEM_IDS),
    barcodes: count(BARCODE_IDS),
    blockers,
  };
}

/** Removes for good a product that nothing but its opening stock ever touched. */
export function deletePermanently(product: Product): ProductDeletePreview {
  const preview = previewDeletion(product);
  if (!preview.canDelete) {
    throw new Error(`Product cannot be permanently deleted. ${preview.blockers.join(' ')}`);
  }
  transaction(() => {
    deleteMasterReferences('PRODUCT', product.id);
    for (const deletion of DELETIONS) {
      execute(deletion, { productId: product.id });
    }
  });
  return preview;
}
