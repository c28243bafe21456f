import { inject, Injectable } from '@angular/core';
import { scannedBarcode } from '#common/barcodes/scanned-barcode';
import { type BarcodeMatch, isBarcodeMatch, type LookupCandidate, namesOneUnit } from '#common/sales/lookup-candidate';
import { PosLookupService } from '#screens/shared/clients/pos-lookup-service';
import { LatestRequest } from '#screens/shared/state/latest-request';
import { Timer } from '#screens/shared/state/timer';
import { PosSalesClient } from '../../clients/pos-sales-client';
import { PosWorkspaceStore } from '../bills/pos-workspace-store';
import { UnbilledGoods } from '../bills/unbilled-goods';
import { Counter } from '../frame/counter';
import { InputQueue } from '../frame/input-queue';
import { DATABASE_UNAVAILABLE, PosMessages } from '../frame/pos-messages';
import { TillFocus } from '../frame/till-focus';
import { isShortNumber, isWholeNumber, mayBeHalfTyped } from './half-typed-code';
import { isDesign, ProductSearch } from './product-search';
import { ScannedItems } from './scanned-items';

const SHORTEST_BARCODE = 6;
const TYPING_PAUSE_MS = 160;
const NOT_FOUND = 'Barcode not found.';
const RECEIPT = /^\d{12,13}$/;

/** A text that was entered. */
interface Entry {
  text: string;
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
  private readonly sales = inject(PosSalesClient);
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

  updateScan(text: string): void {
    this.store.updateInput(text);
    this.scheduleExactBarcodeLookup(text.trim());
    this.search.scheduleSearch(text.trim());
  }

  updateScanQuantity(text: string): void {
    this.store.updateQuantity(Number(text || 1));
  }

  /** What was typed. */
  async submitScan(): Promise<void> {
    const text = this.scanText();
    if (text) {
      await this.lineUp({ text, isScan: false, choice: this.search.highlighted() });
    }
  }

  async takeScan(code: string): Promise<void> {
    await this.lineUp({ text: code.trim(), isScan: true, choice: undefined });
  }

  /** It came without an Enter, perhaps in place of another such code that found nothing. */
  noteBurst(burst: string): void {
    const code = burst.trim();
    if (this.scanText() !== code || !/\d/.test(code)) {
      // It has been billed in the meantime, or a remote desktop has sent a name.
      return;
    }
    if (this.leftCode) {
      this.takeLeftCode();
      this.updateScan(code);
      this.focus.focusScan(true);
    }
    this.leftCode = code;
  }

  /** What is done next counts for the bill that the code belongs to. */
  takeLeftCode(): void {
    if (this.leftCode) {
      void this.takeScan(this.leftCode);
    }
  }

  /** A dialog names the garment that it asks about. The cashier counter scans the numbers of bills. */
  noteTurnedAway(code: string, billId?: string): void {
    const named = this.items.statusScanDialog()?.item.barcode ?? '';
    if (!scannedBarcode(code, [named]) && !isCreditSlip(code) && !this.counter.isCashierCounter()) {
      this.unbilled.noteRefused(code, billId);
    }
  }

  selectSearchResult(candidate = this.search.highlighted()): void {
    const isTaken = candidate !== undefined && this.take(candidate);
    if (isTaken) {
      this.closeSearch();
    }
    this.focus.focusScan(!isTaken);
  }

  closeSearch({ keepText = false } = {}): void {
    this.cancelExactLookup();
    this.search.hide();
    if (!keepText) {
      this.leftCode = '';
      this.store.updateInput('');
    }
  }

  private async lineUp(entry: Omit<Entry, 'billId'>): Promise<void> {
    const { leftCode } = this;
    this.closeSearch();
    if (leftCode && leftCode !== entry.text) {
      void this.takeScan(leftCode);
    }
    this.focus.focusScan();
    const billId = this.store.activeSessionId();
    const step = () => this.lookUp({ ...entry, billId }).catch((failure: unknown) => this.fail(entry.text, failure));
    await this.queue.lineUp(step);
  }

  /** The list can name the garment itself. */
  private take(candidate: LookupCandidate): boolean {
    return isBarcodeMatch(candidate) ? this.items.handleExactScan(candidate) : this.items.applyCandidate(candidate);
  }

