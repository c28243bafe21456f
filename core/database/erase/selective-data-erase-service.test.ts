/*
 * Runs previews and erases through the shop's bridge against a real database and compares the rows
 * before and after. The helpers build stock, bills, payments and returns with the same services
 * that the shop uses, so the ledger, the item states and the outbox hold what real trading leaves
 * there. The cases then follow the erase from its plan, through the refusals, to the rows, the
 * outbox entries and the safety backup.
 */
import { randomUUID } from 'node:crypto';
import fs from 'node:fs';
import { describe, expect, it } from 'vitest';
import type { ProductSku } from '#common/catalogue/product';
import { ERASE_CATEGORIES, type EraseCategory, type EraseSelection } from '#common/database/erase';
import type { SaleOrigin } from '#common/sales/bill';
import { setMarker } from '#core/employees/login-markers';
import { MasterRepository } from '#core/masters/master-repository';
import { userDataPath } from '#core/platform/platform';
import { ExchangeWorkflowService } from '#core/pos/exchange-workflow-service';
import { SalesWorkflowService } from '#core/pos/sales-workflow-service';
import { readItemState } from '#core/stock/item-state';
import { readStockLevel } from '#core/stock/stock-ledger';
import { SupplierRepository } from '#core/suppliers/supplier-repository';
import { LocalTemplateRepository } from '#core/templates/local-template-repository';
import { aMaster, aProduct, aStockedProduct, aVerifiedPurchase } from '#tests/support/catalogue';
import { anOpenShift, aSale, manualRow, rowOf } from '#tests/support/sales';
import { addRow } from '#tests/support/schema';
import { useShop } from '#tests/support/shop';
import { inventory, unitOf, unitsOf } from '#tests/support/stock';
import { execute, getDatabase, queryAll } from '../connection.ts';

const shop = useShop();

/**
 * Both helpers erase on this device only unless the options say otherwise, since the options are
 * spread last.
 */
function preview(categories: EraseCategory[], options?: Partial<EraseSelection>) {
  return shop.bridge.database.eraseDataPreview({ categories, scope: 'LOCAL_ONLY', ...options });
}

function erase(categories: EraseCategory[], options?: Partial<EraseSelection>, confirmation = 'ERASE') {
  return shop.bridge.database.eraseData({ selection: { categories, scope: 'LOCAL_ONLY', ...options }, confirmation });
}

function values(sql: string): unknown[] {
  // With pluck each row yields its first column alone, so queries here select a single value.
  return getDatabase().prepare(sql).pluck().all();
}

/**
 * Takes a snapshot of the named tables, or of every table whose name does not start with an
 * underscore. GLOB reads the underscore literally, where LIKE would let it match any character.
 */
function contents(tables = values(`SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT GLOB '_*'`)) {
  return Object.fromEntries(tables.map((table) => [String(table), queryAll(`SELECT * FROM ${String(table)}`)]));
}

/**
 * Comparing whole snapshots also catches side effects outside the selected categories, such as new
 * outbox entries. The message only has to be contained in the error.
 */
async function expectNothingErased(attempt: () => Promise<unknown>, message: string): Promise<void> {
  const before = contents();
  await expect(attempt()).rejects.toThrow(message);
  expect(contents()).toEqual(before);
}

/** Sells one unit on a bill of its own, and answers the bill's id. */
function sell(sku: ProductSku, position: number, originalStockStatus?: SaleOrigin): string {
  const { saleId, amountPayable } = bill(sku, position, originalStockStatus);
  // Pays the full amount. The fresh key makes each call a payment of its own.
  SalesWorkflowService.getInstance().recordPayment({
    saleId,
    idempotencyKey: randomUUID(),
    method: 'CARD',
    amount: amountPayable,
  });
  return saleId;
}

/** Puts one unit on an unpaid bill. */
function bill(sku: ProductSku, position: number, originalStockStatus: SaleOrigin = 'AVAILABLE') {
  return SalesWorkflowService.getInstance().createBill({
    cashier: 'Asha',
    items: [
      {
        lineType: 'INVENTORY',
        productId: sku.productId,
        skuId: sku.id,
        productItemIds: [unitOf(sku, position).id],
        unitPrice: sku.sellingPrice,
        originalStockStatus,
        sellOverride: originalStockStatus === 'DAMAGED',
      },
    ],
  });
}

