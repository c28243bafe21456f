import { Component, effect, ElementRef, inject, output } from '@angular/core';
import type { SalesHistoryRow } from '#common/sales/sales-history';
import { UI_KIT } from '#screens/shared/ui-kit';
import { listedTime, statusTone } from './sale-texts';
import { SalesHistoryStore } from './sales-history-store';

/** One page of the listed bills. */
@Component({
  selector: 'app-history-table',
  imports: [UI_KIT],
  templateUrl: './history-table.html',
  styleUrl: './dense-table.css',
  styles: `
    .om-table {
      --om-row-height: 32px;

      white-space: nowrap;
    }
  `,
  host: { class: 'om-table-frame' },
})
export class HistoryTable {
  readonly opened = output<SalesHistoryRow>();

  private readonly frame = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  protected readonly store = inject(SalesHistoryStore);
  protected readonly listedTime = listedTime;
  protected readonly statusTone = statusTone;

  constructor() {
    effect(() => {
      this.store.paging.visible();
      this.frame.scrollTop = 0;
    });
  }

  showSelected(takeFocus: boolean): void {
    const row = this.frame.querySelector<HTMLElement>('.om-selected');
    row?.scrollIntoView({ block: 'nearest' });
    if (takeFocus) {
      row?.focus({ preventScroll: true });
    }
  }
}
