import { Component, ElementRef, inject, viewChild } from '@angular/core';
import { ActivatedRoute, type ParamMap, Router } from '@angular/router';
import { RETURN_ROW_PREFIX, type SalesHistoryRow } from '#common/sales/sales-history';
import { injectPlaceInHistory } from '#screens/shared/state/place-in-history';
import { latinKey } from '#screens/shared/ui/latin-key';
import { UI_KIT } from '#screens/shared/ui-kit';
import { injectAfterRender } from '#screens/shared/ui/focus';
import { HistoryFilterBar } from './history-filter-bar';
import { readFilterState } from './history-filters';
import { HistoryPager } from './history-pager';
import { HistoryTable } from './history-table';
import { SaleReprint } from './sale-reprint';
import { SalesExport } from './sales-export';
import { SalesHistoryStore } from './sales-history-store';
import { ShiftReconciliation } from './shift-reconciliation';

const HAS_OWN_ENTER = 'button, tr, app-date-picker, input:not([type="checkbox"])';

@Component({
  selector: 'app-sales-history',
  imports: [UI_KIT, HistoryFilterBar, HistoryPager, HistoryTable, ShiftReconciliation],
  providers: [SalesHistoryStore, SalesExport],
  templateUrl: './sales-history-page.html',
  styleUrl: './sales-history-page.css',
  host: { class: 'om-page', tabindex: '-1', '(document:keydown)': 'pressKey($event)' },
})
export class SalesHistoryPage {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly router = inject(Router);
  private readonly keepPlace = injectPlaceInHistory();
  private readonly reprints = inject(SaleReprint);
  private readonly afterRender = injectAfterRender();
  private readonly filterBar = viewChild.required(HistoryFilterBar);
  private readonly table = viewChild.required(HistoryTable);

  protected readonly store = inject(SalesHistoryStore);
  protected readonly salesExport = inject(SalesExport);

  constructor() {
    void this.load(inject(ActivatedRoute).snapshot.queryParamMap);
    // Takes the focus from the sidebar, so that the arrow keys work at once.
    this.afterRender(() => this.host.focus({ preventScroll: true }));
  }

  protected open(row: SalesHistoryRow | undefined): void {
    if (row) {
      const history = JSON.stringify(this.store.filterState());
      const queryParams = { history, pageSize: this.store.pageSize(), row: row.id };
      this.keepPlace(queryParams);
      void this.router.navigate(['/sales', row.detail_sale_id || row.id], { queryParams });
    }
  }

  protected pressKey(event: KeyboardEvent): void {
    const { target } = event;
    if (!(target instanceof Element) || !(target === document.body || this.host.contains(target))) {
      return;
    }
    const command = event.ctrlKey || event.metaKey ? latinKey(event).toLowerCase() : '';
    const selected = this.store.selected();
    if (command === 'f') {
      this.filterBar().focusSearch();
    } else if (command === 'p' && selected && this.reprints.canReprint()) {
      void this.reprints.reprint(selected.id.replace(RETURN_ROW_PREFIX, ''));
    } else if (target.matches('select')) {
      return;
    } else if (event.key === 'ArrowDown' || event.key === 'ArrowUp') {
      this.moveSelection(event.key === 'ArrowDown' ? 1 : -1, target.matches('tr'));
    } else if (event.key === 'Enter' && !target.closest(HAS_OWN_ENTER)) {
      this.open(selected);
    } else {
      return;
    }
    event.preventDefault();
  }

  /** A visit to a bill brings back what `open` sent along. */
  private async load(query: ParamMap): Promise<void> {
    const rowId = query.get('row');
    this.store.pageSize.update((pageSize) => Number(query.get('pageSize')) || pageSize);
    await this.store.apply(readFilterState(query.get('history')), rowId);
    if (rowId) {
      this.afterRender(() => this.table().showSelected(false));
    }
  }

  private moveSelection(step: number, takeFocus: boolean): void {
    this.store.moveSelection(step);
    this.afterRender(() => this.table().showSelected(takeFocus));
  }
}
