import { computed, inject, Injectable, signal } from '@angular/core';
import { MOST_LISTED_PRINTS, type PrintHistoryRow } from '#common/labels/job-records';
import { BarcodeCenterClient } from '#screens/shared/clients/barcode-center-client';
import { failureText } from '#screens/shared/format/failure-text';
import { LatestRequest } from '#screens/shared/state/latest-request';
import { Timer } from '#screens/shared/state/timer';
import { BarcodeCenterStore } from '../barcode-center-store';

const SEARCH_DELAY_MS = 250;

/** Narrows the print history by a text and by the outcome of the print. */
@Injectable()
export class HistoryFilter {
  private readonly client = inject(BarcodeCenterClient);
  private readonly center = inject(BarcodeCenterStore);
  private readonly searchTimer = new Timer();
  private readonly searching = new LatestRequest();
  /** What the core found among all prints, older ones included. */
  private readonly found = signal<readonly PrintHistoryRow[] | null>(null);
  private readonly listed = computed(() => this.found() ?? this.center.history());
  private readonly searchTexts = computed(() =>
    this.listed().map((row) =>
      [row.product_name, row.barcode, row.barcode_id, row.template_id, row.printer_id, row.reason]
        .join('\n')
        .toLowerCase(),
    ),
  );

  readonly historyQuery = signal('');
  readonly historySuccess = signal<'' | '1' | '0'>('');
  /** Older prints than those listed exist. */
  readonly isCut = computed(() => this.listed().length >= MOST_LISTED_PRINTS);
  readonly filteredHistory = computed(() => {
    const term = this.historyQuery().trim().toLowerCase();
    const success = this.historySuccess();
    const texts = this.searchTexts();
    return this.listed().filter(
      (row, position) => texts[position]?.includes(term) && (success === '' || success === String(row.success)),
    );
  });

  handleSearch(text: string): void {
    this.historyQuery.set(text);
    this.searching.cancel();
    this.searchTimer.cancel();
    this.found.set(null);
    if (text.trim() && this.isCut()) {
      this.searchTimer.after(SEARCH_DELAY_MS, () => this.searchAll(text));
    }
  }

  private searchAll(text: string): Promise<void> {
    return this.searching.run(
      () => this.client.getHistory(text),
      (rows) => this.found.set(rows),
      (failure) => this.center.notify('danger', failureText(failure, 'Barcode search failed.')),
    );
  }
}
