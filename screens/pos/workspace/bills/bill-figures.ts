import { computed, inject, Injectable } from '@angular/core';
import { exchangeSettlement } from '#common/sales/exchange-settlement';
import type { BillSession } from './bill-session';
import { PosWorkspaceStore } from './pos-workspace-store';
import { billedTotals, discountOf, receiptItems } from './submission';

/** What is to be paid for a bill, or paid out when its credit exceeds it. */
export function settlementOf(bill: BillSession) {
  return exchangeSettlement(billedTotals(bill.items, discountOf(bill)).grandTotal, bill.exchangeCreditAmount);
}

/** The amounts of the active bill. None of them is worked out again while the cashier only types. */
@Injectable()
export class BillFigures {
  private readonly store = inject(PosWorkspaceStore);
  private readonly discount = computed(() => discountOf(this.store.activeSession()), {
    equal: (before, now) => before?.discountType === now?.discountType && before?.discountValue === now?.discountValue,
  });
  private readonly settlement = computed(() =>
    exchangeSettlement(this.totals().grandTotal, this.store.activeSession().exchangeCreditAmount),
  );

  readonly totals = computed(() => billedTotals(this.store.lines(), this.discount()));
  readonly payableTotal = computed(() => this.settlement().payable);
  readonly exchangeCashReturn = computed(() => this.settlement().cashReturn);
  readonly receiptItems = computed(() => receiptItems(this.store.lines()));
}
