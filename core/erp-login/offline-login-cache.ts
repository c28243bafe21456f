import { existsSync, readFileSync } from 'node:fs';
import { z } from 'zod';
import { PERMISSION_MODES } from '#common/staff/access-codes';
import { log } from '#core/logging/log';
import { writeFileAtomically } from '#core/platform/atomic-file';
import { userDataPath } from '#core/platform/platform';
import { SecretStore } from '#core/platform/secret-store';
import { isSameInstallation, type Installation } from './installation.ts';

const cachedLoginShape = z.object({
  user: z.object({
    id: z.string(),
    name: z.string(),
    roleCode: z.string(),
    roleName: z.string(),
    accessStatus: z.string(),
    pinStatus: z.string(),
    pinSalt: z.string().optional(),
  }),
  permissions: z.array(
    z.object({
      moduleCode: z.string(),
      screenCode: z.string().optional(),
      featureCode: z.string().optional(),
      access: z.enum(PERMISSION_MODES),
    }),
  ),
  salt: z.string(),
  /** Empty once the user has another PIN, which only the service knows. */
  hash: z.string(),
  /** The salt of the employee's PIN on this computer at that login. Another one means a new PIN. */
  employeeSalt: z.string().optional(),
  failures: z.number(),
  lockedUntil: z.number(),
});
const cacheShape = z.object({ shopId: z.string(), deviceId: z.string(), users: z.array(cachedLoginShape) });

export type CachedLogin = z.infer<typeof cachedLoginShape>;

/** The shop users who have signed in online at this computer. */
export function readCachedLogins(installation: Installation): CachedLogin[] {
  if (!existsSync(cachePath())) {
    return [];
  }
  const sealed = readFileSync(cachePath());
  try {
    const cache = cacheShape.parse(JSON.parse(SecretStore.getInstance().decrypt(sealed)));
    return isSameInstallation(cache, installation) ? cache.users : [];
  } catch {
    // The failure is left out: a parser's message can quote the PIN hashes.
    log.warn('[ERPUsers] Offline login cache was unreadable and has been ignored.');
    return [];
  }
}

export function writeCachedLogins(installation: Installation, users: CachedLogin[]): void {
  const secrets = SecretStore.getInstance();
  if (!secrets.isAvailable()) {
    throw new Error('Secure offline login storage is unavailable.');
  }
  writeFileAtomically(cachePath(), secrets.encrypt(JSON.stringify({ ...installation, users })));
}

/** Withdraws the offline login of those users. */
export function dropCachedLogins(installation: Installation, userIds: Set<string>): void {
  const logins = readCachedLogins(installation);
  const kept = logins.filter(({ user }) => !userIds.has(user.id));
  if (kept.length < logins.length) {
    writeCachedLogins(installation, kept);
  }
}

function cachePath(): string {
  return userDataPath('configuration', 'erp-login-cache.enc');
}
