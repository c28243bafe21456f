import { useTill } from '#tests/till/open-till';
import { setTimeout as pause } from 'node:timers/promises';
import { describe, expect, test, vi } from 'vitest';
import { AccessService } from '#screens/shared/access/access-service';
import { aStockedProduct } from '#tests/support/catalogue';
import { anOpenShift, aSale, manualRow } from '#tests/support/sales';
import { PosSalesClient } from '../../clients/pos-sales-client';
import { CompletedBillFlow } from '../completed-bills/completed-bill-flow';
import { BillingCounter } from '../counters/billing-counter';
import { Counter } from '../frame/counter';
import { InputQueue } from '../frame/input-queue';

const { shop, openTill } = useTill();

describe('the billing counter', () => {
  test('sends every bill, and changes none that is on its way', async () => {
    const { get, store, message } = await openTill('BILLING');
    const billing = get(BillingCounter);
    const sendBill = (name: string) => {
      store.addManualItem(name, 1, 100);
      return billing.createPendingBill();
    };
    const sent = [sendBill('Alteration'), sendBill('Gift wrap')];
    expect(store.lines()).toEqual([]);
    await Promise.all(sent);
    expect(await shop.bridge.pos.paymentQueue()).toMatchObject([{ grandTotal: 100 }, { grandTotal: 100 }]);

    vi.spyOn(get(PosSalesClient), 'createBill').mockRejectedValueOnce(new Error('Refused.'));
    await sendBill('Hem');
    expect(message()).toBe('Refused. Still open, send again: tab 2.');
    // The next customer's scan may be on its way to the bill in front.
    store.addManualItem('Of the next customer', 1, 50);
    expect(store.sessions().map((bill) => bill.items.length)).toEqual([1, 1]);
    await billing.createPendingBill();
    expect(message()).toMatch(/ created and sent for payment.* Still open, send again: tab 2\.$/);
  });

  test('sends a bill once, and puts what is scanned meanwhile on the next one', async () => {
    const { items } = aStockedProduct();
    const { get, store, scan } = await openTill('BILLING');
    const billing = get(BillingCounter);
    store.addManualItem('Alteration', 1, 100);

    await Promise.all([billing.createPendingBill(), billing.createPendingBill(), scan(items[0]?.barcode)]);

    expect(await shop.bridge.pos.paymentQueue()).toMatchObject([{ grandTotal: 100 }]);
    expect(store.lines()).toMatchObject([{ productItemIds: [items[0]?.id] }]);
  });

  test('keeps a scan off the bill that a waiting key is about to send', async () => {
    const { items } = aStockedProduct();
    const { get, store, scan } = await openTill('BILLING');
    const sales = get(PosSalesClient);
    const { createBill } = sales;
    vi.spyOn(sales, 'createBill').mockImplementation((request) => pause(100).then(() => createBill(request)));

    const lastOfBill = scan(items[0]?.barcode);
    void get(InputQueue).lineUp(() => get(BillingCounter).createPendingBill());
    await Promise.all([lastOfBill, scan(items[1]?.barcode)]);

    expect(store.lines()).toMatchObject([{ productItemIds: [items[1]?.id] }]);
  });

  test('begins no edit, and does not send one as a second bill', async () => {
    anOpenShift();
    const { invoiceNumber } = aSale([manualRow(100)]);
    const { get, message } = await openTill('BILLING');
    const completedBills = get(CompletedBillFlow);
    completedBills.openBillAction('EDIT');
    expect(completedBills.billActionMode()).toBeNull();
    expect(message()).toContain('cancel the bill and make a new one');

    // It was begun here by someone who may take payment.
    completedBills.billActionLookup.set(invoiceNumber);
    await completedBills.lookupBillAction();
    completedBills.startCompletedBillEdit();
    await get(BillingCounter).createPendingBill();
    expect(message()).toBe('An edited bill must be completed at a counter that takes payment.');
    expect(await shop.bridge.pos.paymentQueue()).toEqual([]);
  });

  test('obeys the permissions of its role, and never takes money', async () => {
    const { get } = await openTill('BILLING');
    const [access, counter] = [get(AccessService), get(Counter)];
    const role = access.activeRole();
    expect(counter.canAction('POS_CANCEL_BILL')).toBe(true);

    await access.saveRole({ name: '', code: '', ...role, permissions: {}, actions: ['POS_PAYMENT'] });
    expect([counter.canAction('POS_CANCEL_BILL'), counter.canAction('POS_PAYMENT')]).toEqual([false, false]);
  });
});
