import { computed, inject, Injectable, signal } from '@angular/core';
import { ERASE_CONFIRMATION, type EraseCategory, type ErasePlan, type EraseSelection } from '#common/database/erase';
import { finiteNumber, sum } from '#common/plain-values';
import { LatestRequest } from '#screens/shared/state/latest-request';
import { MAINTENANCE_FAILED } from '../parts/maintenance';
import { databaseApi, LocalDatabaseStore } from './local-database-store';

@Injectable()
export class EraseStore {
  private readonly page = inject(LocalDatabaseStore);
  private readonly planning = new LatestRequest();
  /** The plan together with the selection it was made for, so that nothing is erased that the user has not reviewed. */
  private readonly reviewed = signal<{ selection: EraseSelection; plan: ErasePlan } | null>(null);

  readonly eraseOpen = signal(false);
  /** In the order in which they were ticked. */
  readonly eraseSelected = signal<EraseCategory[]>([]);
  readonly eraseCreateBackup = signal(true);
  readonly eraseConfirmation = signal('');
  /** Set while the dialog shows its confirmation page. */
  readonly erasePlan = computed(() => this.reviewed()?.plan);
  readonly confirmed = computed(() => this.eraseConfirmation() === ERASE_CONFIRMATION);
  readonly erasing = computed(() => this.page.actions.busy() === 'erase');

  openEraseData(): void {
    this.dropPlan();
    this.eraseSelected.set([]);
    this.eraseCreateBackup.set(true);
    this.eraseOpen.set(true);
    this.page.feedback.clear();
  }

  toggleErase(category: EraseCategory): void {
    this.dropPlan();
    this.eraseSelected.update((selected) =>
      selected.includes(category) ? selected.filter((other) => other !== category) : [...selected, category],
    );
  }

  async continueErase(): Promise<void> {
    const { feedback } = this.page;
    const categories = this.eraseSelected();
    if (categories.length === 0) {
      feedback.refuse('Select at least one data category to erase.');
      return;
    }
    const selection: EraseSelection = { categories, scope: 'LOCAL_ONLY', createBackup: this.eraseCreateBackup() };
    feedback.clear();
    await this.planning.run(
      () => databaseApi().eraseDataPreview(selection),
      (plan) => {
        if (plan.blockedReasons.length > 0) {
          feedback.refuse(plan.blockedReasons.join(' '));
        } else {
          this.reviewed.set({ selection, plan });
        }
      },
      (failure) => feedback.fail(failure, MAINTENANCE_FAILED),
    );
  }

  backErase(): void {
    this.dropPlan();
  }

  async confirmErase(): Promise<void> {
    const selection = this.reviewed()?.selection;
    if (!selection || !this.confirmed()) {
      return;
    }
    await this.page.actions.run('erase', async () => {
      const { counts, safetyBackupPath } = await databaseApi().eraseData({
        selection,
        confirmation: ERASE_CONFIRMATION,
      });
      const total = sum(Object.values(counts), finiteNumber);
      const backupNote = safetyBackupPath ? ' Safety backup created.' : '';
      this.close();
      this.page.feedback.succeed(`Erase completed. ${total} related record(s) were removed or reset.${backupNote}`);
      await this.page.load();
    });
  }

  closeEraseData(): void {
    if (!this.erasing()) {
      this.close();
    }
  }

  private dropPlan(): void {
    this.planning.cancel();
    this.reviewed.set(null);
    this.eraseConfirmation.set('');
  }

  private close(): void {
    this.eraseOpen.set(false);
    this.dropPlan();
  }
}
