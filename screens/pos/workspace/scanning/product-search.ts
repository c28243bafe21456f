import { computed, inject, Injectable, signal } from '@angular/core';
import { wordsOf } from '#common/catalogue/name-words';
import { type LookupCandidate, MOST_SEARCH_RESULTS } from '#common/sales/lookup-candidate';
import { PosLookupService } from '#screens/shared/clients/pos-lookup-service';
import { LatestRequest } from '#screens/shared/state/latest-request';
import { Timer } from '#screens/shared/state/timer';
import { PosWorkspaceStore } from '../bills/pos-workspace-store';
import { isShortNumber } from './half-typed-code';

const SHORTEST_TEXT = 2;
const TYPING_PAUSE_MS = 200;
const NONE = -1;

/** The list of products under the scan field. */
@Injectable()
export class ProductSearch {
  private readonly store = inject(PosWorkspaceStore);
  private readonly lookup = inject(PosLookupService);
  private readonly timer = new Timer();
  private readonly request = new LatestRequest();
  private answered = Promise.withResolvers<void>();
  /** The bill whose text is searched for. The list goes with it. */
  private readonly billId = signal('');

  readonly searchVisible = computed(() => this.billId() === this.store.activeSessionId());
  readonly lookupBusy = signal(false);
  readonly searchResults = signal<LookupCandidate[]>([]);
  readonly selectedSearchIndex = signal(0);
  readonly isCut = computed(() => this.searchResults().length >= MOST_SEARCH_RESULTS);
  /** None while searching, so that Enter never picks a result of an earlier text. */
  readonly highlighted = computed(() =>
    this.searchVisible() ? this.searchResults()[this.selectedSearchIndex()] : undefined,
  );

  scheduleSearch(text: string): void {
    this.hide();
    if (text.length < SHORTEST_TEXT) {
      return;
    }
    this.answered = Promise.withResolvers();
    this.billId.set(this.store.activeSessionId());
    this.lookupBusy.set(true);
    this.timer.after(TYPING_PAUSE_MS, () =>
      this.request.run(
        () => this.find(text),
        (results) => this.fill(text, results),
        () => this.fill(text, []),
      ),
    );
  }

  /** A short number is the design in a product's name, else the garment whose barcode has zeros before it. */
  async find(text: string): Promise<LookupCandidate[]> {
    const products = await this.lookup.searchProducts(text);
    const heldItemIds = this.store.reservedProductItemIds();
    const garment = isShortNumber(text) ? await this.lookup.lookupBarcode(text, heldItemIds) : null;
    if (!garment) {
      return products;
    }
    const found = [garment, ...products.filter(({ skuId }) => skuId !== garment.skuId)];
    return found.toSorted((one, other) => Number(isDesign(other, text)) - Number(isDesign(one, text)));
  }

  untilAnswered(): Promise<void> {
    return this.answered.promise;
  }

  show(text: string, results: LookupCandidate[]): void {
    this.billId.set(this.store.activeSessionId());
    this.fill(text, results);
  }

  hide(): void {
    this.timer.cancel();
    this.request.cancel();
    this.searchResults.set([]);
    this.billId.set('');
    this.endWait();
  }

  moveHighlight(step: 1 | -1): void {
    const count = this.searchResults().length;
    if (count > 0) {
      this.selectedSearchIndex.update((index) => (Math.max(index, step === 1 ? NONE : 0) + step + count) % count);
    }
  }

  /** Of a short number nothing is chosen before an arrow key was pressed. */
  private fill(text: string, results: LookupCandidate[]): void {
    this.searchResults.set(results);
    this.selectedSearchIndex.set(isShortNumber(text) ? NONE : 0);
    this.endWait();
  }

  private endWait(): void {
    this.lookupBusy.set(false);
    this.answered.resolve();
  }
}

/** Shops name their garments by the maker's number, as in "1021 Kurti". */
export function isDesign({ productName }: LookupCandidate, number: string): boolean {
  return wordsOf(productName).includes(number);
}