/**
 * The reservations of the bill tell which unit was sold on which line. Each row stands for one
 * unit, hence the quantity of 1.
 */
function takeBack(originalSaleId: string): void {
  const items = queryAll<{ lineId: string; unitId: string }>(
    'SELECT invoice_item_id AS lineId, product_item_id AS unitId FROM sales_stock_reservations WHERE invoice_id = ?',
    [originalSaleId],
  ).map(({ lineId, unitId }) => ({ originalSaleItemId: lineId, quantity: 1, productItemIds: [unitId] }));
  ExchangeWorkflowService.getInstance().confirm({ originalSaleId, idempotencyKey: randomUUID(), items });
}

function damageFirstUnit(sku: ProductSku): void {
  inventory().createAdjustment({ productItemId: unitOf(sku, 0).id, targetStatus: 'DAMAGED' });
}

function moveFirstUnit(sku: ProductSku, target: ProductSku): void {
  inventory().correctItem({ productItemId: unitOf(sku, 0).id, targetProductSkuId: target.id, reason: 'Wrong size' });
}

/** Five units: one damaged and sold, one sold, and one sold and brought back. */
function aTradedSku(): ProductSku {
  // The Transport expense makes the purchase refer to a master, so that erasing purchases has such
  // a reference to release.
  const { sku } = aProduct();
  const expenseTypeMasterId = aMaster('EXPENSE_TYPE', 'Transport').id;
  aVerifiedPurchase({
    lines: [{ sku, quantity: 5 }],
    expenses: [{ expenseTypeMasterId, expenseTypeName: 'Transport', value: 40 }],
  });
  // Unit 0 has to be damaged before it is sold as damaged below. Units 3 and 4 are left untouched,
  // and the three sales make three bills.
  damageFirstUnit(sku);
  sell(sku, 1);
  sell(sku, 0, 'DAMAGED');
  takeBack(sell(sku, 2));
  return sku;
}

describe('the preview', () => {
  // The brought-in categories are listed in the order in which the walk finds them. SALES comes
  // first in the second case, so EXCHANGES is found before PURCHASES.
  it.each<[EraseCategory[], EraseCategory[]]>([
    [['SUPPLIERS'], ['PURCHASES', 'INVENTORY', 'BARCODE_DATA', 'SALES', 'EXCHANGES']],
    [
      ['SALES', 'PRODUCTS'],
      ['EXCHANGES', 'PURCHASES', 'INVENTORY', 'BARCODE_DATA'],
    ],
    [['MASTERS', 'AUDIT_LOGS'], []],
  ])('of %j brings in %j', async (requested, broughtIn) => {
    // Each category is sent twice to show that duplicates are dropped and the first order is kept.
    const plan = await preview([...requested, ...requested]);

    expect(plan).toMatchObject({ requested, resolved: [...requested, ...broughtIn], blockedReasons: [] });
    expect(plan.items.filter((item) => item.automatic).map((item) => item.category)).toEqual(broughtIn);
  });

  it('counts the rows, and warns of unsent changes and of stock that would lose its barcodes', async () => {
    aStockedProduct({ quantity: 2 });
    // Marks what the stocking itself queued as sent, so that the three entries added next are the
    // only ones in the pending and failed counts.
    execute(`UPDATE sync_outbox SET status = 'SYNCED'`);
    for (const status of ['PENDING', 'SYNCING', 'FAILED']) {
      addRow(getDatabase(), 'sync_outbox', { operation: 'UPDATE', status });
    }

    // The PENDING and the SYNCING entry make up the 2. The FAILED one shows in failedSync alone.
    expect(await preview(['BARCODE_DATA'])).toMatchObject({
      items: [{ category: 'BARCODE_DATA', label: 'Barcode / Print History', count: 4, automatic: false }],
      pendingSync: 2,
      failedSync: 1,
      warnings: [
        expect.stringMatching(/^This Device Only/),
        expect.stringMatching(/^2 unsynchronized/),
        expect.stringMatching(/^Item barcodes will be removed/),
      ],
    });
    // INVENTORY takes the barcodes and the stock together, so the barcode warning is gone.
    expect((await preview(['INVENTORY'], { scope: 'LOCAL_AND_CLOUD' })).warnings).toEqual([
      expect.stringMatching(/^Local \+ Cloud erase/),
      expect.stringMatching(/^2 unsynchronized/),
    ]);
  });
});

