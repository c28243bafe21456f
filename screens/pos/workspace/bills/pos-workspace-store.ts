import { computed, Injectable, signal } from '@angular/core';
import { roundMoneyWithEpsilon } from '#common/money';
import { clamp } from '#common/plain-values';
import type { DiscountType, SaleOrigin } from '#common/sales/bill';
import { fellowsFirst, withFreeUnits } from '#common/sales/chosen-units';
import type { ExchangeCreditDetails } from '#common/sales/exchange';
import type { AvailableItem, LookupCandidate, SkuTax } from '#common/sales/lookup-candidate';
import type { PosLookupService } from '#screens/shared/clients/pos-lookup-service';
import {
  type BillSession,
  type CartLine,
  editBillOf,
  type EditSource,
  emptyBill,
  freedWhenEmpty,
  isUnfinished,
  isUnused,
  itemIdsOf,
  type ManualDraft,
  MAX_OPEN_BILLS,
  type MissedScan,
  newId,
  NO_MANUAL_ITEM,
  timestamp,
} from './bill-session';
import { allocate, candidateRefusal, type LineChange, manualLine, priced, resize, withItems } from './cart-lines';
import { candidateFor, withSoldUnits } from './edited-units';
import { lessBilled, lessMissed, missedScan, passedOn } from './missed-scans';
import { persist, restoreWorkspace, type Workspace, workspaceOfOneBill } from './workspace-record';

interface ActionResult {
  ok: boolean;
  message: string;
}

/**
 * The open bills of this computer. They outlive the page, a logout and a restart. A physical item stands in at most one
 * line of one bill, but nothing is reserved in the desktop core until a bill is submitted or paid.
 */
@Injectable({ providedIn: 'root' })
export class PosWorkspaceStore {
  private readonly workspace = signal(restoreWorkspace());
  /**
   * The bill that was opened or begun last. Its customer stands at the till, and somebody who comes back to pay, or about
   * an earlier bill, only interrupts him.
   */
  private servedId = this.workspace().activeSessionId;
  /** Who came back may exchange the only garment, and begins no new bill with it. */
  private resumedId = '';

  readonly sessions = computed(() => this.workspace().sessions);
  readonly activeSessionId = computed(() => this.workspace().activeSessionId);
  readonly activeSession = computed(() => {
    const bill = this.findSession(this.activeSessionId());
    if (!bill) {
      throw new Error('No active bill.');
    }
    return bill;
  });
  /** Unlike the active bill, these do not change with each keystroke in the scan field. */
  readonly lines = computed(() => this.activeSession().items);
  readonly selectedLine = computed(() => this.lines().find(({ id }) => id === this.activeSession().selectedRowId));
  readonly missedScans = computed(() => this.activeSession().missedScans);
  readonly selectedScan = computed(() =>
    this.missedScans().find(({ id }) => id === this.activeSession().selectedRowId),
  );

  /** Those that are being paid or sent. Nothing on the screen can change them, and their units stay taken. */
  private readonly leaving = computed(() => this.workspace().leaving);
  private readonly bills = computed(() => [...this.sessions(), ...this.leaving()]);

  createSession(): BillSession | null {
    const { sessions, nextBillNumber } = this.workspace();
    if (sessions.length >= MAX_OPEN_BILLS) {
      return null;
    }
    const front = this.activeSession();
    const bill = emptyBill(nextBillNumber);
    if (isUnused(front)) {
      bill.missedScans = front.missedScans;
      this.changeBill({ missedScans: [] });
    }
    this.commit({ sessions: [...this.sessions(), bill], activeSessionId: bill.id, nextBillNumber: nextBillNumber + 1 });
    this.servedId = bill.id;
    return bill;
  }

  switchSession(billId: string): void {
    const next = this.sessions().find(({ id }) => id === billId);
    if (next) {
      this.resumedId = isUnfinished(next) ? billId : '';
      this.commit({ activeSessionId: billId });
    }
  }

  cycleSession(step: 1 | -1): void {
    const bills = this.sessions();
    const next = bills.at((this.positionOf(this.activeSessionId()) + step) % bills.length);
    if (next && bills.length > 1) {
      this.switchSession(next.id);
    }
  }

  closeSession(billId: string): void {
    const position = this.positionOf(billId);
    if (position < 0) {
      return;
    }
    const sessions = this.sessions().toSpliced(position, 1);
    const neighbour = sessions[position] ?? sessions.at(-1);
    if (!neighbour) {
      this.discardActiveBills();
      return;
    }
    const activeId = this.activeSessionId();
    this.commit({ sessions, activeSessionId: billId === activeId ? neighbour.id : activeId });
  }

