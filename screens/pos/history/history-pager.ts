import { Component, inject } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { PageTurner } from '#screens/shared/table/page-turner';
import { SalesHistoryStore } from './sales-history-store';

/** Unlike the shared pager it is always shown, with the count of bills. */
@Component({
  selector: 'app-history-pager',
  imports: [FormsModule, PageTurner],
  templateUrl: './history-pager.html',
  styles: `
    :host {
      padding: var(--om-space-2) var(--om-space-4);
      border-top: 1px solid var(--om-border);
    }
    select {
      width: 72px;
      margin-right: var(--om-space-2);
    }
  `,
  host: { class: 'om-row om-gap-1 om-small', role: 'navigation', 'aria-label': 'Pages' },
})
export class HistoryPager {
  protected readonly store = inject(SalesHistoryStore);
  protected readonly pageSizes = [50, 100, 250];
}
