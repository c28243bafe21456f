import fs from 'node:fs';
import path from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';
import Sqlite from 'better-sqlite3';
import { describe, expect, it, vi } from 'vitest';
import { messageOf } from '#common/failure-text';
import { useSingleSystem } from '#tests/bridge/single-system';
import { aStockedProduct } from '#tests/support/catalogue';
import { anOpenShift, aSale, aSaleRequest, manualRow, rowOf } from '#tests/support/sales';
import { backgroundThreads } from './background-threads.ts';
import { withCheckpointAfter } from './checkpoints.ts';
import { getDatabase } from './connection.ts';

const shop = useSingleSystem();

const onHand = async () => (await shop.bridge.inventory.getStockSummary()).map((row) => row.quantityOnHand);

it('reads what was written just before, with more reads at once than there are threads', async () => {
  const { items } = aStockedProduct({ quantity: 3 });
  for (const [sold, item] of items.entries()) {
    aSale([rowOf([item])]);
    expect(await Promise.all([onHand(), onHand(), onHand()])).toEqual(Array(3).fill([2 - sold]));
  }
});

it('fails the one request whose thread is killed', async () => {
  aStockedProduct({ quantity: 3 });
  // A thread that has yet to start cannot have answered already.
  await Promise.all([...backgroundThreads.threads].map(({ worker }) => worker.terminate()));
  const doomed = onHand();
  backgroundThreads.threads.forEach(({ worker }) => void worker.terminate());

  await expect(doomed).rejects.toThrow('The work stopped before it was finished. Try again.');
  expect(await onHand()).toEqual([3]);
});

it('ends a thread only once it has loaded SQLite, or the whole process would end', async () => {
  await Promise.all([...backgroundThreads.threads].map(({ worker }) => worker.terminate()));
  const reading = onHand();
  const events: string[] = [];
  backgroundThreads.threads.forEach(({ worker }) => {
    worker.once('message', () => events.push('ready')).once('exit', () => events.push('ended'));
  });
  await Promise.allSettled([reading, backgroundThreads.abandonJobs()]);
  expect(events).toEqual(['ready', 'ended']);
});

it('leaves the checkpoint of a long write to a thread, and later ones to SQLite again', async () => {
  const database = getDatabase();
  const pagesLeft = () => {
    const [pages] = database.prepare<[], { log: number; checkpointed: number }>('PRAGMA wal_checkpoint(NOOP)').all();
    return pages && pages.log - pages.checkpointed;
  };
  const writeMuch = (table: string) => database.exec(`CREATE TABLE ${table} AS SELECT zeroblob(5000000)`);

  await withCheckpointAfter(async () => {
    await withCheckpointAfter(() => undefined);
    writeMuch('first');
    expect(pagesLeft()).toBeGreaterThan(1000);
  });
  expect(pagesLeft()).toBe(0);

  writeMuch('second');
  expect(pagesLeft()).toBe(0);
});

describe('maintenance', () => {
  async function selectBackup(): Promise<{ token: string }> {
    const backupPath = path.join(shop.folder, 'shop.ormida-backup');
    shop.host.dialogAnswers.push(backupPath, backupPath);
    await shop.bridge.database.createBackup();
    return { token: (await shop.bridge.database.selectRestore())?.token ?? '' };
  }

  it('moves the live file for a restore only once a long read has let go of it', async () => {
    aStockedProduct({ quantity: 3 });
    const selection = await selectBackup();
    aStockedProduct({ quantity: 5 });
    getDatabase().exec(`
      ALTER TABLE print_history RENAME TO kept_history;
      CREATE VIEW print_history AS
        WITH RECURSIVE counter (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM counter WHERE n < 2e7)
        SELECT MAX(n) AS printed_at, 1 AS rowid, NULL AS product_item_id, NULL AS barcode, NULL AS barcode_id,
               NULL AS template_id, NULL AS printer_id, NULL AS reason
        FROM counter`);
    const rename = fs.renameSync;
    const busyAtRename: boolean[] = [];
    vi.spyOn(fs, 'renameSync').mockImplementation((from, to) => {
      busyAtRename.push([...backgroundThreads.threads].some(({ job }) => job));
      rename(from, to);
    });

    const history = shop.bridge.barcodeCenter.getHistory();
    await shop.bridge.database.restoreBackup(selection);

    expect(busyAtRename.at(-1)).toBe(false);
    expect((await history).data).toMatchObject([{ printed_at: 2e7 }]);
    expect(await onHand()).toEqual([3]);
  });

  it.each<[string, (selection: { token: string }) => Promise<{ safetyBackupPath?: string }>]>([
    ['a restore', (selection) => shop.bridge.database.restoreBackup(selection)],
    ['a reset', () => shop.bridge.database.factoryReset({ confirmation: 'RESET' })],
    [
      'an erase',
      () =>
        shop.bridge.database.eraseData({
          selection: { categories: ['SALES'], scope: 'LOCAL_ONLY', createBackup: true },
          confirmation: 'ERASE',
        }),
    ],
  ])('confirms no sale that the safety backup before %s would miss', async (_name, begin) => {
    anOpenShift();
    const selection = await selectBackup();
    const confirmed: string[] = [];
    const refusals = new Set<string>();
    const maintenance = begin(selection);
    // The till goes on until it has been refused, and stops before the refusal ends.
    for (let isOver = false; !isOver && refusals.size === 0;) {
      await shop.bridge.pos.completeSale(aSaleRequest([manualRow(100)])).then(
        ({ invoiceId }) => confirmed.push(invoiceId),
        (failure: unknown) => refusals.add(messageOf(failure)),
      );
      isOver = await Promise.race([maintenance.then(() => true), nextTurn(false)]);
    }

    const backup = new Sqlite((await maintenance).safetyBackupPath, { readonly: true });
    expect(backup.prepare('SELECT id FROM sales_invoices ORDER BY rowid').pluck().all()).toEqual(confirmed);
    backup.close();
    expect([...refusals]).toEqual([expect.stringContaining('is taking a safety backup and saves nothing meanwhile')]);
  });
});
