import { Component, computed, input } from '@angular/core';
import { roundMoney } from '#common/money';
import type { CashSessionHistoryRow } from '#common/sales/cash-session';
import { MoneyPipe } from '#screens/shared/format/pipes';
import { shiftDay } from './sale-texts';

/** The cash shifts of the period: what each drawer should have held, and what was counted. */
@Component({
  selector: 'app-shift-reconciliation',
  imports: [MoneyPipe],
  templateUrl: './shift-reconciliation.html',
  styleUrl: './dense-table.css',
  styles: `
    :host {
      overflow: hidden;
    }
    .titles {
      align-items: baseline;
      padding: var(--om-space-2) var(--om-space-4);
      border-bottom: 1px solid var(--om-border);
    }
    .om-table-frame {
      max-height: 144px;
      outline-offset: -2px;
    }
    .om-table {
      --om-row-height: 32px;
    }
    th {
      height: 28px;
    }
  `,
  host: { class: 'om-card' },
})
export class ShiftReconciliation {
  readonly sessions = input.required<readonly CashSessionHistoryRow[]>();

  protected readonly shifts = computed(() => this.sessions().map(reconciled));
}

function reconciled(session: CashSessionHistoryRow) {
  const expected = session.opening_cash + session.cash_sales + session.cash_in - session.cash_out;
  const difference = session.counted_closing === null ? null : roundMoney(session.counted_closing - expected);
  return { ...session, day: shiftDay(session.opened_at), expected, difference };
}
