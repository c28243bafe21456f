import { Component, inject } from '@angular/core';
import { ActivatedRoute, Router, RouterLink, RouterLinkActive } from '@angular/router';
import { FigurePipe } from '#screens/shared/format/amount-pipes';
import { latinKey } from '#screens/shared/ui/latin-key';
import { listenToWindowKeys } from '#screens/shared/ui/window-keys';
import { UI_KIT } from '#screens/shared/ui-kit';
import { BarcodeCenterStore, type SubPage } from './barcode-center-store';
import { HistoryFilter } from './history/history-filter';
import { PrintHistory } from './history/print-history';
import { PendingLabels } from './pending/pending-labels';
import { PendingLabelsStore } from './pending/pending-labels-store';
import { DuplicateDialog } from './printed/duplicate-dialog';
import { DuplicateStore } from './printed/duplicate-store';
import { PrintedLabels } from './printed/printed-labels';
import { PrintedLabelsStore } from './printed/printed-labels-store';
import { ExecutionStore } from './printing/execution-store';
import { LabelPrintStore } from './printing/label-print-store';
import { PrintConfirmation } from './printing/print-confirmation';

const HEADERS: Record<SubPage, { heading: string; subheading: string }> = {
  queue: { heading: 'Pending Labels', subheading: 'Labels waiting to be printed' },
  search: { heading: 'Search Labels', subheading: 'Find a product or barcode and print a duplicate' },
  history: { heading: 'Print History', subheading: 'Review completed and failed label prints' },
};

@Component({
  selector: 'app-barcode-center-page',
  imports: [
    UI_KIT,
    FigurePipe,
    RouterLink,
    RouterLinkActive,
    DuplicateDialog,
    PendingLabels,
    PrintConfirmation,
    PrintedLabels,
    PrintHistory,
  ],
  providers: [
    BarcodeCenterStore,
    DuplicateStore,
    ExecutionStore,
    HistoryFilter,
    LabelPrintStore,
    PendingLabelsStore,
    PrintedLabelsStore,
  ],
  templateUrl: './barcode-center-page.html',
  styleUrl: './barcode-center-page.css',
  host: { class: 'om-page om-page--fill' },
})
export class BarcodeCenterPage {
  private readonly router = inject(Router);

  protected readonly store = inject(BarcodeCenterStore);
  protected readonly pending = inject(PendingLabelsStore);
  protected readonly print = inject(LabelPrintStore);
  protected readonly duplicates = inject(DuplicateStore);
  protected readonly headers = HEADERS;

  constructor() {
    const path = inject(ActivatedRoute).snapshot.url.at(-1)?.path;
    this.store.subPage.set(path === 'search' || path === 'history' ? path : 'queue');
    void this.store.refresh();
    listenToWindowKeys((event) => {
      const action = this.shortcutFor(event);
      if (action) {
        event.preventDefault();
        void action();
      }
    });
  }

  private shortcutFor(event: KeyboardEvent): (() => Promise<unknown>) | undefined {
    const { key, ctrlKey, shiftKey } = event;
    if (key === 'F5') {
      return () => this.store.refresh();
    }
    if (key === 'F3') {
      return () => this.router.navigateByUrl('/barcode-center/search');
    }
    if (ctrlKey && latinKey(event).toLowerCase() === 'p') {
      return () => (shiftKey ? this.print.printAll() : this.print.openPrint());
    }
    return undefined;
  }
}
