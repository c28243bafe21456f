/*
 * Swaps the live database file for a chosen backup and goes back to the previous one when a step
 * fails. The backup is first copied beside the live file and checked there; then a safety backup
 * is written while writes are refused, and the swap itself runs synchronously. How far the swap
 * got is kept in reached, which decides whether a failure just gives up, reopens the live file, or
 * first puts the previous file back. Progress goes to the observer, and a failure also ends in a
 * thrown error.
 */
import fs from 'node:fs';
import path from 'node:path';
import type { Database } from 'better-sqlite3';
import { RESTORE_STAGE_PROGRESS, type RestoreProgress, type RestoreStage } from '#common/database/maintenance';
import { utcDigits } from '#common/local-date';
import { log } from '#core/logging/log';
import { renameFile } from '#core/platform/file-system';
import { isDiskFull } from '#core/platform/full-disk';
import { safetyBackupPathFor, validateBackup } from './backup-file.ts';
import { noteRestoreIn, oweCloudRenewal } from './cloud-copy.ts';
import { queryOne } from './connection.ts';
import {
  discardWorkingFile,
  moveSidecars,
  preRestorePath,
  removeDatabaseFile,
  undoInterruptedRestore,
  withFile,
} from './database-files.ts';
import { DatabaseManager } from './database-manager.ts';
import { carryIssuedNumbersInto } from './issued-numbers.ts';
import { backUpThenChange, writeSafetyCopy } from './safety-copy.ts';

const REQUIRED_TABLES = ['schema_migrations', 'shop_profiles', 'products', 'product_items'];
const NOT_COMPLETED = 'Restore could not be completed. Current database has not been changed.';

export interface RestoreObserver {
  report(progress: RestoreProgress): void;
  setMaintenance(active: boolean): void;
}

/** The file's integrity was checked before it was opened: the restored one's as a copy, the previous one's as a backup. */
function verifyActiveDatabase(): void {
  for (const table of REQUIRED_TABLES) {
    if (!queryOne(`SELECT 1 FROM sqlite_master WHERE type = 'table' AND name = ?`, [table])) {
      throw new Error(`Required database table is missing: ${table}.`);
    }
  }
  // SQLite keeps foreign key enforcement per connection, not in the file, so it is looked at after
  // each opening. A version of 0 or null counts as not initialized.
  const status = DatabaseManager.getInstance().getStatus();
  if (!status.databaseVersion || !status.foreignKeysEnabled) {
    throw new Error('Restored database did not initialize correctly.');
  }
}

/** One attempt to put a backup in place of the live database, and to undo that when it fails. */
export class RestoreRun {
  /**
   * A planned path at first; writeSafetyBackup replaces it with the one really written, which for
   * a damaged database lies in a separate folder.
   */
  safetyBackupPath = safetyBackupPathFor(`Ormida-AutoBackup-BeforeRestore-${utcDigits()}.`);
  private readonly manager = DatabaseManager.getInstance();
  private readonly selectedPath: string;
  private readonly observer: RestoreObserver;
  /**
   * Set just after the step it names, so that recovery does not undo a move that has not happened.
   */
  private reached: 'NOTHING' | 'CLOSED' | 'MOVED_ASIDE' = 'NOTHING';

  constructor(selectedPath: string, observer: RestoreObserver) {
    this.selectedPath = selectedPath;
    this.observer = observer;
  }

  /** On success the maintenance flag is still set: the relaunch clears it. */
  async run(): Promise<void> {
    const livePath = this.manager.getDatabasePath();
    // In the live file's folder, so that the later rename stays on one volume and needs no second
    // copy.
    const incomingPath = `${livePath}.restore-${Date.now()}`;
    try {
      await this.takeValidCopy(incomingPath);
      // Nothing is awaited during the replacement, so no request ever finds the database closed.
      await backUpThenChange(
        () => this.writeSafetyBackup(),
        () => this.replaceOrRecover(livePath, incomingPath),
      );
    } finally {
      discardWorkingFile(incomingPath);
    }
    log.info('[DatabaseRestore] Restore completed');
    this.report('COMPLETED', 'Database restored successfully');
    this.report('RESTARTING', 'Reopening Ormida');
  }

