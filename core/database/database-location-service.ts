import path from 'node:path';
import type { DatabaseLocation } from '#common/database/maintenance';
import { isRecord } from '#common/plain-values';
import type { RuntimeEnvironment } from '#common/runtime-log';
import { log } from '#core/logging/log';
import { readTextIfPresent, writeJsonAtomically } from '#core/platform/atomic-file';
import { ensureFolder } from '#core/platform/file-system';
import { getPlatform, userDataFolder, userDataPath } from '#core/platform/platform';
import { singleInstance } from '#core/platform/single-instance';

const DATABASE_FILE_NAME = 'ormida.db';
const DIRECTORY_KEYS = { LIVE: 'liveDirectory', DEVELOPMENT: 'developmentDirectory' } as const;

type DirectoryChoice = { cancelled: true } | { cancelled: false; directory: string; databasePath: string };

/** Decides where the database file lives. It never opens or moves the file. */
export class DatabaseLocationService {
  static getInstance(): DatabaseLocationService {
    return singleInstance(DatabaseLocationService);
  }

  getEnvironment(): RuntimeEnvironment {
    return getPlatform().environment;
  }

  getInfo(): DatabaseLocation {
    const defaultDirectory = userDataPath('database');
    const customDirectory = this.getConfiguredDirectory();
    return {
      environment: this.getEnvironment(),
      databasePath: path.join(customDirectory ?? defaultDirectory, DATABASE_FILE_NAME),
      defaultDatabasePath: path.join(defaultDirectory, DATABASE_FILE_NAME),
      isCustomLocation: customDirectory !== null,
    };
  }

  async chooseDirectory(): Promise<DirectoryChoice> {
    const chosen = await getPlatform().dialogs.chooseFolder({
      title: 'Choose Ormida Database Location',
      buttonLabel: 'Use This Folder',
      defaultPath: path.dirname(this.getInfo().databasePath),
    });
    if (!chosen) {
      return { cancelled: true };
    }
    const directory = path.resolve(chosen);
    ensureFolder(directory);
    return { cancelled: false, directory, databasePath: path.join(directory, DATABASE_FILE_NAME) };
  }

  setCustomDirectory(directory: string): void {
    this.writeConfiguration({
      ...this.readConfiguration(),
      [DIRECTORY_KEYS[this.getEnvironment()]]: path.resolve(directory),
    });
  }

  readConfiguration(): Record<string, unknown> {
    try {
      const configuration: unknown = JSON.parse(readTextIfPresent(this.getConfigurationPath()) ?? '{}');
      return isRecord(configuration) ? configuration : {};
    } catch (failure) {
      // A file that is there but cannot be read just now must not send the shop to an empty default database.
      if (!(failure instanceof SyntaxError)) {
        throw failure;
      }
      log.warn('[DatabaseLocation] Invalid location configuration; defaults will be used.', failure);
      return {};
    }
  }

  writeConfiguration(configuration: Record<string, unknown>): void {
    writeJsonAtomically(this.getConfigurationPath(), configuration);
  }

  private getConfiguredDirectory(): string | null {
    const directory = this.readConfiguration()[DIRECTORY_KEYS[this.getEnvironment()]];
    return typeof directory === 'string' && directory.trim() ? path.resolve(directory) : null;
  }

  /** Both build kinds share the installed build's file, each under its own key. */
  private getConfigurationPath(): string {
    const liveFolder = userDataFolder(getPlatform().folders.appData, 'LIVE');
    return path.join(liveFolder, 'configuration', 'database-locations.json');
  }
}
