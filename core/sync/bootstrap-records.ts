/*
 * Builds the records that tell what a database's first look into the shop's cloud came to.
 * Outcomes without details are constants shared by their users, while those with a count or a
 * reason are built on each call. The finished outcomes can also be rebuilt after a restart from a
 * stored mode and count.
 */
import type { BootstrapState, CloudBootstrap } from '#common/sync/sync-status';

/**
 * A `cloudDataDetected` of null means that the record makes no claim about the cloud's content,
 * whereas false means that it was looked at and found empty.
 */
function record(
  state: BootstrapState,
  cloudDataDetected: boolean | null,
  message: string,
  restoredRecords = 0,
): CloudBootstrap {
  return { state, cloudDataDetected, restoredRecords, message };
}

export const NOT_REQUIRED = record('NOT_REQUIRED', null, 'This database is already initialized for cloud sync.');

export const DETECTING = record('DETECTING', null, 'Checking this shop for existing cloud data…');

export const RESTORING = record(
  'RESTORING',
  true,
  'Existing shop cloud data detected. Restoring this fresh installation…',
);

export const NEW_SHOP = record(
  'NEW_SHOP',
  false,
  'No existing shop cloud data was found. This installation will initialize the shop cloud from local SQLite.',
);

export function restored(count: number): CloudBootstrap {
  const message = `Existing shop cloud data restored successfully (${count} record(s) applied).`;
  return record('RESTORED', true, message, count);
}

export function waitingForCloud(reason: string): CloudBootstrap {
  return record('WAITING_FOR_CLOUD', null, `Cloud restore is waiting for connectivity: ${reason}`);
}

/** The outcome of a discovery that an earlier run completed. */
export function rememberedBootstrap(mode: string | null, count: number): CloudBootstrap {
  switch (mode) {
    case 'RESTORED': {
      const message = `This installation was restored from existing shop cloud data (${count} record(s) applied).`;
      return record('RESTORED', true, message, count);
    }
    case 'NEW_SHOP':
      return record('NEW_SHOP', false, 'This installation initialized a new shop cloud from local SQLite.');
    default:
      // Also covers a null mode, which leaves `count` unused.
      return NOT_REQUIRED;
  }
}
