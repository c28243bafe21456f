import { inject, Injectable, signal } from '@angular/core';
import type { InstallationSummary } from '#common/network/configuration';
import type { ShopInfrastructureStatus } from '#common/network/infrastructure-status';
import { okData, requireGroup } from '#screens/shared/clients/desktop-bridge';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { Feedback } from '#screens/shared/state/feedback';
import { ActionFrame, injectCanMaintain, MAINTENANCE_FAILED } from '../parts/maintenance';
import { ConnectionForm, type SystemMode } from './connection-form';
import { modeQuestion } from './mode-question';
import { syncOutcome } from './sync-outcome';

const NO_DESKTOP = 'Cloud & Sync is available only in the Ormida desktop application.';

const APPLIED_MESSAGES: Record<SystemMode, string> = {
  SINGLE_TERMINAL: 'Single System mode applied. This computer uses its local database; Local Hub is not required.',
  HOST: 'Main / Host System is running. Allow Ormida through Windows Firewall when prompted.',
  CLIENT:
    'Additional System verified and applied. Products, masters, suppliers and purchases use the Main / Host database.',
};

const QUESTION_BOX = { heading: 'Computer Mode', acceptLabel: 'Apply', rejectLabel: 'Keep as it is', danger: true };

function cloudSync() {
  return requireGroup('cloudSync', NO_DESKTOP);
}

@Injectable()
export class CloudSyncStore {
  private readonly boxes = inject(MessageBoxes);

  readonly canMaintain = injectCanMaintain();
  readonly actions = new ActionFrame<'test' | 'sync' | 'retry' | 'multi' | 'hub-test'>();
  readonly feedback = this.actions.feedback;
  /** The lines beside the mode form. */
  readonly modeFeedback = new Feedback();
  readonly form = new ConnectionForm();
  readonly sync = signal<ShopInfrastructureStatus | null>(null);
  readonly identity = signal<InstallationSummary | null>(null);

  /** Answers whether it succeeded. It leaves the success banner of the action before it in place. */
  async load(): Promise<boolean> {
    try {
      const [identity, status] = await Promise.all([
        requireGroup('activation', NO_DESKTOP).getInstallationIdentity(),
        cloudSync().getStatus(),
      ]);
      this.identity.set(identity);
      this.sync.set(status);
      this.form.showApplied(await cloudSync().getLocalConfiguration());
      return true;
    } catch (failure) {
      this.feedback.addFailure(failure, MAINTENANCE_FAILED);
      return false;
    }
  }

  testConnection(): Promise<void> {
    return this.actions.run('test', async () => {
      const { message } = okData(await cloudSync().testConnection(), 'Unable to test the cloud connection.');
      this.feedback.succeed(message);
      await this.load();
    });
  }

  async syncNow(): Promise<void> {
    const before = this.sync();
    const askedAt = Date.now();
    if (!before) {
      return;
    }
    await this.actions.run('sync', async () => {
      const after = okData(await cloudSync().syncNow(), 'Unable to synchronize with Ormida Cloud.');
      this.sync.set({ ...before, ...after });
      const { message, isWarning } = syncOutcome(before, after, askedAt);
      if (isWarning) {
        this.feedback.warn(message);
      } else {
        this.feedback.succeed(message);
      }
    });
  }

  retryFailed(): Promise<void> {
    return this.actions.run('retry', async () => {
      const { retried } = okData(await cloudSync().retryFailed(), 'Unable to retry failed changes.');
      this.feedback.succeed(`${retried} failed change(s) returned to the sync queue.`);
      await this.load();
    });
  }

  computerModeChanged(mode: SystemMode): void {
    this.modeFeedback.clear();
    this.form.chooseMode(mode);
  }

  saveMultiSystem(): Promise<void> {
    return this.runModeAction('multi', async () => {
      if (this.form.systemMode() === 'HOST' && !this.form.connectionKey()) {
        this.form.generateConnectionKey();
      }
      const request = this.form.toRequest();
      const applied = await cloudSync().getLocalConfiguration();
      const question = modeQuestion(applied, request);
      if (question && !(await this.boxes.confirm(question, QUESTION_BOX))) {
        this.form.showApplied(applied);
        return;
      }
      const answer = await cloudSync().configureLocal(request);
      this.sync.set(okData(answer, 'Unable to save Multi-System configuration.'));
      if (await this.load()) {
        this.announce(APPLIED_MESSAGES[this.form.systemMode()]);
      } else {
        this.modeFeedback.refuse(
          'The mode was applied, but its status could not be refreshed. Refresh this screen before making another change.',
        );
      }
    });
  }

  async testHub(): Promise<void> {
    if (this.form.hasPendingModeChanges()) {
      this.modeFeedback.refuse(
        'These settings have not been applied. Use Save & Apply to test and apply the new connection.',
      );
      return;
    }
    await this.runModeAction('hub-test', async () => {
      const { message } = okData(await cloudSync().testHubConnection(), 'Unable to connect to Main System.');
      this.announce(message || 'Main / Host System connection successful.');
      await this.load();
    });
  }

  /** Its failure shows beside the mode form as well. */
  private runModeAction(key: 'multi' | 'hub-test', action: () => Promise<void>): Promise<void> {
    return this.actions.run(key, async () => {
      this.modeFeedback.clear();
      try {
        await action();
      } catch (failure) {
        this.modeFeedback.fail(failure, MAINTENANCE_FAILED);
        throw failure;
      }
    });
  }

  private announce(message: string): void {
    this.feedback.succeed(message);
    this.modeFeedback.succeed(message);
  }
}
