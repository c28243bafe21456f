import { computed, inject, Injectable, signal } from '@angular/core';
import { CREDIT_HOLD_MINUTES } from '#common/sales/exchange';
import { PosSalesClient } from '../../clients/pos-sales-client';
import { Counter } from '../frame/counter';
import { PosMessages } from '../frame/pos-messages';
import { TillFocus } from '../frame/till-focus';
import { type BillSession, isUnfinished } from './bill-session';
import { PosWorkspaceStore } from './pos-workspace-store';

export const CREDIT_RELEASING_USER = 'Billing';

/** Opening, switching and discarding the bills of the tab strip. */
@Injectable()
export class OpenBills {
  private readonly store = inject(PosWorkspaceStore);
  private readonly sales = inject(PosSalesClient);
  private readonly counter = inject(Counter);
  private readonly messages = inject(PosMessages);
  private readonly focus = inject(TillFocus);
  private readonly unfinishedBills = computed(() => this.store.sessions().filter(isUnfinished));

  readonly closeCandidate = signal<BillSession | null>(null);
  readonly unfinishedBillCount = computed(() => this.unfinishedBills().length);
  readonly heldBillCount = computed(() => this.unfinishedBills().filter((bill) => bill.held).length);
  readonly activeBillCount = computed(() => this.unfinishedBillCount() - this.heldBillCount());

  createBill(): void {
    if (!this.counter.canAction('POS_NEW_BILL')) {
      return;
    }
    this.backToScanning();
    if (!this.store.createSession()) {
      this.messages.warn('A maximum of 10 open bills is allowed. Close a bill before creating another.');
    }
  }

  switchBill(billId: string): void {
    this.store.switchSession(billId);
    this.backToScanning();
  }

  switchToPosition(position: number): void {
    const bill = this.store.sessions()[position - 1];
    if (bill) {
      this.switchBill(bill.id);
    }
  }

  cycle(step: 1 | -1): void {
    this.store.cycleSession(step);
    this.focus.focusScan();
  }

  requestClose(bill = this.store.activeSession()): void {
    if (!isUnfinished(bill)) {
      this.closeBill(bill);
      return;
    }
    this.closeCandidate.set(bill);
    this.focus.moveTo('pos-keep-bill');
  }

  confirmClose(): void {
    const bill = this.closeCandidate();
    this.closeCandidate.set(null);
    if (bill) {
      this.closeBill(bill);
    }
  }

  cancelClose(): void {
    this.closeCandidate.set(null);
    this.focus.focusScan();
  }

  discardAll(): void {
    for (const bill of this.store.sessions()) {
      this.releaseCredit(bill);
    }
    this.store.discardActiveBills();
  }

  /** A bill goes away whether or not the desktop core can be reached. */
  releaseCredit(bill: BillSession): void {
    if (bill.exchangeCreditId) {
      this.sales.releaseExchangeCredit(bill.id, CREDIT_RELEASING_USER).catch(() => {
        const held = `Exchange credit ${bill.exchangeCreditNumber} could not be released.`;
        this.messages.warn(`${held} It is free again ${CREDIT_HOLD_MINUTES} minutes after it was applied.`, {
          persistent: true,
        });
      });
    }
  }

  private closeBill(bill: BillSession): void {
    this.releaseCredit(bill);
    this.store.closeSession(bill.id);
    this.backToScanning();
  }

  private backToScanning(): void {
    this.messages.clear();
    this.focus.focusScan();
  }
}
