import { inject, Injectable, signal } from '@angular/core';
import type { ExchangeCreditDetails } from '#common/sales/exchange';
import type { Template } from '#common/templates/template';
import { desktopBridge } from '#screens/shared/clients/desktop-bridge';
import { failureText } from '#screens/shared/format/failure-text';
import { formatMoney } from '#screens/shared/format/numbers';
import { Busy } from '#screens/shared/state/busy';
import { PosSalesClient } from '../../clients/pos-sales-client';
import { CREDIT_RELEASING_USER } from '../bills/open-bills';
import { PosWorkspaceStore } from '../bills/pos-workspace-store';
import { Counter } from '../frame/counter';
import { InputQueue } from '../frame/input-queue';
import { PosMessages } from '../frame/pos-messages';
import { TillFocus } from '../frame/till-focus';
import { EXCHANGE_LOOKUP_FIELD, ItemReturn } from './item-return';

const CREDIT_FIELD = 'pos-exchange-credit';
const SETUP_REQUIRED =
  'Exchange setup required: no default Exchange receipt template is assigned. Exchange returns are disabled until a ' +
  'receipt template is duplicated/designed and assigned to Exchange in Settings → Printing → Templates.';
const UNAVAILABLE =
  'Exchange is unavailable. Create or duplicate a receipt template and assign it as the default Exchange template in ' +
  'Settings → Printing → Templates.';

/** The exchange dialog, and its second pane, which spends an earlier exchange's credit on the active bill. */
@Injectable()
export class ExchangeFlow {
  private readonly store = inject(PosWorkspaceStore);
  private readonly sales = inject(PosSalesClient);
  private readonly itemReturn = inject(ItemReturn);
  private readonly counter = inject(Counter);
  private readonly queue = inject(InputQueue);
  private readonly messages = inject(PosMessages);
  private readonly focus = inject(TillFocus);
  private readonly applying = new Busy();
  private exchangeReceiptTemplateReady = false;

  readonly exchangeVisible = signal(false);
  readonly exchangeApplyMode = signal(false);
  readonly exchangeCreditDraft = signal('');
  readonly creditError = signal('');
  readonly exchangeCreditBusy = this.applying.active;

  /** Opens the dialog on the bill that the address names, once it is known that exchanges can be printed. */
  async initializeExchangeDeepLink(billNumber: string): Promise<void> {
    await this.validateExchangeReceiptTemplate();
    if (billNumber && this.exchangeReceiptTemplateReady && this.counter.canAction('POS_EXCHANGE')) {
      this.openExchange();
      this.itemReturn.exchangeLookupDraft.set(billNumber);
      await this.itemReturn.lookupExchange();
    }
  }

  openExchange(): void {
    if (!this.exchangeReceiptTemplateReady) {
      this.messages.warn(UNAVAILABLE, { persistent: true });
      this.focus.focusScan();
      return;
    }
    this.itemReturn.reset();
    this.itemReturn.exchangeSettlementType.set('STORE_CREDIT');
    this.exchangeCreditDraft.set(this.store.activeSession().exchangeCreditNumber ?? '');
    this.messages.clear();
    this.exchangeVisible.set(true);
    this.setExchangeMode(false);
  }

  /** At once, whatever is under way: the next customer's keys would answer it. A return goes on, and is reported. */
  closeExchange(): void {
    this.itemReturn.reset();
    this.exchangeVisible.set(false);
    this.focus.focusScan();
  }

  setExchangeMode(applyCredit: boolean): void {
    this.exchangeApplyMode.set(applyCredit);
    this.creditError.set('');
    this.focus.moveTo(applyCredit ? CREDIT_FIELD : EXCHANGE_LOOKUP_FIELD);
  }

  async applyExchangeCredit(): Promise<void> {
    const text = this.exchangeCreditDraft().trim();
    if (!text) {
      return;
    }
    try {
      await this.queue.lineUp(async () => void (await this.applying.run(() => this.reserveCredit(text))));
    } catch (failure) {
      const bill = this.store.activeSession();
      if (!bill.exchangeCreditId) {
        // It may be reserved all the same, and would be withheld from the next bill.
        this.sales.releaseExchangeCredit(bill.id, CREDIT_RELEASING_USER).catch(() => undefined);
      }
      this.creditError.set(failureText(failure, 'Unable to apply exchange credit.'));
      this.focus.moveTo(CREDIT_FIELD);
    }
  }

  private async reserveCredit(text: string): Promise<void> {
    if (this.counter.isCashierCounter()) {
      throw new Error('A submitted bill cannot take a credit. Apply it at the counter that makes the bill.');
    }
    const bill = this.store.activeSession();
    this.creditError.set('');
    const found = requireUnspent(await this.sales.lookupExchangeCredit(text));
    if (bill.exchangeCreditId && bill.exchangeCreditId !== found.id) {
      await this.sales.releaseExchangeCredit(bill.id, CREDIT_RELEASING_USER);
      this.store.setExchangeCredit(null, bill.id);
    }
    const credit = await this.sales.reserveExchangeCredit({
      creditNumber: found.creditNumber,
      reservationToken: bill.id,
      userId: this.counter.currentUserName(),
    });
    this.store.setExchangeCredit(credit, bill.id);
    this.closeExchange();
    this.messages.inform(`Exchange credit ${credit.creditNumber} applied: ${formatMoney(credit.amount)}.`);
  }

  private async validateExchangeReceiptTemplate(): Promise<void> {
    try {
      const templates = (await desktopBridge()?.templates.list('BILL')) ?? [];
      this.exchangeReceiptTemplateReady = templates.some(isExchangeReceipt);
      if (!this.exchangeReceiptTemplateReady) {
        this.messages.warn(SETUP_REQUIRED, { persistent: true });
      }
    } catch (failure) {
      const fallback = 'Unable to verify the Exchange receipt template. Exchange returns are disabled.';
      this.messages.warn(failureText(failure, fallback), { persistent: true });
    }
  }
}

function isExchangeReceipt(template: Template): boolean {
  const isInUse = template.status === 'ACTIVE' && template.isDefault;
  return isInUse && template.type === 'BILL' && template.role === 'EXCHANGE_RECEIPT';
}

function requireUnspent(credit: ExchangeCreditDetails): ExchangeCreditDetails {
  if (credit.status === 'CONSUMED') {
    const bill = credit.consumedInvoiceNumber;
    throw new Error(bill ? `Exchange credit already used in ${bill}.` : 'Exchange credit already used.');
  }
  if (credit.status === 'CANCELLED') {
    throw new Error('Exchange credit is cancelled.');
  }
  return credit;
}
