import { inject, Injectable } from '@angular/core';
import { scannedBarcode } from '#common/barcodes/scanned-barcode';
import type { BarcodeMatch, LookupCandidate } from '#common/sales/lookup-candidate';
import { PosLookupService } from '#screens/shared/clients/pos-lookup-service';
import { LatestRequest } from '#screens/shared/state/latest-request';
import { Timer } from '#screens/shared/state/timer';
import { PosWorkspaceStore } from '../bills/pos-workspace-store';
import { UnbilledGoods } from '../bills/unbilled-goods';
import { Counter } from '../frame/counter';
import { InputQueue } from '../frame/input-queue';
import { DATABASE_UNAVAILABLE, PosMessages } from '../frame/pos-messages';
import { TillFocus } from '../frame/till-focus';
import { isScannedNumber, mayBeHalfTyped } from './half-typed-code';
import { ProductSearch } from './product-search';
import { ScannedItems } from './scanned-items';

const SHORTEST_BARCODE = 6;
const TYPING_PAUSE_MS = 160;

/** A text that was entered. */
interface Entry {
  text: string;
  /** A scanner sent it, or it is a code that was read off a label. */
  isScan: boolean;
  /** The product that was highlighted on the screen. */
  choice: LookupCandidate | undefined;
  /** The bill that it was for. */
  billId: string;
}

/**
 * The scan field. Enter empties it at once and lines its text up behind the earlier scans, so that a scanner which is
 * faster than the lookups loses nothing and its items land in order. What was scanned is then on the bill or named below
 * it; a typed text that adds nothing comes back, selected.
 */
@Injectable()
export class ScanFlow {
  private readonly store = inject(PosWorkspaceStore);
  private readonly lookup = inject(PosLookupService);
  private readonly search = inject(ProductSearch);
  private readonly items = inject(ScannedItems);
  private readonly unbilled = inject(UnbilledGoods);
  private readonly counter = inject(Counter);
  private readonly queue = inject(InputQueue);
  private readonly messages = inject(PosMessages);
  private readonly focus = inject(TillFocus);
  private readonly exactTimer = new Timer();
  private readonly exactRequest = new LatestRequest();
  /** What a scanner without an Enter has left in the scan field. */
  private leftCode = '';
  /** The missed scan whose products are listed under the scan field. */
  private listed: { id: string; code: string } | null = null;

  updateScan(text: string): void {
    this.store.updateInput(text);
    if (this.listed?.code && text.trim() !== this.listed.code) {
      this.listed = null;
    }
    this.scheduleExactBarcodeLookup(text.trim());
    this.search.scheduleSearch(text.trim());
  }

  updateScanQuantity(text: string): void {
    this.store.updateQuantity(Number(text));
  }

  /** What was typed. */
  async submitScan(): Promise<void> {
    const text = this.scanText();
    if (!text) {
      return;
    }
    const choice = this.search.highlighted();
    if (this.unbilled.isCash(text)) {
      this.messages.warn(`No payment is open. If ${text} is a code, press Enter again.`);
      this.focus.focusScan(true);
      return;
    }
    // The text that came back is tried again.
    this.settleListed();
    await this.lineUp({ text, isScan: !choice && isScannedNumber(text), choice });
  }

  async takeScan(code: string): Promise<void> {
    await this.lineUp({ text: code.trim(), isScan: true, choice: undefined });
  }

  /** It came without an Enter, perhaps behind another such code that found nothing. */
  noteBurst(code: string): void {
    if (this.leftCode && this.scanText() === this.leftCode + code) {
      void this.takeScan(this.leftCode);
      this.updateScan(code);
    }
    this.leftCode = code.trim();
  }

  /** What is done next counts for the bill that the code belongs to. */
  takeLeftCode(): void {
    if (this.leftCode && this.scanText() === this.leftCode) {
      void this.takeScan(this.leftCode);
    }
  }

  /** A dialog names the garment that it asks about. The cashier counter scans the numbers of bills. */
  noteTurnedAway(code: string, billId?: string): void {
    const named = this.items.statusScanDialog()?.item.barcode ?? '';
    if (!scannedBarcode(code, [named]) && !isCreditSlip(code) && !this.counter.isCashierCounter()) {
      this.store.noteMissedScan(code, { billId });
    }
  }

