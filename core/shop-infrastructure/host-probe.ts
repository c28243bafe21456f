import type { MultiSystemConfiguration } from '#common/network/configuration';
import type { Installation } from '#core/erp-login/installation';
import { discoverLocalHub } from '#core/local-hub/hub-discovery';
import { LocalHubClient } from '#core/local-hub/local-hub-client';

/** Completes an Additional System's setting with the Main / Host that answers to it. Changes nothing. */
export async function withProvenHost(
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
