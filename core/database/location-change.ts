import fs from 'node:fs';
import path from 'node:path';
import type { LocationChange } from '#common/database/maintenance';
import { log } from '#core/logging/log';
import { getDatabase } from './connection.ts';
import { explainUnwritableFolder, removeDatabaseFile } from './database-files.ts';
import { DatabaseLocationService } from './database-location-service.ts';
import { DatabaseManager } from './database-manager.ts';

export async function changeDatabaseLocation(): Promise<LocationChange> {
  const locations = DatabaseLocationService.getInstance();
  const choice = await locations.chooseDirectory();
  if (choice.cancelled) {
    return { cancelled: true };
  }
  const from = DatabaseManager.getInstance().getDatabasePath();
  const to = choice.databasePath;
  if (path.resolve(from) === to) {
    return { cancelled: false, databasePath: from, restartRequired: false };
  }
  if (fs.existsSync(to)) {
    throw new Error(
      'The selected folder already contains ormida.db. Choose an empty folder so Ormida does not overwrite an existing database.',
    );
  }
  try {
    await getDatabase().backup(to);
  } catch (failure) {
    removeDatabaseFile(to);
    explainUnwritableFolder(failure, choice.directory);
    throw failure;
  }
  switchTo(choice.directory);
  log.info('[DatabaseLocation] Database copied to new location.', {
    from,
    to,
    environment: locations.getEnvironment(),
  });
  return { cancelled: false, databasePath: to, restartRequired: true };
}

/** In one synchronous step, so that no sale is written to the old file after it was copied. */
function switchTo(directory: string): void {
  const locations = DatabaseLocationService.getInstance();
  const manager = DatabaseManager.getInstance();
  const reopen = () => {
    manager.close();
    manager.initialize();
  };
  const previousConfiguration = locations.readConfiguration();
  locations.setCustomDirectory(directory);
  try {
    reopen();
  } catch (failure) {
    locations.writeConfiguration(previousConfiguration);
    reopen();
    throw failure;
  }
}
