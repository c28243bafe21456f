import { computed, inject, Injectable, signal } from '@angular/core';
import { type LookupCandidate, MOST_SEARCH_RESULTS } from '#common/sales/lookup-candidate';
import { PosLookupService } from '#screens/shared/clients/pos-lookup-service';
import { LatestRequest } from '#screens/shared/state/latest-request';
import { Timer } from '#screens/shared/state/timer';
import { isScannedNumber } from './half-typed-code';

const SHORTEST_TEXT = 2;
const TYPING_PAUSE_MS = 200;

/** The list of products under the scan field. */
@Injectable()
export class ProductSearch {
  private readonly lookup = inject(PosLookupService);
  private readonly timer = new Timer();
  private readonly request = new LatestRequest();
  private answered = Promise.withResolvers<void>();
  private sent: Promise<LookupCandidate[]> | null = null;
  private text = '';

  readonly searchVisible = signal(false);
  readonly lookupBusy = signal(false);
  readonly searchResults = signal<LookupCandidate[]>([]);
  readonly selectedSearchIndex = signal(0);
  readonly isCut = computed(() => this.searchResults().length >= MOST_SEARCH_RESULTS);
  /** None while searching, so that Enter never picks a result of an earlier text. */
  readonly highlighted = computed(() => this.searchResults().at(this.selectedSearchIndex()));

  scheduleSearch(text: string): void {
    this.hide();
    if (text.length < SHORTEST_TEXT) {
      return;
    }
    this.answered = Promise.withResolvers();
    this.searchVisible.set(true);
    this.lookupBusy.set(true);
    this.text = text;
    this.timer.after(TYPING_PAUSE_MS, () =>
      this.request.run(
        () => (this.sent = this.lookup.searchProducts(text)),
        (results) => this.show(results),
        () => this.show([]),
      ),
    );
  }

  untilAnswered(): Promise<void> {
    return this.answered.promise;
  }

  /**
   * What Enter picks, also from a list that is still on its way, or not asked for yet. Nobody sees that one, and a code
   * that was not found must not sell what merely resembles it.
   */
  pick(): () => Promise<LookupCandidate | undefined> {
    const { sent, text } = this;
    const highlighted = this.highlighted();
    if (!this.lookupBusy()) {
      return async () => highlighted;
    }
    return async () => {
      const results = sent ?? (isScannedNumber(text) ? [] : this.lookup.searchProducts(text));
      return (await Promise.resolve(results).catch(() => [])).at(0);
    };
  }

  show(results: LookupCandidate[]): void {
    this.searchResults.set(results);
    this.selectedSearchIndex.set(0);
    this.searchVisible.set(true);
    this.endWait();
  }

  hide(): void {
    this.timer.cancel();
    this.request.cancel();
    this.searchResults.set([]);
    this.searchVisible.set(false);
    this.endWait();
  }

  moveHighlight(step: 1 | -1): void {
    const count = this.searchResults().length;
    if (count > 0) {
      this.selectedSearchIndex.update((index) => (index + step + count) % count);
    }
  }

  private endWait(): void {
    this.lookupBusy.set(false);
    this.sent = null;
    this.answered.resolve();
  }
}