  /**
   * The bill is being paid or sent, and leaves the screen. The one that was interrupted for it comes forward again, else
   * an empty one, so that the next customer's goods join no other. What is missing by now belongs to it, and so does a
   * scan that has begun.
   */
  sendAway(billId: string): void {
    const { sessions, activeSessionId, nextBillNumber } = this.workspace();
    const bill = sessions.find(({ id }) => id === billId);
    if (!bill) {
      return;
    }
    const others = sessions.filter((other) => other !== bill);
    const leaving = [...this.leaving(), { ...bill, scanInput: '', missedScans: [] }];
    if (billId !== activeSessionId) {
      this.commit({ sessions: others, leaving });
      return;
    }
    const waiting = others.find(({ id }) => id === this.servedId) ?? others.find(isUnused);
    const following = waiting ?? emptyBill(nextBillNumber);
    const missedScans = [...following.missedScans, ...bill.missedScans.map(passedOn)];
    const next = { ...following, scanInput: bill.scanInput, missedScans };
    this.commit({
      sessions: waiting
        ? others.map((other) => (other === waiting ? next : other))
        : sessions.with(sessions.indexOf(bill), next),
      leaving,
      activeSessionId: next.id,
      nextBillNumber: waiting ? nextBillNumber : nextBillNumber + 1,
    });
  }

  /** The bill could not be paid or sent. The next customer's first scan may be on its way to the one in front. */
  takeBack(billId: string): void {
    const bill = this.leaving().find(({ id }) => id === billId);
    if (bill) {
      this.commit({ sessions: [...this.sessions(), bill], leaving: this.leaving().filter((other) => other !== bill) });
    }
  }

  /** The bill is in the books. Lines that are not stay open as a new bill. */
  closeBookedSession(billId: string, unbookedLines: CartLine[] = []): void {
    this.sendAway(billId);
    this.commit({ leaving: this.leaving().filter(({ id }) => id !== billId) });
    if (unbookedLines.length > 0) {
      const rest = { billKey: newId(), items: unbookedLines.map(priced) };
      if (isUnused(this.activeSession())) {
        this.changeBill(rest);
      } else {
        const { nextBillNumber } = this.workspace();
        const bill = { ...emptyBill(nextBillNumber), ...rest };
        this.commit({ nextBillNumber: nextBillNumber + 1, sessions: [...this.sessions(), bill] });
      }
    }
  }

  renewKey(billId: string): void {
    this.changeBill({ billKey: newId() }, billId);
  }

  findSession(billId: string): BillSession | undefined {
    return this.bills().find(({ id }) => id === billId);
  }

  hasKey(billKey: string): boolean {
    return this.bills().some((bill) => bill.billKey === billKey);
  }

  applyTaxes(billId: string, taxes: SkuTax[]): void {
    const retaxed = (line: CartLine) => priced({ ...line, ...taxes.find(({ skuId }) => skuId === line.skuId) });
    this.changeBill({ items: this.findSession(billId)?.items.map(retaxed) ?? [] }, billId);
  }

  discardActiveBills(): void {
    this.commit({ ...workspaceOfOneBill(this.workspace().nextBillNumber), leaving: this.leaving() });
  }

  saveWorkspace(): void {
    persist(this.workspace());
  }

  updateInput(scanInput: string): void {
    this.changeBill({ scanInput });
  }

  /** Once for each scan: of a shared barcode every one stands for a garment. */
  noteMissedScan(text: string, { billId = '', ...details }: Partial<MissedScan> & { billId?: string } = {}): string {
    const bill = this.sessions().find(({ id }) => id === billId) ?? this.activeSession();
    const scan = missedScan({ text, ...details });
    this.changeBill({ missedScans: [...bill.missedScans, scan] }, bill.id);
    return scan.id;
  }

  countMissedScan(scanId: string, quantity: number): void {
    const counted = (scan: MissedScan) => (scan.id === scanId && quantity > 0 ? { ...scan, quantity } : scan);
    this.changeBill({ missedScans: this.missedScans().map(counted) });
  }

  /** The line could not be given so many. Only the latest wish counts. */
  noteMissedQuantity(line: CartLine, quantity: number): void {
    const text = [...new Set([line.productName, line.variant])].join(' ');
    const missing = missedScan({ text, quantity, lineId: line.id });
    this.changeBill({ missedScans: [...this.missedOfOtherLines(line), missing] });
  }

  /** The garment with this label is missing on no bill any longer, whichever it was scanned for. */
  settleCode(code: string): void {
    this.dropMissed(({ text }) => text === code);
  }

  /** The cashier decides that the customer does not take it, or that it is on the bill under another name. */
  leaveOff(scanId: string): void {
    this.dropMissed(({ id }) => id === scanId);
  }

