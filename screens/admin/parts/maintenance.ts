import { computed, inject, signal, type Signal } from '@angular/core';
import { AccessService } from '#screens/shared/access/access-service';
import { Feedback } from '#screens/shared/state/feedback';

// What the Cloud & Sync and the Local Database screens have in common.

export const MAINTENANCE_FAILED = 'The operation could not be completed.';

/** Read access shows both screens; changing anything on them takes write access. */
export function injectCanMaintain(): Signal<boolean> {
  const access = inject(AccessService);
  return computed(() => access.canFeature('feature.settings.cloud', 'SETTINGS', true));
}

export function timeOrNever(moment: number | null | undefined): string {
  return moment ? new Date(moment).toLocaleString() : 'Never';
}

/** Runs a screen's actions one at a time and shows their failures. */
export class ActionFrame<Key extends string> {
  private readonly running = signal<Key | ''>('');

  readonly feedback = new Feedback();
  /** The action that is running; empty when none is. */
  readonly busy = this.running.asReadonly();
  readonly active = computed(() => this.running() !== '');

  async run(key: Key, action: () => Promise<unknown>): Promise<void> {
    if (this.active()) {
      return;
    }
    this.running.set(key);
    await this.feedback.attempt(MAINTENANCE_FAILED, action);
    this.running.set('');
  }
}
