import { randomUUID } from 'node:crypto';
import fs from 'node:fs';
import path from 'node:path';
import Sqlite, { type Database } from 'better-sqlite3';
import type { BackupMetadata } from '#common/database/maintenance';
import { log } from '#core/logging/log';
import { ensureFolder, renameFile } from '#core/platform/file-system';
import { InstallationIdentityStore } from '#core/platform/installation-identity-store';
import { getPlatform, userDataPath } from '#core/platform/platform';
import { getDatabase } from './connection.ts';
import { DamagedDatabaseError, passesIntegrityCheck } from './damage.ts';
import { explainUnwritableFolder, isSameFile, removeDatabaseFile } from './database-files.ts';
import { DatabaseManager } from './database-manager.ts';

export const BACKUP_EXTENSION = 'ormida-backup';

/** Where a backup goes that the application takes by itself before a dangerous step. */
export function safetyBackupPathFor(name: string): string {
  return userDataPath('backups', `${name}.${BACKUP_EXTENSION}`);
}

/** Copies the open database while it stays in use. A file at the destination is replaced only by a valid backup. */
export async function backupTo(destination: string): Promise<BackupMetadata> {
  const metadata = describeOpenDatabase();
  if (isSameFile(destination, metadata.sourceDatabasePath)) {
    throw new Error('A backup cannot replace the database that is in use. Choose another file name.');
  }
  ensureFolder(path.dirname(destination));
  const workingPath = `${destination}.${randomUUID()}.tmp`;
  try {
    await getDatabase().backup(workingPath);
    writeMetadata(workingPath, metadata);
    validateBackup(workingPath);
    renameFile(workingPath, destination);
  } catch (failure) {
    explainUnwritableFolder(failure, path.dirname(destination));
    throw passesIntegrityCheck(getDatabase()) ? failure : new DamagedDatabaseError(failure);
  } finally {
    removeDatabaseFile(workingPath);
  }
  return metadata;
}

export function validateBackup(filePath: string): BackupMetadata {
  if (!fs.existsSync(filePath)) {
    throw new Error('Backup file does not exist.');
  }
  try {
    return withFile(filePath, { readonly: true }, readMetadata);
  } catch (failure) {
    log.error('[DatabaseBackup] Invalid backup', failure);
    throw new Error('The selected file is not a valid compatible Ormida backup.', { cause: failure });
  }
}

function describeOpenDatabase(): BackupMetadata {
  const { databaseVersion, databasePath } = DatabaseManager.getInstance().getStatus();
  if (databaseVersion === null) {
    throw new Error('The local database is not initialized.');
  }
  const identity = InstallationIdentityStore.getInstance().getIdentity();
  return {
    backupVersion: 1,
    createdAt: Date.now(),
    appVersion: getPlatform().appVersion,
    databaseVersion,
    // A replacement computer makes a shop id of its own, and must still accept this backup.
    shopId: identity && !identity.selfProvisioned ? identity.shopId : null,
    shopCode: identity?.shopCode ?? null,
    shopName: identity?.shopName ?? null,
    sourceDatabasePath: databasePath,
  };
}

function writeMetadata(filePath: string, metadata: BackupMetadata): void {
  withFile(filePath, {}, (backup) => {
    // The copy inherits the write-ahead log, with which even reading it needs side files and a writable folder.
    backup.pragma('journal_mode = DELETE');
    backup.exec(`
      CREATE TABLE IF NOT EXISTS _ormida_backup_metadata (
        id            INTEGER PRIMARY KEY CHECK (id = 1),
        metadata_json TEXT NOT NULL
      )`);
    backup
      .prepare('INSERT OR REPLACE INTO _ormida_backup_metadata (id, metadata_json) VALUES (1, ?)')
      .run(JSON.stringify(metadata));
  });
}

function readMetadata(backup: Database): BackupMetadata {
  if (!passesIntegrityCheck(backup)) {
    throw new Error('Integrity check failed.');
  }
  const row = backup
    .prepare<[], { metadata_json: string }>('SELECT metadata_json FROM _ormida_backup_metadata WHERE id = 1')
    .get();
  if (!row) {
    throw new Error('Backup metadata is missing.');
  }
  const metadata: BackupMetadata | null = JSON.parse(row.metadata_json);
  if (metadata?.backupVersion !== 1) {
    throw new Error('Unsupported backup format.');
  }
  backup.prepare('SELECT version FROM schema_migrations LIMIT 1').get();
  return metadata;
}

export function withFile<Result>(
  filePath: string,
  options: Sqlite.Options,
  work: (database: Database) => Result,
): Result {
  const database = new Sqlite(filePath, { ...options, fileMustExist: true });
  try {
    return work(database);
  } finally {
    database.close();
  }
}
