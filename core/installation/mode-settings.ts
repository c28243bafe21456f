import { randomBytes } from 'node:crypto';
import {
  type ConnectionDetails,
  DEFAULT_HUB_HOST,
  DEFAULT_HUB_PORT,
  type InstallationMode,
  isHubPort,
  type MultiSystemConfiguration,
  OPERATION_MODES,
  TERMINAL_ROLES,
} from '#common/network/configuration';
import { isOneOf, isRecord, optionalText, trimmedText } from '#common/plain-values';

const EVERY_INTERFACE = '0.0.0.0';

/** HMAC replaces a longer key by its SHA-256, which is the very fingerprint that discovery broadcasts. */
const MAX_KEY_BYTES = 64;

/** Every search and request on the network carries something that a guessed key can be tried on, at leisure. */
const MIN_KEY_CHARACTERS = 32;
const MIN_DIFFERENT_CHARACTERS = 8;

interface ThisComputer {
  deviceId: string;
  /** The connection key that it uses already. */
  presentKey?: string | null;
}

const SINGLE_SETTING: MultiSystemConfiguration = {
  operationMode: 'SINGLE_TERMINAL',
  terminalRole: 'GENERAL',
  hubHost: DEFAULT_HUB_HOST,
  hubPort: DEFAULT_HUB_PORT,
  hubAuthSecret: null,
  hubDeviceId: null,
};

/** The network setting that a mode stands for. A Main / Host keeps the key that this computer already has. */
export function settingOfMode(
  mode: InstallationMode,
  details: ConnectionDetails,
  computer: ThisComputer,
): MultiSystemConfiguration {
  if (mode === 'SINGLE') {
    return SINGLE_SETTING;
  }
  const networked = { operationMode: 'MULTI_TERMINAL', hubPort: Number(details.hubPort ?? DEFAULT_HUB_PORT) } as const;
  if (mode === 'HOST') {
    const hubAuthSecret = optionalText(computer.presentKey) ?? randomBytes(32).toString('hex');
    return {
      ...networked,
      terminalRole: 'HUB',
      hubHost: EVERY_INTERFACE,
      hubAuthSecret,
      hubDeviceId: computer.deviceId,
    };
  }
  const hubAuthSecret = optionalText(details.connectionKey);
  if (!hubAuthSecret) {
    throw new Error('Enter the connection key shown on the Main / Host System.');
  }
  return {
    ...networked,
    terminalRole: 'GENERAL',
    hubHost: trimmedText(details.hubHost),
    hubAuthSecret,
    hubDeviceId: null,
  };
}

/** A proposed setting, checked and completed as far as that is possible without the network. */
export function checkedSetting(input: unknown, { deviceId, presentKey }: ThisComputer): MultiSystemConfiguration {
  const proposed = isRecord(input) ? input : {};
  const { operationMode, terminalRole } = proposed;
  if (!isOneOf(OPERATION_MODES, operationMode) || !isOneOf(TERMINAL_ROLES, terminalRole)) {
    throw new Error('Select a valid computer mode.');
  }
  if (operationMode === 'SINGLE_TERMINAL') {
    return SINGLE_SETTING;
  }
  const hubPort = Number(proposed['hubPort']);
  if (!isHubPort(hubPort)) {
    throw new Error('Hub port must be between 1024 and 65535.');
  }
  const hubAuthSecret = optionalText(proposed['hubAuthSecret']);
  if (!hubAuthSecret) {
    throw new Error('Connection key is required.');
  }
  if (Buffer.byteLength(hubAuthSecret) > MAX_KEY_BYTES) {
    throw new Error('Connection key cannot exceed 64 characters.');
  }
  const isHost = terminalRole === 'HUB';
  if (isHost && hubAuthSecret !== optionalText(presentKey) && canBeGuessed(hubAuthSecret)) {
    throw new Error(
      'A connection key that can be guessed lets strangers into the shop. Press "Generate" for a safe one, then "Save & Apply".',
    );
  }
  const hubHost = isHost ? EVERY_INTERFACE : trimmedText(proposed['hubHost']);
  return { operationMode, terminalRole, hubHost, hubPort, hubAuthSecret, hubDeviceId: isHost ? deviceId : null };
}

function canBeGuessed(key: string): boolean {
  return key.length < MIN_KEY_CHARACTERS || new Set(key).size < MIN_DIFFERENT_CHARACTERS;
}