  /** It is the copy that is checked, because the copy becomes the database. */
  private async takeValidCopy(incomingPath: string): Promise<void> {
    this.reportWithoutBackup('VALIDATING', 'Validating selected backup');
    // A selection that has gone leaves no copy, and the check says so.
    if (fs.existsSync(this.selectedPath)) {
      await copyWritable(this.selectedPath, incomingPath).catch((failure: unknown) => {
        log.error('[DatabaseRestore] Restore failed', failure);
        const isFull = isDiskFull(failure, path.dirname(incomingPath));
        const outcome = isFull ? `${NOT_COMPLETED} The disk is full. Free some space and try again.` : NOT_COMPLETED;
        this.reportWithoutBackup('FAILED', outcome);
        throw new Error(outcome, { cause: failure });
      });
    }
    try {
      await validateBackup(incomingPath);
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

  private replaceOrRecover(livePath: string, incomingPath: string): void {
    const previousPath = preRestorePath(livePath);
    log.info('[DatabaseRestore] Restore started', this.selectedPath, this.safetyBackupPath);
    try {
      this.replace(livePath, incomingPath, previousPath);
    } catch (failure) {
      log.error('[DatabaseRestore] Restore failed', failure);
      // Recovery finishes before maintenance is lifted, also when it fails: recover answers a
      // sentence in both cases.
      const outcome = this.reached === 'NOTHING' ? this.giveUp() : this.recover(livePath);
      this.observer.setMaintenance(false);
      throw new Error(outcome, { cause: failure });
    }
    // Kept until the restored database has passed its checks, because recovery tries this file
    // before the safety backup.
    discardWorkingFile(previousPath);
  }

  private replace(livePath: string, incomingPath: string, previousPath: string): void {
    // The copy is prepared while the live database is still open and in place, so a failure here
    // ends in giveUp with nothing to undo. Views go first, before the other two steps work on the
    // file.
    withFile(incomingPath, {}, (incoming) => {
      dropViews(incoming);
      carryIssuedNumbersInto(incoming);
      noteRestoreIn(incoming);
    });

    this.report('CLOSING_DATABASE', 'Closing current database');
    this.observer.setMaintenance(true);
    this.manager.close();
    this.reached = 'CLOSED';

    // From here to the rename, a failure leaves the live file where it was, and recovery just
    // reopens it.
    oweCloudRenewal();
    removeDatabaseFile(previousPath);
    renameFile(livePath, previousPath);
    // Set before the sidecars move, so that a failure there already makes recovery put the main
    // file back.
    this.reached = 'MOVED_ASIDE';
    // SQLite finds a write-ahead log by the database's file name; one left behind would be taken
    // for the restored file's.
    moveSidecars(livePath, previousPath);

    this.report('RESTORING', 'Restoring selected database');
    renameFile(incomingPath, livePath);
    this.open('Opening restored database');
    this.report('VERIFYING', 'Verifying restored database');
    verifyActiveDatabase();
  }

  private giveUp(): string {
    this.report('FAILED', NOT_COMPLETED);
    return NOT_COMPLETED;
  }

  /** Answers the sentence that tells the user how the recovery ended. */
  private recover(livePath: string): string {
    try {
      this.report('RECOVERING', 'Restore failed. Recovering previous database');
      // A failed check leaves the restored database open, and its file must be released before it
      // is replaced. After an earlier close this is a second call, which must do no harm.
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
    // Clears away the restored file, if it got that far. The file moved aside is the first choice;
    // the safety backup is copied, not moved, so it is still there if reopening fails.
    removeDatabaseFile(livePath);
    if (!undoInterruptedRestore(livePath)) {
      fs.copyFileSync(this.safetyBackupPath, livePath);
    }
  }

  private open(openingMessage: string): void {
    // Opening also migrates, so the schema is brought up to date before it is verified. Stages
    // other than OPENING_DATABASE share the migration message.
    this.manager.initialize((stage) =>
      this.report(stage, stage === 'OPENING_DATABASE' ? openingMessage : 'Running database migrations'),
    );
  }

  private report(stage: RestoreStage, message: string): void {
    const { safetyBackupPath } = this;
    this.observer.report({ stage, progress: RESTORE_STAGE_PROGRESS[stage], message, safetyBackupPath });
  }

  /**
   * For stages at which no finished safety backup exists, so the user is not pointed to a missing
   * file.
   */
  private reportWithoutBackup(stage: RestoreStage, message: string): void {
    this.observer.report({ stage, progress: RESTORE_STAGE_PROGRESS[stage], message });
  }
}

/** This system has none, and one that stands in for a table could take for ever to read. */
function dropViews(incoming: Database): void {
  const names = incoming.prepare<[], string>(`SELECT name FROM sqlite_master WHERE type = 'view'`).pluck().all();
  // Quotes in a name are doubled: a view called a"b is dropped as "a""b". The names are read in
  // full first, so no query is open while the schema changes.
  names.forEach((name) => incoming.exec(`DROP VIEW "${name.replaceAll('"', '""')}"`));
}

/** A copy keeps its source's permissions, and a backup is often write-protected. */
async function copyWritable(source: string, destination: string): Promise<void> {
  await fs.promises.copyFile(source, destination);
  fs.chmodSync(destination, 0o600);
}
