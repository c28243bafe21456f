import { computed, inject, Injectable, signal } from '@angular/core';
import {
  RESTORE_STAGE_PROGRESS,
  type RestoreProgress,
  type RestoreSelection,
  type RestoreStage,
} from '#common/database/maintenance';
import { failureText } from '#screens/shared/format/failure-text';
import { MAINTENANCE_FAILED } from '../parts/maintenance';
import { databaseApi, LocalDatabaseStore } from './local-database-store';

const RESTORE_STEPS: readonly { stage: RestoreStage; label: string }[] = [
  { stage: 'VALIDATING', label: 'Backup validated' },
  { stage: 'CREATING_SAFETY_BACKUP', label: 'Safety backup created' },
  { stage: 'CLOSING_DATABASE', label: 'Current database closed' },
  { stage: 'RESTORING', label: 'Restoring database' },
  { stage: 'OPENING_DATABASE', label: 'Opening restored database' },
  { stage: 'RUNNING_MIGRATIONS', label: 'Running database migrations' },
  { stage: 'VERIFYING', label: 'Verifying restored database' },
  { stage: 'RESTARTING', label: 'Reopening Ormida' },
];

const FIRST_PROGRESS: RestoreProgress = {
  stage: 'VALIDATING',
  progress: RESTORE_STAGE_PROGRESS.VALIDATING,
  message: 'Validating selected backup',
};

@Injectable()
export class RestoreStore {
  private readonly page = inject(LocalDatabaseStore);

  /** The chosen backup, while the user is asked to confirm it. */
  readonly restoreSelection = signal<RestoreSelection | null>(null);
  /** Set from the start of a restore until the user returns from a failed one. */
  readonly restoreProgress = signal<RestoreProgress | null>(null);
  readonly restoreFailure = signal('');

  private readonly activeRestoreStep = computed(() => {
    const stage = this.restoreProgress()?.stage;
    return stage === 'COMPLETED' ? 'RESTARTING' : stage;
  });

  readonly restored = computed(() => this.activeRestoreStep() === 'RESTARTING');

  /** The stages of a failure and its recovery are none of the steps, so they leave every step pending. */
  readonly restoreSteps = computed(() => {
    const current = RESTORE_STEPS.findIndex(({ stage }) => stage === this.activeRestoreStep());
    return RESTORE_STEPS.map(({ label }, index) => ({ label, state: restoreStepState(index, current) }));
  });

  readonly outcome = computed(() => {
    if (this.activeRestoreStep() === 'RECOVERY_FAILED') {
      return 'RECOVERY_FAILED';
    }
    return this.restoreFailure() ? 'FAILED' : 'UNDER_WAY';
  });

  restore(): Promise<void> {
    return this.page.actions.run('restore-select', async () => {
      const selection = await databaseApi().selectRestore();
      this.restoreSelection.set(selection);
      if (!selection) {
        this.page.feedback.succeed('Restore cancelled.');
      }
    });
  }

  cancelRestore(): void {
    this.restoreSelection.set(null);
  }

  async beginRestore(): Promise<void> {
    const selection = this.restoreSelection();
    if (!selection) {
      return;
    }
    this.restoreSelection.set(null);
    this.restoreFailure.set('');
    this.restoreProgress.set(FIRST_PROGRESS);

    const unsubscribe = databaseApi().onRestoreProgress((progress) => this.restoreProgress.set(progress));
    try {
      await databaseApi().restoreBackup({ token: selection.token });
    } catch (failure) {
      this.restoreFailure.set(failureText(failure, MAINTENANCE_FAILED));
    } finally {
      unsubscribe();
    }
  }

  returnToOrmida(): Promise<void> {
    this.restoreProgress.set(null);
    this.restoreFailure.set('');
    return this.page.load();
  }

  openSafetyBackup(): void {
    const path = this.restoreProgress()?.safetyBackupPath;
    if (path) {
      void databaseApi().openBackupFolder({ path });
    }
  }

  exitOrmida(): void {
    void databaseApi().exitApplication();
  }
}

function restoreStepState(index: number, current: number): 'done' | 'current' | 'pending' {
  if (index === current) {
    return 'current';
  }
  return index < current ? 'done' : 'pending';
}
