import { inject, Injectable } from '@angular/core';
import type { BarcodeMatch, LookupCandidate } from '#common/sales/lookup-candidate';
import { PosLookupService } from '#screens/shared/clients/pos-lookup-service';
import { LatestRequest } from '#screens/shared/state/latest-request';
import { Timer } from '#screens/shared/state/timer';
import { PosWorkspaceStore } from '../bills/pos-workspace-store';
import { InputQueue } from '../frame/input-queue';
import { DATABASE_UNAVAILABLE, PosMessages } from '../frame/pos-messages';
import { TillFocus } from '../frame/till-focus';
import { isScannedNumber, mayBeHalfTyped } from './half-typed-code';
import { ProductSearch } from './product-search';
import { ScannedItems } from './scanned-items';

const SHORTEST_BARCODE = 6;
const TYPING_PAUSE_MS = 160;

/**
 * The scan field. Enter empties it at once and lines its text up behind the earlier scans, so that a scanner which is
 * faster than the lookups loses nothing and its items land in order. A text that adds nothing comes back, selected.
 */
@Injectable()
export class ScanFlow {
  private readonly store = inject(PosWorkspaceStore);
  private readonly lookup = inject(PosLookupService);
  private readonly search = inject(ProductSearch);
  private readonly items = inject(ScannedItems);
  private readonly queue = inject(InputQueue);
  private readonly messages = inject(PosMessages);
  private readonly focus = inject(TillFocus);
  private readonly exactTimer = new Timer();
  private readonly exactRequest = new LatestRequest();
  /** Stands in the scan field, and may yet prove to be a whole barcode. */
  private awaitedBarcode = '';
  /** What was offered on a bill for a submitted text, until something is chosen or the list is closed. */
  private offer: { billId: string; text: string; products: readonly LookupCandidate[] } | null = null;

  updateScan(text: string): void {
    this.store.updateInput(text);
    this.scheduleExactBarcodeLookup(text.trim());
    this.search.scheduleSearch(text.trim());
  }

  updateScanQuantity(text: string): void {
    this.store.updateQuantity(Number(text));
  }

  async submitScan(): Promise<void> {
    const text = this.scanText();
    if (!text) {
      return;
    }
    const pick = this.search.pick();
    this.closeSearch();
    this.focus.focusScan();
    await this.lineUpScan(text, pick);
  }

  /** A scanner that sends no Enter may be followed by a command at once. */
  lineUpTypedBarcode(): void {
    const text = this.awaitedBarcode;
    if (text) {
      this.cancelExactLookup();
      void this.queue.lineUp(() =>
        this.lookupBarcode(text).then(
          (match) => this.takeTypedMatch(text, match),
          (failure: unknown) => {
            this.store.settleMissedScans(text);
            this.miss(text, failure);
          },
        ),
      );
    }
  }

  /** What could not be looked up may be in the customer's bag. */
  refusesPayment(): boolean {
    if (this.offer?.products.length) {
      this.settleOffer(null);
    }
    const missed = this.store.activeSession().missedScans.join(', ');
    if (missed) {
      this.messages.warn(`Not on this bill: ${missed}. Scan again, or press Esc to leave it off.`);
      // The keys that follow were meant for the payment. Enter must not submit the missed scan again.
      this.closeSearch();
      this.queue.dropHeld();
      this.focus.focusScan();
    }
    return missed !== '';
  }

  /** Whoever scans on behind a question about one garment means the others for the same bill. */
  noteTurnedAway(code: string): void {
    if (this.items.isAsking() && code !== this.items.statusScanDialog()?.item.barcode) {
      this.store.noteMissedScan(code);
    }
  }

  selectSearchResult(candidate = this.search.highlighted()): void {
    const isAdded = candidate !== undefined && this.items.applyCandidate(candidate);
    if (isAdded) {
      this.offer = null;
      this.closeSearch();
    }
    this.focus.focusScan(!isAdded);
  }

  declineProducts(): void {
    this.offer = null;
    this.closeSearch();
  }

  closeSearch({ keepText = false } = {}): void {
    this.cancelExactLookup();
    this.search.hide();
    if (!keepText) {
      this.store.updateInput('');
    }
  }

