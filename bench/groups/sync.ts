/*
 * Measures syncing in both directions through a cloud service that runs on this machine. Idle
 * cycles come first; then a copy of the shop sells and pushes its changes, and last the shop
 * itself pulls them. The cloud's data lies in the shop's own folder, which is how the pull finds
 * what the twin pushed. While changes move, lookups run alongside to show how long a scan has to
 * wait.
 */
import assert from 'node:assert/strict';
import { randomUUID } from 'node:crypto';
import fs from 'node:fs';
import path from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { EMBEDDED_FOLDER_NAME } from '#cloud/data-folders';
import { openCloudDatabase } from '#cloud/database';
import { enrolDevice } from '#cloud/devices';
import type { DesktopBridge } from '#common/bridge/desktop-bridge';
import { IDENTITY_FILE } from '#common/sync/embedded-service';
import { queryValue } from '#core/database/connection';
import { userDataFolder } from '#core/platform/platform';
import { startCloudThread } from '#hosts/provisioning/cloud-thread';
import { Computer } from '#tests/support/computer';
import { chooseMode, dataOf, provision } from '#tests/support/network';
import { anOpenShift, aSale } from '#tests/support/sales';
import type { Measure } from '../figure.ts';
import { readShop } from '../running-computer.ts';
import { withCore } from '../running-core.ts';
import { copyShop } from '../shops/shop-copy.ts';
import { readShelvedUnits, Shelf } from '../shops/shelf.ts';
import { timeOnce, timeRuns } from '../timing.ts';

const SALES_TO_SYNC = 600;
const SCAN_INTERVAL_MS = 5;

/**
 * The outcome of one direction: its rate over all cycles, and the longest wait of a scan in
 * milliseconds.
 */
interface Transfer {
  changesASecond: number;
  longestWait: number;
}

/** A twin of the shop sells and pushes, and then the shop pulls what the twin sold. */
export const measure: Measure = async (folder) => {
  const shelf = new Shelf(readShop(folder, readShelvedUnits));
  // Timed before the twin exists, so there is none of its business to fetch.
  const idleCycles = await withCore(folder, ({ bridge }) => timeRuns(200, () => runCycle(bridge)));
  const push = await pushFromTwin(folder, shelf);
  const pull = await withCore(folder, async ({ bridge }) => {
    const billsBefore = countBills();
    const transfer = await transferAll(bridge, shelf, 'applied');
    // The pull counts only if exactly the twin's bills arrived, none missing and none twice.
    assert.equal(countBills() - billsBefore, SALES_TO_SYNC);
    return transfer;
  });

  const rate = { unit: 'a second' as const, targets: [{ atLeast: 2000 }] };
  return [
    { name: 'Changes pushed', samples: [push.changesASecond], ...rate },
    { name: 'Changes pulled', samples: [pull.changesASecond], ...rate },
    { name: 'Idle cycle', samples: idleCycles, bare: 'read', targets: [{ under: 10 }] },
    { name: 'Longest wait of a scan during the push', samples: [push.longestWait], targets: [{ under: 100 }] },
    { name: 'Longest wait of a scan during the pull', samples: [pull.longestWait], targets: [{ under: 100 }] },
  ];
};

async function pushFromTwin(folder: string, shelf: Shelf): Promise<Transfer> {
  // The twin's folder lies beside the shop's, not in it, so that the copy does not contain itself.
  const twin = new Computer({}, `${folder}-twin`);
  copyShop(folder, twin.folder);
  // It becomes a computer of its own.
  fs.rmSync(path.join(userDataFolder(twin.folder, 'LIVE'), IDENTITY_FILE));
  const cloudFolder = path.join(userDataFolder(folder, 'LIVE'), EMBEDDED_FOLDER_NAME);
  // Started by hand for the push, and stopped again before the shop's own core opens the same
  // folder for the pull.
  const cloud = await startCloudThread({ folder: cloudFolder });
  try {
    const cloudDatabase = openCloudDatabase(cloudFolder);
    // The twin enters the cloud as a device with a new id and gets its enrolment, with the
    // service's address, before its core starts.
    provision(twin, enrolDevice(cloudDatabase, { id: randomUUID(), name: 'Twin' }, cloud.enrolment.serviceUrl));
    cloudDatabase.close();

    return await withCore(twin.folder, async (core) => {
      // Mode and shift come before the sales. All 600 sales are made before the first cycle, so
      // selling is not part of the measured time.
      await chooseMode(core, 'SINGLE');
      anOpenShift();
      for (let sale = 0; sale < SALES_TO_SYNC; sale += 1) {
        aSale(shelf.takeRows(3));
      }
      return transferAll(core.bridge, shelf, 'uploaded');
    });
  } finally {
    // The service stops before the twin's folder is discarded, and both happen also when the push
    // fails.
    await cloud.stop();
    await twin.discard();
  }
}

/** Runs whole cycles until nothing moves any more, while a till scans. A push so also pays for its pull. */
async function transferAll(bridge: DesktopBridge, shelf: Shelf, counter: 'uploaded' | 'applied'): Promise<Transfer> {
  const ended = new AbortController();
  // Not awaited here: the scans run on while the cycles do, until the signal ends them.
  const longestWait = longestScanWait(bridge, shelf, ended.signal);
  let changes = 0;
  const milliseconds = await timeOnce(async () => {
    // Starting at -1 lets the first cycle run. If the cycles move 500, 100 and 0 changes, the sum
    // becomes 600 and the loop ends; the final cycle that moves nothing is part of the time.
    for (let moved = -1; moved !== 0; changes += moved) {
      moved = (await runCycle(bridge)).progress[counter];
    }
  });
  ended.abort();
  return { changesASecond: (changes * 1000) / milliseconds, longestWait: await longestWait };
}

/**
 * Scans until the signal is set, checking it only between scans, so the last one is still finished
 * and counted.
 */
async function longestScanWait({ pos }: DesktopBridge, shelf: Shelf, ended: AbortSignal): Promise<number> {
  let longest = 0;
  while (!ended.aborted) {
    // The moment at which the scan is due, not when it starts. If the thread is blocked and the 5
    // ms timer fires 40 ms late, those 40 ms count as waiting, as they would for a cashier.
    const scannedAt = performance.now() + SCAN_INTERVAL_MS;
    await pause(SCAN_INTERVAL_MS);
    await pos.lookupBarcode(shelf.look().barcode);
    longest = Math.max(longest, performance.now() - scannedAt);
  }
  return longest;
}

/** Where an automatic cycle is under way, that one counts. */
async function runCycle({ cloudSync }: DesktopBridge) {
  let status = dataOf(await cloudSync.syncNow());
  // Polls until the cycle is over, so callers can read its progress as final.
  while (status.running) {
    await pause(SCAN_INTERVAL_MS);
    status = await cloudSync.getStatus();
  }
  // A cycle that failed or left changes behind ends the measurement, with the sync's own error as
  // the message if it has one.
  assert.equal(status.progress.phase, 'COMPLETE', status.lastError ?? undefined);
  assert.equal(status.failedChanges, 0);
  return status;
}

function countBills(): number {
  return queryValue<number>('SELECT COUNT(*) FROM sales_invoices') ?? 0;
}
