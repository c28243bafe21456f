import { computed, inject, Injectable } from '@angular/core';
import { exchangeSettlement } from '#common/sales/exchange-settlement';
import { PosBillCalculator } from './pos-bill-calculator';
import { PosWorkspaceStore } from './pos-workspace-store';
import { billedTotal, discountOf, receiptItems } from './submission';

/** The amounts of the active bill. None of them is worked out again while the cashier only types. */
@Injectable()
export class BillFigures {
  private readonly store = inject(PosWorkspaceStore);
  private readonly discount = computed(() => discountOf(this.store.activeSession()), {
    equal: (before, now) => before?.discountType === now?.discountType && before?.discountValue === now?.discountValue,
  });
  private readonly grandTotal = computed(() => billedTotal(this.store.lines(), this.discount()));
  private readonly settlement = computed(() =>
    exchangeSettlement(this.grandTotal(), this.store.activeSession().exchangeCreditAmount),
  );

  readonly totals = computed(() =>
    PosBillCalculator.calculate(this.store.lines(), this.discount()?.discountType, this.discount()?.discountValue),
  );
  readonly payableTotal = computed(() => this.settlement().payable);
  readonly exchangeCashReturn = computed(() => this.settlement().cashReturn);
  readonly receiptItems = computed(() => receiptItems(this.store.lines()));
}
