import { computed, inject, Injectable } from '@angular/core';
import { Counter } from '../frame/counter';
import { PosMessages } from '../frame/pos-messages';
import { isWholeItem, missedText, NO_MANUAL_ITEM } from './bill-session';
import { PosWorkspaceStore } from './pos-workspace-store';

/** What the customer would carry away without paying for it: missed scans, and a typed item that was never added. */
@Injectable()
export class UnbilledGoods {
  private readonly store = inject(PosWorkspaceStore);
  private readonly counter = inject(Counter);
  private readonly messages = inject(PosMessages);
  private readonly typedItem = computed(() => {
    const { manualDraft } = this.store.activeSession();
    return isWholeItem(manualDraft) ? manualDraft.name : '';
  });

  private namedItem = '';
  private cashMayFollow = false;

  /** Asked wherever a bill is to be paid or sent. It leaves only without them. */
  readonly exist = computed(() => this.store.missedScans().length > 0 || this.typedItem() !== '');

  /** However often the payment is asked for: only Esc, or what adds them to the bill, settles them. */
  pointOut(): void {
    this.expectCash();
    const [first] = this.store.missedScans();
    if (first) {
      const codes = this.store.missedScans().map(missedText);
      this.store.selectRow(first.lineId ?? first.id);
      this.messages.warn(`Not on this bill: ${codes.join(', ')}. Scan it or sell it by its name, or press Esc.`);
    } else {
      const advice = `Press ${this.counter.shortcutLabel('MANUAL_ITEM')} to finish it, or Esc to leave it out.`;
      this.namedItem = this.typedItem();
      this.messages.warn(`${this.namedItem} is not on the bill yet. ${advice}`);
    }
  }

  /** The payment did not open. Whoever has not seen that types the amount received next. */
  expectCash(): void {
    this.cashMayFollow = true;
  }

  /** Only once: entered again, it is a code. */
  isCash(text: string): boolean {
    const isCash = this.cashMayFollow && /^\d{1,5}$/.test(text);
    this.cashMayFollow = false;
    return isCash;
  }

  /** A typed item goes only once it has been named: Esc has other uses while it stands there. */
  leaveOff(): void {
    this.cashMayFollow = false;
    this.store.settleMissedScans();
    if (this.typedItem() && this.typedItem() === this.namedItem) {
      this.messages.warn(`${this.namedItem} was left out.`);
      this.store.typeManualItem(NO_MANUAL_ITEM);
    }
  }
}
