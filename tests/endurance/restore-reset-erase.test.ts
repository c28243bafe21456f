/*
 * Takes a shop that has bought, sold and synced, then restores, erases, resets or deletes its
 * database and restarts it. The embedded service holds a copy of the same data, so each test lets
 * the sync settle after the restart before it looks at the tables. That shows whether the copy
 * brings back what should be gone, or returns what should be there.
 */
import fs from 'node:fs';
import path from 'node:path';
import { expect, it, vi } from 'vitest';
import { ERASE_CATEGORIES, type EraseCategory } from '#common/database/erase';
import { seedProduct } from '../support/catalogue-over-bridge.ts';
import type { Computer } from '../support/computer.ts';
import { chooseMode, dataOf, untilSettled } from '../support/network.ts';
import { businessTables, databasePathOf, expectCloudToMatchDatabase, readColumn } from './business-tables.ts';
import { expectSyncToSettle, newComputer } from './crash-rounds.ts';
import { auditDatabase, Trader } from './trader.ts';

vi.setConfig({ testTimeout: 120_000 });

const OWNER = { name: 'Asha', pin: '4821' };

/** It has sold once, and its embedded service knows. */
async function tradingShop(): Promise<{ computer: Computer; trader: Trader }> {
  const computer = await newComputer().start();
  await computer.bridge.employee.createBootstrapAdmin(OWNER);
  await chooseMode(computer, 'SINGLE');
  const trader = await Trader.openShop(computer);
  await trader.buy(12);
  await trader.sell();
  await expectSyncToSettle(computer);
  return { computer, trader };
}

async function restartAndSync(computer: Computer): Promise<void> {
  await untilSettled(await computer.restart());
  await expectSyncToSettle(computer);
}

const column = (computer: Computer, sql: string) => readColumn(databasePathOf(computer), sql);

it('a restore brings back the backup and nothing else, and issues no printed number again', async () => {
  const { computer, trader } = await tradingShop();
  const { database, pos, activation } = computer.bridge;
  const backupPath = path.join(computer.folder, 'shop.ormida-backup');
  // The first answer is for the backup, the second for the choice of what to restore.
  computer.dialogAnswers.push(backupPath, backupPath);
  await database.createBackup();
  await trader.sell();
  await trader.buy(5);
  await trader.changePrice(650);
  await pos.cancelCompletedSale(trader.saleIds[0] ?? '');
  // The service has to know the later changes too, or the restore would have nothing to displace
  // there.
  await expectSyncToSettle(computer);
  const printedSql = 'SELECT barcode FROM barcodes UNION ALL SELECT invoice_number FROM sales_invoices';
  // Read before the restore, which takes the later numbers out of the database although they were
  // already issued.
  const printed = column(computer, printedSql);

  const selection = await database.selectRestore();
  await database.restoreBackup({ token: selection?.token ?? '' });
  await restartAndSync(computer);

  expect(businessTables(databasePathOf(computer))).toEqual(businessTables(backupPath));
  expectCloudToMatchDatabase(computer);
  // The trader is left out, because it also lived through the steps that the restore has undone.
  auditDatabase(computer);
  const [owner] = dataOf(await activation.erpLoginUsers());
  expect(await activation.erpLogin({ userId: owner?.id ?? '', pin: OWNER.pin })).toMatchObject({ ok: true });

  await trader.buy(5);
  await trader.sell();
  // Five barcodes and one invoice number are new. A number issued a second time would be filtered
  // out and leave fewer than 6.
  expect(column(computer, printedSql).filter((number) => !printed.includes(number))).toHaveLength(6);
});

/**
 * Takes the categories first and the computer later, so that it fits the table below beside the
 * factory reset.
 */
const erase = (categories: readonly EraseCategory[]) => (computer: Computer) =>
  computer.bridge.database.eraseData({
    selection: { categories: [...categories], scope: 'LOCAL_ONLY' },
    confirmation: 'ERASE',
  });

// The number is how many cash sessions remain: none after the factory reset, one after either
// erasure.
it.each<[string, (computer: Computer) => Promise<unknown>, number]>([
  ['a factory reset', ({ bridge }) => bridge.database.factoryReset({ confirmation: 'RESET' }), 0],
  ['erasing everything', erase(ERASE_CATEGORIES), 1],
  ['erasing the products', erase(['PRODUCTS']), 1],
])('the trial data stays away after %s', async (_name, remove, shifts) => {
  const { computer } = await tradingShop();
  await remove(computer);
  await restartAndSync(computer);

  expect(column(computer, 'SELECT id FROM products UNION ALL SELECT id FROM sales_invoices')).toEqual([]);
  expect(column(computer, 'SELECT id FROM pos_cash_sessions')).toHaveLength(shifts);
  // New goods must still reach the service after the removal.
  await seedProduct(computer, 'Oxford Shirt', [{ quantity: 5 }]);
  await expectSyncToSettle(computer);
  expectCloudToMatchDatabase(computer);
  auditDatabase(computer);
});

it("renewing the embedded service's copy leaves no history of the copies before it", async () => {
  const { computer } = await tradingShop();
  // UNION ALL keeps both counts as rows even when they are equal.
  const historySql = 'SELECT COUNT(*) FROM sync_outbox UNION ALL SELECT COUNT(*) FROM sync_inbox';
  const historyAfterRenewal = async () => {
    await erase(['EXCHANGES'])(computer);
    await restartAndSync(computer);
    // The counts could still change while a sync is running.
    await vi.waitUntil(async () => !(await computer.bridge.cloudSync.getStatus()).running, 30_000);
    return column(computer, historySql);
  };
  // The left renewal finishes before the right one starts, so history that piled up would make the
  // second counts higher.
  expect(await historyAfterRenewal()).toEqual(await historyAfterRenewal());
  expectCloudToMatchDatabase(computer);
});

it('a database that is simply missing refills from the embedded service', async () => {
  const { computer, trader } = await tradingShop();
  await computer.stop();
  // Stopped first, so that nothing has the database open while its whole folder goes.
  fs.rmSync(path.dirname(databasePathOf(computer)), { recursive: true });
  await restartAndSync(computer);
  expect(column(computer, 'SELECT id FROM sales_invoices')).toEqual(trader.saleIds);
});
