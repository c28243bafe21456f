import { computed, inject, Injectable, signal } from '@angular/core';
import type { BillRow } from '#common/sales/bill';
import type {
  ExchangeEligibility,
  ExchangeResult,
  ExchangeSaleCandidate,
  SettlementType,
} from '#common/sales/exchange';
import type { WithPrint } from '#common/sales/print-result';
import { ALREADY_RETURNED, NEVER_SOLD, NOT_COMPLETED, withScannedGoods } from '#common/sales/scanned-return';
import { failureText } from '#screens/shared/format/failure-text';
import { formatMoney } from '#screens/shared/format/numbers';
import { Busy } from '#screens/shared/state/busy';
import { LatestRequest } from '#screens/shared/state/latest-request';
import { Timer } from '#screens/shared/state/timer';
import { CashSessionService } from '../../clients/cash-session-service';
import { PosSalesClient } from '../../clients/pos-sales-client';
import { PosWorkspaceStore } from '../bills/pos-workspace-store';
import { Counter } from '../frame/counter';
import { InputQueue } from '../frame/input-queue';
import { PosMessages } from '../frame/pos-messages';
import { TillFocus } from '../frame/till-focus';
import { mayBeHalfTyped } from '../scanning/half-typed-code';
import { ShiftFlow } from '../shift/shift-flow';
import { ReturnChoices } from './return-choices';
import { returnIdOf, settleReturn } from './unanswered-returns';

export const EXCHANGE_LOOKUP_FIELD = 'pos-exchange-lookup';
const SHORTEST_CODE = 6;
const TYPING_PAUSE_MS = 180;

/** Takes sold units back, for store credit or for cash. */
@Injectable()
export class ItemReturn {
  private readonly store = inject(PosWorkspaceStore);
  private readonly sales = inject(PosSalesClient);
  private readonly shift = inject(CashSessionService);
  private readonly shiftFlow = inject(ShiftFlow);
  private readonly choices = inject(ReturnChoices);
  private readonly counter = inject(Counter);
  private readonly queue = inject(InputQueue);
  private readonly messages = inject(PosMessages);
  private readonly focus = inject(TillFocus);
  private readonly scanTimer = new Timer();
  private readonly finding = new LatestRequest();
  private readonly returning = new Busy();
  /** Counts the openings of the dialog, which may be closed before an answer comes. */
  private visit = 0;

  readonly exchangeLookupDraft = signal('');
  readonly exchangeCandidates = signal<ExchangeSaleCandidate[]>([]);
  readonly exchangeSettlementType = signal<SettlementType>('STORE_CREDIT');
  readonly exchangeResult = signal<ExchangeResult | null>(null);
  readonly exchangeBusy = computed(() => this.finding.pending() || this.returning.active());

  reset(): void {
    this.visit++;
    this.scanTimer.cancel();
    this.finding.cancel();
    this.exchangeLookupDraft.set('');
    this.exchangeCandidates.set([]);
    this.exchangeResult.set(null);
    this.choices.reset(null);
  }

  onExchangeLookupChange(text: string): void {
    this.exchangeLookupDraft.set(text);
    this.scanTimer.cancel();
    if (text.trim().length >= SHORTEST_CODE && !mayBeHalfTyped(text.trim())) {
      this.scanTimer.after(TYPING_PAUSE_MS, () => this.lookupExchange());
    }
  }

  async lookupExchange(): Promise<void> {
    const text = this.exchangeLookupDraft().trim();
    if (!text) {
      return;
    }
    this.scanTimer.cancel();
    this.exchangeResult.set(null);
    const find = async () => {
      const found = await this.sales.lookupExchangeSale(text);
      // An edit leaves the cancelled bill behind, which is no choice.
      const [only, ...others] = Array.isArray(found) ? found.filter(({ reason }) => reason !== NOT_COMPLETED) : [];
      return only && others.length === 0 ? this.billOf(only) : found;
    };
    await this.findBill('Exchange lookup failed.', find, (found) => {
      if (Array.isArray(found)) {
        this.exchangeCandidates.set(found);
        this.choices.reset(null);
        // In the lookup field, a digit that was meant for a row would find another garment's bill.
        this.focus.moveTo('pos-exchange-bills');
      } else {
        this.exchangeCandidates.set([]);
        this.choices.setExchangeSale(found);
      }
    });
  }

  async chooseExchangeCandidate(candidate: ExchangeSaleCandidate): Promise<void> {
    const find = () => this.billOf(candidate);
    await this.findBill('Unable to open the selected bill.', find, (found) => {
      this.choices.setExchangeSale(found);
      this.exchangeCandidates.set([]);
    });
  }

