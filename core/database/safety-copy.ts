import fs from 'node:fs';
import path from 'node:path';
import Sqlite from 'better-sqlite3';
import { EMBEDDED_SERVICE } from '#common/sync/embedded-service';
import { log } from '#core/logging/log';
import { ensureFolder } from '#core/platform/file-system';
import { userDataPath } from '#core/platform/platform';
import { backgroundThreads } from './background-threads.ts';
import { backupTo } from './backup-file.ts';
import { cloudServicePlace } from './cloud-copy.ts';
import { getDatabase, refuseWrites } from './connection.ts';
import { DamagedDatabaseError } from './damage.ts';
import { DatabaseManager } from './database-manager.ts';

const underWay = new Set<{ refusal: string }>();

/** For work that has yet to record here what it does outside the database: labels are on paper before they count. */
export async function withoutDatabaseChange<Result>(refusal: string, work: () => Promise<Result>): Promise<Result> {
  const entry = { refusal };
  underWay.add(entry);
  try {
    return await work();
  } finally {
    underWay.delete(entry);
  }
}

export function assertChangeIsPossible(): void {
  for (const { refusal } of underWay) {
    throw new Error(refusal);
  }
}

/**
 * Nothing is written from the start of the backup until the change, so the backup holds all that the change destroys.
 * The change is synchronous, and may close the database: no background thread has it open meanwhile.
 */
export async function backUpThenChange<Backup, Result>(
  backUp: () => Promise<Backup>,
  change: (backup: Backup) => Result,
): Promise<Result> {
  assertChangeIsPossible();
  const database = getDatabase();
  const allowWrites = refuseWrites();
  const backup = await backUp().catch((failure: unknown) => {
    allowWrites();
    throw failure;
  });
  return backgroundThreads.whileIdle(() => {
    allowWrites();
    if (!database.open) {
      throw new Error('The database was closed meanwhile. Nothing has been changed.');
    }
    return change(backup);
  });
}

/**
 * Keeps the live database before it is replaced, and answers the copy's path. Of a damaged one no valid backup can be
 * made, so its files are kept as they are, in a folder named after the backup.
 */
export async function writeSafetyCopy(backupPath: string): Promise<string> {
  try {
    await backupTo(backupPath);
    return backupPath;
  } catch (failure) {
    if (!(failure instanceof DamagedDatabaseError)) {
      throw failure;
    }
  }
  const folder = backupPath.replace(/\.+[\w-]+$/, '-damaged');
  log.warn('[DatabaseBackup] The database is damaged. Its files are kept as they are.', folder);
  ensureFolder(folder);
  // The service's file holds PIN verifiers and a key.
  fs.chmodSync(folder, 0o700);
  const copyPath = copyRawFiles(DatabaseManager.getInstance().getDatabasePath(), folder);
  await copyEmbeddedService(folder);
  return copyPath;
}

function copyRawFiles(databasePath: string, folder: string): string {
  const copyPath = path.join(folder, path.basename(databasePath));
  fs.copyFileSync(databasePath, copyPath);
  if (fs.existsSync(`${databasePath}-wal`)) {
    fs.copyFileSync(`${databasePath}-wal`, `${copyPath}-wal`);
  }
  return copyPath;
}

/** It is about to be emptied, and may hold the only readable copy of the latest bills. */
async function copyEmbeddedService(folder: string): Promise<void> {
  const { folderName, fileName } = EMBEDDED_SERVICE;
  const servicePath = userDataPath(folderName, fileName);
  if (cloudServicePlace() !== 'EMBEDDED' || !fs.existsSync(servicePath)) {
    return;
  }
  const service = new Sqlite(servicePath, { readonly: true });
  try {
    // The service has it open and may be writing.
    await service.backup(path.join(folder, fileName));
  } catch (failure) {
    log.warn("[DatabaseBackup] The cloud service's file cannot be read as a database either.", failure);
    copyRawFiles(servicePath, folder);
  } finally {
    service.close();
  }
}
