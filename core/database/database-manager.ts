/*
 * Takes the database from a path in the settings to a migrated, open connection, and back to
 * closed. `initialize` settles the path, puts back a file that an interrupted restore left aside,
 * opens it, shares the connection through `setConnection`, migrates, and then runs the registered
 * steps. Whether the database is open is asked of the shared connection, while the path is
 * remembered here and outlives it.
 */
import Sqlite, { type Database } from 'better-sqlite3';
import type { DatabaseStatus } from '#common/database/maintenance';
import { log } from '#core/logging/log';
import { makePrivate } from '#core/platform/private-files';
import { singleInstance } from '#core/platform/single-instance';
import { getDatabase, isDatabaseOpen, queryValue, setConnection } from './connection.ts';
import { undoInterruptedRestore } from './database-files.ts';
import { DatabaseLocationService } from './database-location-service.ts';
import { configureDatabase, createMigrationTable, runPendingMigrations } from './migration-runner.ts';
import { MIGRATIONS } from './migrations/catalogue.ts';
import type { Migration } from './migrations/migration.ts';

export type OpeningStage = 'OPENING_DATABASE' | 'RUNNING_MIGRATIONS';

/**
 * Reads the location settings even while nothing is open, so it throws when they cannot be read.
 */
function uninitializedDatabaseStatus(): DatabaseStatus {
  return {
    initialized: false,
    ...DatabaseLocationService.getInstance().getInfo(),
    databaseVersion: null,
    migrationCount: null,
    journalMode: null,
    foreignKeysEnabled: null,
  };
}

/** Opens, migrates and closes the core's one connection. Everyone else reaches it through `connection.ts`. */
export class DatabaseManager {
  migrations: readonly Migration[] = MIGRATIONS;
  private databasePath = '';
  private readonly openingSteps: (() => void)[] = [];

  static getInstance(): DatabaseManager {
    return singleInstance(DatabaseManager);
  }

  /** Adds a step that runs at every opening, after the migrations. */
  afterOpening(step: () => void): void {
    // Steps stay registered for the life of this instance, so they run again when the database is
    // closed and reopened.
    this.openingSteps.push(step);
  }

  /** A failure after the file is open leaves it open: close before trying again. */
  initialize(onStage?: (stage: OpeningStage) => void): Database {
    if (isDatabaseOpen()) {
      return getDatabase();
    }
    const databasePath = DatabaseLocationService.getInstance().prepareDatabasePath();
    // Remembered before the file is opened, so that the path can still be named when the opening
    // fails.
    this.databasePath = databasePath;
    // This must come before the constructor below, which creates a missing file. With a file at
    // the live path, the interrupted restore would no longer be undone.
    if (undoInterruptedRestore(databasePath)) {
      log.warn('[DatabaseRestore] A restore was interrupted. The previous database is back in place.');
    }

    onStage?.('OPENING_DATABASE');
    const database = new Sqlite(databasePath);
    // It may lie outside the application-data folder.
    [databasePath, `${databasePath}-wal`, `${databasePath}-shm`].forEach(makePrivate);
    // Shared before the migrations, so that `close` can reach the connection when one of them
    // fails.
    setConnection(database);
    configureDatabase(database);
    createMigrationTable(database);

    onStage?.('RUNNING_MIGRATIONS');
    runPendingMigrations(database, this.migrations);
    // Steps run in the order in which they were added. One that throws keeps the later ones from
    // running and fails the opening.
    this.openingSteps.forEach((step) => step());
    log.info(`[Database] Initialized at ${databasePath}`);
    return database;
  }

  getDatabase(): Database {
    return getDatabase();
  }

  /** After `close`, still the file that was open last. */
  getDatabasePath(): string {
    if (!this.databasePath) {
      throw new Error('Database is not initialized.');
    }
    return this.databasePath;
  }

  getStatus(): DatabaseStatus {
    const closedStatus = uninitializedDatabaseStatus();
    if (!isDatabaseOpen()) {
      return closedStatus;
    }
    // The path of the open file replaces the one from the settings, which may have changed since.
    // MAX gives null for an empty table, so the version is then 0.
    return {
      ...closedStatus,
      initialized: true,
      databasePath: this.databasePath,
      databaseVersion: queryValue<number>('SELECT MAX(version) FROM schema_migrations') ?? 0,
      migrationCount: queryValue<number>('SELECT COUNT(*) FROM schema_migrations') ?? 0,
      journalMode: String(getDatabase().pragma('journal_mode', { simple: true })),
      foreignKeysEnabled: getDatabase().pragma('foreign_keys', { simple: true }) === 1,
    };
  }

  /**
   * A second call does nothing. Clearing the shared connection lets the next `initialize` open the
   * file again instead of returning a closed handle.
   */
  close(): void {
    if (isDatabaseOpen()) {
      getDatabase().close();
      setConnection(undefined);
      log.info('[Database] Closed successfully.');
    }
  }
}
