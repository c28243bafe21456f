/*
 * Runs a shop against a cloud service over a link that can fail, and checks that pulled changes
 * settle when they clash with names, bills or erases on the computer. The usual path is to sync,
 * take a backup, go on editing so that just the cloud knows the later changes, then restore the
 * backup and pull them in again. `computer` and `engine` are shared and renewed before each test.
 * A restart of the shop needs a new engine, which `restart` and `restoreBackup` put in place.
 */
import fs from 'node:fs';
import path from 'node:path';
import { beforeEach, expect, it } from 'vitest';
import type { Enrolment } from '#cloud/provisioning-file';
import type { EraseCategory, EraseScope } from '#common/database/erase';
import { backupTo } from '#core/database/backup-file';
import { queryValue, transaction, updateRow } from '#core/database/connection';
import { aMaster, aProduct, aStockedProduct, aSupplier } from '#tests/support/catalogue';
import { useCloud } from '#tests/support/cloud';
import { countRows } from '#tests/support/refusals';
import { aSale, freezeClock, manualRow, moveClock } from '#tests/support/sales';
import { useShop } from '#tests/support/shop';
import { cloudTables, localTables, startSync, useFaultyLink } from '#tests/support/sync';
import type { BusinessSyncEngine } from './business-sync-engine.ts';

// What an off-site service brings back has no physical items.
const shop = useShop({ invariants: false });
const cloud = useCloud();
const link = useFaultyLink(cloud);
let computer: Enrolment;
let engine: BusinessSyncEngine;

beforeEach(async () => {
  freezeClock();
  computer = cloud.enrolRunningShop();
  engine = await startSync(computer, link.url);
});

const backupPath = () => path.join(shop.folder, 'shop.ormida-backup');

/**
 * The enrolment stays the same over a restart, so the cloud goes on seeing the same device.
 */
async function restart(): Promise<void> {
  await shop.restart();
  engine = await startSync(computer, link.url);
}

async function restoreBackup(): Promise<void> {
  // The answer has to wait in the queue before `selectRestore` opens the file dialog. The token it
  // returns then names the chosen file to `restoreBackup`.
  shop.host.dialogAnswers.push(backupPath());
  const selection = await shop.bridge.database.selectRestore();
  await shop.bridge.database.restoreBackup({ token: selection?.token ?? '' });
  await restart();
}

function erase(...categories: EraseCategory[]): Promise<void> {
  // The cloud keeps its rows with this scope, so a later pull can bring them back.
  return eraseIn('LOCAL_ONLY', categories);
}

async function eraseIn(scope: EraseScope, categories: EraseCategory[]): Promise<void> {
  await shop.bridge.database.eraseData({ selection: { categories, scope }, confirmation: 'ERASE' });
}

/** Each edit reaches the service by itself, as the edits of different days do. */
async function edit(table: string, id: string, changes: object = {}): Promise<void> {
  // The clock is frozen, so without this step two edits in a row would carry the same
  // `updated_at`.
  moveClock();
  // With no `changes` the row still gets a new time and is sent again, which moves its latest
  // change behind that of the row which took its name.
  updateRow(table, id, { ...changes, updated_at: Date.now() });
  await engine.syncNow();
}

const rowCounts = (tables: Record<string, object[]>) => Object.values(tables).map((rows) => rows.length);

/** Answers what could not be applied. */
async function expectSyncToGoOn(): Promise<string[]> {
  // An idle queue would also show no pending changes, so a new supplier has to reach the cloud to
  // prove that pushing still works.
  const { id } = aSupplier();
  const status = await engine.syncNow();
  expect(status).toMatchObject({ cloud: 'ONLINE', pendingChanges: 0, failedChanges: 0, lastError: '' });
  expect(cloudTables(cloud)['suppliers']).toContainEqual(expect.objectContaining({ id }));
  return status.unappliedChanges.problems;
}

it.each<[string, (productId: string, brandId: string) => Promise<unknown>]>([
  [
    "a new product took a renamed one's name",
    async (old) => {
      await edit('products', old, { product_name: 'Polo Old' });
      aStockedProduct({ productName: 'Polo' });
      await engine.syncNow();
      await edit('products', old);
    },
  ],
  [
    "a new brand took a renamed one's name",
    async (_product, old) => {
      await edit('masters', old, { name: 'Tara Old' });
      aProduct({ brandId: aMaster('BRAND', 'Tara').id });
      await engine.syncNow();
      await edit('masters', old);
    },
  ],
  [
    'two products swapped their names',
    async (polo) => {
      const tee = queryValue<string>(`SELECT id FROM products WHERE product_name = 'Tee'`) ?? '';
      // The spare name is needed because the other product still holds the wanted one: Polo
      // becomes Spare, Tee becomes Polo, Spare becomes Tee. In the restored backup each product's
      // final name is held by the other.
      await edit('products', polo, { product_name: 'Spare' });
      await edit('products', tee, { product_name: 'Polo' });
      await edit('products', polo, { product_name: 'Tee' });
    },
  ],
])('restores a history whole in which %s', async (_name, play) => {
  const [polo, tara] = [aProduct({ productName: 'Polo' }), aMaster('BRAND', 'Tara')];
  aProduct({ productName: 'Tee' });
  await engine.syncNow();
  await backupTo(backupPath());
  await play(polo.id, tara.id);
  // This is the state after the play, which the older backup and the cloud's changes must produce
  // together.
  const before = localTables();

  await restoreBackup();
  expect((await engine.syncNow()).unappliedChanges.count).toBe(0);
  expect(localTables()).toEqual(before);
  expect(await expectSyncToGoOn()).toEqual([]);
});