it('warns that the shifts lose their sales, and that what was sold returns to a stock that stays', async () => {
  const soldGoodsReturn = expect.stringMatching(/returns to stock/);
  anOpenShift();
  // A manual line sells nothing from stock, so the shift warning appears without the one about
  // returning goods.
  aSale([manualRow(100)]);
  const { warnings } = await preview(['SALES']);
  expect(warnings).toContainEqual(expect.stringMatching(/^Cash shifts stay/));
  expect(warnings).not.toContainEqual(soldGoodsReturn);

  aSale([rowOf(aStockedProduct().items.slice(0, 1))]);
  expect((await preview(['SALES'])).warnings).toContainEqual(soldGoodsReturn);
  // INVENTORY brings SALES in, but then no stock stays for the sold goods to return to.
  expect((await preview(['INVENTORY'])).warnings).not.toContainEqual(soldGoodsReturn);
});

describe('nothing is erased', () => {
  it('without the typed word, a known category, or the safety backup that was asked for', async () => {
    aStockedProduct();
    // A file at the path of the backup folder makes the safety backup fail. The erase must then
    // stop before it has deleted anything.
    fs.writeFileSync(userDataPath('backups'), 'a file where the folder belongs');

    await expectNothingErased(() => erase(['PRODUCTS'], {}, 'erase'), 'Type ERASE to confirm selected data removal.');
    // JSON.parse returns an untyped value, which lets an unknown category past the compiler. It is
    // dropped, and the request is left empty.
    await expectNothingErased(() => erase(JSON.parse('["employees"]')), 'Select at least one data category.');
    await expectNothingErased(() => erase(['PRODUCTS'], { createBackup: true }), 'backups');
  });

  it('while rows that stay refer to a master', async () => {
    aStockedProduct();
    const expense_type_master_id = aMaster('EXPENSE_TYPE', 'Courier').id;
    // The expense is the reference that remains once the products are selected too, and no
    // category can remove it.
    addRow(getDatabase(), 'expenses', { expense_type_master_id });

    await expectNothingErased(() => erase(['MASTERS']), 'Masters cannot be erased while retained Products');
    for (const scope of ['LOCAL_ONLY', 'LOCAL_AND_CLOUD'] as const) {
      await expectNothingErased(() => erase(['MASTERS', 'PRODUCTS'], { scope }), 'while expenses or cash movements');
    }
  });

  it('when a paid supplier would stay without the purchases', async () => {
    const { supplierId } = aVerifiedPurchase({ lines: [{ sku: aProduct().sku, quantity: 5 }] });
    const payment = { supplierId, amount: 10, paymentMode: 'CASH', paymentDate: Date.now() };
    SupplierRepository.getInstance().createPayment(payment);

    await expectNothingErased(() => erase(['PURCHASES']), 'would turn their balances into credits');
    // Has no expectation of its own: the test fails if this erase is refused, although the payment
    // still exists, because the supplier now goes as well.
    await erase(['PURCHASES', 'SUPPLIERS']);
  });

  it('when an exchange would go but the second sale of its unit would stay', async () => {
    const { sku } = aStockedProduct({ quantity: 1 });
    takeBack(sell(sku, 0));
    expect((await preview(['EXCHANGES'])).warnings).toContainEqual(expect.stringMatching(/can be refunded again/));
    await erase(['EXCHANGES']);
    // The return's state event went with the exchange, so the sale is again the last thing that
    // happened to the unit.
    expect(readItemState(unitOf(sku, 0).id)).toBe('SOLD');

    const resold = aStockedProduct({ quantity: 1 }).sku;
    takeBack(sell(resold, 0));
    // This second sale comes after the return. Erasing the return alone would leave a unit sold
    // twice without having come back in between.
    sell(resold, 0);
    await expectNothingErased(() => erase(['EXCHANGES']), 'returned items that were billed or changed again');

    await erase(['EXCHANGES', 'SALES']);
    // With both sales and the return gone, only the purchase of one unit counts.
    expect(readStockLevel(resold.id).quantityOnHand).toBe(1);
  });

  // Each row gives the test name, the categories to erase, the category that the refusal names as
  // retained, and what happens to the unit after its return. When Sales stay, any later change
  // blocks. When Inventory stays, the unit must also have been sold damaged, because then the
  // return alone made it available.
  it.each<[string, EraseCategory[], string, (sku: ProductSku, other: ProductSku) => unknown]>([
    ['is on an unpaid bill', ['EXCHANGES'], 'Sales', (sku) => bill(sku, 0)],
    ['became another size', ['EXCHANGES'], 'Sales', moveFirstUnit],
    ['was damaged before and became another size', ['SALES'], 'Inventory', moveFirstUnit],
    ['was damaged before and is again', ['SALES'], 'Inventory', damageFirstUnit],
  ])('when a return would go but its unit %s', async (_, categories, kept, changeAgain) => {
    const { skus } = aStockedProduct({ quantity: 1, variants: [{ size: 'M' }, { size: 'L' }] });
    const [sku, other] = skus as [ProductSku, ProductSku];
    if (kept === 'Inventory') {
      damageFirstUnit(sku);
    }
    // Selling the unit as damaged matters for the Inventory cases: had it been available before
    // its sale, erasing the sale and the return would simply leave it available.
    takeBack(sell(sku, 0, kept === 'Inventory' ? 'DAMAGED' : 'AVAILABLE'));
    changeAgain(sku, other);

    await expectNothingErased(() => erase(categories), `while retained ${kept}`);
  });
});

