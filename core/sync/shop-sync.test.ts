/*
 * Runs the sync engine against real tables on both sides and judges it mainly by comparing what
 * the cloud holds with what the local database holds. The tests trade through the shop's own
 * services, call `syncNow`, and then often swap in a fresh database to see what a restore brings
 * back. `shop`, the two clouds and the link are shared by the tests, while each engine belongs to
 * the database that was open when it started, so a test starts another one after each swap. Faults
 * are injected through `link.fateOf`, which decides the fate of each request by its action and
 * body.
 */
import { describe, expect, it } from 'vitest';
import type { EraseSelection } from '#common/database/erase';
import type { Purchase } from '#common/purchases/purchase';
import { queryAll, queryValue, transaction } from '#core/database/connection';
import { ExpenseService } from '#core/expense/expense-service';
import { MasterRepository } from '#core/masters/master-repository';
import { PurchaseRepository } from '#core/purchases/purchase-repository';
import { storeIdentity } from '#hosts/provisioning/identity-file';
import { aDraftPurchase, aMaster, aProduct, aStockedProduct, aSupplier } from '#tests/support/catalogue';
import { useCloud } from '#tests/support/cloud';
import { countRows } from '#tests/support/refusals';
import { anExchange, anOpenShift, aSale, freezeClock, manualRow, moveClock, rowOf } from '#tests/support/sales';
import { useShop } from '#tests/support/shop';
import { cloudTables, localTables, moveToFreshDatabase, startSync, useFaultyLink } from '#tests/support/sync';

// A restored shop has a stock ledger but no physical items.
const shop = useShop({ invariants: false });
const cloud = useCloud();
/**
 * Stands for another shop's cloud, to which a database with a history of its own is moved.
 */
const otherCloud = useCloud();
/**
 * Only engines started with `link.url` meet its faults. Those started without it reach the cloud
 * directly.
 */
const link = useFaultyLink(cloud);

/**
 * Matched with `toMatchObject`, so fields that are not named here, such as `progress` and
 * `bootstrap`, are left open.
 */
const SETTLED = { cloud: 'ONLINE', pendingChanges: 0, failedChanges: 0, lastError: '' };

/**
 * Meant for queries of one column: the values of all rows end up in one flat list.
 */
const column = (sql: string) => queryAll<Record<string, unknown>>(sql).flatMap((row) => Object.values(row));

function aTransportExpense(): void {
  const expenseTypeMasterId = aMaster('EXPENSE_TYPE', 'Transport').id;
  const fields = { expenseTypeName: 'Transport', amount: 50, paymentMode: 'UPI', expenseDate: Date.now() };
  ExpenseService.getInstance().save({ ...fields, expenseTypeMasterId });
}

function saveAgain(draft: Purchase, items: Purchase['items']): Purchase {
  // Under a frozen clock the second save would otherwise carry the same time as the first.
  moveClock();
  // The expected version is that of the draft passed in, so a caller that saves repeatedly must
  // carry on with the returned purchase, not the first one.
  return PurchaseRepository.getInstance().save({ ...draft, items, expenses: [], expectedVersion: draft.version });
}

