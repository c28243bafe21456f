// An embedded cloud service's copy of the business data follows this computer's database. An off-site service's copy
// is the shop's own record, and a change of the database here never empties it.
import fs from 'node:fs';
import type { Database } from 'better-sqlite3';
import { writeFileAtomically } from '#core/platform/atomic-file';
import { InstallationIdentityStore } from '#core/platform/installation-identity-store';
import { userDataPath } from '#core/platform/platform';
import { tableExists } from './migrations/steps/columns.ts';
import { RESTORED_KEY } from './sync-state.ts';

/** A file, because the database that could remember it is the very thing being replaced. */
const renewalMarkerPath = () => userDataPath('configuration', 'cloud-renewal-owed');

/** Null before the computer is provisioned. */
export function cloudServicePlace(): 'EMBEDDED' | 'ELSEWHERE' | null {
  const identity = InstallationIdentityStore.getInstance().getIdentity();
  return identity && (identity.selfProvisioned ? 'EMBEDDED' : 'ELSEWHERE');
}

/**
 * Has the sync empty the embedded copy and fill it again before it pulls anything more. Call it before the change,
 * where no sync can come between. A renewal after a change that then failed does no harm.
 */
export function oweCloudRenewal(): void {
  if (cloudServicePlace() === 'EMBEDDED') {
    oweCloudEverything();
  }
}

/** Off-site, the sync empties nothing and sends every row again: the service may have started from an older copy. */
export function oweCloudEverything(): void {
  writeFileAtomically(renewalMarkerPath(), '');
}

export function isCloudRenewalOwed(): boolean {
  return fs.existsSync(renewalMarkerPath());
}

export function settleCloudRenewal(): void {
  fs.rmSync(renewalMarkerPath(), { force: true });
}

/** For a database that is about to replace the open one: an off-site service will tell it of everything done since. */
export function noteRestoreIn(incoming: Database): void {
  if (cloudServicePlace() === 'ELSEWHERE' && tableExists(incoming, 'sync_state')) {
    incoming
      .prepare('INSERT OR REPLACE INTO sync_state (key, value, updated_at) VALUES (?, 1, ?)')
      .run(RESTORED_KEY, Date.now());
  }
}