describe('erasing sales', () => {
  it('puts every unit back in the state that it had before', async () => {
    const sku = aTradedSku();
    // Both SALES and AUDIT_LOGS empty sales_audit. The second deletion finds nothing and the
    // counts are added up, so the result is still 1.
    addRow(getDatabase(), 'sales_audit', { invoice_id: values('SELECT id FROM sales_invoices')[0] });
    const firstLabel = addRow(getDatabase(), 'print_history');

    const result = await erase(['SALES', 'AUDIT_LOGS']);

    // Print history belongs to BARCODE_DATA, which neither selected category brings in.
    expect(values('SELECT id FROM print_history')).toEqual([firstLabel]);

    expect(result).not.toHaveProperty('safetyBackupPath');
    // Three bills but also just three movements: the sales of units 1 and 2 and the return of unit
    // 2. The damaged unit was sold without a movement.
    expect(result.counts).toMatchObject({
      sales_invoices: 3,
      sales_audit: 1,
      exchanges: 1,
      inventory_stock_movements: 3,
    });
    // Unsent changes are withdrawn before the counted steps run, so they do not show among the
    // counts.
    expect(result.counts).not.toHaveProperty('sync_outbox');
    // Of the five units bought, the damaged one is not on hand, neither before its sale nor after
    // the erase.
    expect(readStockLevel(sku.id).quantityOnHand).toBe(4);
    expect(unitsOf(sku).map((unit) => readItemState(unit.id))).toEqual(['DAMAGED', ...Array(4).fill('AVAILABLE')]);
  });

  it('on this device only leaves no unsent change that the cloud would take for a deletion', async () => {
    aStockedProduct();
    const sku = aTradedSku();
    // No invoice has this id. The withdrawal looks only for ids of rows that are about to go, so
    // this entry must stay.
    addRow(getDatabase(), 'sync_outbox', {
      operation: 'CREATE',
      entity_type: 'SALES_INVOICES',
      entity_id: 'gone before',
    });
    execute(`UPDATE sync_outbox SET status = 'SYNCED' WHERE entity_type = 'SALES_PAYMENTS'`);
    // A failed entry has not reached the cloud either, so it has to be withdrawn like a pending
    // one, while the sent payments above keep theirs.
    execute(`UPDATE sync_outbox SET status = 'FAILED' WHERE entity_type = 'SALES_EVENTS'`);
    // Worked out before the erase, while the ledger rows that the subquery needs still exist.
    const entriesThatStay = queryAll(`
      SELECT * FROM sync_outbox
      WHERE status = 'SYNCED' OR entity_id = 'gone before' OR NOT (
        entity_type LIKE 'SALES%' OR entity_type LIKE 'EXCHANGE%'
        OR entity_id IN (SELECT id FROM inventory_stock_movements WHERE movement_type LIKE 'SALE%')
      ) ORDER BY rowid`);

    await erase(['SALES']);

    // Full equality also proves that the erase queued no entries for its own deletions.
    expect(queryAll('SELECT * FROM sync_outbox ORDER BY rowid')).toEqual(entriesThatStay);
    // Unit 1 was on an erased bill and can be sold again. The new bill in the outbox shows that
    // the capture of changes was switched back on.
    const saleId = sell(sku, 1);
    expect(values('SELECT entity_id FROM sync_outbox')).toContain(saleId);
  });

  it('in the cloud too writes one deletion for each row, which outlives the clearing of the queues', async () => {
    aTradedSku();
    setMarker('first_run_setup_completed');
    setMarker('employee_login_initialized');
    execute(`UPDATE sync_runtime_context SET device_id = 'till-1'`);
    // Pairs each table with the column that supplies the version: version itself where there is
    // one, otherwise a timestamp. The tables stand in the order in which the deletions are queued,
    // which the comparison by rowid depends on. Ledger movements are absent because INVENTORY is
    // not selected.
    const expected = Object.entries({
      sales_invoices: 'version',
      sales_invoice_items: 'created_at',
      sales_payments: 'version',
      sales_stock_reservations: 'version',
      sales_deliveries: 'version',
      sales_events: 'occurred_at',
      exchanges: 'version',
      exchange_items: 'created_at',
      exchange_credits: 'version',
    }).flatMap(([table, version]) =>
      queryAll<{ id: string; version: number }>(`SELECT id, ${version} AS version FROM ${table}`).map((row) => ({
        entity_type: table.toUpperCase(),
        entity_id: row.id,
        operation: 'DELETE',
        payload_json: `{"table":"${table}","id":"${row.id}","deleted":true}`,
        version: row.version,
        origin_device_id: 'till-1',
        status: 'PENDING',
      })),
    );

    // SYNC_QUEUES empties the outbox in the same run. The deletions are captured before the rows
    // go and written after the last step, so they survive it.
    await erase(['SALES', 'SYNC_QUEUES'], { scope: 'LOCAL_AND_CLOUD' });

    expect(queryAll('SELECT * FROM sync_outbox ORDER BY rowid')).toMatchObject(expected);
    expect(values('SELECT key FROM sync_state ORDER BY key')).toEqual([
      'employee_login_initialized',
      'first_run_setup_completed',
    ]);
  });
});

