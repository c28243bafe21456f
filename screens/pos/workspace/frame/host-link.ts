import { Injectable, signal } from '@angular/core';
import { installationModeFromLocal } from '#common/network/configuration';
import { desktopBridge } from '#screens/shared/clients/desktop-bridge';
import { Timer } from '#screens/shared/state/timer';

const POLL_MS = 2000;

/** Whether this till is an Additional System's and has lost its Main / Host, without which it cannot sell. */
@Injectable()
export class HostLink {
  private readonly poll = new Timer();

  readonly isDown = signal(false);

  async watch(): Promise<void> {
    const status = await desktopBridge()
      ?.cloudSync.getStatus()
      .catch(() => undefined);
    if (status && installationModeFromLocal(status) === 'ADDITIONAL') {
      this.isDown.set(status.connection !== 'CONNECTED');
      this.poll.after(POLL_MS, () => this.watch());
    }
  }
}
