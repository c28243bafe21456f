import type { MultiSystemConfiguration } from '#common/network/configuration';
import type { Installation } from '#core/erp-login/installation';
import { discoverLocalHub, HubNotDiscovered } from '#core/local-hub/hub-discovery';
import { HubRefusal } from '#core/local-hub/hub-http';
import { LocalHubClient } from '#core/local-hub/local-hub-client';
import { InstallationIdentityStore } from '#core/platform/installation-identity-store';

const HOW_TO_ENROL = 'Enrol it at the Main / Host first, as "Adding a counter" in the guide describes';
const NOT_ENROLLED =
  'This computer is not enrolled: it began as a shop of its own, which the Main / Host does not know. ' +
  `${HOW_TO_ENROL}, then choose Additional System again.`;

/** Completes an Additional System's setting with the Main / Host that answers to it. Changes nothing. */
export async function withProvenHost(
  proposed: MultiSystemConfiguration,
  computer: Installation,
): Promise<MultiSystemConfiguration> {
  const { hubHost, hubAuthSecret } = proposed;
  try {
    return hubHost
      ? await probeHost(proposed, computer)
      : await discoverLocalHub(computer.shopId, hubAuthSecret ?? '', (address) =>
          probeHost({ ...proposed, ...address }, computer, address.hubHost),
        );
  } catch (failure) {
    // The computer that made the shop may well become a counter of one that it enrolled.
    const madeItsOwnShop = InstallationIdentityStore.getInstance().getIdentity()?.selfProvisioned;
    throw madeItsOwnShop ? forUnknownComputer(failure) : failure;
  }
}

/** A Main / Host tells a computer of another shop so, but only if that has its address. It ignores its searches. */
function forUnknownComputer(failure: unknown): unknown {
  if (failure instanceof HubRefusal && failure.code === 'SHOP_MISMATCH') {
    return new Error(NOT_ENROLLED, { cause: failure });
  }
  if (failure instanceof HubNotDiscovered) {
    return new Error(`${failure.message} Or this computer is not enrolled: ${HOW_TO_ENROL}.`, { cause: failure });
  }
  return failure;
}

/**
 * Whoever answers a search could pass everything on to the real Main / Host, and read it, even from an account of the
 * same computer: so that names its address and port.
 */
async function probeHost(
  setting: MultiSystemConfiguration,
  computer: Installation,
  foundAddress?: string,
): Promise<MultiSystemConfiguration> {
  // A single colon precedes a port; an IPv6 address has more.
  if (/[/\\?#@\s]|^[^:]*:[^:]*$/.test(setting.hubHost)) {
    throw new Error('Enter only the Main / Host IP or computer name, without http://, a path or a port.');
  }
  const probe = new LocalHubClient({ ...setting, ...computer });
  try {
    const { deviceId, address, port } = await probe.testConnection();
    if (foundAddress && (foundAddress !== address || setting.hubPort !== port)) {
      throw new Error(`What answered at ${foundAddress}:${setting.hubPort} is not the Main / Host.`);
    }
    return { ...setting, hubDeviceId: deviceId };
  } finally {
    probe.stop();
  }
}