  private async lookUp(entry: Entry): Promise<void> {
    const { text, isScan, choice, billId } = entry;
    if (isShortNumber(text)) {
      await this.lookUpShortNumber(text, choice);
      return;
    }
    const match = await this.lookupBarcode(text);
    const isExact = match !== null && (isScan || (!choice && isWholeNumber(text)) || isWholeBarcode(text, match));
    const products = isExact ? [] : choice ? [choice] : await this.search.find(text);
    // A list that nobody has seen sells nothing unless it leaves no choice, and a code never sells what resembles it.
    const product = isScan || products.length > 1 ? undefined : products[0];
    if (this.queue.turnsScanAway()) {
      this.noteTurnedAway(text, billId);
    } else if (match && (products.length === 0 || product?.skuId === match.skuId)) {
      this.takeMatch(text, match);
    } else if (!product || !this.take(product)) {
      await this.offer(entry, choice ? await this.search.find(text) : products);
    }
  }

  /** It sells nothing at once, and not at a second Enter either. But a design is missing until it is chosen. */
  private async lookUpShortNumber(text: string, choice: LookupCandidate | undefined): Promise<void> {
    const found = await this.search.find(text);
    if (this.queue.turnsScanAway() || (choice && this.take(choice))) {
      return;
    }
    this.showList(text, found);
    if (choice) {
      return;
    }
    this.messages.warn(found.length > 0 ? `${text} is not on the bill. Choose with ↓ what it is.` : NOT_FOUND);
    const designs = found.filter((product) => isDesign(product, text));
    if (designs.length > 0 && !this.isMissed(text)) {
      this.miss(text, designs);
    }
  }

  private takeMatch(text: string, match: BarcodeMatch): void {
    const isOnBill = this.items.handleExactScan(match);
    if (namesOneUnit(match)) {
      // There is one such garment, however often a silent till was shown it.
      this.store.settleCode(text);
    }
    if (!isOnBill) {
      // The books can be behind the shelf, and the goods in the customer's bag all the same.
      this.miss(text);
    }
  }

  /** What was typed stays in the field, to be corrected. */
  private async offer({ text, isScan, choice }: Entry, products: LookupCandidate[]): Promise<void> {
    const slipAdvice = products.length === 0 && (await this.adviceForSlip(text));
    if (slipAdvice) {
      this.messages.warn(slipAdvice);
      return;
    }
    if (products.length === 0) {
      this.messages.warn(NOT_FOUND);
    }
    if (products.length > 0 || !isScan) {
      this.showList(text, products);
    }
    // Whoever chose from the list has read there that it is out of stock.
    if (isScan || (!choice && products.length > 0 && !this.isMissed(text))) {
      this.miss(text, products);
    }
  }

  /** The customer's slips are no goods. */
  private async adviceForSlip(code: string): Promise<string | undefined> {
    const exchange = this.counter.shortcutLabel('EXCHANGE');
    if (isCreditSlip(code)) {
      return `This is a store-credit slip. Press ${exchange} for Exchange, and apply it under "Apply Credit".`;
    }
    const isReceipt = RECEIPT.test(code) && (await this.sales.lookupSaleByReceipt(code).catch(() => null)) !== null;
    const edit = this.counter.shortcutLabel('EDIT_BILL');
    return isReceipt
      ? `This is a receipt. Press ${exchange} to take goods back, or ${edit} to edit its bill.`
      : undefined;
  }

  /** More of a name that came back means the same garment. */
  private isMissed(text: string): boolean {
    return this.store.missedScans().some((scan) => text.startsWith(scan.text));
  }

  /** Selected, it keeps a quantity that is typed next from the line before it. */
  private miss(text: string, products: LookupCandidate[] = []): void {
    this.store.selectRow(this.store.noteMissedScan(text, { offered: products.map(({ skuId }) => skuId) }));
  }

  private fail(text: string, failure: unknown): void {
    if (isShortNumber(text)) {
      this.showList(text, []);
    } else {
      this.miss(text);
    }
    this.messages.failToRead(failure, DATABASE_UNAVAILABLE);
  }

  /** Not over a text that has been typed since. Selected, the text gives way to a scan and to Space. */
  private showList(text: string, products: LookupCandidate[]): void {
    if (!this.scanText()) {
      this.store.updateInput(text);
      this.focus.focusScan(true);
      this.search.show(text, products);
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
