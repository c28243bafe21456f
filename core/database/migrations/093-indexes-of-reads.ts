import type { Migration } from './migration.ts';

/** Without them a shop with 20,000 units waits half a minute for its stock list. */
export const migration093IndexesOfReads: Migration = {
  version: 93,
  name: 'indexes-of-reads',
  up(database) {
    database.exec(`
      -- A scan is compared without regard to case, and a typed number without its leading zeros.
      CREATE INDEX IF NOT EXISTS idx_product_skus_barcode_nocase ON product_skus (barcode_value COLLATE NOCASE);
      CREATE INDEX IF NOT EXISTS ix_barcodes_value_nocase ON barcodes (barcode COLLATE NOCASE);
      CREATE INDEX IF NOT EXISTS ix_barcodes_numeric_alias ON barcodes (ltrim(barcode, '0'));
      CREATE INDEX IF NOT EXISTS ix_sales_items_barcode ON sales_invoice_items (ltrim(barcode, '0'));

      CREATE INDEX IF NOT EXISTS ix_inventory_source ON inventory_stock_movements (source_type, source_id, occurred_at);
      CREATE INDEX IF NOT EXISTS ix_inventory_occurred ON inventory_stock_movements (occurred_at);
      CREATE INDEX IF NOT EXISTS ix_print_jobs_item ON barcode_print_jobs (product_item_id);
      CREATE INDEX IF NOT EXISTS ix_print_jobs_barcode ON barcode_print_jobs (barcode_id);
      CREATE INDEX IF NOT EXISTS ix_stocktake_items_item ON inventory_stocktake_items (product_item_id);
      CREATE INDEX IF NOT EXISTS ix_sales_invoice_sale_time ON sales_invoices (COALESCE(delivered_at, completed_at));
      CREATE INDEX IF NOT EXISTS ix_sales_payments_created ON sales_payments (created_at);
      CREATE INDEX IF NOT EXISTS ix_sales_reservation_item ON sales_stock_reservations (product_item_id);
      CREATE INDEX IF NOT EXISTS ix_exchanges_time ON exchanges (COALESCE(completed_at, created_at));
      CREATE INDEX IF NOT EXISTS ix_exchange_items_exchange ON exchange_items (exchange_id);
      CREATE INDEX IF NOT EXISTS ix_exchange_items_product_item ON exchange_items (original_product_item_id);
      CREATE INDEX IF NOT EXISTS ix_exchange_credits_reserved_sale ON exchange_credits (reserved_by_sale_id);
    `);
  },
};
