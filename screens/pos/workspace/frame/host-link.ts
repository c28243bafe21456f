import { inject, Injectable, signal } from '@angular/core';
import { installationModeFromLocal } from '#common/network/configuration';
import { desktopBridge } from '#screens/shared/clients/desktop-bridge';
import { Busy } from '#screens/shared/state/busy';
import { Timer } from '#screens/shared/state/timer';
import { CashSessionService } from '../../clients/cash-session-service';

const POLL_MS = 2000;

/** Whether this till is an Additional System's and has lost its Main / Host, without which it cannot sell. */
@Injectable()
export class HostLink {
  private readonly shift = inject(CashSessionService);
  private readonly poll = new Timer();
  private readonly reading = new Busy();

  readonly isNeeded = signal(false);
  readonly isDown = signal(false);

  async watch(): Promise<void> {
    const status = await desktopBridge()
      ?.cloudSync.getStatus()
      .catch(() => undefined);
    if (status && installationModeFromLocal(status) === 'ADDITIONAL') {
      const isConnected = status.connection === 'CONNECTED';
      if (isConnected && (this.isDown() || !this.shift.isKnown())) {
        void this.reading.run(() => this.shift.refresh().catch(() => undefined));
      }
      this.isNeeded.set(true);
      this.isDown.set(!isConnected);
      this.poll.after(POLL_MS, () => this.watch());
    }
  }
}
