import { inject, Injectable, signal } from '@angular/core';
import { DEFAULT_POS_SETTINGS, type PosSettings } from '#common/sales/pos-settings';
import {
  DEFAULT_POS_SHORTCUTS,
  FUNCTION_KEYS,
  type FunctionKey,
  POS_ACTIONS,
  type PosAction,
} from '#common/sales/pos-shortcuts';
import { AccessService } from '#screens/shared/access/access-service';
import { Busy } from '#screens/shared/state/busy';
import { Feedback } from '#screens/shared/state/feedback';
import { PosSalesClient } from '../clients/pos-sales-client';

interface Assignment {
  action: PosAction;
  key: FunctionKey;
}

/** The function keys of the till, as edited and not yet saved. */
@Injectable()
export class PosShortcutsStore {
  private readonly client = inject(PosSalesClient);
  private readonly saveRun = new Busy();
  /** What was assigned since the last save, which makes it over the keys as they are then. */
  private assigned: readonly Assignment[] = [];

  readonly canWrite = inject(AccessService).canChangeSettings;
  readonly settings = signal(DEFAULT_POS_SETTINGS);
  /** Before the load the keys shown are the defaults, which may not be the shop's. */
  readonly loaded = signal(false);
  /** The action that waits for its key. */
  readonly recording = signal<PosAction | null>(null);
  readonly feedback = new Feedback();
  readonly saving = this.saveRun.active;

  async load(): Promise<void> {
    await this.feedback.attempt('Unable to load shortcut settings.', async () => {
      this.settings.set(await this.client.getSettings());
      this.loaded.set(true);
    });
  }

  isUnsaved(): boolean {
    return this.assigned.length > 0;
  }

  beginRecording(action: PosAction): void {
    this.recording.set(action);
    this.feedback.succeed('Press F1–F12 to assign the shortcut. Press Esc to cancel.');
  }

  captureShortcut(keyName: string): void {
    const action = this.recording();
    if (!action) {
      return;
    }
    const key = FUNCTION_KEYS.find((allowed) => allowed === keyName.toUpperCase());
    if (keyName === 'Escape') {
      this.recording.set(null);
      this.feedback.success.set('');
    } else if (key) {
      this.assign({ action, key });
      this.recording.set(null);
      this.feedback.succeed(`${key} assigned. Click Save Changes to apply it.`);
    } else {
      this.feedback.refuse('Use a function key from F1 to F12.');
    }
  }

  resetDefaults(): void {
    this.recording.set(null);
    POS_ACTIONS.forEach((action) => this.assign({ action, key: DEFAULT_POS_SHORTCUTS[action] }));
    this.feedback.succeed('Default shortcuts restored. Click Save Changes to apply them.');
  }

  async save(): Promise<void> {
    if (!this.loaded() || !this.canWrite()) {
      return;
    }
    await this.saveRun.run(() =>
      this.feedback.attempt('Unable to save shortcut settings.', async () => {
        this.recording.set(null);
        const settings = this.assigned.reduce(withAssignment, await this.client.getSettings());
        this.settings.set(await this.client.saveSettings(settings));
        this.assigned = [];
        this.feedback.succeed('POS shortcuts saved.');
      }),
    );
  }

  private assign(assignment: Assignment): void {
    this.assigned = [...this.assigned, assignment];
    this.settings.update((settings) => withAssignment(settings, assignment));
  }
}

/** All twelve keys are always taken, so the action that held this one gets the key that comes free. */
function withAssignment({ shortcuts, ...others }: PosSettings, { action, key }: Assignment): PosSettings {
  const holder = POS_ACTIONS.find((other) => shortcuts[other] === key) ?? action;
  return { ...others, shortcuts: { ...shortcuts, [holder]: shortcuts[action], [action]: key } };
}
