/*
 * Runs the till's flows and stores in an injector over a real shop, with no page drawn. `useTill`
 * registers set-up for each test, so it must be called outside the tests, and its `openTill` gives
 * the window a bridge on which the users hold the wanted role. `tillIn` loads access first and
 * then returns shortcuts to the window's services. The remaining helpers drive those services
 * through payment, the start of a shift and the cancelling of a bill.
 */
import { openWindow } from '../support/screens.ts';
import { type Injector } from '@angular/core';
import { Router } from '@angular/router';
import { beforeEach, expect, vi } from 'vitest';
import { UnbilledGoods } from '#screens/pos/workspace/bills/unbilled-goods';
import { PosWorkspaceStore } from '#screens/pos/workspace/bills/pos-workspace-store';
import type { CompletedBillFlow } from '#screens/pos/workspace/completed-bills/completed-bill-flow';
import { PosMessages } from '#screens/pos/workspace/frame/pos-messages';
import { TillFocus } from '#screens/pos/workspace/frame/till-focus';
import { PaymentFlow } from '#screens/pos/workspace/payment/payment-flow';
import { ProductSearch } from '#screens/pos/workspace/scanning/product-search';
import { ScanFlow } from '#screens/pos/workspace/scanning/scan-flow';
import { ShiftFlow } from '#screens/pos/workspace/shift/shift-flow';
import { TILL_FLOWS } from '#screens/pos/workspace/till-flows';
import { AccessService } from '#screens/shared/access/access-service';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { chooseMode } from '../support/network.ts';
import { useShop } from '../support/shop.ts';

/** The till's flows over the real core, without a page to focus or to leave. */
export const TILL_PROVIDERS = [
  TILL_FLOWS,
  { provide: TillFocus, useValue: { moveTo: vi.fn(), focusScan: vi.fn(), isWithin: () => true } },
  { provide: Router, useValue: {} },
];

/** Gives each test of a file a fresh shop, and a till that is open in it. */
export function useTill() {
  const shop = useShop();

  beforeEach(() => chooseMode(shop, 'SINGLE'));

  return {
    shop,
    async openTill(roleCode = 'ADMIN') {
      const { accessControl } = shop.bridge;
      const access = await accessControl.get();
      // A code that no role has gives the users an empty role id instead of an error here.
      const roleId = access.roles.find(({ code }) => code === roleCode)?.id ?? '';
      const users = access.users.map((user) => ({ ...user, roleId }));
      // The role changes only in what this window reads; nothing is saved in the shop. Each `get`
      // asks the core again, but the users stay as they were when the till was opened.
      const signedIn = { ...accessControl, get: async () => ({ ...(await accessControl.get()), users }) };
      return tillIn(openWindow({ ...shop.bridge, accessControl: signedIn }, TILL_PROVIDERS));
    },
    async bookedBills() {
      return (await shop.bridge.pos.salesHistory()).rows;
    },
  };
}

export async function tillIn(window: Injector) {
  await window.get(AccessService).load();
  return {
    get: window.get.bind(window),
    store: window.get(PosWorkspaceStore),
    payment: window.get(PaymentFlow),
    message: () => window.get(PosMessages).posMessage()?.text,
    // Finds out by really asking: it puts the question, notes whether it is open, and takes it
    // back so that no box is left for the next step. The callback does nothing, so going ahead has
    // no effect either.
    isHeldBack: () => {
      const goods = window.get(UnbilledGoods);
      goods.askBefore(() => undefined);
      const isAsking = goods.isAsking();
      goods.backToBill();
      return isAsking;
    },
    scan: (code = '') => window.get(ScanFlow).takeScan(code),
    /** Presses Enter before the list of products is there. */
    type: (text: string) => {
      window.get(ScanFlow).updateScan(text);
      return window.get(ScanFlow).submitScan();
    },
    /** Waits for the list of products before the Enter. */
    enter: async (text = '') => {
      window.get(ScanFlow).updateScan(text);
      // Throws if the lookup is still busy after 20 seconds, and then Enter is not sent.
      await vi.waitUntil(() => !window.get(ProductSearch).lookupBusy(), 20_000);
      await window.get(ScanFlow).submitScan();
    },
  };
}

export async function payPrefilledCash(payment: PaymentFlow): Promise<void> {
  // Sets no amount, so the payment is completed with what the flow has filled in.
  payment.selectPaymentOption('CASH');
  await payment.completePayment();
}

/** The box that says so comes before Start Shift. */
export async function readThatTheShiftIsClosed(get: Injector['get']): Promise<void> {
  // With no box open this does nothing. The dialog may come a moment after the answer, hence the
  // poll.
  get(MessageBoxes).current()?.answer(null);
  await expect.poll(() => get(ShiftFlow).shiftDialog()).toBe('OPEN');
}

export async function cancelBill(flow: CompletedBillFlow, invoiceNumber: string): Promise<CompletedBillFlow> {
  flow.openBillAction('CANCEL');
  // The number must be set before the lookup, and the lookup awaited before the confirmation,
  // which acts on the bill that was found.
  flow.billActionLookup.set(invoiceNumber);
  await flow.lookupBillAction();
  await flow.confirmCancelCompletedBill();
  return flow;
}
