/*
 * Maps SKU ids from the cloud to local SKUs. A remote id has one local SKU, while several remote
 * ids may share the same one; deleting the SKU removes its aliases.
 */
import type { Migration } from './migration.ts';

export const migration078CloudSkuAliases: Migration = {
  version: 78,
  name: 'cloud-sku-aliases',
  up(database) {
    database.exec(`
      CREATE TABLE IF NOT EXISTS sync_product_sku_aliases (
        remote_sku_id TEXT PRIMARY KEY NOT NULL,
        local_sku_id TEXT NOT NULL REFERENCES product_skus (id) ON DELETE CASCADE,
        source TEXT NOT NULL,
        created_at INTEGER NOT NULL
      );
      CREATE INDEX IF NOT EXISTS ix_sync_product_sku_alias_local ON sync_product_sku_aliases (local_sku_id);
    `);
  },
};
