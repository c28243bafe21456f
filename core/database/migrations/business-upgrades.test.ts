import { describe, expect, it } from 'vitest';
import { useSchema } from '#tests/support/schema';
import { MIGRATIONS } from './catalogue.ts';

const schema = useSchema();

function addPurchase(values: Record<string, unknown> = {}): void {
  schema.addProduct();
  const supplier_id = schema.add('suppliers');
  schema.add('purchases', { id: 'purchase', purchase_number: 'PUR000001', supplier_id, status: 'VERIFIED', ...values });
  schema.add('purchase_items', { id: 'a', purchase_id: 'purchase', ...schema.ofSku, quantity: 2, purchase_price: 50 });
  schema.add('purchase_items', { id: 'b', purchase_id: 'purchase', ...schema.ofSku, quantity: 3, purchase_price: 10 });
  schema.add('purchase_expenses', { purchase_id: 'purchase', expense_type: 'OTHER', amount: 40 });
}

function addBill(id: string, values: Record<string, unknown> = {}): void {
  schema.add('sales_invoices', { id, status: 'COMPLETED', ...values });
}

it('closes a shift that a replacement computer overlooked when the next one began', () => {
  schema.migrateTo(86);
  const addShift = (shop_id: string, status: string, opened_at: number) =>
    schema.add('pos_cash_sessions', { shop_id, device_id: shop_id, status, opened_at, session_number: opened_at });
  addShift('former', 'OPEN', 100);
  addShift('present', 'CLOSED', 200);
  addShift('present', 'OPEN', 300);
  schema.migrateTo(MIGRATIONS.length);

  expect(schema.rows('SELECT status, closed_at FROM pos_cash_sessions ORDER BY opened_at')).toMatchObject([
    { status: 'CLOSED', closed_at: 200 },
    {},
    { status: 'OPEN', closed_at: null },
  ]);
});

describe('purchases', () => {
  it('keep their lines and charges through the rebuilds, and a draft then needs no supplier', () => {
    schema.migrateTo(50);
    addPurchase({ purchase_date: '2024-04-01', grand_total: 1000, paid_amount: 1200 });
    schema.database.exec('DELETE FROM sync_outbox');
    schema.migrateTo(86);

    expect(schema.values('SELECT quantity FROM purchase_items ORDER BY id')).toEqual([2, 3]);
    expect(schema.values('SELECT amount FROM purchase_expenses')).toEqual([40]);
    expect(schema.rows('SELECT * FROM supplier_ledger')).toMatchObject([
      {
        description: 'Purchase PUR000001',
        debit_amount: 1000,
        credit_amount: 1000,
        transaction_date: new Date(2024, 3, 1).getTime(),
      },
    ]);

    schema.add('purchases', { id: 'draft', supplier_id: null });
    expect(schema.rows('SELECT * FROM sync_outbox')).toMatchObject([{ entity_id: 'draft', operation: 'CREATE' }]);
  });

  it('from before the stock ledger are received into it, and get their units, barcodes and labels', () => {
    schema.migrateTo(10);
    addPurchase({ status: 'COMPLETED' });
    schema.migrateTo(86);

    expect(schema.rows('SELECT * FROM purchase_expenses')).toMatchObject([
      { expense_type_name: 'Miscellaneous', expense_type_master_id: null },
    ]);
    expect(schema.rows('SELECT id, quantity_delta, value_delta FROM inventory_stock_movements ORDER BY id')).toEqual([
      { id: 'purchase-receipt-a', quantity_delta: 2, value_delta: 100 },
      { id: 'purchase-receipt-b', quantity_delta: 3, value_delta: 30 },
    ]);
    expect(
      schema.values(`
        SELECT barcode FROM product_items item
        JOIN barcodes ON barcodes.product_item_id = item.id
        JOIN barcode_print_jobs job ON job.barcode_id = barcodes.id AND job.product_item_id = item.id
        WHERE item.item_code LIKE 'PI-LEGACY-%' AND job.status = 'PENDING' ORDER BY barcode`),
    ).toEqual(['BC00000001', 'BC00000002', 'BC00000003', 'BC00000004', 'BC00000005']);
  });

  it('of the earlier purchase module are converted column by column', () => {
    schema.migrateTo(9);
    schema.addProduct();
    schema.add('suppliers', { id: 'supplier' });
    schema.database.exec(`
      CREATE TABLE purchases (
        id TEXT PRIMARY KEY, purchase_code, supplier_id, invoice_number, purchase_date,
        status, payment_status, paid_amount, is_deleted
      );
      INSERT INTO purchases VALUES
        ('0123456789', ' ', 'supplier', 'INV-9', '2023-01-05', 'COMPLETED', 'PARTIAL', -5, 0),
        ('second', ' P-2 ', 'supplier', NULL, '2023-01-06', 'OPEN', NULL, 70, 1);
      CREATE TABLE purchase_items (id, purchase_id, product_id, product_sku_id, quantity, purchase_price);
      INSERT INTO purchase_items VALUES ('line', 'second', 'product', 'sku', 0, -3);
    `);
    schema.migrateTo(86);

    const summary = `concat_ws(' ', purchase_code, purchase_number, supplier_invoice_number, status, payment_status)`;
    expect(schema.rows(`SELECT ${summary} AS summary, paid_amount, is_deleted FROM purchases ORDER BY id`)).toEqual([
      { summary: 'PUR-LEGACY-01234567 PUR-LEGACY-01234567 INV-9 POSTED PARTIALLY_PAID', paid_amount: 0, is_deleted: 0 },
      { summary: 'P-2 P-2 DRAFT UNPAID', paid_amount: 70, is_deleted: 1 },
    ]);
    expect(schema.rows('SELECT * FROM purchase_items')).toMatchObject([{ quantity: 1, purchase_price: 0 }]);
  });

  it('stay as they were when a row cannot be converted', () => {
    schema.migrateTo(10);
    addPurchase();
    schema.database.exec('UPDATE purchase_expenses SET amount = -1');
    const before = schema.rows('SELECT * FROM sqlite_master');

    expect(() => schema.migrateTo(86)).toThrow('CHECK constraint failed');
    expect(schema.rows('SELECT * FROM sqlite_master')).toEqual(before);
    expect(schema.values('SELECT id FROM purchase_items ORDER BY id')).toEqual(['a', 'b']);
    expect(schema.values('SELECT MAX(version) FROM schema_migrations')).toEqual([10]);
  });

  it.each([
    [85, 'purchases_required_supplier_084'],
    [86, 'purchases_legacy_011'],
  ])('get their children back in version %i from a dropped %s', (version, copy) => {
    schema.migrateTo(84);
    addPurchase();
    const objects = () => schema.values('SELECT name FROM sqlite_master ORDER BY name');
    const contents = () =>
      ['purchase_items', 'purchase_expenses', 'sync_outbox'].map((table) => schema.rows(`SELECT * FROM ${table}`));
    const before = [objects(), contents()];
    // The children follow the first rename and not the second.
    schema.database.exec(`
      ALTER TABLE purchases RENAME TO ${copy};
      PRAGMA foreign_keys = OFF;
      PRAGMA legacy_alter_table = ON;
      ALTER TABLE ${copy} RENAME TO purchases;
      PRAGMA legacy_alter_table = OFF;
    `);
    expect(schema.database.pragma('foreign_key_check')).toHaveLength(3);

    schema.migrateTo(version);
    expect([objects(), contents()]).toEqual(before);
    expect(schema.values('SELECT sql FROM sqlite_master').join()).not.toContain(copy);
  });
});

