/*
 * Searches the print history on two paths. Typed text goes to the server after a short pause, and
 * the rows that come back replace the history in the page's store. The outcome choice is applied
 * here to the rows already held, so changing it sends no request. Both combine in the filtered
 * list.
 */
import { computed, inject, Injectable, signal } from '@angular/core';
import { MOST_LISTED_PRINTS } from '#common/labels/job-records';
import { BarcodeCenterClient } from '#screens/shared/clients/barcode-center-client';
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

  readonly historyQuery = signal('');
  readonly historySuccess = signal<'' | '1' | '0'>('');
  /** Older prints than those listed exist. */
  readonly isCut = computed(() => this.center.history().length >= MOST_LISTED_PRINTS);
  readonly filteredHistory = computed(() => {
    const success = this.historySuccess();
    // Compares as text, so a numeric 1 matches '1'; a boolean would become 'true' and match
    // neither choice.
    return this.center.history().filter((row) => success === '' || success === String(row.success));
  });

  handleSearch(text: string): void {
    this.historyQuery.set(text);
    this.searchTimer.after(SEARCH_DELAY_MS, () => this.search(text));
  }

  private search(text: string): Promise<void> {
    // The printed-label search writes this same signal, so it holds the latest text of either
    // search.
    this.center.searchedText.set(text);
    return this.searching.run(
      () => this.client.getHistory(text),
      (rows) => this.center.history.set(rows),
      (failure) => this.center.feedback.fail(failure, 'Barcode search failed.'),
    );
  }
}
