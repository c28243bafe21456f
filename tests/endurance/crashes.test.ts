import { randomInt } from 'node:crypto';
import fs from 'node:fs';
import path from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { expect, it, vi } from 'vitest';
import { MIGRATIONS } from '#core/database/migrations/catalogue';
import type { Computer } from '../support/computer.ts';
import { chooseMode, untilSettled } from '../support/network.ts';
import { databasePathOf, expectCloudToMatchDatabase, readColumn } from './business-tables.ts';
import { expectSyncToSettle, newComputer, ROUNDS, untilKilled } from './crash-rounds.ts';
import { auditDatabase, Trader } from './trader.ts';

vi.setConfig({ testTimeout: 60_000 + ROUNDS * 15_000 });

async function tradingShop(): Promise<{ computer: Computer; trader: Trader }> {
  const computer = await newComputer().start();
  await chooseMode(computer, 'SINGLE');
  return { computer, trader: await Trader.openShop(computer) };
}

async function killAfter(computer: Computer, delayMs: number): Promise<void> {
  await pause(delayMs);
  await computer.kill();
}

it.each<[string, (trader: Trader, computer: Computer) => Promise<unknown>]>([
  ['sales', (trader) => trader.sell()],
  ['purchase verification', (trader) => trader.buy(100)],
  ['the sync', (trader, { bridge }) => trader.sell().then(() => bridge.cloudSync.syncNow())],
])('loses nothing that was answered when it is killed during %s', async (_name, work) => {
  const { computer, trader } = await tradingShop();
  await work(trader, computer);
  for (let round = 0; round < ROUNDS; round++) {
    await Promise.all([untilKilled(() => work(trader, computer)), killAfter(computer, randomInt(20, 400))]);
    await untilSettled(await computer.start());
    auditDatabase(computer, trader);
  }
  await expectSyncToSettle(computer);
});

it('finishes its migrations when it was killed during them', async () => {
  for (let round = 0; round < ROUNDS; round++) {
    const computer = newComputer();
    const firstStart = computer.start().catch(() => undefined);
    const databasePath = path.join(computer.userData, 'database', 'ormida.db');
    await vi.waitUntil(() => fs.existsSync(databasePath), { timeout: 45_000, interval: 2 });
    await Promise.all([killAfter(computer, randomInt(0, 150)), firstStart]);

    await computer.start();
    expect(await computer.bridge.database.getStatus()).toMatchObject({ migrationCount: MIGRATIONS.length });
    auditDatabase(computer);
    await computer.discard();
  }
});

it('has either the restored database or the previous one when it is killed during a restore', async () => {
  const { computer, trader } = await tradingShop();
  const { database } = computer.bridge;
  const backupPath = path.join(computer.folder, 'shop.ormida-backup');
  await trader.buy(3 * ROUNDS + 3);
  await trader.sell();
  const backedUp = { saleIds: [...trader.saleIds], purchaseIds: [...trader.purchaseIds] };
  computer.dialogAnswers.push(backupPath);
  await database.createBackup();

  const stages = ['CREATING_SAFETY_BACKUP', 'CLOSING_DATABASE', 'RESTORING', 'RUNNING_MIGRATIONS', 'RESTARTING'];
  const bills = () => readColumn(databasePathOf(computer), 'SELECT id FROM sales_invoices ORDER BY rowid');

  for (let round = 0; round < ROUNDS; round++) {
    await trader.sell();
    await expectSyncToSettle(computer);
    const billsBefore = bills();
    computer.dialogAnswers.push(backupPath);
    const token = (await database.selectRestore())?.token ?? '';
    const killed = Promise.withResolvers<void>();
    // The first round dies with the restored database in place and the service's copy still the old one.
    const lastStage = round === 0 ? 'RESTARTING' : stages[randomInt(stages.length)];
    const unsubscribe = database.onRestoreProgress(
      ({ stage }) => stage === lastStage && killed.resolve(computer.kill()),
    );
    await Promise.allSettled([database.restoreBackup({ token }), killed.promise]);
    unsubscribe();

    await untilSettled(await computer.start());
    await expectSyncToSettle(computer);
    expect([backedUp.saleIds, billsBefore]).toContainEqual(bills());
    expectCloudToMatchDatabase(computer);
    auditDatabase(computer, backedUp);
  }
});
