import type { Migration } from './migration.ts';
import { RECORD_ENVELOPE } from './steps/columns.ts';

export const migration005Products: Migration = {
  version: 5,
  name: 'Create products and product SKUs',
  up(database) {
    database.exec(`
      CREATE TABLE IF NOT EXISTS products (
        id TEXT PRIMARY KEY NOT NULL,
        product_code TEXT NOT NULL UNIQUE,
        product_name TEXT NOT NULL,
        product_type TEXT NOT NULL CHECK (product_type IN ('SIMPLE', 'VARIANT')),
        category_id TEXT NOT NULL REFERENCES masters (id) ON DELETE RESTRICT,
        brand_id TEXT REFERENCES masters (id) ON DELETE RESTRICT,
        unit_id TEXT NOT NULL REFERENCES masters (id) ON DELETE RESTRICT,
        description TEXT,
        hsn_code TEXT,
        gst_rate REAL NOT NULL DEFAULT 0 CHECK (gst_rate >= 0),
        gst_mode TEXT NOT NULL DEFAULT 'INCLUSIVE' CHECK (gst_mode IN ('INCLUSIVE', 'EXCLUSIVE')),
        barcode_mode TEXT NOT NULL DEFAULT 'PER_ITEM' CHECK (barcode_mode IN ('PER_ITEM', 'PER_SKU')),
        image_path TEXT,
        is_active INTEGER NOT NULL DEFAULT 1 CHECK (is_active IN (0, 1)),
        ${RECORD_ENVELOPE}
      );
      CREATE UNIQUE INDEX IF NOT EXISTS idx_products_unique_name
        ON products (product_name COLLATE NOCASE) WHERE is_deleted = 0;
      CREATE INDEX IF NOT EXISTS idx_products_active_name
        ON products (is_active, is_deleted, product_name COLLATE NOCASE);
      CREATE INDEX IF NOT EXISTS idx_products_category ON products (category_id);
      CREATE INDEX IF NOT EXISTS idx_products_brand ON products (brand_id);

      CREATE TABLE IF NOT EXISTS product_skus (
        id TEXT PRIMARY KEY NOT NULL,
        product_id TEXT NOT NULL REFERENCES products (id) ON DELETE RESTRICT,
        sku_code TEXT NOT NULL UNIQUE,
        sku_label TEXT NOT NULL,
        color_id TEXT REFERENCES masters (id) ON DELETE RESTRICT,
        size_id TEXT REFERENCES masters (id) ON DELETE RESTRICT,
        purchase_price REAL NOT NULL DEFAULT 0 CHECK (purchase_price >= 0),
        selling_price REAL NOT NULL DEFAULT 0 CHECK (selling_price >= 0),
        margin_percent REAL NOT NULL DEFAULT 0,
        mrp REAL NOT NULL DEFAULT 0 CHECK (mrp >= 0),
        gst_rate REAL NOT NULL DEFAULT 0 CHECK (gst_rate >= 0),
        barcode_value TEXT,
        display_order INTEGER NOT NULL DEFAULT 0,
        is_active INTEGER NOT NULL DEFAULT 1 CHECK (is_active IN (0, 1)),
        ${RECORD_ENVELOPE}
      );
      CREATE UNIQUE INDEX IF NOT EXISTS idx_product_skus_variant_unique
        ON product_skus (product_id, IFNULL(color_id, ''), IFNULL(size_id, '')) WHERE is_deleted = 0;
      CREATE UNIQUE INDEX IF NOT EXISTS idx_product_skus_barcode
        ON product_skus (barcode_value) WHERE barcode_value IS NOT NULL AND barcode_value <> '' AND is_deleted = 0;
      CREATE INDEX IF NOT EXISTS idx_product_skus_product
        ON product_skus (product_id, is_active, is_deleted, display_order);
      CREATE INDEX IF NOT EXISTS idx_product_skus_color ON product_skus (color_id);
      CREATE INDEX IF NOT EXISTS idx_product_skus_size ON product_skus (size_id);
    `);
  },
};