describe('a trading shop', () => {
  it('fills an empty cloud, and then has nothing more to push', async () => {
    const computer = cloud.enrol();
    const engine = await startSync(computer);
    expect(engine.status().bootstrap.state).toBe('NEW_SHOP');
    aSale([rowOf(aStockedProduct().items.slice(0, 1))]);

    expect(await engine.syncNow()).toMatchObject(SETTLED);
    expect(cloudTables(cloud)).toEqual(localTables());
    // The first cycle's own changes must neither be pushed again nor come back as downloads.
    expect((await engine.syncNow()).progress).toEqual({ phase: 'COMPLETE', uploaded: 0, downloaded: 0, applied: 0 });
    // The cloud holds data by now, yet the same database must still report itself as the one that
    // filled it, not as restored.
    expect((await startSync(computer)).status().bootstrap).toMatchObject({
      state: 'NEW_SHOP',
      message: 'This installation initialized a new shop cloud from local SQLite.',
    });
  });

  it('sells while the service is down, and one sync then delivers each bill once', async () => {
    const engine = await startSync(cloud.enrol());
    await cloud.stop();
    for (const price of [10, 20, 30]) {
      aSale([manualRow(price)]);
      const status = await engine.syncNow();
      // An unreachable cloud only puts entries off, so they count as pending. A failed count above
      // 0 would mean that they were treated as refused.
      expect(status).toMatchObject({ cloud: 'OFFLINE', failedChanges: 0 });
      expect(status.pendingChanges).toBeGreaterThan(0);
    }

    await cloud.start();
    expect(await engine.syncNow()).toMatchObject(SETTLED);
    // The first bill was there for three failed cycles and the last for one, yet each must arrive
    // exactly once.
    expect(cloudTables(cloud)['sales_invoices']).toHaveLength(3);
  });

  it('withdraws the cash movement of an expense that is cancelled after it was synchronized', async () => {
    const engine = await startSync(cloud.enrol());
    anOpenShift();
    const expenses = ExpenseService.getInstance();
    const { id } = expenses.save({ expenseTypeName: 'Tea', amount: 50, paymentMode: 'CASH', expenseDate: Date.now() });
    await engine.syncNow();
    expect(cloudTables(cloud)['pos_cash_movements']).toHaveLength(1);

    expenses.cancel(id);
    expect(await engine.syncNow()).toMatchObject(SETTLED);
    expect(cloudTables(cloud)).toEqual(localTables());
  });

  it('keeps a draft as it was last saved, whichever echo meets it', async () => {
    freezeClock();
    const engine = await startSync(cloud.enrol(), link.url);
    let draft = aDraftPurchase({ lines: [{ sku: aProduct().sku }, { sku: aProduct().sku }] });
    const bothLines = draft.items;

    // The draft starts with two lines. The first pass cuts it to one while the echo of two is due,
    // and the second goes back to two while the echo of one is due. A stale echo would thus either
    // revive a line or remove one.
    for (const lines of [bothLines.slice(0, 1), bothLines]) {
      link.fateOf = (action) => {
        if (action === 'pull') {
          draft = saveAgain(draft, lines);
          // Healed at once, so that a further pull in the same cycle does not save the draft
          // again.
          link.heal();
        }
        return 'DELIVERED';
      };
      await engine.syncNow();
      expect(countRows('purchase_items')).toBe(lines.length);
    }
    // The last save was made during a pull, so it takes another cycle to be sure that it is
    // pushed.
    await engine.syncNow();
    expect(cloudTables(cloud)).toEqual(localTables());
  });
});

