import { computed, DestroyRef, inject, Injectable } from '@angular/core';
import type { PrintExecutionRow } from '#common/labels/execution-records';
import { BarcodeCenterClient } from '#screens/shared/clients/barcode-center-client';
import { Busy } from '#screens/shared/state/busy';
import { Timer } from '#screens/shared/state/timer';
import { InventoryRights } from '../../inventory-rights';
import { BarcodeCenterStore } from '../barcode-center-store';

const TICK_MS = 500;
const RESTING_STATUSES = ['COMPLETED', 'CANCELLED', 'FAILED', 'PAUSED'];

interface Watch {
  executionId: string;
}

/** Follows a print run in the core, and pauses, resumes or cancels it. */
@Injectable()
export class ExecutionStore {
  private readonly client = inject(BarcodeCenterClient);
  private readonly center = inject(BarcodeCenterStore);
  private readonly rights = inject(InventoryRights);
  private readonly timer = new Timer();
  private readonly steering = new Busy();
  private watch: Watch | null = null;

  /** The run of the progress panel. */
  readonly shown = computed(() => {
    const execution = this.center.activeExecution();
    return execution?.status === 'COMPLETED' && execution.remaining_labels <= 0 ? null : execution;
  });
  readonly canSteer = computed(() => this.rights.canPrint() && !this.steering.active());

  constructor() {
    inject(DestroyRef).onDestroy(() => this.stopWatching());
  }

  /** On an Additional System the run has ended before it is first seen, and then no tick is needed. */
  watchExecution(execution: PrintExecutionRow): void {
    const watch = { executionId: execution.id };
    this.watch = watch;
    this.timer.every(TICK_MS, () => this.tick(watch));
    void this.show(execution);
  }

  pauseActiveExecution(): Promise<void> {
    return this.steer(async (id) => this.center.activeExecution.set(await this.client.pauseExecution(id)));
  }

  cancelActiveExecution(): Promise<void> {
    return this.steer(async (id) => {
      this.center.activeExecution.set(await this.client.cancelExecution(id));
      await this.center.refresh();
    });
  }

  resumeActiveExecution(): Promise<void> {
    return this.steer(async (id) => {
      const resumed = await this.client.resumeExecution(id);
      this.center.feedback.clear();
      this.watchExecution(resumed);
    });
  }

  private async steer(command: (executionId: string) => Promise<void>): Promise<void> {
    const execution = this.center.activeExecution();
    if (execution && this.canSteer()) {
      await this.steering.run(() => this.center.attempt('Barcode operation failed.', () => command(execution.id)));
    }
  }

  /** Ticks may overlap, so an answer can arrive after its watch has stopped. */
  private async tick(watch: Watch): Promise<void> {
    try {
      const execution = await this.client.getPrintExecution(watch.executionId);
      if (execution && this.watch === watch) {
        await this.show(execution);
      }
    } catch {
      if (this.watch === watch) {
        this.stopWatching();
      }
    }
  }

  private async show(execution: PrintExecutionRow): Promise<void> {
    this.center.activeExecution.set(execution);
    if (!RESTING_STATUSES.includes(execution.status)) {
      return;
    }
    this.stopWatching();
    await this.center.refresh(false);
    if (execution.status === 'COMPLETED') {
      this.center.feedback.succeed(`${execution.printed_labels} Labels Printed Successfully`);
    } else if (execution.status === 'FAILED') {
      this.center.feedback.refuse(executionFailure(execution));
    }
  }

  private stopWatching(): void {
    this.watch = null;
    this.timer.cancel();
  }
}

export function executionFailure({ error_code, error_message }: PrintExecutionRow): string {
  return [error_code, error_message].filter(Boolean).join(': ');
}