describe('bills', () => {
  it('from before the workflow are completed, and keep their payments and units', () => {
    schema.migrateTo(50);
    schema.addProduct();
    schema.addItem('unit');
    addBill('cash', { subtotal: 450, grand_total: 450, created_at: 100, completed_at: 200 });
    addBill('split');
    schema.add('sales_invoice_items', { id: 'line', invoice_id: 'cash' });
    schema.add('sales_invoice_product_items', { invoice_item_id: 'line', product_item_id: 'unit' });
    const cash = { payment_mode: 'CASH', received_amount: 500, balance_amount: 50, paid_at: 200 };
    schema.add('sales_payments', { id: 'p1', invoice_id: 'cash', ...cash });
    schema.add('sales_payments', {
      id: 'p2',
      invoice_id: 'split',
      payment_mode: 'SPLIT',
      cash_amount: 7,
      upi_amount: 3,
    });
    schema.migrateTo(86);

    expect(schema.rows('SELECT * FROM sales_payments ORDER BY id')).toMatchObject([
      { amount: 450, idempotency_key: 'legacy-p1', status: 'COMPLETED', completed_at: 200 },
      { amount: 10, idempotency_key: 'legacy-p2' },
    ]);
    expect(schema.rows(`SELECT * FROM sales_invoices WHERE id = 'cash'`)).toMatchObject([
      { workflow_status: 'COMPLETED', submitted_at: 100, delivered_at: 200, taxable_amount: 450, amount_payable: 450 },
    ]);
    expect(schema.rows('SELECT * FROM sales_invoice_items')).toMatchObject([
      { created_at: 100, line_type: 'INVENTORY' },
    ]);
    expect(schema.values('SELECT product_item_id FROM sales_invoice_product_items')).toEqual(['unit']);
  });

  it('that were paid with an exchange credit no longer wait for delivery', () => {
    schema.migrateTo(82);
    addBill('a', { workflow_status: 'PAID', exchange_credit_id: 'credit' });
    addBill('b', { workflow_status: 'PAID' });
    addBill('c', { workflow_status: 'AWAITING_PAYMENT', exchange_credit_id: 'credit' });
    schema.migrateTo(86);

    expect(schema.values(`SELECT workflow_status || ' ' || version FROM sales_invoices ORDER BY id`)).toEqual([
      'COMPLETED 2',
      'PAID 1',
      'AWAITING_PAYMENT 1',
    ]);
  });
});

