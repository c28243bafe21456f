/*
 * Hands the page's store and the history filter to its template and keeps no state itself; it
 * provides neither, so an injector above it must provide HistoryFilter.
 */
import { Component, inject } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import { BarcodeCenterStore } from '../barcode-center-store';
import { HistoryFilter } from './history-filter';

@Component({
  selector: 'app-print-history',
  imports: [UI_KIT],
  templateUrl: './print-history.html',
  styles: 'app-virtual-table { flex: 1 0 200px; contain: size; } .cut { padding: var(--om-space-3); }',
  host: { class: 'om-card om-stack om-gap-0' },
})
export class PrintHistory {
  protected readonly center = inject(BarcodeCenterStore);
  protected readonly filter = inject(HistoryFilter);
}
