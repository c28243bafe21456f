/*
 * Trades through many rounds while requests are lost, repeated or refused and the shop or the
 * cloud restarts, then checks that the computer, the cloud and a freshly restored computer agree.
 * The loop trades and syncs, and during a sync the link asks `disturb` for the fate of a request,
 * which may slip in another trade or a restart. `ownRows` holds the local rows after the last
 * trade, and syncing must leave them as they are. The seeded dice make the choices, so a failing
 * seed can be run again.
 */
import { expect, it, vi } from 'vitest';
import type { SyncRow } from '#common/sync/sync-exchange';
import { queryAll } from '#core/database/connection';
import { ExpenseService } from '#core/expense/expense-service';
import { ProductRepository } from '#core/products/product-repository';
import { PurchaseRepository } from '#core/purchases/purchase-repository';
import { aDraftPurchase, aMaster, aProduct, aStockedProduct } from '#tests/support/catalogue';
import { useCloud } from '#tests/support/cloud';
import { checkInvariants } from '#tests/support/invariants';
import * as till from '#tests/support/sales';
import { useShop } from '#tests/support/shop';
import {
  cloudTables,
  type Fate,
  localTables,
  moveToFreshDatabase,
  startSync,
  useFaultyLink,
} from '#tests/support/sync';

const shop = useShop({ invariants: false });
const cloud = useCloud();
const link = useFaultyLink(cloud);

const ROUNDS = 60;
const FAULTS: Fate[] = ['REQUEST_LOST', 'ANSWER_LOST', 'DUPLICATED', { status: 503, body: '' }];

/** Whole numbers below a bound, the same for the same seed. */
function dice(seed: number): (bound: number) => number {
  let state = seed;
  return (bound) => {
    // The seed must not be 0, or the state would stay 0. Seed 11 gives 530981 first, so a roll
    // below 3 answers 2. The product stays small enough for exact whole numbers.
    state = (state * 48_271) % 2_147_483_647;
    return state % bound;
  };
}

/**
 * Takes the oldest draft, or makes one when none is left, so the trade has something to change.
 */
function withADraft(change: (purchases: PurchaseRepository, id: string) => void): void {
  const [draft] = queryAll<{ id: string }>(`SELECT id FROM purchases WHERE status = 'DRAFT' ORDER BY rowid`);
  change(PurchaseRepository.getInstance(), draft?.id ?? aDraftPurchase().id);
}

const aUnitForSale = () => till.rowOf(aStockedProduct({ quantity: 1 }).items);

/**
 * The entries make what they need themselves, so the dice may pick them in any order.
 */
const TRADES: (() => unknown)[] = [
  () => till.aSale([aUnitForSale(), till.manualRow(30)]),
  () => till.anEditedSale(till.aSale([aUnitForSale()]).invoiceId, [aUnitForSale()]),
  () => till.anExchange(till.aSale([aUnitForSale()]).invoiceId),
  () => till.sales().cancelSale(till.anUnpaidBill([aUnitForSale()]).saleId),
  () => ProductRepository.getInstance().deleteUnusedProduct(aStockedProduct().id),
  () =>
    withADraft((purchases, id) => {
      // The new line and its product are younger than entries of the draft that may still be waiting.
      const draft = purchases.requireById(id);
      const { id: productId, sku } = aProduct();
      const line = { productId, productSkuId: sku.id, productName: sku.skuLabel, quantity: 2, purchasePrice: 9 };
      // Keeps the last line and adds the new one: a draft with lines A and B ends with B and the
      // new line, so the removal of A has to travel too.
      purchases.save({ ...draft, items: [...draft.items.slice(-1), line], expectedVersion: draft.version });
    }),
  () => withADraft((purchases, id) => purchases.changeStatus(id, 'VERIFIED', purchases.requireById(id).version)),
  () => {
    const type = { expenseTypeMasterId: aMaster('EXPENSE_TYPE', 'Transport').id, expenseTypeName: 'Transport' };
    ExpenseService.getInstance().save({ ...type, amount: 5, paymentMode: 'CASH', expenseDate: Date.now() });
  },
];

/** Leaves out what a restore changes on purpose: physical items, and the ids of the supplied expense types. */
function restorable(tables: Record<string, SyncRow[]>) {
  const blanks = { original_product_item_id: null, expense_type_master_id: null, reason_master_id: null };
  return Object.entries(tables)
    .filter(([table]) => table !== 'sales_stock_reservations')
    .map(([table, rows]) => ({
      table,
      rows: rows.filter((row) => row['master_type'] !== 'EXPENSE_TYPE').map((row) => ({ ...row, ...blanks })),
    }));
}

it.each([11, 2027, 90_001])(
  'loses and invents nothing on a bad network (seed %i)',
  { timeout: 60_000 },
  async (seed) => {
    vi.spyOn(console, 'warn').mockImplementation(() => undefined);
    till.freezeClock();
    const roll = dice(seed);
    const computer = cloud.enrol();
    let engine = await startSync(computer, link.url);
    till.anOpenShift();

    let ownRows = localTables();
    const trade = () => {
      // Checked before the trade, because a difference from the last snapshot can then have come
      // from syncing alone.
      expect(localTables(), 'an echo changed a row').toEqual(ownRows);
      // Moves the clock by 0, 700 or 1400 ms, so some trades share the same time.
      till.moveClock(roll(3) * 700);
      TRADES[roll(TRADES.length)]?.();
      ownRows = localTables();
    };
    const failures: unknown[] = [];
    const crash = { happened: false };
    const disturb = async (): Promise<Fate> => {
      if (roll(3) === 0) {
        trade();
      }
      if (roll(15) === 0) {
        await shop.restart();
        // The old engine is still in the middle of its sync here, so the loop replaces it once
        // that call has returned.
        crash.happened = true;
      }
      if (roll(15) === 0) {
        await cloud.stop();
        await cloud.start();
      }
      // The bound is 12 for four faults: rolls 0 to 3 pick a fault, and 4 to 11 deliver the
      // request.
      return FAULTS[roll(FAULTS.length * 3)] ?? 'DELIVERED';
    };
    link.fateOf = () =>
      disturb().catch((failure: unknown) => {
        // Thrown inside the link, a failed expectation could pass for network trouble, so it is
        // kept and checked after the loop.
        failures.push(failure);
        return 'REQUEST_LOST';
      });

    for (let round = 0; round < ROUNDS; round += 1) {
      trade();
      expect((await (roll(2) === 0 ? engine.syncNow() : engine.requestAutomaticSync())).failedChanges).toBe(0);
      if (crash.happened) {
        crash.happened = false;
        engine = await startSync(computer, link.url);
      }
    }
    expect(failures).toEqual([]);

    link.heal();
    expect(await engine.syncNow()).toMatchObject({ cloud: 'ONLINE', pendingChanges: 0, failedChanges: 0 });
    expect(localTables()).toEqual(ownRows);
    expect(cloudTables(cloud)).toEqual(ownRows);
    // This has to come before the move to a fresh database, since physical items do not travel.
    checkInvariants();

    await moveToFreshDatabase(shop);
    expect((await startSync(cloud.enrol())).status().bootstrap.state).toBe('RESTORED');
    expect(restorable(localTables())).toEqual(restorable(ownRows));
  },
);
