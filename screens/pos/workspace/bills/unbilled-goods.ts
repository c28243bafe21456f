import { computed, inject, Injectable, signal } from '@angular/core';
import { TillFocus } from '../frame/till-focus';
import { NO_MANUAL_ITEM } from './bill-session';
import { PosWorkspaceStore } from './pos-workspace-store';

interface Question {
  goOn: () => unknown;
  giveUp: () => void;
}

/**
 * What the customer would carry away without paying for it: missed scans, and a typed item that was never added. Whoever
 * pays or sends a bill asks here first, and releases it once it has left or was given up.
 */
@Injectable()
export class UnbilledGoods {
  private readonly store = inject(PosWorkspaceStore);
  private readonly focus = inject(TillFocus);
  private readonly question = signal<Question | null>(null);
  private isLeaving = false;
  /** Of what was scanned since, so many codes have been shown. They hold this bill back no longer. */
  private shownCount = 0;

  readonly isAsking = computed(() => this.question() !== null);
  readonly manualItem = computed(() => this.store.activeSession().manualDraft.name.trim());
  /** While the bill was on its way out. It may well be the next customer's. */
  readonly scannedSince = signal<readonly string[]>([]);

  /** Goes on at once if nothing is missing. */
  askBefore(goOn: Question['goOn'], giveUp: Question['giveUp'] = () => undefined): unknown {
    this.isLeaving = true;
    const isMissing = this.store.missedScans().length > 0 || this.manualItem() !== '';
    if (!isMissing && this.scannedSince().length === this.shownCount) {
      return goOn();
    }
    this.question.set({ goOn, giveUp });
    this.focus.focusScan();
    return undefined;
  }

  leaveOff(): unknown {
    const question = this.question();
    this.store.missedScans().forEach(({ id }) => this.store.leaveOff(id));
    this.store.typeManualItem(NO_MANUAL_ITEM);
    this.shownCount = this.scannedSince().length;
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

  /** What was scanned since is missing on the bill that is now in front: this one, or the next. */
  release(): void {
    this.scannedSince().forEach((code) => this.store.noteMissedScan(code));
    this.scannedSince.set([]);
    this.shownCount = 0;
    this.isLeaving = false;
  }

  /** A scan that was being looked up belongs to the bill that it was for. */
  noteRefused(code: string, billId?: string): void {
    if (this.isLeaving && !billId) {
      this.scannedSince.update((codes) => [...codes, code]);
    } else {
      this.store.noteMissedScan(code, { billId });
    }
  }
}
