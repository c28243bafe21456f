/*
 * Keeps one encrypted snapshot of the signed-in user on disk, stamped with the shop and computer
 * it was made for. Saving replaces the earlier snapshot. Reading decrypts it, checks its shape and
 * compares the stamp with the present installation before handing it out.
 */
import { readFileSync, rmSync } from 'node:fs';
import { z } from 'zod';
import type { ShopUser } from '#common/staff/shop-user';
import { writeFileAtomically } from '#core/platform/atomic-file';
import { userDataPath } from '#core/platform/platform';
import { SecretStore } from '#core/platform/secret-store';
import { singleInstance } from '#core/platform/single-instance';
import { isSameInstallation, requireInstallation } from './installation.ts';

const snapshotShape = z.object({
  shopId: z.string(),
  deviceId: z.string(),
  userId: z.string().min(1),
  name: z.string().min(1),
  roleCode: z.string().min(1),
  roleName: z.string(),
  authenticatedAt: z.number(),
});

type SessionSnapshot = z.infer<typeof snapshotShape>;

/** An encrypted note of the last shop user who signed in at this computer. */
export class LocalErpSessionStore {
  static getInstance(): LocalErpSessionStore {
    return singleInstance(LocalErpSessionStore);
  }

  get(): SessionSnapshot | null {
    try {
      const snapshot = snapshotShape.parse(JSON.parse(SecretStore.getInstance().decrypt(readFileSync(snapshotPath()))));
      return isSameInstallation(snapshot, requireInstallation()) ? snapshot : null;
    } catch {
      // A missing file, a failed decryption, malformed JSON, an empty name and a computer that is
      // not set up all end here, so a caller cannot tell them apart from having no snapshot.
      return null;
    }
  }

  save({ id, name, roleCode, roleName }: Pick<ShopUser, 'id' | 'name' | 'roleCode' | 'roleName'>): SessionSnapshot {
    const snapshot = { ...requireInstallation(), userId: id, name, roleCode, roleName, authenticatedAt: Date.now() };
    const secrets = SecretStore.getInstance();
    // Checked before the write, so a save that fails here leaves the earlier snapshot in place.
    if (!secrets.isAvailable()) {
      throw new Error('Secure local session storage is unavailable.');
    }
    writeFileAtomically(snapshotPath(), secrets.encrypt(JSON.stringify(snapshot)));
    return snapshot;
  }

  clear(): void {
    try {
      rmSync(snapshotPath());
    } catch {
      // Signing out must not fail over a note that grants nothing.
    }
  }
}

function snapshotPath(): string {
  return userDataPath('configuration', 'erp-session.enc');
}
