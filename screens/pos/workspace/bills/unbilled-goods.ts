import { computed, inject, Injectable, signal } from '@angular/core';
import { TillFocus } from '../frame/till-focus';
import { type MissedScan, NO_MANUAL_ITEM } from './bill-session';
import { PosWorkspaceStore } from './pos-workspace-store';

interface Question {
  goOn: () => unknown;
  giveUp: () => void;
}

/**
 * What the customer would carry away without paying for it: missed scans, and a typed item that was never added. Whoever
 * pays or sends a bill asks here first, and tells once it has left or was given up.
 */
@Injectable()
export class UnbilledGoods {
  private readonly store = inject(PosWorkspaceStore);
  private readonly focus = inject(TillFocus);
  private readonly question = signal<Question | null>(null);
  private isLeaving = false;
  /** Scanned since, and shown: they hold this bill back no longer. */
  private shownIds: readonly string[] = [];

  readonly isAsking = computed(() => this.question() !== null);
  readonly manualItem = computed(() => this.store.activeSession().manualDraft.name.trim());
  readonly scannedSince = computed(() => this.store.missedScans().filter(isSince));
  readonly missing = computed(() => this.store.missedScans().filter((scan) => !isSince(scan)));

  /** Goes on at once if nothing is missing. */
  askBefore(goOn: Question['goOn'], giveUp: Question['giveUp'] = () => undefined): unknown {
    this.isLeaving = true;
    if (this.manualItem() === '' && this.store.missedScans().every(({ id }) => this.shownIds.includes(id))) {
      return goOn();
    }
    this.question.set({ goOn, giveUp });
    this.focus.focusScan();
    return undefined;
  }

  leaveOff(): unknown {
    const question = this.question();
    this.missing().forEach(({ id }) => this.store.leaveOff(id));
    this.store.typeManualItem(NO_MANUAL_ITEM);
    this.shownIds = this.scannedSince().map(({ id }) => id);
    this.question.set(null);
    this.focus.focusScan();
    return question?.goOn();
  }

  backToBill(): void {
    const question = this.question();
    this.question.set(null);
    question?.giveUp();
    this.release();
    if (this.manualItem()) {
      this.focus.moveTo('pos-manual-price');
    } else {
      this.focus.focusScan();
    }
  }

  /** The bill has left, or was given up. */
  release(): void {
    this.isLeaving = false;
    this.shownIds = [];
  }

  /** A scan that was being looked up belongs to the bill that it was for. */
  noteRefused(code: string, billId?: string): void {
    this.store.noteMissedScan(code, { billId, duringPaymentOf: this.isLeaving && !billId ? 'THIS_BILL' : null });
  }
}

function isSince({ duringPaymentOf }: MissedScan): boolean {
  return duringPaymentOf === 'THIS_BILL';
}