describe('a fresh database', () => {
  it('is restored, trades on, and is restored again', async () => {
    freezeClock();
    const first = await startSync(cloud.enrol());
    const draft = aDraftPurchase({ lines: [{ sku: aProduct().sku }, { sku: aProduct().sku }] });
    await first.syncNow();
    // Keeps one of the two lines and changes it, so the restore has both an update and a deletion
    // to reproduce.
    const changedLine = draft.items.slice(0, 1).map((line) => ({ ...line, quantity: 7 }));
    const saved = saveAgain(draft, changedLine);
    await first.syncNow();
    moveClock();
    PurchaseRepository.getInstance().changeStatus(saved.id, 'VERIFIED', saved.version);
    anExchange(aSale([rowOf(aStockedProduct().items.slice(0, 2))]).invoiceId);
    aTransportExpense();
    const before = localTables();
    expect(await first.syncNow()).toMatchObject(SETTLED);
    // The echo of the shop's own changes must leave its tables untouched.
    expect(localTables()).toEqual(before);

    await moveToFreshDatabase(shop);
    const second = await startSync(cloud.enrol());
    expect(second.status()).toMatchObject({ ...SETTLED, bootstrap: { state: 'RESTORED', cloudDataDetected: true } });
    expect(column('SELECT status FROM purchases')).toEqual(['VERIFIED']);
    // A single value also shows that the removed second line did not come back.
    expect(column('SELECT quantity FROM purchase_items')).toEqual([7]);
    // The units themselves are not restored, so the reference to one must be empty rather than
    // point nowhere.
    expect(column('SELECT original_product_item_id FROM exchange_items')).toEqual([null]);
    // The empty outbox shows that restored rows are not queued for the cloud they came from.
    expect(['sales_invoices', 'expenses', 'sync_outbox'].map((table) => countRows(table))).toEqual([1, 1, 0]);
    // The restored expense types must merge with those that a fresh database brings along: still
    // ten, not twenty.
    expect(queryValue(`SELECT COUNT(*) FROM masters WHERE master_type = 'EXPENSE_TYPE'`)).toBe(10);

    // Numbering goes on from the restored rows. Three products were made before, so the next is
    // the fourth.
    expect(aProduct({ barcodeMode: 'PER_SKU' }).productCode).toBe('PRD000004');
    expect(aSupplier().supplierCode).toBe('SUP000002');
    expect(aDraftPurchase().purchaseNumber).toBe('PUR000002');
    anExchange(aSale([rowOf(aStockedProduct().items.slice(0, 1))]).invoiceId);
    aSale([manualRow(40)]);
    aTransportExpense();
    expect(await second.syncNow()).toMatchObject(SETTLED);

    await moveToFreshDatabase(shop);
    expect((await startSync(cloud.enrol())).status().bootstrap.state).toBe('RESTORED');
    // One payment for each of the three sales: one restored twice, and two made after the first
    // restore.
    expect(column('SELECT amount FROM sales_payments ORDER BY payment_number')).toHaveLength(3);
    // The join drops an expense whose master is missing, so two names prove that both expenses
    // still find theirs.
    expect(column('SELECT name FROM expenses JOIN masters ON masters.id = expense_type_master_id')).toEqual([
      'Transport',
      'Transport',
    ]);
  });

  it('issues no barcode that may still hang in the shop, and lets no master go that is in use', async () => {
    freezeClock();
    // Looks the masters up by name each time, since a refill replaces the database. A master made
    // anew instead of found would have a usage of 0.
    const usages = () =>
      [aMaster('CATEGORY', 'Sarees'), aMaster('BRAND', 'Kanchi'), aMaster('EXPENSE_TYPE', 'Transport')].map(
        ({ id }) => MasterRepository.getInstance().getUsage(id).usageCount,
      );
    const [categoryId, brandId] = [aMaster('CATEGORY', 'Sarees').id, aMaster('BRAND', 'Kanchi').id];
    const labelled = aStockedProduct({ categoryId, brandId }).items;
    const transport = { expenseTypeMasterId: aMaster('EXPENSE_TYPE', 'Transport').id, expenseTypeName: 'Transport' };
    aDraftPurchase({ expenses: [{ ...transport, value: 40 }] });
    expect(usages()).toEqual([1, 1, 1]);
    await (await startSync(cloud.enrol())).syncNow();

    for (const refill of ['first', 'second']) {
      moveClock();
      await moveToFreshDatabase(shop);
      await startSync(cloud.enrol());
      expect(usages(), `after the ${refill} refill`).toEqual([1, 1, 1]);
      // No `syncNow` follows, so the next refill starts from a cloud that was not told of these
      // barcodes here. They must still not be issued again.
      labelled.push(...aStockedProduct().items);
    }
    // Three stockings of five items each, without one barcode in common.
    expect(new Set(labelled.map(({ barcode }) => barcode)).size).toBe(15);
  });

  it.each(['in the same run', 'after a restart'])('finishes a restore that was cut short %s', async (when) => {
    transaction(() => Array.from({ length: 440 }, () => aSupplier()));
    await (await startSync(cloud.enrol())).syncNow();
    await moveToFreshDatabase(shop);

    const computer = cloud.enrol();
    // The first pull sends a null cursor and gets through. Those that continue from a cursor are
    // lost, which leaves one page applied.
    link.fateOf = (action, body) => (action === 'pull' && !body.includes('null') ? 'REQUEST_LOST' : 'DELIVERED');
    let engine = await startSync(computer, link.url);
    expect(engine.status().bootstrap.state).toBe('WAITING_FOR_CLOUD');
    // 190 of the 440 suppliers came with that page. Nothing is queued while the restore is
    // incomplete.
    expect([countRows('suppliers'), countRows('sync_outbox')]).toEqual([190, 0]);

    link.heal();
    engine = when === 'after a restart' ? await startSync(computer) : engine;
    expect(await engine.syncNow()).toMatchObject({
      ...SETTLED,
      bootstrap: { state: 'RESTORED', restoredRecords: 440 },
    });
    // The inbox also notes the ten expense types, hence 440 + 10 = 450, while the restored records
    // above count 440.
    expect([countRows('suppliers'), countRows('sync_inbox'), countRows('sync_outbox')]).toEqual([440, 450, 0]);
  });

  it('is not filled with what is erased while it is on its way from the embedded service', async () => {
    aSupplier();
    await (await startSync(cloud.enrol())).syncNow();
    await moveToFreshDatabase(shop);
    const computer = cloud.enrol();
    storeIdentity(computer, { selfProvisioned: true });
    link.fateOf = async (action) => {
      if (action === 'pull') {
        const selection: EraseSelection = { categories: ['SUPPLIERS'], scope: 'LOCAL_ONLY' };
        // The erasure happens while the pull is under way, and the page delivered afterwards still
        // holds the supplier. The run must drop that page.
        await shop.bridge.database.eraseData({ selection, confirmation: 'ERASE' });
      }
      return 'DELIVERED' as const;
    };
    await startSync(computer, link.url);
    expect(countRows('suppliers')).toBe(0);
  });

  it('becomes a new shop when the cloud, once it answers, is empty', async () => {
    // A network's sign-in page answers with status 200 too. Taking it for an empty cloud would
    // make this a new shop too early.
    link.fateOf = () => ({ status: 200, body: '<html>Sign in to the Wi-Fi</html>' });
    const engine = await startSync(cloud.enrol(), link.url);
    expect(engine.status().bootstrap.state).toBe('WAITING_FOR_CLOUD');

    link.heal();
    expect(await engine.syncNow()).toMatchObject({ ...SETTLED, bootstrap: { state: 'NEW_SHOP' } });
    expect(cloudTables(cloud)).toEqual(localTables());
  });

  it('takes nothing from a cycle that began on the database before it', async () => {
    const engine = await startSync(cloud.enrol(), link.url);
    aSupplier();
    link.fateOf = async (action) => {
      if (action === 'pull') {
        // Closes the database that the cycle belongs to while its pull is waiting for an answer.
        await moveToFreshDatabase(shop);
      }
      return 'DELIVERED' as const;
    };
    expect(await engine.syncNow()).toMatchObject({ cloud: 'OFFLINE', running: false });
    expect(countRows('suppliers')).toBe(0);
    // The ended cycle must not leave its markers in the new database either. An empty value counts
    // as not set.
    expect(column(`SELECT key FROM sync_state WHERE value <> ''`)).toEqual([]);
  });
});

