/*
 * Reads this computer's stored identity and credential at each call and turns a missing one into
 * an error, so callers need no null checks of their own.
 */
import { InstallationIdentityStore } from '#core/platform/installation-identity-store';

/** The shop and computer that a stored login belongs to. */
export interface Installation {
  shopId: string;
  deviceId: string;
}

export function requireInstallation(): Installation {
  const identity = InstallationIdentityStore.getInstance().getIdentity();
  if (!identity) {
    throw new Error('This computer is not set up for a shop yet. Restart Ormida ERP.');
  }
  return { shopId: identity.shopId, deviceId: identity.deviceId };
}

export function requireDeviceCredential(): string {
  const credential = InstallationIdentityStore.getInstance().getDeviceCredential();
  if (!credential) {
    throw new Error("This computer has no credential for the shop's cloud service. Enrol it again.");
  }
  return credential;
}

/**
 * Both ids must agree. A file stored under another deviceId does not match, even when the shop is
 * the same.
 */
export function isSameInstallation(first: Installation, second: Installation): boolean {
  return first.shopId === second.shopId && first.deviceId === second.deviceId;
}
