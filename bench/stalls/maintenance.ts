/*
 * Measures a backup, its restore and the queueing that follows, in that order, since each step
 * feeds on the one before. Scans are measured during the backup and the queueing, while the
 * restore is only timed.
 */
import fs from 'node:fs';
import path from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import type { Computer } from '#tests/support/computer';
import { until, untilSettled } from '#tests/support/network';
import type { Figure } from '../figure.ts';
import { timeOnce } from '../timing.ts';
import { Scanner } from './scanner.ts';

/** The whole of it takes minutes, and every slice is like the one before. */
const ROWS_TO_QUEUE = 100_000;

/** A backup and its restore, after which every row is owed to the cloud again. The restore may keep the tills out. */
export async function measureMaintenance(computer: Computer, barcodes: string[]): Promise<Figure[]> {
  const { database } = computer.bridge;
  const backupPath = path.join(computer.folder, 'shop.ormida-backup');
  // One answer is for the dialog of the backup, the other for that of the restore.
  computer.dialogAnswers.push(backupPath, backupPath);
  // Each step gets a scanner of its own, because a scanner's thread exits when its connection
  // closes, as a relaunch makes it do. The inner await matters: without it the scanner would be
  // disposed of while the work still ran.
  const withScanner = async (name: string, work: () => Promise<number | void>) => {
    await using scanner = new Scanner(computer.address, barcodes);
    return await scanner.during(name, work);
  };

  const backup = await withScanner('Create Backup', () => timeOnce(() => database.createBackup()));
  const restore = await timeOnce(async () =>
    database.restoreBackup({ token: (await database.selectRestore())?.token ?? '' }),
  );
  fs.rmSync(backupPath);
  await untilRelaunched(computer);
  const queueing = await withScanner('Queueing every row for the cloud', () => pushRows(computer));
  return [...backup, ...queueing, { name: 'Time to choose and restore that backup', samples: [restore], targets: [] }];
}

async function untilRelaunched(computer: Computer): Promise<void> {
  const { runId } = computer;
  await until('the relaunch', async () => {
    await pause(1000);
    // Connecting may fail while the application is down, so failures are ignored and only a new
    // runId ends the wait.
    await computer.connect().catch(() => undefined);
    return computer.runId !== runId;
  });
  await untilSettled(computer);
}

async function pushRows({ bridge: { cloudSync } }: Computer): Promise<void> {
  const owed = async () => (await cloudSync.getStatus()).pendingChanges;
  await until('every row to be owed', async () => (await owed()) > ROWS_TO_QUEUE);
  // Only one slice is pushed: with 1,000,000 changes owed, it stops at 900,000 or fewer.
  const goal = (await owed()) - ROWS_TO_QUEUE;
  while ((await owed()) > goal) {
    await cloudSync.syncNow();
    await pause(100);
  }
}
