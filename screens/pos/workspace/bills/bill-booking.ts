import { inject, Injectable } from '@angular/core';
import { alreadyBookedText, linesNotBooked } from '#common/sales/booked-bill';
import { CREDIT_NOT_RESERVED } from '#common/sales/exchange';
import type { SaleDetails } from '#common/sales/sale-details';
import { PosLookupService } from '#screens/shared/clients/pos-lookup-service';
import { failureText } from '#screens/shared/format/failure-text';
import { PosSalesClient } from '../../clients/pos-sales-client';
import { Counter } from '../frame/counter';
import { DATABASE_UNAVAILABLE, PosMessages } from '../frame/pos-messages';
import type { BillSession } from './bill-session';
import { OpenBills } from './open-bills';
import { PosWorkspaceStore } from './pos-workspace-store';
import { UnansweredBills } from './unanswered-bills';

/**
 * Keeps the open bills in step with the books. An answer can be lost and the window's storage can be a minute old, so
 * only the desktop core can tell, by a bill's key, whether that bill has been booked.
 */
@Injectable()
export class BillBooking {
  private readonly store = inject(PosWorkspaceStore);
  private readonly bills = inject(OpenBills);
  private readonly unanswered = inject(UnansweredBills);
  private readonly sales = inject(PosSalesClient);
  private readonly lookup = inject(PosLookupService);
  private readonly counter = inject(Counter);
  private readonly messages = inject(PosMessages);

  /** The keys come first, or the units of a paid bill would be dropped as sold elsewhere. */
  async checkSavedBills(): Promise<void> {
    const notices: string[] = [];
    try {
      for (const bill of this.store.sessions()) {
        const stored = await this.findStored(bill);
        if (stored) {
          notices.push(this.closeAsStored(bill.id, stored));
        }
      }
      const persistent = notices.length > 0;
      await this.replaceChosenUnits();
      const dropped = await this.store.validateRestoredAllocations(this.lookup);
      if (dropped > 0) {
        notices.push(`${dropped} unavailable saved item(s) were removed.`);
      }
      if (notices.length > 0) {
        this.messages.warn(notices.join(' '), { persistent });
      }
    } catch (failure) {
      if (notices.length > 0) {
        this.messages.error([...notices, failureText(failure, DATABASE_UNAVAILABLE)].join(' '));
      } else {
        this.messages.failToRead(failure, DATABASE_UNAVAILABLE);
      }
    }
  }

  /**
   * The bill leaves the screen at once, and comes back if it proves not to be booked. Answers the desktop core's result,
   * or null when the request failed and the bill was booked all the same.
   */
  async book<Result>(bill: BillSession, send: () => Promise<Result>): Promise<Result | null> {
    this.store.sendAway(bill.id);
    this.unanswered.note(bill.billKey);
    try {
      const result = await send();
      this.unanswered.settle(bill.billKey);
      this.store.closeBookedSession(bill.id);
      return result;
    } catch (failure) {
      if (await this.catchUp(bill).catch(() => false)) {
        return null;
      }
      // Another bill has taken the credit over, and no control would get it off this one.
      const hasLostCredit = failureText(failure, '') === CREDIT_NOT_RESERVED;
      if (hasLostCredit) {
        this.store.setExchangeCredit(null, bill.id);
      }
      this.store.takeBack(bill.id);
      throw hasLostCredit
        ? new Error(`${CREDIT_NOT_RESERVED} ${bill.exchangeCreditNumber} has been taken off it.`, { cause: failure })
        : failure;
    }
  }

  /** Its sale is cancelled, so there is nothing to replace. What was added to it stays open as a bill of its own. */
  closeEditOf({ sale, items }: SaleDetails): void {
    const edit = this.store.sessions().find((bill) => bill.editSourceSaleId === sale.id);
    if (edit) {
      this.bills.releaseCredit(edit);
      this.store.closeBookedSession(edit.id, linesNotBooked(edit.items, items));
    }
  }

  /** Answers whether the bill is closed. One that stays open is ready to be sent again, at its present figures. */
  private async catchUp(bill: BillSession): Promise<boolean> {
    const stored = await this.findStored(bill);
    if (stored && stored.sale.workflow_status !== 'CANCELLED') {
      this.messages.warn(this.closeAsStored(bill.id, stored), { persistent: true });
      return true;
    }
    if (stored) {
      this.store.renewKey(bill.id);
    }
    const skuIds = bill.items.flatMap((line) => line.skuId ?? []);
    this.store.applyTaxes(bill.id, await this.lookup.getSkuTaxes(skuIds));
    return false;
  }

  private async replaceChosenUnits(): Promise<void> {
    const lines = this.store.sessions().flatMap((bill) => bill.items);
    for (const skuId of new Set(lines.flatMap((line) => (line.chosenItemIds?.length && line.skuId) || []))) {
      this.store.replaceChosenUnits(skuId, await this.lookup.getAvailableProductItems(skuId));
    }
  }

  private async findStored({ billKey }: BillSession): Promise<SaleDetails | null> {
    return billKey ? this.sales.findBillByKey(billKey) : null;
  }

  /** Answers what the cashier is to be told. */
  private closeAsStored(billId: string, { sale, items }: SaleDetails): string {
    const bill = this.store.findSession(billId);
    this.unanswered.settle(bill?.billKey);
    const unbooked = bill && sale.workflow_status !== 'CANCELLED' ? linesNotBooked(bill.items, items) : [];
    if (bill && bill.exchangeCreditId !== sale.exchange_credit_id) {
      this.bills.releaseCredit(bill);
    }
    this.store.closeBookedSession(billId, unbooked);
    void this.counter.reloadCompletedBillCount();
    const rest =
      unbooked.length > 0 ? 'The lines that it does not hold are on a new bill.' : 'It has been closed here.';
    return `${alreadyBookedText(sale)} ${rest}`;
  }
}
