import { randomUUID } from 'node:crypto';
import type { Database } from 'better-sqlite3';
import type { Migration } from './migration.ts';

const JOB_LACKS_ITEM = 'NOT EXISTS (SELECT 1 FROM product_items WHERE id = job.product_item_id)';
const JOB_LACKS_BARCODE = 'NOT EXISTS (SELECT 1 FROM barcodes WHERE id = job.barcode_id)';

/** Gives an item a new primary barcode and answers the barcode's id. */
type IssueBarcode = (itemId: string) => string;

export const migration020ProductItemBarcodeIntegrity: Migration = {
  version: 20,
  name: 'product-item-barcode-integrity',
  up(database) {
    pointJobsAtTheirBarcodesItem(database);
    pointJobsAtTheirItemsBarcode(database, { activeOnly: true });
    pointBarcodesAtTheirJobsItem(database);
    keepOldestPrimaryBarcode(database);

    const now = Date.now();
    const issueBarcode = barcodeIssuer(database, now);
    giveEveryItemABarcode(database, issueBarcode);
    createItemsForUncoveredStock(database, issueBarcode, now);

    pointJobsAtTheirItemsBarcode(database, { activeOnly: false });
    database.exec(`
      UPDATE barcode_print_jobs AS job
      SET status = 'CANCELLED', failure_message = 'INTEGRITY_ERROR: Missing ProductItem or Barcode reference.'
      WHERE status IN ('PENDING', 'FAILED', 'PRINTING') AND (${JOB_LACKS_ITEM} OR ${JOB_LACKS_BARCODE});

      CREATE UNIQUE INDEX IF NOT EXISTS ux_barcodes_primary_product_item
        ON barcodes (product_item_id) WHERE is_primary = 1;
      CREATE INDEX IF NOT EXISTS ix_product_items_product_sku ON product_items (product_id, product_sku_id);
    `);
  },
};

function pointJobsAtTheirBarcodesItem(database: Database): void {
  database.exec(`
    UPDATE barcode_print_jobs AS job SET product_item_id = barcode.product_item_id
    FROM barcodes barcode
    JOIN product_items item ON item.id = barcode.product_item_id
    WHERE barcode.id = job.barcode_id AND ${JOB_LACKS_ITEM};
  `);
}

function pointJobsAtTheirItemsBarcode(database: Database, { activeOnly }: { activeOnly: boolean }): void {
  const oldestPrimary = `
    SELECT id FROM barcodes
    WHERE product_item_id = job.product_item_id AND is_primary = 1 ${activeOnly ? `AND status = 'ACTIVE'` : ''}
    ORDER BY created_at, id LIMIT 1`;
  database.exec(`
    UPDATE barcode_print_jobs AS job SET barcode_id = COALESCE((${oldestPrimary}), barcode_id)
    WHERE ${JOB_LACKS_BARCODE};
  `);
}

function pointBarcodesAtTheirJobsItem(database: Database): void {
  database.exec(`
    UPDATE barcodes AS barcode SET product_item_id = job.product_item_id
    FROM barcode_print_jobs job
    JOIN product_items item ON item.id = job.product_item_id
    WHERE job.barcode_id = barcode.id
      AND NOT EXISTS (SELECT 1 FROM product_items WHERE id = barcode.product_item_id);
  `);
}

function keepOldestPrimaryBarcode(database: Database): void {
  database.exec(`
    UPDATE barcodes AS newer SET is_primary = 0
    WHERE is_primary = 1 AND EXISTS (
      SELECT 1 FROM barcodes older
      WHERE older.product_item_id = newer.product_item_id AND older.is_primary = 1
        AND (older.created_at, older.id) < (newer.created_at, newer.id)
    );
  `);
}

function barcodeIssuer(database: Database, now: number): IssueBarcode {
  const highest = database
    .prepare<[], number | null>(
      `SELECT MAX(CAST(substr(barcode, 3) AS INTEGER)) FROM barcodes WHERE barcode GLOB 'BC[0-9]*'`,
    )
    .pluck()
    .get();
  const insert = database.prepare(`
    INSERT INTO barcodes (id, barcode, product_item_id, barcode_type, is_primary, status, created_at)
    VALUES (?, ?, ?, 'CODE128', 1, 'ACTIVE', ?)
  `);
  let lastNumber = highest ?? 0;
  return (itemId) => {
    const id = randomUUID();
    lastNumber += 1;
    insert.run(id, `BC${String(lastNumber).padStart(8, '0')}`, itemId, now);
    return id;
  };
}

function giveEveryItemABarcode(database: Database, issueBarcode: IssueBarcode): void {
  const itemIds = database
    .prepare<[], string>(
      `SELECT id FROM product_items item
       WHERE NOT EXISTS (SELECT 1 FROM barcodes WHERE product_item_id = item.id AND is_primary = 1)
       ORDER BY created_at, id`,
    )
    .pluck()
    .all();
  for (const itemId of itemIds) {
    issueBarcode(itemId);
  }
}

/** Stock that the ledger holds without physical items gets the items, each with a barcode and a label to print. */
function createItemsForUncoveredStock(database: Database, issueBarcode: IssueBarcode, now: number): void {
  const balances = database
    .prepare<[], { productId: string; skuId: string; stock: number }>(
      `SELECT product_id AS productId, product_sku_id AS skuId, SUM(quantity_delta) AS stock
       FROM inventory_stock_movements GROUP BY product_id, product_sku_id`,
    )
    .all();
  const countItems = database
    .prepare<[string], number>('SELECT COUNT(*) FROM product_items WHERE product_sku_id = ?')
    .pluck();
  const insertItem = database.prepare(`
    INSERT INTO product_items (id, product_id, product_sku_id, item_code, source_type, source_id, created_at)
    VALUES (@itemId, @productId, @skuId, 'PI-LEGACY-' || @serial, 'LEGACY_REPAIR', @skuId, @now)
  `);
  const insertJob = database.prepare(`
    INSERT INTO barcode_print_jobs (
      id, job_code, barcode_id, product_item_id, template_id, printer_id,
      requested_copies, remaining_copies, status, requested_at, source, source_reference
    ) VALUES (
      @id, 'BP-REPAIR-' || @serial, @barcodeId, @itemId, 'UNRESOLVED', 'UNRESOLVED',
      1, 1, 'PENDING', @now, 'LEGACY_REPAIR', @skuId
    )
  `);

  let created = 0;
  for (const { productId, skuId, stock } of balances.filter((balance) => Number.isInteger(balance.stock))) {
    for (let items = countItems.get(skuId) ?? 0; items < stock; items += 1) {
      created += 1;
      const unit = { itemId: randomUUID(), productId, skuId, serial: `${now}-${created}`, now };
      insertItem.run(unit);
      insertJob.run({ ...unit, id: randomUUID(), barcodeId: issueBarcode(unit.itemId) });
    }
  }
}