  /** A scan that was missed before is in the queue again. If that fails too, it is noted anew. */
  private lineUpScan(text: string, pick?: () => Promise<LookupCandidate | undefined>): Promise<void> {
    this.store.settleMissedScans(text);
    return this.queue.lineUp(() => this.lookUp(text, pick));
  }

  private async lookUp(text: string, pick?: () => Promise<LookupCandidate | undefined>): Promise<void> {
    try {
      const match = await this.lookupBarcode(text);
      const product = match && isWholeBarcode(text, match) ? undefined : await pick?.();
      if (match?.matchedProductItemId && match.barcodeType !== 'SHARED') {
        // There is one such unit, however often a silent till was shown it.
        this.store.dismissMissedScans(text);
      }
      if (this.queue.turnsScanAway()) {
        this.noteTurnedAway(text);
        return;
      }
      const exact = match && (!product || product.skuId === match.skuId) ? match : null;
      const found = exact ?? product;
      if (!found) {
        this.offerProducts(text, await this.lookup.searchProducts(text));
      } else if (exact ? this.items.handleExactScan(exact) : this.items.applyCandidate(found)) {
        this.settleOffer(found.skuId);
      } else if (exact) {
        // The books can be behind the shelf, and the goods in the customer's bag all the same.
        this.store.noteMissedScan(text);
        this.giveBack(text, true);
      } else {
        this.offerProducts(text, await this.lookup.searchProducts(text), true);
      }
    } catch (failure) {
      this.miss(text, failure);
    }
  }

  private miss(text: string, failure: unknown): void {
    this.store.noteMissedScan(text);
    this.messages.failToRead(failure, DATABASE_UNAVAILABLE);
    this.giveBack(text, true);
  }

  private offerProducts(text: string, results: LookupCandidate[], select = results.length === 0): void {
    if (results.length === 0) {
      this.messages.warn('Barcode not found.');
    }
    this.offer = { billId: this.store.activeSessionId(), text, products: results };
    // Keys that wait already will hide the message before anybody reads it.
    if (results.length === 0 && this.queue.isHolding) {
      this.settleOffer(null);
    }
    if (this.giveBack(text, select)) {
      this.search.show(results);
    }
  }

  /** The next step closes a list, or a "not found", that a hurried cashier never saw. */
  private settleOffer(addedSkuId: string | null): void {
    if (this.offer?.billId !== this.store.activeSessionId()) {
      return;
    }
    const { text, products } = this.offer;
    const isUnsettled =
      products.length > 0 ? products.every(({ skuId }) => skuId !== addedSkuId) : isScannedNumber(text);
    if (isUnsettled) {
      this.store.noteMissedScan(text);
    }
    this.offer = null;
  }

  /** Not over a text that has been typed since. */
  private giveBack(text: string, select: boolean): boolean {
    if (this.scanText()) {
      return false;
    }
    this.store.updateInput(text);
    this.focus.focusScan(select);
    return true;
  }

  private scheduleExactBarcodeLookup(text: string): void {
    this.cancelExactLookup();
    if (text.length < SHORTEST_BARCODE) {
      return;
    }
    this.awaitedBarcode = text;
    this.exactTimer.after(TYPING_PAUSE_MS, () =>
      this.exactRequest.run(
        () => this.lookupBarcode(text),
        (match) => this.takeTypedMatch(text, match),
        () => undefined,
      ),
    );
  }

  private takeTypedMatch(text: string, match: BarcodeMatch | null): void {
    this.awaitedBarcode = '';
    if (match && this.scanText() === text && isWholeBarcode(text, match)) {
      this.closeSearch();
      void this.lineUpScan(text);
    }
  }

  private cancelExactLookup(): void {
    this.awaitedBarcode = '';
    this.exactTimer.cancel();
    this.exactRequest.cancel();
  }

  private lookupBarcode(text: string): Promise<BarcodeMatch | null> {
    return this.lookup.lookupBarcode(text, this.store.reservedProductItemIds());
  }

  private scanText(): string {
    return this.store.activeSession().scanInput.trim();
  }
}

/** Fewer digits than that mean the highlighted product rather than a barcode which ends in them after its zeros. */
function isWholeBarcode(text: string, match: BarcodeMatch): boolean {
  return match.barcode === text || !mayBeHalfTyped(text);
}
