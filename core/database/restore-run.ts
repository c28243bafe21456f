import fs from 'node:fs';
import { RESTORE_STAGE_PROGRESS, type RestoreProgress, type RestoreStage } from '#common/database/maintenance';
import { utcDigits } from '#common/local-date';
import { log } from '#core/logging/log';
import { renameFile } from '#core/platform/file-system';
import { safetyBackupPathFor, validateBackup, withFile } from './backup-file.ts';
import { oweCloudRenewal } from './cloud-copy.ts';
import { getDatabase, queryOne } from './connection.ts';
import { passesIntegrityCheck } from './damage.ts';
import { moveSidecars, preRestorePath, removeDatabaseFile, undoInterruptedRestore } from './database-files.ts';
import { DatabaseManager } from './database-manager.ts';
import { carryIssuedNumbersInto } from './issued-numbers.ts';
import { writeSafetyCopy } from './safety-copy.ts';

const REQUIRED_TABLES = ['schema_migrations', 'shop_profiles', 'products', 'product_items'];

export interface RestoreObserver {
  report(progress: RestoreProgress): void;
  setMaintenance(active: boolean): void;
}

function verifyActiveDatabase(): void {
  if (!passesIntegrityCheck(getDatabase())) {
    throw new Error('Restored database integrity check failed.');
  }
  for (const table of REQUIRED_TABLES) {
    if (!queryOne(`SELECT 1 FROM sqlite_master WHERE type = 'table' AND name = ?`, [table])) {
      throw new Error(`Required database table is missing: ${table}.`);
    }
  }
  const status = DatabaseManager.getInstance().getStatus();
  if (!status.databaseVersion || !status.foreignKeysEnabled) {
    throw new Error('Restored database did not initialize correctly.');
  }
}

/** One attempt to put a backup in place of the live database, and to undo that when it fails. */
export class RestoreRun {
  safetyBackupPath = safetyBackupPathFor(`Ormida-AutoBackup-BeforeRestore-${utcDigits()}.`);
  private readonly manager = DatabaseManager.getInstance();
  private readonly selectedPath: string;
  private readonly observer: RestoreObserver;
  private reached: 'NOTHING' | 'CLOSED' | 'MOVED_ASIDE' = 'NOTHING';

  constructor(selectedPath: string, observer: RestoreObserver) {
    this.selectedPath = selectedPath;
    this.observer = observer;
  }

  /** On success the maintenance flag is still set: the relaunch clears it. */
  async run(): Promise<void> {
    this.validateSelection();
    await this.writeSafetyBackup();
    // Nothing is awaited from here on, so no request ever finds the database closed.
    this.replaceOrRecover(this.manager.getDatabasePath());
    log.info('[DatabaseRestore] Restore completed');
    this.report('COMPLETED', 'Database restored successfully');
    this.report('RESTARTING', 'Reopening Ormida');
  }

  private validateSelection(): void {
    this.reportWithoutBackup('VALIDATING', 'Validating selected backup');
    try {
      validateBackup(this.selectedPath);
    } catch (failure) {
      this.reportWithoutBackup('FAILED', 'The selected backup is invalid. Current database has not been changed.');
      throw failure;
    }
  }

  private async writeSafetyBackup(): Promise<void> {
    this.report('CREATING_SAFETY_BACKUP', 'Creating mandatory safety backup');
    try {
      this.safetyBackupPath = await writeSafetyCopy(this.safetyBackupPath);
    } catch (failure) {
      this.reportWithoutBackup(
        'FAILED',
        'Restore could not start because the safety backup could not be created. Current database has not been changed.',
      );
      throw failure;
    }
  }

  private replaceOrRecover(livePath: string): void {
    const incomingPath = `${livePath}.restore-${Date.now()}`;
    const previousPath = preRestorePath(livePath);
    log.info('[DatabaseRestore] Restore started', this.selectedPath, this.safetyBackupPath);
    try {
      this.replace(livePath, incomingPath, previousPath);
    } catch (failure) {
      log.error('[DatabaseRestore] Restore failed', failure);
      this.discard(incomingPath);
      const outcome = this.reached === 'NOTHING' ? this.giveUp() : this.recover(livePath);
      this.observer.setMaintenance(false);
      throw new Error(outcome, { cause: failure });
    }
    this.discard(previousPath);
  }

  private replace(livePath: string, incomingPath: string, previousPath: string): void {
    copyWritable(this.selectedPath, incomingPath);
    validateBackup(incomingPath);
    withFile(incomingPath, {}, carryIssuedNumbersInto);

    this.report('CLOSING_DATABASE', 'Closing current database');
    this.observer.setMaintenance(true);
    this.manager.close();
    this.reached = 'CLOSED';

    oweCloudRenewal();
    removeDatabaseFile(previousPath);
    renameFile(livePath, previousPath);
    this.reached = 'MOVED_ASIDE';
    moveSidecars(livePath, previousPath);

    this.report('RESTORING', 'Restoring selected database');
    renameFile(incomingPath, livePath);
    this.open('Opening restored database');
    this.report('VERIFYING', 'Verifying restored database');
    verifyActiveDatabase();
  }

  private giveUp(): string {
    const message = 'Restore could not be completed. Current database has not been changed.';
    this.report('FAILED', message);
    return message;
  }

  /** Answers the sentence that tells the user how the recovery ended. */
  private recover(livePath: string): string {
    try {
      this.report('RECOVERING', 'Restore failed. Recovering previous database');
      this.manager.close();
      // Until it was moved aside, the live file is intact, and a previous file is some earlier restore's.
      if (this.reached === 'MOVED_ASIDE') {
        this.putBack(livePath);
      }
      this.open('Opening previous database');
      verifyActiveDatabase();
      this.report('RECOVERY_COMPLETE', 'Previous Ormida database recovered successfully');
      return 'The selected backup could not be restored. Your previous Ormida database has been recovered successfully.';
    } catch (failure) {
      log.error('[DatabaseRestore] Critical recovery failure', failure);
      this.report('RECOVERY_FAILED', 'Database recovery required');
      const outcome = 'Ormida could not restore the selected backup or automatically recover the previous database.';
      return `${outcome} Safety backup: ${this.safetyBackupPath}`;
    }
  }

  private putBack(livePath: string): void {
    removeDatabaseFile(livePath);
    if (!undoInterruptedRestore(livePath)) {
      fs.copyFileSync(this.safetyBackupPath, livePath);
    }
  }

  private open(openingMessage: string): void {
    this.manager.initialize((stage) =>
      this.report(stage, stage === 'OPENING_DATABASE' ? openingMessage : 'Running database migrations'),
    );
  }

  /** A working file that will not go is no reason to fail a restore or to skip its recovery. */
  private discard(workingPath: string): void {
    try {
      removeDatabaseFile(workingPath);
    } catch (failure) {
      log.warn('[DatabaseRestore] A working file could not be removed.', failure);
    }
  }

  private report(stage: RestoreStage, message: string): void {
    const { safetyBackupPath } = this;
    this.observer.report({ stage, progress: RESTORE_STAGE_PROGRESS[stage], message, safetyBackupPath });
  }

  private reportWithoutBackup(stage: RestoreStage, message: string): void {
    this.observer.report({ stage, progress: RESTORE_STAGE_PROGRESS[stage], message });
  }
}

/** A copy keeps its source's permissions, and a backup is often write-protected. */
function copyWritable(source: string, destination: string): void {
  fs.copyFileSync(source, destination);
  fs.chmodSync(destination, 0o600);
}
