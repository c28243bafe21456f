import { inject, Injectable } from '@angular/core';
import type { BarcodeMatch, LookupCandidate } from '#common/sales/lookup-candidate';
import { PosLookupService } from '#screens/shared/clients/pos-lookup-service';
import { LatestRequest } from '#screens/shared/state/latest-request';
import { Timer } from '#screens/shared/state/timer';
import { PosWorkspaceStore } from '../bills/pos-workspace-store';
import { InputQueue } from '../frame/input-queue';
import { DATABASE_UNAVAILABLE, PosMessages } from '../frame/pos-messages';
import { TillFocus } from '../frame/till-focus';
import { mayBeHalfTyped } from './half-typed-code';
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
    const highlighted = this.search.highlighted();
    if (!text) {
      return;
    }
    this.closeSearch();
    this.focus.focusScan();
    await this.queue.lineUp(() => this.lookUp(text, highlighted));
  }

  selectSearchResult(candidate = this.search.highlighted()): void {
    const isAdded = candidate !== undefined && this.items.applyCandidate(candidate);
    if (isAdded) {
      this.closeSearch();
    }
    this.focus.focusScan(!isAdded);
  }

  closeSearch({ keepText = false } = {}): void {
    this.cancelExactLookup();
    this.search.hide();
    if (!keepText) {
      this.store.updateInput('');
    }
  }

  private async lookUp(text: string, highlighted: LookupCandidate | undefined): Promise<void> {
    try {
      const match = await this.lookupBarcode(text);
      if (this.queue.turnsScanAway()) {
        return;
      }
      if (match && !isLikelierMeant(highlighted, match, text)) {
        this.items.handleExactScan(match);
      } else if (!highlighted) {
        this.offerProducts(text, await this.lookup.searchProducts(text));
      } else if (!this.items.applyCandidate(highlighted)) {
        this.giveBack(text, true);
      }
    } catch (failure) {
      this.messages.fail(failure, DATABASE_UNAVAILABLE);
      this.giveBack(text, true);
    }
  }

  private offerProducts(text: string, results: LookupCandidate[]): void {
    if (results.length === 0) {
      this.messages.warn('Barcode not found.');
    }
    if (this.giveBack(text, results.length === 0)) {
      this.search.show(results);
    }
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
    this.exactTimer.after(TYPING_PAUSE_MS, () =>
      this.exactRequest.run(
        () => this.lookupBarcode(text),
        (match) => this.takeTypedMatch(text, match),
        () => undefined,
      ),
    );
  }

  private takeTypedMatch(text: string, match: BarcodeMatch | null): void {
    if (match && this.scanText() === text && isWholeBarcode(text, match)) {
      this.closeSearch();
      void this.queue.lineUp(() => this.lookUp(text, undefined));
    }
  }

  private cancelExactLookup(): void {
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

/** Whether a few typed digits mean the highlighted product, and not the barcode that ends in them after its zeros. */
function isLikelierMeant(highlighted: LookupCandidate | undefined, match: BarcodeMatch, text: string): boolean {
  return highlighted !== undefined && highlighted.skuId !== match.skuId && !isWholeBarcode(text, match);
}

function isWholeBarcode(text: string, match: BarcodeMatch): boolean {
  return match.barcode === text || !mayBeHalfTyped(text);
}
