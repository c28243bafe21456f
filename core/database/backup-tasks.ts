// Each of these goes through a whole database file, which takes a large shop many seconds. They run in the background.
import path from 'node:path';
import type { Database } from 'better-sqlite3';
import type { BackupMetadata } from '#common/database/maintenance';
import { messageOf } from '#common/failure-text';
import { renameFile } from '#core/platform/file-system';
import { backgroundThreads } from './background-threads.ts';
import { getDatabase, queryOne } from './connection.ts';
import { passesIntegrityCheck } from './damage.ts';
import { explainUnwritableFolder, withFile } from './database-files.ts';
import { tableExists } from './migrations/steps/columns.ts';

export const BACKUP_TASKS = { inspectBackup, isDatabaseSound, writeBackup };

const inBackground = backgroundThreads.callerOf<typeof BACKUP_TASKS>();

export async function runBackupTask<Name extends keyof typeof BACKUP_TASKS>(
  task: Name,
  ...args: Parameters<(typeof BACKUP_TASKS)[Name]>
) {
  return (await inBackground(task, ...args)).read();
}

function isDatabaseSound(): boolean {
  return passesIntegrityCheck(getDatabase());
}

function inspectBackup(filePath: string): { metadata: BackupMetadata } | { problem: string } {
  try {
    return { metadata: withFile(filePath, { readonly: true }, readMetadata) };
  } catch (failure) {
    return { problem: messageOf(failure) };
  }
}

/** The copy takes the destination's name only once it has proved valid. */
async function writeBackup(workingPath: string, destination: string, metadata: BackupMetadata): Promise<void> {
  try {
    await copySnapshot(workingPath);
    writeMetadata(workingPath, metadata);
    withFile(workingPath, { readonly: true }, readMetadata);
    renameFile(workingPath, destination);
  } catch (failure) {
    explainUnwritableFolder(failure, path.dirname(destination));
    throw failure;
  }
}

async function copySnapshot(filePath: string): Promise<void> {
  // A read fixes the snapshot. Without one, the copy would start over at every sale.
  queryOne('SELECT 1 FROM sqlite_master');
  await getDatabase().backup(filePath);
  // The write-ahead log grows for as long as a snapshot is held.
  getDatabase().exec('COMMIT');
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
  // A view of these names could take for ever to read.
  if (!['_ormida_backup_metadata', 'schema_migrations'].every((table) => tableExists(backup, table))) {
    throw new Error('A table that every backup has is missing.');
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
