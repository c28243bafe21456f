export const INSTALLATION_MODES = ['SINGLE', 'HOST', 'ADDITIONAL'] as const;
export const OPERATION_MODES = ['SINGLE_TERMINAL', 'MULTI_TERMINAL'] as const;
export const TERMINAL_ROLES = ['GENERAL', 'HUB', 'BILLING', 'PAYMENT', 'DELIVERY'] as const;

export const DEFAULT_HUB_HOST = '127.0.0.1';
export const DEFAULT_HUB_PORT = 47831;

export type InstallationMode = (typeof INSTALLATION_MODES)[number];
export type OperationMode = (typeof OPERATION_MODES)[number];
export type TerminalRole = (typeof TERMINAL_ROLES)[number];

/** The user's choice for this computer, stamped with the shop and the computer it was made for. */
export interface InstallationModeRecord {
  formatVersion: 1;
  shopId: string;
  deviceId: string;
  mode: InstallationMode;
  configuredAt: number;
}

export interface ConnectionDetails {
  /** Required of an Additional System. */
  connectionKey?: string;
  /** Left empty, the Main / Host is searched for on the network. */
  hubHost?: string;
  hubPort?: number;
}

export interface InstallationModeRequest extends ConnectionDetails {
  mode: InstallationMode;
}

/** The network setting behind an installation mode. */
export interface MultiSystemConfiguration {
  operationMode: OperationMode;
  terminalRole: TerminalRole;
  hubHost: string;
  hubPort: number;
  /** The connection key. */
  hubAuthSecret: string | null;
  hubDeviceId: string | null;
}

export interface ShopInfrastructureConfig extends MultiSystemConfiguration {
  shopId: string;
  deviceId: string;
}

/** What the screens may know of the installation identity. It holds no secret. */
export interface InstallationSummary {
  shopId: string;
  shopCode: string;
  shopName: string;
  deviceId: string;
  deviceName: string;
  cloudConfigId: string;
  cloudConfigVersion: number;
  cloudConfig: { environment?: string; projectId?: string };
}

export function isHubPort(value: unknown): value is number {
  return typeof value === 'number' && Number.isInteger(value) && value >= 1024 && value <= 65535;
}

export function installationModeFromLocal({
  operationMode,
  terminalRole,
}: Pick<MultiSystemConfiguration, 'operationMode' | 'terminalRole'>): InstallationMode {
  if (operationMode === 'SINGLE_TERMINAL') {
    return 'SINGLE';
  }
  return terminalRole === 'HUB' ? 'HOST' : 'ADDITIONAL';
}
