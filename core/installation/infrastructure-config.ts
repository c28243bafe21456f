/*
 * Works out the network setting in force from the provisioned identity and this computer's own
 * setting. Each value that is missing or invalid falls back to a default by itself, so one bad
 * field does not discard the others. The shop and device ids come from the identity alone.
 */
import {
  DEFAULT_HUB_HOST,
  DEFAULT_HUB_PORT,
  isHubPort,
  type MultiSystemConfiguration,
  OPERATION_MODES,
  type ShopInfrastructureConfig,
  TERMINAL_ROLES,
} from '#common/network/configuration';
import { isOneOf, optionalText } from '#common/plain-values';
import type { InstallationIdentity } from '#core/platform/installation-identity-store';

/** Lays this computer's own setting, nulls included, over what its identity was provisioned with. */
export function resolveShopInfrastructureConfig(
  identity: Pick<InstallationIdentity, 'shopId' | 'deviceId' | 'cloudConfig'>,
  override?: MultiSystemConfiguration,
): ShopInfrastructureConfig {
  const merged = { ...identity.cloudConfig, ...override };
  // A port given as text is accepted. A missing one becomes NaN, which is no valid port, so the
  // default applies.
  const hubPort = Number(merged.hubPort);
  return {
    operationMode: isOneOf(OPERATION_MODES, merged.operationMode) ? merged.operationMode : 'SINGLE_TERMINAL',
    terminalRole: isOneOf(TERMINAL_ROLES, merged.terminalRole) ? merged.terminalRole : 'GENERAL',
    hubDeviceId: optionalText(merged.hubDeviceId),
    hubHost: optionalText(merged.hubHost) ?? DEFAULT_HUB_HOST,
    hubPort: isHubPort(hubPort) ? hubPort : DEFAULT_HUB_PORT,
    hubAuthSecret: optionalText(merged.hubAuthSecret),
    shopId: identity.shopId,
    deviceId: identity.deviceId,
  };
}
