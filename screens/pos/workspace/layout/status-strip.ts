/*
 * Shows messages and the state of shift, host link, input queue and printer in one strip. Creating
 * the strip also starts its background work: the printer query, the watch on the host link and the
 * shift figure. Messages are shown from the shared service and cleared through it.
 */
import { Component, inject, signal } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import type { Tone } from '#screens/shared/ui/tone';
import { CashSessionService } from '../../clients/cash-session-service';
import { PosSalesClient } from '../../clients/pos-sales-client';
import { Counter } from '../frame/counter';
import { HostLink } from '../frame/host-link';
import { InputQueue } from '../frame/input-queue';
import { PosMessages, type PosMessageTone } from '../frame/pos-messages';
import { TillFocus } from '../frame/till-focus';
import { ShiftFigure } from '../shift/shift-figure';

/**
 * The Record type makes the compiler demand an entry for each message tone.
 */
const LOOKS: Record<PosMessageTone, { tone: Tone; icon: string }> = {
  information: { tone: 'info', icon: 'info-circle-fill' },
  warning: { tone: 'warning', icon: 'exclamation-triangle-fill' },
  error: { tone: 'danger', icon: 'exclamation-circle-fill' },
};

@Component({
  selector: 'app-status-strip',
  imports: [UI_KIT],
  providers: [ShiftFigure],
  templateUrl: './status-strip.html',
  styleUrl: './status-strip.css',
  host: { role: 'group', 'aria-label': 'POS status' },
})
export class StatusStrip {
  private readonly focus = inject(TillFocus);

  protected readonly messages = inject(PosMessages);
  protected readonly counter = inject(Counter);
  protected readonly shift = inject(CashSessionService);
  protected readonly hostLink = inject(HostLink);
  protected readonly queue = inject(InputQueue);
  protected readonly sales = inject(PosSalesClient);
  protected readonly looks = LOOKS;
  /**
   * False until the query answers, and it stays false if the query fails.
   */
  protected readonly hasPrinter = signal(false);

  constructor() {
    void this.sales.hasReceiptPrinter().then(this.hasPrinter.set, () => undefined);
    void this.hostLink.watch();
    // Injected for the sake of creating it. It is provided by this component, so it lives exactly
    // as long as the strip.
    inject(ShiftFigure);
  }

  protected dismiss(): void {
    this.messages.clear();
    // The click took the focus to the strip; the next scan needs it back in the scan field.
    this.focus.focusScan();
  }
}