describe('stock', () => {
  it('has its links between units, barcodes and label jobs repaired', () => {
    schema.migrateTo(19);
    schema.addProduct();
    ['twice', 'orphaned', 'bare'].forEach((id) => schema.addItem(id));
    schema.add('barcodes', { id: 'b2', barcode: 'BC00000041', product_item_id: 'twice' });
    schema.add('barcodes', { id: 'b1', barcode: 'ONE', product_item_id: 'twice' });
    schema.add('barcodes', { id: 'b3', barcode: 'STRAY', product_item_id: 'unknown' });
    for (const [id, product_item_id, barcode_id, status] of [
      ['1', 'gone', 'b1', 'PENDING'],
      ['2', 'orphaned', 'b3', 'PENDING'],
      ['3', 'bare', 'gone', 'PENDING'],
      ['4', 'gone', 'gone', 'FAILED'],
      ['5', 'gone', 'gone', 'PRINTED'],
    ]) {
      schema.add('barcode_print_jobs', { id, product_item_id, barcode_id, status });
    }
    schema.migrateTo(86);

    expect(schema.values(`SELECT product_item_id || ' ' || barcode FROM barcodes WHERE is_primary ORDER BY 1`)).toEqual(
      ['bare BC00000042', 'orphaned STRAY', 'twice ONE'],
    );
    expect(
      schema.values(`
        SELECT concat_ws(' ', job.product_item_id, barcode, job.status)
        FROM barcode_print_jobs job LEFT JOIN barcodes ON barcodes.id = job.barcode_id ORDER BY job.id`),
    ).toEqual([
      'twice ONE PENDING',
      'orphaned STRAY PENDING',
      'bare BC00000042 PENDING',
      'gone CANCELLED',
      'gone PRINTED',
    ]);
  });

  it('that was adjusted out gets the state that its reason names', () => {
    schema.migrateTo(42);
    schema.addProduct();
    schema.addItem('unit');
    const movement_id = schema.add('inventory_stock_movements', { ...schema.ofSku, movement_type: 'ADJUSTMENT' });
    for (const [created_at, reason] of [
      'Lost, then found damaged',
      'lost',
      'Theft',
      'Given away',
      'Lost no more',
    ].entries()) {
      const state = reason === 'Lost no more' ? 'AVAILABLE' : 'ADJUSTED_OUT';
      schema.add('inventory_product_item_state_events', {
        product_item_id: 'unit',
        movement_id,
        state,
        reason,
        created_at,
      });
    }
    schema.migrateTo(86);

    expect(schema.values('SELECT state FROM inventory_product_item_state_events ORDER BY created_at')).toEqual([
      'DAMAGED',
      'LOST',
      'THEFT',
      'OTHER',
      'AVAILABLE',
    ]);
  });

  it('that was opened without a full ledger entry is topped up', () => {
    schema.migrateTo(54);
    schema.addProduct({}, { purchase_price: 80 });
    const opening = { source_type: 'OPENING_STOCK' };
    for (const created_at of [30, 10, 20]) {
      schema.addItem(`a${created_at}`, { ...opening, source_id: 'a', created_at, purchase_price_snapshot: created_at });
      schema.addItem(`b${created_at}`, { ...opening, source_id: 'b', created_at });
    }
    const booked = { ...opening, source_id: 'b', movement_type: 'OPENING', quantity_delta: 2 };
    schema.add('inventory_stock_movements', { ...schema.ofSku, ...booked });
    schema.migrateTo(86);

    expect(
      schema.rows('SELECT * FROM inventory_stock_movements WHERE notes NOT NULL ORDER BY source_id'),
    ).toMatchObject([
      { source_id: 'a', quantity_delta: 3, value_delta: 30, occurred_at: 10 },
      { source_id: 'b', quantity_delta: 1, value_delta: 80, notes: expect.stringContaining('+1 to match 3 physical') },
    ]);
  });

  it.each([
    { ownBarcode: false, is_primary: 1 },
    { ownBarcode: true, is_primary: 0 },
  ])('of a shared barcode gets its row on the oldest unit (own barcode: $ownBarcode)', ({ ownBarcode, is_primary }) => {
    schema.migrateTo(69);
    schema.addProduct({ barcode_mode: 'PER_SKU' }, { barcode_value: '000000000007' });
    schema.addItem('newer', { created_at: 2 });
    schema.addItem('oldest', { created_at: 1 });
    if (ownBarcode) {
      schema.add('barcodes', { product_item_id: 'oldest' });
    }
    schema.migrateTo(86);

    expect(schema.rows(`SELECT * FROM barcodes WHERE barcode = '000000000007'`)).toMatchObject([
      { product_item_id: 'oldest', status: 'ACTIVE', is_primary },
    ]);
  });
});
