import { DestroyRef, inject, Injectable } from '@angular/core';
import { desktopBridge } from '#screens/shared/clients/desktop-bridge';
import { Timer } from '#screens/shared/state/timer';
import { CashSessionService } from '../../clients/cash-session-service';

const PAUSE_MS = 150;

/** Keeps the shift's figure current while other counters sell, refund and cancel. */
@Injectable()
export class ShiftFigure {
  constructor() {
    const shift = inject(CashSessionService);
    const pause = new Timer();
    const stop = desktopBridge()?.pos.onSalesEvent(() => pause.after(PAUSE_MS, () => shift.refreshQuietly()));
    inject(DestroyRef).onDestroy(() => stop?.());
  }
}
