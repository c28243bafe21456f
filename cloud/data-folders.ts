import os from 'node:os';
import path from 'node:path';
import { EMBEDDED_SERVICE } from '#common/sync/embedded-service';

// The hosts and the operator's commands must agree on where the embedded service keeps its data.

/** Under the application's user-data folder. */
export const EMBEDDED_FOLDER_NAME = EMBEDDED_SERVICE.folderName;

export function defaultEmbeddedFolder(): string {
  return path.join(appDataFolder(), 'ormida-erp', EMBEDDED_FOLDER_NAME);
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