  async confirmExchangeReturn(): Promise<void> {
    const sale = this.choices.exchangeSale()?.sale;
    // While another bill is being found, the one on the screen is no longer meant.
    if (!sale || this.finding.pending()) {
      return;
    }
    await this.queue.lineUpInDialog(async () => {
      try {
        await this.returning.run(() => this.confirm(sale));
        return true;
      } catch (failure) {
        this.messages.fail(failure, 'Exchange confirmation failed.');
        if (this.exchangeSettlementType() === 'CASH_REFUND') {
          await this.shiftFlow.recheckShift();
        }
        return false;
      } finally {
        this.focus.focusScan();
      }
    });
  }

  private async billOf({ invoiceNumber, scanned }: ExchangeSaleCandidate): Promise<ExchangeEligibility> {
    const found = await this.sales.lookupExchangeSale(invoiceNumber);
    if (Array.isArray(found)) {
      throw new Error('Unable to resolve the selected bill.');
    }
    return withScannedGoods(found, scanned);
  }

  private async confirm(sale: BillRow): Promise<void> {
    const items = this.choices.selections();
    if (items.length === 0) {
      this.messages.warn('Select at least one eligible item.');
      return;
    }
    if (this.exchangeSettlementType() === 'CASH_REFUND' && !this.counter.canAction('POS_PAYMENT')) {
      throw new Error('You do not have permission to refund cash. Give store credit instead.');
    }
    const scannedItemId = this.choices.exchangeSale()?.scanned?.productItemId ?? '';
    const goods = [scannedItemId, ...items.map((line) => `${line.quantity} ${line.originalSaleItemId}`)].join();
    const { visit } = this;
    const result = await this.sales.confirmExchange({
      originalSaleId: sale.id,
      idempotencyKey: `exchange:${sale.id}:${returnIdOf(goods)}`,
      items,
      settlementType: this.exchangeSettlementType(),
      userId: this.counter.currentUserName(),
    });
    // From here on the exchange stands: nothing may invite a second press.
    settleReturn(goods);
    // What has come back is no goods of the open bill, wherever it was scanned first.
    const scanned = this.store.missedScans().find(({ text }) => text === this.exchangeLookupDraft().trim());
    if (scanned) {
      this.store.leaveOff(scanned.id);
    }
    this.report(result);
    this.shift.refreshQuietly();
    if (visit !== this.visit) {
      return;
    }
    this.choices.reset(this.choices.exchangeSale());
    this.exchangeResult.set(result);
    const remaining = await this.sales.lookupExchangeSale(sale.invoice_number).catch(() => null);
    if (visit === this.visit) {
      // Keys that were pressed again, because nothing seemed to happen, must not return the next line as well.
      this.choices.reset(Array.isArray(remaining) || this.queue.isHolding ? null : remaining);
    }
  }

  private report({ exchangeNumber, amount, settlementType, duplicate, print }: WithPrint<ExchangeResult>): void {
    const created = `Exchange ${exchangeNumber} ${duplicate ? 'was already created' : 'created'}.`;
    if (!print.success) {
      this.messages.warn(`${created} ${print.message}`, { persistent: true });
    } else if (settlementType === 'CASH_REFUND') {
      this.messages.inform(`${created} Cash refund ${formatMoney(amount)} recorded.`);
    } else {
      this.messages.inform(`${created} Credit ${formatMoney(amount)}.`);
    }
  }

  private async findBill<Found>(fallback: string, find: () => Promise<Found>, show: (found: Found) => void) {
    const fail = (failure: unknown) => {
      const refusal = failureText(failure, fallback);
      if (refusal === ALREADY_RETURNED || refusal === NEVER_SOLD) {
        // The bill before may still be shown, and would return another unit in its place.
        this.choices.reset(null);
        const advice = 'If another of its kind was booked in its place, scan the receipt.';
        this.messages.error(`${refusal} ${advice} If it is to be sold, press Esc and scan it again.`);
      } else {
        this.messages.error(refusal);
      }
      this.focus.moveTo(EXCHANGE_LOOKUP_FIELD);
    };
    const succeed = (found: Found) => {
      show(found);
      this.messages.clear();
    };
    const { visit } = this;
    await this.queue.lineUpInDialog(async () => {
      if (visit === this.visit) {
        await this.finding.run(find, succeed, fail);
      }
      return this.choices.exchangeSale() !== null;
    });
  }
}