describe('erasing products and suppliers', () => {
  it('keeps staff, shifts and counters, frees the expense types, and can be undone from the safety backup', async () => {
    aTradedSku();
    // Leaves a stocktake open, whose rows must go before the stock and the products.
    inventory().startStocktake('ENTIRE_STORE');
    addRow(getDatabase(), 'employees');
    addRow(getDatabase(), 'pos_cash_sessions', { status: 'OPEN' });
    const keptTables = ['employees', 'pos_cash_sessions', 'identity_counters', 'masters'];
    const kept = contents(keptTables);
    // Taken before the erase, as the state that the safety backup has to bring back.
    const everything = contents();

    const { safetyBackupPath = '' } = await erase(['PRODUCTS', 'SUPPLIERS'], { createBackup: true });

    expect(contents(keptTables)).toEqual(kept);
    const emptied = ['products', 'suppliers', 'supplier_ledger', 'barcodes', 'barcode_print_jobs', 'master_references'];
    expect(Object.values(contents(emptied)).flat()).toEqual([]);
    expect(MasterRepository.getInstance().getUsage(aMaster('EXPENSE_TYPE', 'Transport').id).usageCount).toBe(0);
    // SQLite lists every row whose foreign key points nowhere, so an empty list means that no
    // reference was left dangling.
    expect(getDatabase().pragma('foreign_key_check')).toEqual([]);

    // The dot after "backups" stands for the path separator, which differs between platforms.
    expect(safetyBackupPath).toMatch(/backups.pre-erase-\d+\.ormida-backup$/);
    // The answer must be waiting before selectRestore opens the dialog. The token from that choice
    // is what restoreBackup accepts, and the relaunch request marks the point at which the
    // contents can be compared.
    shop.host.dialogAnswers.push(safetyBackupPath);
    const chosen = await shop.bridge.database.selectRestore();
    await shop.bridge.database.restoreBackup({ token: chosen?.token ?? '' });
    await shop.host.relaunchRequested.promise;
    expect(contents()).toEqual(everything);
  });

  it('works together with every other category', async () => {
    aTradedSku();

    const { counts } = await erase([...ERASE_CATEGORIES], { scope: 'LOCAL_AND_CLOUD' });

    expect(counts).toMatchObject({ masters: 12, products: 1, purchases: 1, product_items: 5 });
    // The queues are cleared along with everything else, so the outbox holds nothing but the
    // deletions written at the end.
    expect(values('SELECT DISTINCT operation FROM sync_outbox')).toEqual(['DELETE']);
    // Numbering goes on after the erased product instead of starting again at 1, since no step
    // touches identity_counters.
    expect(aProduct().productCode).toBe('PRD000002');
  });
});

