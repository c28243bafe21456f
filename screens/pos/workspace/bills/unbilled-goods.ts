import { computed, inject, Injectable } from '@angular/core';
import { Counter } from '../frame/counter';
import { PosMessages } from '../frame/pos-messages';
import { isWholeItem, NO_MANUAL_ITEM } from './bill-session';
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

  /** Asked wherever a bill is to be paid or sent. It leaves only without them. */
  readonly exist = computed(() => this.store.missedScans().length > 0 || this.typedItem() !== '');

  /** However often the payment is asked for: only Esc, or what adds them to the bill, settles them. */
  pointOut(): void {
    const [first] = this.store.missedScans();
    if (first) {
      const codes = this.store.missedScans().map(({ text }) => text);
      this.store.selectRow(first.lineId ?? first.id);
      this.messages.warn(`Not on this bill: ${codes.join(', ')}. Scan again, or press Esc to leave it off.`);
    } else {
      const advice = `Press ${this.counter.shortcutLabel('MANUAL_ITEM')} to finish it, or Esc to leave it out.`;
      this.messages.warn(`${this.typedItem()} is not on the bill yet. ${advice}`);
    }
  }

  leaveOff(): void {
    this.store.settleMissedScans();
    if (this.typedItem()) {
      this.store.typeManualItem(NO_MANUAL_ITEM);
    }
  }
}
