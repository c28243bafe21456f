import { describe, expect, it } from 'vitest';
import { useSchema } from '#tests/support/schema';
import { runPendingMigrations } from '../migration-runner.ts';
import { MIGRATIONS } from './catalogue.ts';
import type { Migration } from './migration.ts';
import { rebuildNewTableFirst } from './steps/rebuild-table.ts';

const schema = useSchema();
const LATEST = MIGRATIONS.length;

describe('a fresh database', () => {
  it('reaches the latest version with every table and trigger, and nothing left over from the rebuilds', () => {
    schema.migrateTo(LATEST);

    const versions = Array.from({ length: LATEST }, (_, index) => index + 1);
    expect(MIGRATIONS.map((migration) => migration.version)).toEqual(versions);
    expect(schema.values('SELECT name FROM schema_migrations')).toEqual(MIGRATIONS.map((migration) => migration.name));
    const tables = schema.values(`SELECT name FROM sqlite_master WHERE type = 'table' AND name <> 'schema_migrations'`);
    expect(tables).toHaveLength(74);
    expect(schema.values(`SELECT name FROM sqlite_master WHERE type = 'trigger'`)).toHaveLength(52);
    expect(schema.rows('SELECT * FROM sync_outbox')).toEqual([]);

    // foreign_key_check would miss a lost parent here, since the child tables are empty.
    const parents = schema.values('SELECT DISTINCT key."table" FROM sqlite_master, pragma_foreign_key_list(name) key');
    expect(tables).toEqual(expect.arrayContaining(parents));
    expect(schema.values('SELECT sql FROM sqlite_master').join()).not.toMatch(/_legacy_|_v\d\d|_fkfix_|_084/);

    const changes = schema.values('SELECT total_changes()');
    schema.migrateTo(LATEST);
    expect(schema.values('SELECT total_changes()')).toEqual(changes);
  });

  it('keeps no index twice, apart from the two on the barcode of a SKU', () => {
    schema.migrateTo(LATEST);

    const tablesWithTwins = schema.values(`
      SELECT tbl_name FROM sqlite_master WHERE type = 'index' AND sql IS NOT NULL
      GROUP BY substr(sql, instr(sql, ' ON ')) HAVING COUNT(*) > 1`);
    expect(tablesWithTwins).toEqual(['product_skus']);
  });

  it('holds the expense types, and the counter that continues after them', () => {
    schema.migrateTo(LATEST);

    const types = schema.values(`SELECT code || ' ' || name FROM masters ORDER BY display_order`);
    expect(types).toHaveLength(10);
    expect([types[0], types[9]]).toEqual(['EXT000001 Transport', 'EXT000010 Miscellaneous']);
    expect(schema.rows('SELECT * FROM identity_counters')).toMatchObject([
      { entity_type: 'EXPENSE_TYPE', prefix: 'EXT', current_number: 10 },
    ]);
  });

  it('holds three label templates, with plain prices and no zones', () => {
    schema.migrateTo(LATEST);

    expect(schema.rows('SELECT * FROM barcode_templates ORDER BY id')).toMatchObject([
      { id: 'template-accessories', template_name: 'Jewelry 60 × 12 mm', is_default: 0, is_active: 0 },
      { id: 'template-accessories-60x12-two-zone', template_name: 'Jewelry 60 × 12 mm', is_default: 0, is_active: 1 },
      { id: 'template-apparel', label_profile_id: 'profile-apparel-35x22', is_default: 1, is_active: 1 },
    ]);
    expect(schema.json(`SELECT layout_json -> '$.fields[#-1]' FROM barcode_templates ORDER BY id`)).toMatchObject([
      { key: 'sellingPrice', x: 250, prefix: 'Rs. ' },
      { key: 'sellingPrice', x: 326, prefix: '', suffix: '', boldSimulation: false },
      { key: 'sellingPrice', x: 165, prefix: '', suffix: '', boldSimulation: false },
    ]);
    expect(schema.values('SELECT DISTINCT key FROM barcode_templates, json_each(layout_json) ORDER BY key')).toEqual([
      'fields',
      'profileCode',
    ]);
  });

  it('holds four bill templates made from the standard design', () => {
    schema.migrateTo(LATEST);

    const summary = `SELECT name || ' / ' || template_role FROM receipt_templates WHERE is_default AND is_active`;
    expect(schema.values(`${summary} ORDER BY id`)).toEqual([
      'Final Paid Receipt / PAYMENT_RECEIPT',
      'Payment Token / PAYMENT_TOKEN',
      'Standard Template / STANDARD_COMBINED',
      'Pending Item Slip / BILL_UNPAID',
    ]);
    const [receipt, token, standard, slip, ...others] = schema.json(
      'SELECT settings_json FROM receipt_templates ORDER BY id',
    );
    expect(Object.values(standard ?? {})).toEqual(Array(19).fill(true));
    expect([receipt, slip, others]).toEqual([standard, standard, []]);
    expect(token).toMatchObject({
      shopName: true,
      itemTable: false,
      policyText: 'PAY AT CASH COUNTER',
      elementStyles: { barcode: { barcodeWidth: 94 } },
    });
  });

  it('finds the rows of the busiest reads through an index', () => {
    schema.migrateTo(LATEST);

    for (const read of [
      `barcodes WHERE barcode = 'a' COLLATE NOCASE`,
      `barcodes WHERE ltrim(barcode, '0') = '1'`,
      `product_skus WHERE barcode_value = 'a' COLLATE NOCASE`,
      `inventory_product_item_state_events WHERE product_item_id = 'a' ORDER BY created_at DESC, id DESC LIMIT 1`,
      `barcode_print_jobs WHERE product_item_id = 'a'`,
      `barcode_print_jobs WHERE barcode_id = 'a'`,
      `sales_payments WHERE status = 'COMPLETED' AND created_at >= 1`,
      `sales_invoices WHERE COALESCE(delivered_at, completed_at) BETWEEN 1 AND 2`,
      `exchange_items WHERE exchange_id = 'a'`,
      `exchange_credits WHERE reserved_by_sale_id = 'a'`,
    ]) {
      expect(schema.rows(`EXPLAIN QUERY PLAN SELECT * FROM ${read}`), read).toMatchObject([
        { detail: expect.stringMatching(/^SEARCH .* INDEX/) },
      ]);
    }
    const itemDeletion = schema.rows(`EXPLAIN QUERY PLAN DELETE FROM product_items WHERE id = 'a'`);
    expect(JSON.stringify(itemDeletion)).not.toContain('SCAN');
  });
});

