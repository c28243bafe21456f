import { InstallationIdentityStore } from '#core/platform/installation-identity-store';

/** The shop and the computer that records are stamped with. Both are null before provisioning. */
export function thisComputer(): { shopId: string | null; deviceId: string | null } {
  const identity = InstallationIdentityStore.getInstance().getIdentity();
  return { shopId: identity?.shopId ?? null, deviceId: identity?.deviceId ?? null };
}
