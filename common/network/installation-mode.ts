export type InstallationMode = 'SINGLE' | 'HOST' | 'ADDITIONAL';

/** The user's choice for this computer. */
export interface InstallationModeRecord {
  formatVersion: 1;
  shopId: string;
  deviceId: string;
  mode: InstallationMode;
  configuredAt: number;
}
