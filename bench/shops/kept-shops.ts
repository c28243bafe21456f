import fs from 'node:fs';
import path from 'node:path';
import { userDataFolder } from '#core/platform/platform';
import { BusinessEntitySyncService } from '#core/sync/business-entity-sync-service';
import { SyncOutboxService } from '#core/sync/sync-outbox-service';
import { chooseMode } from '#tests/support/network';
import { ProgressLine } from '../progress-line.ts';
import { withCore } from '../running-core.ts';
import { copyShop } from './shop-copy.ts';
import { playTradingHistory, type ShopPlan } from './trading-history.ts';

export type ShopSize = 'small' | 'large';

const PLANS: Record<ShopSize, ShopPlan> = {
  small: { products: 200, bills: 500, suppliers: 3, tradingDays: 7 },
  large: { products: 20_000, bills: 50_000, suppliers: 60, tradingDays: 730 },
};

const CACHE = path.resolve(import.meta.dirname, '../../.cache/bench');
const SCRATCH = path.join(CACHE, `scratch-${process.pid}`);

const remove = (folder: string) => fs.rmSync(folder, { recursive: true, force: true, maxRetries: 5 });

// A copy of the large shop takes gigabytes, so an interrupted run clears up too.
process.on('exit', () => remove(SCRATCH));
process.on('SIGINT', () => process.exit(130));

/** A folder for this run alone, on the same disk as the shops. */
export function scratchFolder(name: string): string {
  return path.join(SCRATCH, name);
}

/** A shop gets its place in the cache only once it is whole. */
export async function buildShopWhenMissing(size: ShopSize): Promise<void> {
  if (fs.existsSync(path.join(CACHE, size))) {
    return;
  }
  const folder = scratchFolder(size);
  await withCore(folder, async (core) => {
    await playTradingHistory(PLANS[size], new ProgressLine(`Building the ${size} shop`));
    countHistoryAsSynced();
    await chooseMode(core, 'SINGLE');
  });
  remove(path.join(folder, 'spool'));
  remove(path.join(userDataFolder(folder, 'LIVE'), 'PrinterDebug'));
  fs.renameSync(folder, path.join(CACHE, size));
}

/**
 * Leaves the outbox as two years of syncing would. Nothing is sent: a million changes would double the time that the
 * build takes, and the size of every copy.
 */
function countHistoryAsSynced(): void {
  const outbox = new SyncOutboxService();
  while (outbox.counts().pending > 0) {
    outbox.markSynced(outbox.ready(20_000).map((entry) => entry.id));
  }
  new BusinessEntitySyncService().markInitialSeedSatisfied();
}

export async function withCopyOf<Result>(size: ShopSize, work: (folder: string) => Promise<Result>): Promise<Result> {
  const folder = scratchFolder(size);
  copyShop(path.join(CACHE, size), folder);
  try {
    return await work(folder);
  } finally {
    remove(folder);
  }
}
