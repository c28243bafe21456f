import fs from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { isRecord, parseJson } from '#common/plain-values';
import { EMBEDDED_SERVICE, IDENTITY_FILE } from '#common/sync/embedded-service';

// The hosts and the operator's commands must agree on where the embedded service keeps its data.

/** Under the application's user-data folder. */
export const EMBEDDED_FOLDER_NAME = EMBEDDED_SERVICE.folderName;

export function defaultEmbeddedFolder(): string {
  return path.join(userDataFolder(), EMBEDDED_FOLDER_NAME);
}

/** The address of the shop's service when the application here uses one that it does not run itself. */
export function serviceElsewhere(): string | undefined {
  const stored = storedInstallation();
  return stored && !stored.identity['selfProvisioned'] ? String(stored.serviceUrl) : undefined;
}

/** The id under which the application here is enrolled. */
export function ownDeviceId(): unknown {
  return storedInstallation()?.identity['deviceId'];
}

function storedInstallation() {
  const file = path.join(userDataFolder(), IDENTITY_FILE);
  const stored = fs.existsSync(file) ? parseJson(fs.readFileSync(file, 'utf8')) : undefined;
  return isRecord(stored) && isRecord(stored['identity'])
    ? { identity: stored['identity'], serviceUrl: stored['cloudServiceBaseUrl'] }
    : undefined;
}

function userDataFolder(): string {
  return path.join(appDataFolder(), 'ormida-erp');
}

/** ORMIDA_APP_DATA, else the folder in which this system keeps application data. */
export function appDataFolder(): string {
  const chosen = process.env['ORMIDA_APP_DATA'];
  if (chosen) {
    return path.resolve(chosen);
  }
  switch (process.platform) {
    case 'win32':
      return process.env['APPDATA'] || path.join(os.homedir(), 'AppData', 'Roaming');
    case 'darwin':
      return path.join(os.homedir(), 'Library', 'Application Support');
    default:
      return process.env['XDG_CONFIG_HOME'] || path.join(os.homedir(), '.config');
  }
}
