import { computed, inject, Injectable, signal } from '@angular/core';
import type { DatabaseStatus } from '#common/database/maintenance';
import { shownCloudState, type ShopInfrastructureStatus } from '#common/network/infrastructure-status';
import type { RuntimeInfo } from '#common/runtime-log';
import { desktopBridge } from '#screens/shared/clients/desktop-bridge';
import { DesktopStatusClient } from '#screens/shared/clients/desktop-status-client';
import { Timer } from '#screens/shared/state/timer';

const POLL_MS = 5000;

/** What the strip along the bottom of the window shows. */
@Injectable()
export class StatusStore {
  private readonly desktop = inject(DesktopStatusClient);
  private readonly poll = new Timer();
  private readonly logSessionStartedAt = Date.now();
  private readonly sync = signal<ShopInfrastructureStatus | null>(null);

  readonly databaseStatus = signal<DatabaseStatus | null>(null);
  readonly runtimeInfo = signal<RuntimeInfo | null>(null);
  readonly cloud = computed(() => {
    const status = this.sync();
    return status ? shownCloudState(status) : 'NOT_CONFIGURED';
  });
  readonly pendingSyncCount = computed(() => this.sync()?.pendingChanges ?? 0);
  readonly unreadErrors = signal(0);
  readonly logOpen = signal(false);

  async start(): Promise<void> {
    await Promise.all([
      this.desktop.getDatabaseStatus().then(
        (status) => this.databaseStatus.set(status),
        (failure: unknown) => console.error('[Status Bar] Unable to read database status.', failure),
      ),
      this.desktop.getRuntimeInfo().then(
        (info) => this.runtimeInfo.set(info),
        (failure: unknown) => console.error('[Status Bar] Unable to read application version.', failure),
      ),
    ]);
    this.poll.every(POLL_MS, () => this.refresh());
    await this.refresh();
  }

  /** A failed reading leaves the last one in place until the next. */
  private async refresh(): Promise<void> {
    await Promise.allSettled([this.refreshLogSummary(), this.refreshSync()]);
  }

  private async refreshLogSummary(): Promise<void> {
    const summary = this.logOpen() ? undefined : await desktopBridge()?.logs.summary(this.logSessionStartedAt);
    if (summary && !this.logOpen()) {
      this.unreadErrors.set(summary.errors);
    }
  }

  private async refreshSync(): Promise<void> {
    this.sync.set((await desktopBridge()?.cloudSync.getStatus()) ?? null);
  }
}
