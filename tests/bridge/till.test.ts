import fs from 'node:fs';
import path from 'node:path';
import { expect, it, vi } from 'vitest';
import { getDatabase } from '#core/database/connection';
import { userDataPath } from '#core/platform/platform';
import { ShopInfrastructureManager } from '#core/shop-infrastructure/shop-infrastructure-manager';
import { aPurchaseInput } from '#tests/support/catalogue';
import { printedLines } from '#tests/support/escpos-reader';
import { useVirtualPrinters } from '#tests/support/printers';
import { configureReceipts } from '#tests/support/receipts';
import { countRows } from '#tests/support/refusals';
import { anUnpaidBill, aPayment, CASHIER, manualRow } from '#tests/support/sales';
import { useSingleSystem } from './single-system.ts';

const printers = useVirtualPrinters();
const shop = useSingleSystem();

const BILL_OF_750 = { items: [manualRow(750)], cashier: CASHIER };
const paymentOf = (saleId: string) => ({ saleId, idempotencyKey: saleId, method: 'CASH', amount: 750 }) as const;
const watchSyncRequests = () => vi.spyOn(ShopInfrastructureManager.getInstance(), 'requestAutomaticSync');

it('records a bill and its payment without a printer, and the payment only once', async () => {
  const { pos } = shop.bridge;
  const syncRequests = watchSyncRequests();

  const { saleId, ...bill } = await pos.createBill(BILL_OF_750);
  const payment = await pos.recordPayment(paymentOf(saleId));

  expect(bill).toMatchObject({ grandTotal: 750 });
  expect(bill.print).toEqual({
    success: false,
    message: 'Goods copy failed: Default receipt printer is not configured. Reprint available.',
  });
  expect(payment).toMatchObject({ status: 'COMPLETED', duplicate: false, print: { success: false } });
  expect(syncRequests.mock.calls).toEqual([['LOCAL_CHANGE'], ['LOCAL_CHANGE']]);
  expect(await pos.recordPayment(paymentOf(saleId))).toMatchObject({ paymentId: payment.paymentId, duplicate: true });
  expect(countRows('sales_payments')).toBe(1);
});

it('prints the copies that the state of a bill calls for', async () => {
  const { pos } = shop.bridge;
  configureReceipts();
  const printed = () => printers.receiptJobs().length;

  const { saleId, invoiceNumber } = await pos.createBill(BILL_OF_750);
  expect(printed()).toBe(2);
  expect(await pos.reprintSale(saleId)).toEqual({ success: true, message: 'Goods and Cashier copies printed.' });
  expect(printed()).toBe(4);

  await pos.recordPayment(paymentOf(saleId));
  await pos.recordPayment(paymentOf(saleId));
  await pos.reprintSale(saleId);
  expect(printed()).toBe(7);
  expect(printers.receiptJobs().every((job) => printedLines(job).join().includes(invoiceNumber))).toBe(true);

  expect((await pos.completeDelivery({ saleId, idempotencyKey: saleId })).print).toEqual({
    success: true,
    message: 'Delivery slip is included in the Standard Template for single-counter billing.',
  });
  expect(printed()).toBe(7);
});

it('answers a delivery whose printing configuration cannot be read', async () => {
  const { saleId } = aPayment(anUnpaidBill(BILL_OF_750.items));
  getDatabase().exec('DROP TABLE central_print_settings');

  expect(await shop.bridge.pos.completeDelivery({ saleId, idempotencyKey: saleId })).toMatchObject({
    status: 'COMPLETED',
    print: { success: false, message: expect.stringContaining('central_print_settings') },
  });
});

it('requests a sync after purchases and expenses, and none after a refusal or a change of this till', async () => {
  const { pos, purchases, expenses, masters } = shop.bridge;
  const syncRequests = watchSyncRequests();

  await expect(pos.createBill({ items: [], cashier: CASHIER })).rejects.toThrow();
  await pos.saveSettings(await pos.getSettings());
  await masters.create({ masterType: 'BRAND', name: 'Alpha' });
  expect(syncRequests).not.toHaveBeenCalled();

  syncRequests.mockRejectedValue(new Error('The sync is broken.'));
  await purchases.save(aPurchaseInput());
  await expenses.save({ expenseTypeName: 'Tea', amount: 20, paymentMode: 'UPI', expenseDate: Date.now() });
  expect(syncRequests).toHaveBeenCalledTimes(2);
});

it('keeps a copy of the chosen expense receipt, and none when the dialog is cancelled', async () => {
  const folder = userDataPath('attachments', 'expenses');
  expect(await shop.bridge.expenses.chooseAttachment()).toBeNull();
  expect(fs.existsSync(folder)).toBe(false);

  const chosen = path.join(shop.folder, 'taxi.pdf');
  fs.writeFileSync(chosen, 'fare');
  shop.host.dialogAnswers.push(chosen);
  const copy = (await shop.bridge.expenses.chooseAttachment()) ?? '';

  expect(path.relative(folder, copy)).toMatch(/^\d{13}-taxi\.pdf$/);
  expect(fs.readFileSync(copy, 'utf8')).toBe('fare');
});
