import { inject, Injectable } from '@angular/core';
import { listOrEmpty } from '#common/plain-values';
import { alreadyBookedText } from '#common/sales/booked-bill';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { Busy } from '#screens/shared/state/busy';
import { Timer } from '#screens/shared/state/timer';
import { localStore } from '#screens/shared/state/window-storage';
import { PosSalesClient } from '../../clients/pos-sales-client';
import { Counter } from '../frame/counter';
import { PosWorkspaceStore } from './pos-workspace-store';

const RECORD_KEY = 'ormida.pos.unanswered-bills';
const PAUSE_MS = 5000;

/**
 * The keys of the bills that were sent and have no answer yet. Such a bill may be in the books although it has been
 * closed, cleared or emptied at the till since, and then only its key can tell.
 */
@Injectable()
export class UnansweredBills {
  private readonly store = inject(PosWorkspaceStore);
  private readonly sales = inject(PosSalesClient);
  private readonly counter = inject(Counter);
  private readonly boxes = inject(MessageBoxes);
  private readonly pause = new Timer();
  private readonly check = new Busy();

  constructor() {
    void this.reportRemoved();
  }

  note(billKey: string | null): void {
    if (billKey) {
      localStore.writeJson(RECORD_KEY, [...new Set([...noted(), billKey])]);
      this.pause.after(PAUSE_MS, () => this.reportRemoved());
    }
  }

  settle(billKey: string | null | undefined): void {
    localStore.writeJson(
      RECORD_KEY,
      noted().filter((key) => key !== billKey),
    );
  }

  /** Goes on until the fate of every bill is known. Those that are still open are looked up when they are sent again. */
  private async reportRemoved(): Promise<void> {
    await this.check
      .run(async () => {
        for (const billKey of noted().filter((key) => !this.store.hasKey(key))) {
          await this.report(billKey);
        }
      })
      .catch(() => undefined);
    if (noted().length > 0) {
      this.pause.after(PAUSE_MS, () => this.reportRemoved());
    }
  }

  private async report(billKey: string): Promise<void> {
    const stored = await this.sales.findBillByKey(billKey);
    if (stored && stored.sale.workflow_status !== 'CANCELLED') {
      void this.counter.reloadCompletedBillCount();
      const booking = alreadyBookedText(stored.sale);
      await this.boxes.alert(`A bill that was removed here is in the books. ${booking} Cancel it if it was not sold.`);
    }
    this.settle(billKey);
  }
}

function noted(): string[] {
  return listOrEmpty(localStore.readJson(RECORD_KEY)).filter((key) => typeof key === 'string');
}
