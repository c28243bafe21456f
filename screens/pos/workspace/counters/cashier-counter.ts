import { computed, DestroyRef, inject, Injectable, signal } from '@angular/core';
import type { SaleDetails } from '#common/sales/sale-details';
import { desktopBridge } from '#screens/shared/clients/desktop-bridge';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { PosSalesClient } from '../../clients/pos-sales-client';
import { SalesQueueEvents } from '../../clients/sales-queue-events';
import { Counter } from '../frame/counter';
import { InputQueue } from '../frame/input-queue';
import { PosMessages } from '../frame/pos-messages';
import { TillFocus } from '../frame/till-focus';

export const NOT_AWAITING_PAYMENT = 'This bill is not awaiting payment.';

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

  /**
   * The shown bill has left the queue, or the scanned one was not found. No other takes its place by itself: the keys of
   * its payment may be on their way.
   */
  readonly isVacated = signal(false);
  /** For whoever takes its money. */
  onGone: () => void = () => undefined;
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

  async showNextBill(): Promise<void> {
    this.isVacated.set(false);
    await this.refreshSalesQueue();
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

  forgetBill(): void {
    this.show(null);
    this.events.reloadSoon();
  }

  private async loadScannedBill(text: string): Promise<void> {
    if (this.queue.turnsScanAway()) {
      this.queueSearch.set('');
      return;
    }
    this.show(null);
    this.scannedText = text;
    try {
      const details = await this.sales.lookupSaleByReceipt(text).finally(() => this.show(null));
      if (!isAwaitingPayment(details)) {
        throw new Error(NOT_AWAITING_PAYMENT);
      }
      this.show(details);
      this.messages.clearIfRead();
    } catch (failure) {
      this.isVacated.set(true);
      this.messages.failToRead(failure, 'Bill not found.');
    }
  }

  /** No reload that is under way may put another bill in its place. */
  private show(details: SaleDetails | null): void {
    this.newestLoad++;
    this.isVacated.set(false);
    this.selectedSaleDetails.set(details);
  }

  private async reloadQueue(): Promise<void> {
    const load = ++this.newestLoad;
    const filter = this.queueFilter();
    const queue = await this.sales.paymentQueue(filter);
    const shown = this.loadedSale();
    if (load !== this.newestLoad || queue.some(({ id }) => id === shown?.id)) {
      return;
    }
    this.selectedSaleDetails.set(null);
    this.isVacated.update((isVacated) => !filter && queue.length > 0 && (isVacated || shown !== null));
    if (shown) {
      this.onGone();
    }
    const [next] = queue;
    const details = next && !this.isVacated() ? await this.sales.getSale(next.id) : null;
    if (details && load === this.newestLoad && isAwaitingPayment(details)) {
      this.selectedSaleDetails.set(details);
    }
  }

  /** Only a text that is being typed: one that was looked up must not keep the other bills from the screen. */
  private queueFilter(): string {
    const text = this.queueSearch().trim();
    return text === this.scannedText ? '' : text;
  }
}

function isAwaitingPayment({ sale }: SaleDetails): boolean {
  return sale.workflow_status === 'AWAITING_PAYMENT';
}
