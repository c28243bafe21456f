import fs from 'node:fs';
import path from 'node:path';
import type { DatabaseLocation } from '#common/database/maintenance';
import { messageOf } from '#common/failure-text';
import { isRecord } from '#common/plain-values';
import type { RuntimeEnvironment } from '#common/runtime-log';
import { readTextIfPresent, writeJsonAtomically } from '#core/platform/atomic-file';
import { ensureFolder } from '#core/platform/file-system';
import { getPlatform, userDataFolder, userDataPath } from '#core/platform/platform';
import { singleInstance } from '#core/platform/single-instance';

const DATABASE_FILE_NAME = 'ormida.db';
const DIRECTORY_KEYS = { LIVE: 'liveDirectory', DEVELOPMENT: 'developmentDirectory' } as const;

type DirectoryChoice = { cancelled: true } | { cancelled: false; directory: string; databasePath: string };

/** Its message names the path and the way out. */
export class DatabaseLocationError extends Error {}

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

  /** A file that is there but cannot be read must not send the shop to the old copy in the default folder. */
  readConfiguration(): Record<string, unknown> {
    try {
      // Trimming also drops the byte order mark that an editor may have added.
      const configuration: unknown = JSON.parse(readTextIfPresent(this.getConfigurationPath())?.trim() ?? '{}');
      return isRecord(configuration) ? configuration : {};
    } catch (failure) {
      throw this.refusal(
        `${this.getConfigurationPath()} says where the database is, and cannot be read. ${messageOf(failure)}`,
        'Name the folder that holds the database in that file. If that folder is lost,',
      );
    }
  }

  /** Makes sure that the database's folder is there. A chosen one is never made anew: its drive may be unplugged. */
  prepareDatabasePath(): string {
    const { databasePath, isCustomLocation } = this.getInfo();
    const directory = path.dirname(databasePath);
    if (!isCustomLocation) {
      ensureFolder(directory);
    } else if (!fs.existsSync(directory)) {
      throw this.refusal(
        `The database's folder, ${directory}, is not there.`,
        'Reconnect its drive and start Ormida ERP again. If the drive is lost,',
      );
    }
    return databasePath;
  }

  writeConfiguration(configuration: Record<string, unknown>): void {
    writeJsonAtomically(this.getConfigurationPath(), configuration);
  }

  private refusal(fault: string, firstRemedy: string): DatabaseLocationError {
    const example = JSON.stringify({ [DIRECTORY_KEYS[this.getEnvironment()]]: path.resolve('/Ormida') });
    return new DatabaseLocationError(
      [
        fault,
        `${firstRemedy} make an empty folder, name it in ${this.getConfigurationPath()} and start Ormida ERP ` +
          `again. A folder is named like this: ${example}`,
        'Do not delete that file: the default folder may hold an out-of-date copy of the shop.',
      ].join('\n\n'),
    );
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