describe('erasing the printing set-up', () => {
  it('resets calibrations, and removes printers that are still defaults', async () => {
    // The printer gets references from four tables, which the removal must delete or reset before
    // the printer itself can go.
    const printer_id = addRow(getDatabase(), 'printer_profiles', { left_offset_mm: 1.5, darkness: 20 });
    addRow(getDatabase(), 'printer_profile_defaults', { printer_id, label_profile_id: 'profile-apparel-35x22' });
    addRow(getDatabase(), 'receipt_printer_profile_settings', { printer_id });
    execute(
      'UPDATE central_print_settings SET default_label_printer_id = @printer_id, default_receipt_printer_id = @printer_id',
      { printer_id },
    );
    execute('UPDATE receipt_printer_settings SET printer_id = ?', [printer_id]);

    expect((await erase(['PRINTER_CALIBRATION'])).counts).toEqual({ printer_calibration: 1 });
    // The offset of 1.5 is reset, while darkness is not part of the calibration and keeps its 20.
    expect(queryAll('SELECT * FROM printer_profiles')).toMatchObject([
      { left_offset_mm: 0, vertical_gap_mm: 0, column_offsets_json: '[]', darkness: 20 },
    ]);
    // The two settings tables had their printer set to NULL, but resets without a name of their
    // own are not counted.
    expect((await erase(['PRINTER_PROFILES'])).counts).toEqual({
      receipt_printer_profile_settings: 1,
      printer_profile_defaults: 1,
      printer_profiles: 1,
    });
  });

  it("removes the shop's own templates of one kind, and keeps the supplied ones", async () => {
    const templates = LocalTemplateRepository.getInstance();
    const ownLabel = templates.duplicate('template-apparel', 'Sale tag', 'SALE_TAG');
    const ownBill = templates.duplicate('BILL_80MM_STANDARD', 'Festival bill');
    templates.restoreBusinessProjection();
    // The expected number is read from the list, not assumed to be the one label made above.
    const ownLabels = templates.list('LABEL').filter((template) => template.source === 'SHOP');

    expect((await preview(['LABEL_TEMPLATES'])).items).toMatchObject([{ count: ownLabels.length }]);
    // Templates are counted under the name of their category, not of a table.
    expect((await erase(['LABEL_TEMPLATES'])).counts).toEqual({ LABEL_TEMPLATES: ownLabels.length });
    expect(values('SELECT id FROM barcode_templates')).toContain('template-apparel');
    expect(values('SELECT id FROM barcode_templates')).not.toContain(ownLabel.id);
    expect(templates.get(ownBill.id)).not.toBeNull();

    await erase(['BILL_TEMPLATES']);
    expect(templates.get(ownBill.id)).toBeNull();
  });
});