  updateQuantity(quantity: number): void {
    // Part of a metre is kept as it is typed, and refused with what is scanned next.
    this.changeBill({ scanQuantity: clamp(quantity, 0, 99) });
  }

  selectRow(selectedRowId: string): void {
    this.changeBill({ selectedRowId });
  }

  reservationMessage(productItemId: string): string | null {
    const holder = this.bills().find((bill) => itemIdsOf(bill).includes(productItemId));
    if (!holder) {
      return null;
    }
    return holder.id === this.activeSessionId()
      ? 'This physical item is already in the bill.'
      : `Item is already reserved in ${holder.temporaryBillNumber}.`;
  }

  reservedProductItemIds(): string[] {
    return this.bills().flatMap(itemIdsOf);
  }

  addCandidate(
    candidate: LookupCandidate,
    quantity: number,
    productItemId: string | null = null,
    barcode: string | null = null,
    stockStatus: SaleOrigin = 'AVAILABLE',
    override = false,
  ): ActionResult {
    const offered = candidateFor(this.activeSession(), candidate, productItemId);
    const allocation = { candidate: offered, quantity, productItemId, barcode, stockStatus, override };
    const refusal = candidateRefusal(allocation) ?? (productItemId && this.reservationMessage(productItemId));
    const change = refusal ? { refusal } : allocate(allocation, this.lines(), this.heldItems());
    return this.putLines(change, { scanQuantity: 1 }, barcode === null);
  }

  typeManualItem(typed: Partial<ManualDraft>): void {
    this.changeBill({ manualDraft: { ...this.activeSession().manualDraft, ...typed } });
  }

  /** One that was half typed on an empty bill would meet the next customer, perhaps of another day. */
  forgetManualItemsOfEmptyBills(): void {
    const forgotten = (bill: BillSession) => (bill.items.length > 0 ? bill : { ...bill, manualDraft: NO_MANUAL_ITEM });
    this.commit({ sessions: this.sessions().map(forgotten) });
  }

  addManualItem(name: string, quantity: number, price: number): ActionResult {
    return this.putLines(manualLine(name, quantity, price), { manualDraft: NO_MANUAL_ITEM });
  }

  changeQuantity(lineId: string, quantity: number, available: readonly AvailableItem[]): ActionResult {
    const line = this.lines().find(({ id }) => id === lineId);
    const change = line
      ? resize(
          line,
          quantity,
          withSoldUnits(this.activeSession(), line.skuId, available),
          this.lines(),
          this.heldItems(),
        )
      : { refusal: 'Select an item first.' };
    // A quantity that was typed beside the scan field was meant for this line.
    const result = this.putLines(change, { selectedRowId: this.activeSession().selectedRowId, scanQuantity: 1 });
    if (line && result.ok) {
      this.changeBill({ missedScans: this.missedOfOtherLines(line) });
    }
    return result;
  }

  removeSelected(): void {
    const selected = this.selectedLine();
    if (selected) {
      const position = this.lines().indexOf(selected);
      const items = this.lines().toSpliced(position, 1);
      const missedScans = this.missedOfOtherLines(selected);
      const selectedRowId = (items[position] ?? items.at(-1))?.id ?? null;
      const scanQuantity = items.length > 0 ? this.activeSession().scanQuantity : 1;
      this.changeBill({ items, missedScans, selectedRowId, scanQuantity });
    }
  }

  setDiscount(discountType: DiscountType | null, discountValue = 0): void {
    this.changeBill({ discountType, discountValue });
  }

  setReturnCashAmount(amount = 0): void {
    this.changeBill({ returnCashAmount: roundMoneyWithEpsilon(amount) });
  }

  /** The answer of a reservation names its bill, since another one may be active by the time it arrives. */
  setExchangeCredit(
    credit: Pick<ExchangeCreditDetails, 'id' | 'creditNumber' | 'amount'> | null,
    billId = this.activeSessionId(),
  ): void {
    const creditFields = {
      exchangeCreditId: credit?.id ?? null,
      exchangeCreditNumber: credit?.creditNumber ?? null,
      exchangeCreditAmount: credit?.amount ?? 0,
    };
    this.changeBill(creditFields, billId);
  }

  startCompletedBillEdit(source: EditSource): BillSession | null {
    const front = this.activeSession();
    const target = isUnfinished(front) ? this.createSession() : front;
    if (!target) {
      return null;
    }
    // Whoever comes back about an earlier bill only interrupts.
    this.servedId = front.id;
    this.changeBill(editBillOf(target, source));
    return this.activeSession();
  }

