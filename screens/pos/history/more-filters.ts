import { Component, inject } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import { SalesHistoryStore } from './sales-history-store';

@Component({
  selector: 'app-more-filters',
  imports: [UI_KIT],
  templateUrl: './more-filters.html',
  styles: `
    app-field {
      flex: 1 1 84px;
    }
    .name {
      flex-basis: 120px;
    }
    .om-check {
      height: var(--om-control);
      margin-inline: var(--om-space-1);
    }
  `,
})
export class MoreFilters {
  protected readonly store = inject(SalesHistoryStore);
  protected readonly gstRates = [0, 5, 18, 40];
}
