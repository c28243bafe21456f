import { Component, inject, viewChild } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import { DatePicker } from '#screens/shared/ui/date-picker';
import { SearchBox } from '#screens/shared/ui/search-box';
import { BILL_TYPE_CHOICES, DATE_PRESETS, type FilterState, PAYMENT_CHOICES, STATUS_CHOICES } from './history-filters';
import { MoreFilters } from './more-filters';
import { SalesHistoryStore } from './sales-history-store';

@Component({
  selector: 'app-history-filter-bar',
  imports: [UI_KIT, DatePicker, MoreFilters],
  templateUrl: './history-filter-bar.html',
  styles: `
    .om-toolbar > select {
      field-sizing: content;
      min-width: 0;
    }
    app-field {
      flex-direction: row;
      align-items: center;
      gap: var(--om-space-2);
    }
    app-date-picker {
      width: 148px;
    }
    form {
      flex-basis: 180px;
    }
    /* The pager says it too. */
    @container content (width < 1100px) {
      .count {
        display: none;
      }
    }
  `,
  host: { class: 'om-toolbar--bar om-stack om-gap-2' },
})
export class HistoryFilterBar {
  private readonly searchBox = viewChild.required(SearchBox);

  protected readonly store = inject(SalesHistoryStore);
  protected readonly datePresets = DATE_PRESETS;
  protected readonly lists = [
    { filter: 'paymentMode', title: 'Payment mode', choices: PAYMENT_CHOICES },
    { filter: 'status', title: 'Status', choices: STATUS_CHOICES },
    { filter: 'billType', title: 'Bill type', choices: BILL_TYPE_CHOICES },
  ] as const;

  focusSearch(): void {
    this.searchBox().focus();
  }

  protected choose(filter: keyof FilterState, value: string): void {
    void this.store.apply({ [filter]: value });
  }
}
