/*
 * Answers the pages' requests about ERP login, installation mode, device identity and cloud sync.
 * Operations that may fail run through `inEnvelope`, which turns a thrown error into an answer
 * with `ok: false`; plain reads such as the mode, the identity and the status answer bare. Both
 * ways of changing a computer's role, `saveInstallationMode` and `configureLocal`, pass through
 * `afterModeChange`, so that the staff follow-up is not missed on either path. The enveloped
 * operations share `lastFailure`, which keeps a repeated error out of the log.
 */
import type { OkEnvelope } from '#common/bridge/ok-envelope';
import { messageOf } from '#common/failure-text';
import {
  INSTALLATION_MODES,
  type InstallationMode,
  type InstallationModeRequest,
  type InstallationSummary,
} from '#common/network/configuration';
import type { ShopInfrastructureStatus } from '#common/network/infrastructure-status';
import { isOneOf, trimmedText } from '#common/plain-values';
import { CloudErpLoginService } from '#core/erp-login/cloud-erp-login-service';
import { INVALID_MODE_MESSAGE, MachineConfigurationStore } from '#core/installation/machine-configuration-store';
import { log } from '#core/logging/log';
import { InstallationIdentityStore } from '#core/platform/installation-identity-store';
import { ShopInfrastructureManager } from '#core/shop-infrastructure/shop-infrastructure-manager';
import { afterStaffChange } from '../follow-ups.ts';
import { HandlerRegistry } from '../handler-registry.ts';

export function registerActivationIpcHandlers(): void {
  const registry = HandlerRegistry.getInstance();
  const logins = CloudErpLoginService.getInstance();
  const modes = MachineConfigurationStore.getInstance();
  const infrastructure = ShopInfrastructureManager.getInstance();

  /** The service heeds nobody else about a computer's staff until that computer has let go of them. */
  const afterModeChange = async (change: Promise<ShopInfrastructureStatus>) => {
    // The role is asked for once the change has settled, so it is the new role that decides on the
    // follow-up. A change that rejects skips the follow-up and reaches the caller's envelope.
    const runtime = await change;
    return infrastructure.isAdditionalSystem() ? afterStaffChange(runtime) : runtime;
  };

  registry.handleGroup('activation', {
    // Nothing but an exact `true` selects the offline list; a missing argument goes to `users()`.
    erpLoginUsers: (cached) => inEnvelope(() => (cached === true ? logins.offlineUsers() : logins.users())),
    erpLogin: (input) => inEnvelope(() => logins.login({ ...input })),
    getInstallationMode: () => modes.get(),
    saveInstallationMode: (input) =>
      inEnvelope(async () => {
        // Checked before anything is configured, so a refused request leaves the mode as it was.
        const request = checkedModeRequest(input);
        const runtime = await afterModeChange(infrastructure.configureInstallationMode(request.mode, request));
        // Read after the change, so that the page gets the configuration now stored.
        return { configuration: modes.get(), runtime };
      }),
    getInstallationIdentity: installationSummary,
  });

  registry.handleGroup('cloudSync', {
    getStatus: () => infrastructure.status(),
    testConnection: () => inEnvelope(() => infrastructure.testBusinessCloudConnection()),
    testHubConnection: () => inEnvelope(() => infrastructure.testHubConnection()),
    syncNow: () => inEnvelope(() => infrastructure.syncNow()),
    retryFailed: () => inEnvelope(() => ({ retried: infrastructure.retryFailed() })),
    publishDemoEvent: () => inEnvelope(() => infrastructure.publishDemoEvent()),
    getLocalConfiguration: () => infrastructure.getLocalConfiguration(),
    configureLocal: (input) => inEnvelope(() => afterModeChange(infrastructure.configureLocal(input))),
  });
}

/** The login screen asks every few seconds, and an outage that was logged each time would push out everything else. */
let lastFailure = '';

async function inEnvelope<Data>(operation: () => Data | Promise<Data>): Promise<OkEnvelope<Data>> {
  try {
    // Called inside the `try` and awaited, so a synchronous throw and a rejected promise end in
    // the same envelope.
    const data = await operation();
    // A success ends the silence. The same message twice in a row is logged once; after a success
    // in between it is logged again.
    lastFailure = '';
    return { ok: true, data };
  } catch (failure) {
    const error = { code: 'REQUEST_FAILED', message: messageOf(failure, 'The request failed.') } as const;
    if (error.message !== lastFailure) {
      log.error('[Activation] Request failed', error, failure);
    }
    lastFailure = error.message;
    return { ok: false, error };
  }
}

function checkedModeRequest(input: InstallationMode | InstallationModeRequest): InstallationModeRequest {
  // The page may send the bare mode. 'ADDITIONAL' becomes `{ mode: 'ADDITIONAL' }`, which then
  // fails the key check below because it carries no `connectionKey`.
  const request = typeof input === 'string' ? { mode: input } : { ...input };
  if (!isOneOf(INSTALLATION_MODES, request.mode)) {
    throw new Error(INVALID_MODE_MESSAGE);
  }
  if (request.mode === 'ADDITIONAL' && !trimmedText(request.connectionKey)) {
    throw new Error('Enter the Main / Host connection key.');
  }
  return request;
}

/** Names each field, so that no secret of the identity can reach a page. */
function installationSummary(): InstallationSummary | null {
  const identity = InstallationIdentityStore.getInstance().getIdentity();
  if (!identity) {
    return null;
  }
  const { shopId, shopCode, shopName, deviceId, deviceName, cloudConfigId, cloudConfigVersion } = identity;
  // Picked out separately, because passing `cloudConfig` on whole would carry its other fields
  // along.
  const { environment, projectId } = identity.cloudConfig;
  return {
    shopId,
    shopCode,
    shopName,
    deviceId,
    deviceName,
    cloudConfigId,
    cloudConfigVersion,
    cloudConfig: { environment, projectId },
  };
}
