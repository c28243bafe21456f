/*
 * Derives the embedded service's data folder from the place where the platform keeps application
 * data.
 */
import { homedir } from 'node:os';
import { join } from 'node:path';

/** Under the application's user-data folder. */
export const EMBEDDED_FOLDER_NAME = 'cloud';

export function defaultEmbeddedFolder(): string {
  return join(applicationDataFolder(), 'ormida-erp', EMBEDDED_FOLDER_NAME);
}

function applicationDataFolder(): string {
  switch (process.platform) {
    case 'win32':
      return process.env['APPDATA'] ?? join(homedir(), 'AppData', 'Roaming');
    case 'darwin':
      return join(homedir(), 'Library', 'Application Support');
    default:
      // An empty XDG_CONFIG_HOME counts as unset, so the path then starts from .config in the home
      // folder.
      return process.env['XDG_CONFIG_HOME'] || join(homedir(), '.config');
  }
}