it('keeps a waiting change over a restart, when the change that frees its name is on a later page', async () => {
  const old = aProduct({ productName: 'Polo' }).id;
  await engine.syncNow();
  await backupTo(backupPath());
  await edit('products', old, { product_name: 'Polo Old' });
  aProduct({ productName: 'Polo' });
  // These products stand between the new "Polo" and the last edit of the old one, so the change
  // that frees the name comes on a later page.
  transaction(() => Array.from({ length: 210 }, () => aProduct()));
  await engine.syncNow();
  await edit('products', old);
  const before = localTables();

  await restoreBackup();
  // Losing the acknowledgement stops the sync after the first page is applied, while the new
  // "Polo" still waits for its name. A waiting change is not yet counted as unapplied, hence the 0
  // beside the one waiting row.
  link.fateOf = (action) => (action === 'acknowledge' ? 'REQUEST_LOST' : 'DELIVERED');
  expect(await engine.syncNow()).toMatchObject({ cloud: 'OFFLINE', unappliedChanges: { count: 0 } });
  expect(countRows('sync_waiting_changes')).toBe(1);
  link.heal();
  await restart();
  await engine.syncNow();
  expect(localTables()).toEqual(before);
});

it.each<[string, () => Promise<void>]>([
  ['the sales were erased', () => erase('SALES', 'SYNC_QUEUES')],
  ['a backup was restored', restoreBackup],
])('brings a bill back beside one made with the link down after %s', async (_name, removeBill) => {
  await backupTo(backupPath());
  aSale([manualRow(10)]);
  await engine.syncNow();
  // The removed bill cannot return before the second is made, so the two meet once the link is
  // healed. Two invoices with two payments then show that neither replaced the other.
  link.fateOf = () => 'REQUEST_LOST';
  await removeBill();
  moveClock();
  aSale([manualRow(20)]);

  link.heal();
  expect(await expectSyncToGoOn()).toEqual([]);
  expect([countRows('sales_invoices'), countRows('sales_payments')]).toEqual([2, 2]);
});

it.each([false, true])(
  'takes an erase back in the cloud too with a restore (sync queue emptied: %s)',
  async (empties) => {
    const { id } = aProduct({ productName: 'Polo' });
    aSale([manualRow(10)]);
    await engine.syncNow();
    await backupTo(backupPath());
    const countsBefore = rowCounts(localTables());
    await edit('products', id, { product_name: 'Polo Old' });
    await eraseIn('LOCAL_AND_CLOUD', ['PRODUCTS']);
    await engine.syncNow();

    await restoreBackup();
    link.fateOf = async (action) => {
      if (empties && action === 'pull') {
        // Healing comes first, so the queues are emptied during one pull and not again in later
        // ones.
        link.heal();
        await erase('SYNC_QUEUES');
      }
      return 'DELIVERED' as const;
    };
    await engine.syncNow();
    // The first pass pulls the erase and queues the restored rows again; the second gives them the
    // chance to reach the cloud.
    await engine.syncNow();
    // Counts are compared with the backup rather than whole rows, because a returned row may take
    // over the newer version of its deletion.
    expect(rowCounts(localTables())).toEqual(countsBefore);
    expect(cloudTables(cloud)).toEqual(localTables());
    expect(localTables()['products']).toMatchObject([{ product_name: 'Polo' }]);
  },
);

it('brings the bills since the backup back to a replacement computer, which has issued none of their numbers', async () => {
  await backupTo(backupPath());
  aSale([manualRow(10)]);
  await engine.syncNow();
  link.fateOf = () => 'REQUEST_LOST';
  // The path is asked for while the shop still runs. Deleting the file then leaves a computer
  // without any record of the numbers it issued.
  const { databasePath } = await shop.bridge.database.getStatus();
  await shop.stop();
  fs.rmSync(databasePath);
  await shop.start();
  await restoreBackup();
  aSale([manualRow(20)]);

  link.heal();
  expect(await expectSyncToGoOn()).toEqual([]);
  expect(localTables()['sales_invoices']).toHaveLength(2);
  expect(localTables()).toEqual(cloudTables(cloud));
});

it('tells of an erased product that was made again, until the new one is renamed', async () => {
  aProduct({ productName: 'Polo' });
  await engine.syncNow();
  await erase('PRODUCTS', 'SYNC_QUEUES');
  const { id } = aProduct({ productName: 'Polo' });
  expect(await expectSyncToGoOn()).toEqual([
    '"Polo" in products: another record on this computer has its name or number.',
    '"SKU000001" in product skus: it belongs to a record that is not on this computer.',
  ]);

  // The rename frees "Polo" for the erased product still in the cloud. Its SKU could not be
  // applied without it, so both problems go together.
  await edit('products', id, { product_name: 'New Polo' });
  expect(await expectSyncToGoOn()).toEqual([]);
  expect(localTables()).toEqual(cloudTables(cloud));
});