  /** Lets the units of a SKU that the till chose give way to free ones if they are gone, or scanned for themselves. */
  replaceChosenUnits(skuId: string, available: readonly AvailableItem[], scannedItemId?: string): void {
    const held = this.heldItems();
    const replacedIn = (bill: BillSession) => {
      const units = withSoldUnits(bill, skuId, available);
      const scanned = units.find((unit) => unit.productItemId === scannedItemId);
      const others = fellowsFirst(units, [scanned?.receivedAt]).filter((unit) => unit !== scanned);
      return (line: CartLine) => (line.skuId === skuId ? withFreeUnits(line, line.rate, others, held) : line);
    };
    this.commit({
      sessions: this.sessions().map((bill) => ({ ...bill, items: bill.items.map(replacedIn(bill)) })),
    });
  }

  /** Drops the items that were sold or written off since they were scanned, and answers how many those are. */
  async validateRestoredAllocations(lookup: Pick<PosLookupService, 'validateCartAllocations'>): Promise<number> {
    // The items of an edit bill are sold on purpose: they belong to the sale that it replaces.
    const isChecked = (bill: BillSession) => !bill.editSourceSaleId;
    const sent = this.sessions().filter(isChecked).flatMap(itemIdsOf);
    if (sent.length === 0) {
      return 0;
    }
    const sellable = new Set(await lookup.validateCartAllocations(sent));
    // Taking an id out of the set keeps it for the first line that holds it only.
    const keeps = (itemId: string) => !sent.includes(itemId) || sellable.delete(itemId);
    const checkedLine = (line: CartLine) =>
      line.lineType === 'MANUAL' ? line : withItems(line, line.productItemIds.filter(keeps));
    const heldBefore = this.reservedProductItemIds().length;
    this.commit({
      sessions: this.sessions().map((bill) =>
        isChecked(bill) ? { ...bill, items: bill.items.map(checkedLine).filter((line) => line.quantity > 0) } : bill,
      ),
    });
    return heldBefore - this.reservedProductItemIds().length;
  }

  private missedOfOtherLines(line: CartLine): MissedScan[] {
    return lessMissed(this.missedScans(), Infinity, ({ lineId }) => lineId === line.id);
  }

  private dropMissed(isMeant: (scan: MissedScan) => boolean): void {
    const withoutThem = (bill: BillSession) => {
      const missedScans = bill.missedScans.filter((scan) => !isMeant(scan));
      const isSelectedLeft = [...bill.items, ...missedScans].some(({ id }) => id === bill.selectedRowId);
      const selectedRowId = isSelectedLeft ? bill.selectedRowId : (bill.items.at(-1)?.id ?? null);
      return { ...bill, missedScans, selectedRowId };
    };
    this.commit({ sessions: this.sessions().map(withoutThem) });
  }

  private positionOf(billId: string): number {
    return this.sessions().findIndex(({ id }) => id === billId);
  }

  private heldItems(): Set<string> {
    return new Set(this.reservedProductItemIds());
  }

  /** Puts each line in the place of its earlier self, or at the end, and selects the last of them. */
  private putLines(change: LineChange, otherChanges: Partial<BillSession>, isByName = false): ActionResult {
    if ('refusal' in change) {
      return { ok: false, message: change.refusal };
    }
    if (!isUnfinished(this.activeSession()) && this.activeSessionId() !== this.resumedId) {
      this.servedId = this.activeSessionId();
    }
    const { lines, message } = change;
    const linesById = new Map([...this.lines(), ...lines].map((line) => [line.id, line]));
    const billKey = this.activeSession().billKey ?? newId();
    const selectedRowId = lines.at(-1)?.id ?? null;
    const quantityOf = (lineId: string) => this.lines().find(({ id }) => id === lineId)?.quantity ?? 0;
    const missedScans = lines.reduce(
      (missed, line) => lessBilled(missed, line, Math.max(0, line.quantity - quantityOf(line.id)), isByName),
      this.missedScans(),
    );
    this.changeBill({ items: [...linesById.values()], billKey, selectedRowId, missedScans, ...otherChanges });
    return { ok: true, message };
  }

  private changeBill(changes: Partial<BillSession>, billId = this.activeSessionId()): void {
    const changed = (bill: BillSession) =>
      bill.id === billId ? { ...bill, ...changes, updatedAt: timestamp() } : bill;
    this.commit({ sessions: this.sessions().map(changed), leaving: this.leaving().map(changed) });
  }

  private commit(changes: Partial<Workspace>): void {
    const sessions = (changes.sessions ?? this.sessions()).map(freedWhenEmpty);
    this.workspace.update((workspace) => ({ ...workspace, ...changes, sessions }));
    if (this.positionOf(this.servedId) < 0) {
      this.servedId = this.activeSessionId();
    }
    this.saveWorkspace();
  }
}
