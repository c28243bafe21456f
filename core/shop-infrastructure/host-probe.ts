import type { MultiSystemConfiguration } from '#common/network/configuration';
import type { Installation } from '#core/erp-login/installation';
import { discoverLocalHub } from '#core/local-hub/hub-discovery';
import { LocalHubClient } from '#core/local-hub/local-hub-client';
import { InstallationIdentityStore } from '#core/platform/installation-identity-store';

const NOT_ENROLLED =
  'This computer is not enrolled: it began as a shop of its own, which the Main / Host does not know. Enrol it at the ' +
  'Main / Host first, as "Adding a counter" in the guide describes, then choose Additional System again.';

/** Completes an Additional System's setting with the Main / Host that answers to it. Changes nothing. */
export async function withProvenHost(
  proposed: MultiSystemConfiguration,
  computer: Installation,
): Promise<MultiSystemConfiguration> {
  try {
    return await probeHost(proposed, computer);
  } catch (failure) {
    // Only after a failure: the computer that made the shop may well become a counter of one that it enrolled.
    const madeItsOwnShop = InstallationIdentityStore.getInstance().getIdentity()?.selfProvisioned;
    throw madeItsOwnShop ? new Error(NOT_ENROLLED, { cause: failure }) : failure;
  }
}

async function probeHost(
  proposed: MultiSystemConfiguration,
  computer: Installation,
): Promise<MultiSystemConfiguration> {
  const { host, port } = proposed.hubHost
    ? { host: proposed.hubHost, port: proposed.hubPort }
    : await discoverLocalHub(computer.shopId, proposed.hubAuthSecret ?? '');
  if (/[/\\?#@\s]/.test(host)) {
    throw new Error('Enter only the Main / Host IP or computer name, without http://, a path or a port.');
  }
  const setting = { ...proposed, hubHost: host, hubPort: port };
  const probe = new LocalHubClient({ ...setting, ...computer });
  try {
    const { deviceId } = await probe.testConnection();
    return { ...setting, hubDeviceId: deviceId };
  } finally {
    probe.stop();
  }
}