describe('the final schema', () => {
  it('lets a unit be sold, returned and sold again, but nothing be done twice', () => {
    schema.migrateTo(LATEST);
    schema.addProduct();
    schema.addItem('unit');
    const sell = (id: string) => {
      const bill = { invoice_id: id };
      schema.add('sales_invoices', { id, status: 'COMPLETED' });
      schema.add('sales_invoice_items', { ...bill, id });
      schema.add('sales_invoice_product_items', { invoice_item_id: id, product_item_id: 'unit' });
      schema.add('sales_stock_reservations', {
        ...bill,
        invoice_item_id: id,
        product_item_id: 'unit',
        status: 'ACTIVE',
      });
    };
    const pay = (id: string, key: string) => {
      schema.add('sales_payments', { invoice_id: id, idempotency_key: key, payment_mode: 'CARD', status: 'COMPLETED' });
      schema.database.exec(`UPDATE sales_stock_reservations SET status = 'CONSUMED'`);
    };
    const takeBack = (id: string) => {
      const exchange_id = schema.add('exchanges', { original_sale_id: id, status: 'CREDIT_ISSUED' });
      schema.add('exchange_items', { exchange_id, original_sale_item_id: id, original_product_item_id: 'unit' });
    };

    sell('first');
    const outbox = schema.rows('SELECT * FROM sync_outbox');
    expect(() => schema.database.transaction(sell)('rival')).toThrow('sales_stock_reservations.product_item_id');
    expect(schema.rows('SELECT * FROM sync_outbox')).toEqual(outbox);

    pay('first', 'key');
    takeBack('first');
    expect(() => takeBack('first')).toThrow('exchange_items.original_sale_item_id');
    sell('second');
    expect(() => pay('second', 'key')).toThrow('sales_payments.idempotency_key');
    pay('second', 'another key');
    takeBack('second');
    expect(schema.values('SELECT original_sale_item_id FROM exchange_items ORDER BY 1')).toEqual(['first', 'second']);
  });

  it('writes one outbox entry for each captured change, unless capture is switched off', () => {
    schema.migrateTo(LATEST);
    schema.database.exec(`UPDATE sync_runtime_context SET device_id = 'till-1'`);

    schema.add('masters', { id: 'red', master_type: 'COLOR', updated_at: 700 });
    schema.add('sales_invoices', { id: 'bill', status: 'COMPLETED', version: 3 });
    schema.add('sales_invoice_items', { id: 'line', invoice_id: 'bill', created_at: null });
    schema.database.exec(`
      UPDATE masters SET updated_at = 800 WHERE id = 'red';
      DELETE FROM masters WHERE id = 'red';
      DELETE FROM sales_invoice_items;
      UPDATE sync_runtime_context SET suppress_outbox = 1;
      DELETE FROM masters;
    `);

    const entry = `concat_ws(' ', operation, entity_type, entity_id, version, payload_json)`;
    expect(schema.values(`SELECT ${entry} FROM sync_outbox ORDER BY rowid`)).toEqual([
      'CREATE MASTERS red 700 {"table":"masters","id":"red"}',
      'CREATE SALES_INVOICES bill 3 {"table":"sales_invoices","id":"bill"}',
      'CREATE SALES_INVOICE_ITEMS line 1 {"table":"sales_invoice_items","id":"line"}',
      'UPDATE MASTERS red 800 {"table":"masters","id":"red"}',
      'DELETE MASTERS red 800 {"table":"masters","id":"red","deleted":1}',
    ]);
    expect(schema.rows('SELECT DISTINCT origin_device_id, status, created_at % 1000 AS ms FROM sync_outbox')).toEqual([
      { origin_device_id: 'till-1', status: 'PENDING', ms: 0 },
    ]);
  });

  it('counts the model, in any case, as part of a variant', () => {
    schema.migrateTo(LATEST);
    schema.addProduct();

    schema.add('product_skus', { product_id: 'product', model_name: 'Slim' });
    for (const model_name of ['SLIM', '']) {
      expect(() => schema.add('product_skus', { product_id: 'product', model_name })).toThrow('variant_unique');
    }
  });
});

it('a rebuild of a table that others refer to keeps their rows, or is refused', () => {
  schema.database.exec(`
    CREATE TABLE staff (id PRIMARY KEY);
    CREATE TABLE leaves (employee_id REFERENCES Staff (id) ON DELETE CASCADE);
    INSERT INTO staff VALUES ('ravi');
    INSERT INTO leaves VALUES ('ravi');
  `);
  const rebuild: Migration = {
    version: 1,
    name: 'rebuild',
    up: (database) => rebuildNewTableFirst(database, { table: 'staff', version: 1, columns: 'id PRIMARY KEY' }),
  };
  expect(() => runPendingMigrations(schema.database, [rebuild])).toThrow('foreignKeysOff');
  runPendingMigrations(schema.database, [{ ...rebuild, foreignKeysOff: true }]);
  expect(schema.values('SELECT * FROM leaves')).toEqual(['ravi']);
});
