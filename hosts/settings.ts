import os from 'node:os';
import path from 'node:path';

/** Where a development build finds the screens. */
export function developmentAddress(): string {
  return process.env['ORMIDA_DEV_URL'] || 'http://127.0.0.1:4300';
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