describe("a database that meets another shop's cloud", () => {
  it.each(['is empty', "holds an unused installation's expense types"])(
    'sends everything when it %s',
    async (state) => {
      const traded = shop.folder;
      aSale([rowOf(aStockedProduct().items.slice(0, 1))]);
      aTransportExpense();
      await (await startSync(cloud.enrol())).syncNow();
      const before = localTables();
      await moveToFreshDatabase(shop);
      if (state !== 'is empty') {
        // Gives the other cloud only what a database without any trade has to send.
        await (await startSync(otherCloud.enrol())).syncNow();
      }
      await shop.stop();
      // Back to the traded database, whose markers and synced outbox entries still speak of the
      // first cloud.
      await shop.start(traded);

      expect(await (await startSync(otherCloud.enrol())).syncNow()).toMatchObject(SETTLED);
      expect(localTables()).toEqual(before);

      await moveToFreshDatabase(shop);
      expect((await startSync(otherCloud.enrol())).status().bootstrap.state).toBe('RESTORED');
      expect(localTables()['sales_invoices']).toEqual(before['sales_invoices']);
      // As many masters as before: the expense types that both sides had were not doubled.
      expect([countRows('expenses'), countRows('masters')]).toEqual([1, before['masters']?.length]);
    },
  );

  it('queues its rows a slice at a time, and goes on after a restart', async () => {
    transaction(() => Array.from({ length: 1200 }, () => aSupplier()));
    await (await startSync(cloud.enrol())).syncNow();
    const [computer, entriesBefore] = [otherCloud.enrol(), countRows('sync_outbox')];

    // 1200 suppliers and ten expense types. The count includes rows that are still in the backlog,
    // not only queued ones.
    expect((await startSync(computer)).status().pendingChanges).toBe(1210);
    // Synced entries stay in the outbox as history, so only the difference shows the slice of 200.
    expect(countRows('sync_outbox') - entriesBefore).toBe(200);
    await shop.restart();
    // The remaining 1010 rows must be found again in the stored backlog. At 50 entries a batch
    // this takes about 25 batches, well below the limit of a cycle.
    expect(await (await startSync(computer)).syncNow()).toMatchObject({ ...SETTLED, progress: { uploaded: 1210 } });
    expect(cloudTables(otherCloud)).toEqual(localTables());
  });

  it("does not name the former cloud's masters to the new one", async () => {
    await (await startSync(cloud.enrol())).syncNow();
    await moveToFreshDatabase(shop);
    await startSync(cloud.enrol());
    aTransportExpense();

    await (await startSync(otherCloud.enrol())).syncNow();
    // Equal tables mean that the expense refers to its type by an id that the new cloud holds as
    // well.
    expect(cloudTables(otherCloud)).toEqual(localTables());
  });
});
