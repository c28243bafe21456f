import { computed, DestroyRef, inject, Injectable, signal } from '@angular/core';
import type { SaleDetails, SalesQueueEntry } from '#common/sales/sale-details';
import { desktopBridge } from '#screens/shared/clients/desktop-bridge';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { PosSalesClient } from '../../clients/pos-sales-client';
import { SalesQueueEvents } from '../../clients/sales-queue-events';
import { Counter } from '../frame/counter';
import { InputQueue } from '../frame/input-queue';
import { PosMessages } from '../frame/pos-messages';
import { TillFocus } from '../frame/till-focus';

export const NOT_AWAITING_PAYMENT = 'This bill is not awaiting payment.';
const READING_TIME_MS = 1000;

/** The counter that takes submitted bills from the payment queue, one at a time. */
@Injectable()
export class CashierCounter {
  private readonly sales = inject(PosSalesClient);
  private readonly counter = inject(Counter);
  private readonly boxes = inject(MessageBoxes);
  private readonly queue = inject(InputQueue);
  private readonly messages = inject(PosMessages);
  private readonly focus = inject(TillFocus);
  private readonly events = new SalesQueueEvents(this.sales.onSalesEvent, () => this.refreshSalesQueue());
  /** The latest text that was looked up. A scanner's form of a number need not be part of the number itself. */
  private scannedText = '';
  private newestLoad = 0;
  /** The number of the bill that left the queue, or was not found, and gave its place to the one on the screen. */
  private displacedBill = '';
  /** When payment was first refused because of that, or 0. */
  private refusedAt = 0;
  private paymentWatch: { saleId: string; onGone: () => void } | null = null;

  readonly queueSearch = signal('');
  readonly selectedSaleDetails = signal<SaleDetails | null>(null);
  readonly loadedSale = computed(() => this.selectedSaleDetails()?.sale ?? null);

  constructor() {
    inject(DestroyRef).onDestroy(() => this.events.destroy());
  }

  /** Only on a shop network do other counters change the queue. */
  async loadSalesMode(): Promise<void> {
    try {
      const status = await desktopBridge()?.cloudSync.getStatus();
      await this.events.setMode(status?.operationMode === 'MULTI_TERMINAL' ? this.counter.workspaceMode() : 'GENERAL');
    } catch (failure) {
      this.messages.fail(failure, 'Unable to resolve terminal role.');
    }
  }

  async refreshSalesQueue(): Promise<void> {
    if (this.counter.isCashierCounter()) {
      await this.reloadQueue().catch((failure: unknown) =>
        this.messages.failToRead(failure, 'Unable to load sales queue.'),
      );
      this.focus.focusScan();
    }
  }

  async scanCashierBill(): Promise<void> {
    const text = this.queueSearch().trim();
    if (text) {
      // The next scan replaces the text, however soon it comes.
      this.focus.focusScan(true);
      await this.queue.lineUp(() => this.loadScannedBill(text));
    }
  }

  async cancelCashierBill(): Promise<void> {
    const sale = this.loadedSale();
    if (!sale || !this.counter.canAction('POS_CANCEL_BILL')) {
      return;
    }
    if (await this.boxes.confirm(`Cancel bill ${sale.invoice_number}?`, { danger: true })) {
      // The next bill may be scanned before the answer comes.
      this.queueSearch.set('');
      await this.queue.lineUp(() =>
        this.sales.cancelSale(sale.id, this.counter.currentUserName()).then(
          () => {
            this.forgetBill();
            this.messages.inform('Bill cancelled.');
          },
          (failure: unknown) => this.messages.fail(failure, 'Unable to cancel bill.'),
        ),
      );
    }
    this.focus.focusScan();
  }

  /** While money is being taken for a bill, a reload tells whether another counter has paid or cancelled it. */
  watchBill(saleId: string, onGone: () => void): void {
    this.paymentWatch = { saleId, onGone };
  }

  stopWatching(): void {
    this.paymentWatch = null;
  }

  /** A slow receipt lets the queue reload first, and then the next bill goes from the screen too. */
  forgetBill(): void {
    this.show(null);
    this.events.reloadSoon();
  }

  /**
   * Whoever was about to take money for a bill must not take it for the next one, which came by itself. The last keys of
   * that payment are no second press.
   */
  refusesPayment(): boolean {
    const [gone, shown] = [this.displacedBill, this.loadedSale()?.invoice_number];
    if (gone === '' || gone === shown) {
      return false;
    }
    const now = performance.now();
    this.refusedAt ||= now;
    if (now - this.refusedAt > READING_TIME_MS) {
      this.noteDisplaced('');
      return false;
    }
    const change = `The screen now shows bill ${shown} in place of ${gone}.`;
    this.messages.warn(`${change} Press Payment again to take its money.`, { persistent: true });
    return true;
  }

  private async loadScannedBill(text: string): Promise<void> {
    if (this.queue.turnsScanAway()) {
      this.queueSearch.set('');
      return;
    }
    this.show(null);
    this.scannedText = text;
    try {
      const details = await this.sales.lookupSaleByReceipt(text).finally(() => {
        this.show(null);
        this.noteDisplaced(text);
      });
      if (!isAwaitingPayment(details)) {
        throw new Error(NOT_AWAITING_PAYMENT);
      }
      this.show(details);
      this.messages.clearIfRead();
    } catch (failure) {
      this.messages.failToRead(failure, 'Bill not found.');
    }
  }

  /** No reload that is under way may put another bill in its place. */
  private show(details: SaleDetails | null): void {
    this.newestLoad++;
    this.noteDisplaced('');
    this.selectedSaleDetails.set(details);
  }

  private async reloadQueue(): Promise<void> {
    const load = ++this.newestLoad;
    const queue = await this.sales.paymentQueue(this.queueFilter());
    if (load !== this.newestLoad) {
      return;
    }
    const entry = queue.find(({ id }) => id === this.loadedSale()?.id) ?? queue[0];
    let details: SaleDetails | null = null;
    try {
      details = entry ? await this.sales.getSale(entry.id) : null;
    } finally {
      if (load === this.newestLoad) {
        const before = this.loadedSale();
        this.selectedSaleDetails.set(details && isAwaitingPayment(details) ? details : null);
        // When the queue is empty, nothing takes its place.
        if (before && entry && before.id !== this.loadedSale()?.id) {
          this.noteDisplaced(this.displacedBill || before.invoice_number);
        }
        this.checkWatchedBill(queue);
      }
    }
  }

  private noteDisplaced(billNumber: string): void {
    this.refusedAt = 0;
    this.displacedBill = billNumber;
  }

  /** A text that found no waiting bill must not keep the others from the screen. */
  private queueFilter(): string {
    const text = this.queueSearch().trim();
    if (this.paymentWatch) {
      return '';
    }
    return text && text === this.scannedText ? (this.loadedSale()?.invoice_number ?? '') : text;
  }

  private checkWatchedBill(queue: SalesQueueEntry[]): void {
    const watch = this.paymentWatch;
    if (watch && !queue.some(({ id }) => id === watch.saleId)) {
      watch.onGone();
    }
  }
}

function isAwaitingPayment({ sale }: SaleDetails): boolean {
  return sale.workflow_status === 'AWAITING_PAYMENT';
}