  selectSearchResult(candidate = this.search.highlighted()): void {
    const isAdded = candidate !== undefined && this.items.applyCandidate(candidate);
    if (isAdded) {
      this.declineProducts();
    }
    this.focus.focusScan(!isAdded);
  }

  declineProducts(): void {
    this.settleListed();
    this.closeSearch();
  }

  closeSearch({ keepText = false } = {}): void {
    this.cancelExactLookup();
    this.search.hide();
    this.listed = null;
    if (!keepText) {
      this.leftCode = '';
      this.store.updateInput('');
    }
  }

  private async lineUp(entry: Omit<Entry, 'billId'>): Promise<void> {
    this.closeSearch();
    this.focus.focusScan();
    const billId = this.store.activeSessionId();
    const step = () => this.lookUp({ ...entry, billId }).catch((failure: unknown) => this.fail(entry.text, failure));
    await this.queue.lineUp(step);
  }

  private settleListed(): void {
    this.store.settleMissedScans(({ id }) => id === this.listed?.id);
  }

  private async lookUp(entry: Entry): Promise<void> {
    const { text, isScan, choice, billId } = entry;
    const match = await this.lookupBarcode(text);
    const isExact = match !== null && (isScan || isWholeBarcode(text, match));
    const products = isExact ? [] : choice ? [choice] : await this.lookup.searchProducts(text);
    // A list that nobody has seen sells nothing unless it leaves no choice, and a code never sells what resembles it.
    const product = isScan || products.length > 1 ? undefined : products[0];
    if (this.queue.turnsScanAway()) {
      this.noteTurnedAway(text, billId);
    } else if (match && (products.length === 0 || product?.skuId === match.skuId)) {
      this.takeMatch(text, match);
    } else if (!product || !this.items.applyCandidate(product)) {
      this.offer(entry, choice ? await this.lookup.searchProducts(text) : products);
    }
  }

  private takeMatch(text: string, match: BarcodeMatch): void {
    const isOnBill = this.items.handleExactScan(match);
    if (match.matchedProductItemId && match.barcodeType !== 'SHARED') {
      // There is one such garment, however often a silent till was shown it.
      this.store.settleMissedScans((scan) => scan.text === text);
    }
    if (!isOnBill) {
      // The books can be behind the shelf, and the goods in the customer's bag all the same.
      this.miss(text);
    }
  }

  private offer({ text, isScan }: Entry, products: LookupCandidate[]): void {
    if (products.length > 0) {
      this.showList(text, products);
      this.listed = { id: this.miss(text, products), code: isScan ? text : '' };
    } else if (isCreditSlip(text)) {
      const key = this.counter.shortcutLabel('EXCHANGE');
      this.messages.warn(`This is a store-credit slip. Press ${key} for Exchange, and apply it under "Apply Credit".`);
    } else {
      this.messages.warn('Barcode not found.');
      if (isScan) {
        this.miss(text);
      } else {
        this.showList(text, products);
      }
    }
  }

  /** Selected, it keeps a quantity that is typed next from the line before it. */
  private miss(text: string, products: LookupCandidate[] = []): string {
    const scanId = this.store.noteMissedScan(text, { offered: products.map(({ skuId }) => skuId) });
    this.store.selectRow(scanId);
    return scanId;
  }

  private fail(text: string, failure: unknown): void {
    this.miss(text);
    this.messages.failToRead(failure, DATABASE_UNAVAILABLE);
  }

  /** Not over a text that has been typed since. Selected, the text gives way to a scan and to Space. */
  private showList(text: string, products: LookupCandidate[]): void {
    if (!this.scanText()) {
      this.store.updateInput(text);
      this.focus.focusScan(true);
      this.search.show(products);
    }
  }

  private scheduleExactBarcodeLookup(text: string): void {
    this.cancelExactLookup();
    if (text.length < SHORTEST_BARCODE || !/\d/.test(text)) {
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
      void this.takeScan(text);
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

function isCreditSlip(code: string): boolean {
  return /EXC\d/i.test(code);
}

/** Fewer digits than that mean the highlighted product rather than a barcode which ends in them after its zeros. */
function isWholeBarcode(text: string, match: BarcodeMatch): boolean {
  return match.barcode === text || !mayBeHalfTyped(text);
}
