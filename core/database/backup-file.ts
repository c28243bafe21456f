import { randomUUID } from 'node:crypto';
import fs from 'node:fs';
import path from 'node:path';
import type { BackupMetadata } from '#common/database/maintenance';
import { log } from '#core/logging/log';
import { ensureFolder } from '#core/platform/file-system';
import { InstallationIdentityStore } from '#core/platform/installation-identity-store';
import { getPlatform, userDataPath } from '#core/platform/platform';
import { runBackupTask } from './backup-tasks.ts';
import { withCheckpointAfter } from './checkpoints.ts';
import { queryValue } from './connection.ts';
import { DamagedDatabaseError } from './damage.ts';
import { discardWorkingFile, isSameFile } from './database-files.ts';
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
    // A checkpoint waits for the disk, which is busy with the copy.
    await withCheckpointAfter(() => runBackupTask('writeBackup', workingPath, destination, metadata));
  } catch (failure) {
    discardWorkingFile(workingPath);
    throw (await runBackupTask('isDatabaseSound')) ? failure : new DamagedDatabaseError(failure);
  }
  return metadata;
}

export async function validateBackup(filePath: string): Promise<BackupMetadata> {
  if (!fs.existsSync(filePath)) {
    throw new Error('Backup file does not exist.');
  }
  const found = await runBackupTask('inspectBackup', filePath);
  if ('problem' in found) {
    log.error('[DatabaseBackup] Invalid backup', found.problem);
    throw new Error('The selected file is not a valid compatible Ormida backup.');
  }
  return found.metadata;
}

/** The cloud service knows a shop by the name that it was enrolled with, if by any. */
export function nameOfShop(): string | null {
  const enrolledName = InstallationIdentityStore.getInstance().getIdentity()?.shopName ?? null;
  const query =
    'SELECT shop_name FROM shop_profiles WHERE is_active = 1 AND is_deleted = 0 ORDER BY created_at LIMIT 1';
  try {
    return queryValue<string>(query) ?? enrolledName;
  } catch {
    // A damaged database is copied, too.
    return enrolledName;
  }
}

function describeOpenDatabase(): BackupMetadata {
  const { databaseVersion, databasePath } = DatabaseManager.getInstance().getStatus();
  if (databaseVersion === null) {
    throw new Error('The local database is not initialized.');
  }
  const installation = InstallationIdentityStore.getInstance();
  const identity = installation.getIdentity();
  return {
    backupVersion: 1,
    createdAt: Date.now(),
    appVersion: getPlatform().appVersion,
    databaseVersion,
    shopId: installation.getEnrolledShopId(),
    shopCode: identity?.shopCode ?? null,
    shopName: nameOfShop(),
    sourceDatabasePath: databasePath,
  };
}
