/*
 * Runs the maintenance that a user starts by hand: backup, restore, factory reset and relocation.
 * A restore takes two calls: `selectRestore` checks a file and issues a token, and `restore`
 * exchanges that token for the path and hands the work to a `RestoreRun`. Restore and reset answer
 * first and relaunch the application a moment later. The maintenance flag is shared between the
 * run, which sets it, and the relaunch timer, which clears it.
 */
import { randomUUID } from 'node:crypto';
import fs from 'node:fs';
import path from 'node:path';
import {
  type BackupResult,
  type FactoryResetResult,
  type LocationChange,
  type RestoreProgress,
  type RestoreResult,
  type RestoreSelection,
  RESET_CONFIRMATION,
} from '#common/database/maintenance';
import { log } from '#core/logging/log';
import { renameFile } from '#core/platform/file-system';
import { InstallationIdentityStore } from '#core/platform/installation-identity-store';
import { getPlatform } from '#core/platform/platform';
import { singleInstance } from '#core/platform/single-instance';
import { BACKUP_EXTENSION, backupTo, nameOfShop, safetyBackupPathFor, validateBackup } from './backup-file.ts';
import { oweCloudRenewal } from './cloud-copy.ts';
import { moveSidecars, preRestorePath, removeDatabaseFile } from './database-files.ts';
import { DatabaseManager } from './database-manager.ts';
import { changeDatabaseLocation } from './location-change.ts';
import { RestoreRun } from './restore-run.ts';
import { assertChangeIsPossible, backUpThenChange, writeSafetyCopy } from './safety-copy.ts';

const BACKUP_FILTERS = [{ name: 'Ormida Backup', extensions: [BACKUP_EXTENSION] }];

// Long enough for the answer to reach the window first.
const RELAUNCH_AFTER_RESTORE_MS = 900;
const RELAUNCH_AFTER_RESET_MS = 250;

function slug(value: string): string {
  // Each run of other characters becomes one hyphen, so removing one at either end is enough:
  // "Meera Fashions & Co." becomes "Meera-Fashions-Co-" and then "Meera-Fashions-Co". A name
  // without Latin letters or digits leaves nothing and gives "Local".
  return value.replace(/[^a-z0-9]+/gi, '-').replace(/^-|-$/g, '') || 'Local';
}

/** Backup, restore, factory reset and the move of this computer's own database. */
export class DatabaseManagementService {
  /**
   * Maps each token to the path of a checked backup. It lives in memory only, so a token does not
   * outlast the process.
   */
  private readonly selections = new Map<string, string>();
  private maintenanceActive = false;

  static getInstance(): DatabaseManagementService {
    return singleInstance(DatabaseManagementService);
  }

  /** True while a restore replaces the database file. */
  static isMaintenanceActive(): boolean {
    return DatabaseManagementService.getInstance().maintenanceActive;
  }

  async createBackup(): Promise<BackupResult> {
    const { dialogs, folders } = getPlatform();
    const utcDate = new Date().toISOString().slice(0, 10);
    const destination = await dialogs.chooseSaveFile({
      title: 'Create Ormida Backup',
      defaultPath: path.join(folders.documents, `Ormida-${slug(nameOfShop() ?? '')}-${utcDate}.${BACKUP_EXTENSION}`),
      filters: BACKUP_FILTERS,
    });
    if (!destination) {
      return { cancelled: true };
    }
    return { cancelled: false, path: destination, metadata: await backupTo(destination) };
  }

  async selectRestore(): Promise<RestoreSelection | null> {
    const filePath = await getPlatform().dialogs.chooseFile({
      title: 'Restore Ormida Backup',
      filters: BACKUP_FILTERS,
    });
    if (!filePath) {
      return null;
    }
    const metadata = await validateBackup(filePath);
    const shopId = InstallationIdentityStore.getInstance().getEnrolledShopId();
    // The ids are compared only when both are known. An installation that is not enrolled, or a
    // backup without a shop id, passes.
    if (shopId && metadata.shopId && shopId !== metadata.shopId) {
      throw new Error('This backup belongs to a different shop.');
    }
    const token = randomUUID();
    this.selections.set(token, filePath);
    log.info('[DatabaseRestore] Selected backup', metadata);
    return { token, fileName: path.basename(filePath), metadata };
  }

  async restore(token: string, report: (progress: RestoreProgress) => void = () => undefined): Promise<RestoreResult> {
    const selectedPath = this.selections.get(token);
    if (!selectedPath) {
      throw new Error('Restore selection has expired. Select the backup again.');
    }
    // Sooner than after the long check of the backup.
    assertChangeIsPossible();
    // The run switches the flag itself. After a success it may stay on, because the relaunch timer
    // clears it.
    const run = new RestoreRun(selectedPath, { report, setMaintenance: (active) => (this.maintenanceActive = active) });
    await run.run();
    // Reached only after a success, so a failed restore can be tried again with the same token.
    this.selections.delete(token);
    this.relaunchAfter(RELAUNCH_AFTER_RESTORE_MS);
    return { restored: true, safetyBackupPath: run.safetyBackupPath };
  }

  /** The cloud service's copy is that of the Main / Host, so the reset of a counter leaves it alone. */
  async factoryReset(confirmation: string, { ofCounter = false } = {}): Promise<FactoryResetResult> {
    if (confirmation !== RESET_CONFIRMATION) {
      throw new Error('Type RESET to confirm factory reset.');
    }
    // The archiving step receives the path of the safety copy, so it cannot start before that copy
    // has been written.
    const paths = await backUpThenChange(
      () => writeSafetyCopy(safetyBackupPathFor(`pre-reset-${Date.now()}`)),
      (safetyBackupPath) => ({ safetyBackupPath, archivedDatabasePath: archiveDatabase(ofCounter) }),
    );
    this.relaunchAfter(RELAUNCH_AFTER_RESET_MS);
    return { reset: true, ...paths };
  }

  changeDatabaseLocation(): Promise<LocationChange> {
    return changeDatabaseLocation();
  }

  /**
   * Returns at once. The flag is cleared before the relaunch is asked for, since a window still
   * held for maintenance would stand in its way.
   */
  private relaunchAfter(delayMs: number): void {
    const platform = getPlatform();
    setTimeout(() => {
      this.maintenanceActive = false;
      platform.relaunch();
    }, delayMs);
  }
}

/** Closes the database and puts its file aside. When the file stays where it is, the shop goes on with it. */
function archiveDatabase(ofCounter: boolean): string {
  const manager = DatabaseManager.getInstance();
  const livePath = manager.getDatabasePath();
  const archivePath = `${livePath}.archived-${Date.now()}`;
  try {
    // Left by an earlier restore, it would be taken for the shop's database once the live file is gone.
    removeDatabaseFile(preRestorePath(livePath));
    // The file must be closed before it is renamed: Windows refuses to move a file that SQLite
    // holds open.
    manager.close();
    if (!ofCounter) {
      oweCloudRenewal();
    }
    // The database goes before its sidecars. If this move fails, they are still beside the live
    // file and it can be opened again as it was.
    renameFile(livePath, archivePath);
    moveSidecars(livePath, archivePath);
    return archivePath;
  } catch (failure) {
    // Once the file has gone, opening would create an empty database at the live path, so the
    // failure is then only passed on.
    if (fs.existsSync(livePath)) {
      manager.initialize();
    }
    throw failure;
  }
}
