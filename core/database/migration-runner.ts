import type { Database } from 'better-sqlite3';
import { log } from '#core/logging/log';
import type { Migration } from './migrations/migration.ts';

/** This one renames a parent table and needs its children to go on naming the old name. */
const VERSION_WITH_LEGACY_RENAME = 84;

export function configureDatabase(database: Database): void {
  database.pragma('journal_mode = WAL');
  database.pragma('foreign_keys = ON');
  database.pragma('synchronous = NORMAL');
  database.pragma('busy_timeout = 5000');
  database.pragma('temp_store = MEMORY');
  // 32 MB, so that a large catalogue stays in memory between the searches at the till.
  database.pragma('cache_size = -32000');
}

export function createMigrationTable(database: Database): void {
  database.exec(`
    CREATE TABLE IF NOT EXISTS schema_migrations (
      version    INTEGER PRIMARY KEY NOT NULL,
      name       TEXT NOT NULL,
      applied_at INTEGER NOT NULL
    )`);
}

/** Applies what is not recorded yet, in version order. Recorded versions that this build lacks are ignored. */
export function runPendingMigrations(database: Database, migrations: readonly Migration[]): void {
  const recorded = new Set(database.prepare('SELECT version FROM schema_migrations').pluck().all());
  const pending = migrations.filter((migration) => !recorded.has(migration.version));
  for (const migration of pending.sort((first, second) => first.version - second.version)) {
    applyMigration(database, migration);
  }
}

function applyMigration(database: Database, migration: Migration): void {
  const { version, name } = migration;
  // Both pragmas do nothing inside a transaction, so they are set around it.
  if (migration.foreignKeysOff) {
    database.pragma('foreign_keys = OFF');
  }
  if (version === VERSION_WITH_LEGACY_RENAME) {
    database.pragma('legacy_alter_table = ON');
  }
  try {
    database.transaction(() => {
      migration.up(database);
      database
        .prepare('INSERT INTO schema_migrations (version, name, applied_at) VALUES (?, ?, ?)')
        .run(version, name, Date.now());
    })();
    log.info(`[Database] Applied migration ${version}: ${name}`);
  } catch (failure) {
    log.error(`[Database] Migration ${version} failed.`, failure);
    throw failure;
  } finally {
    database.pragma('foreign_keys = ON');
    database.pragma('legacy_alter_table = OFF');
  }
}
