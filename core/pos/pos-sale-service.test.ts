import { beforeEach, expect, it, vi } from 'vitest';
import { execute, queryAll } from '#core/database/connection';
import { PosReceiptPrinterService } from '#core/receipts/pos-receipt-printer-service';
import { aReceiptPrinter, useVirtualPrinters } from '#tests/support/printers';
import {
  anUnpaidBill,
  aPayment,
  aSale,
  aSaleRequest,
  freezeClock,
  manualRow,
  moveClock,
  sales,
} from '#tests/support/sales';
import { useShop } from '#tests/support/shop';
import { PosSaleService } from './pos-sale-service.ts';

useShop();
const printers = useVirtualPrinters();
beforeEach(() => freezeClock());

const counter = () => PosSaleService.getInstance();
const billOf = (saleId: string) => sales().getSale(saleId).sale;
const printEvents = () =>
  queryAll<{ event: string }>('SELECT event FROM sales_audit ORDER BY rowid').map((row) => row.event);

function connectPrinter(autoPrintAfterPayment = true): void {
  const { id: printerId } = aReceiptPrinter();
  const receipts = new PosReceiptPrinterService();
  const configuration = receipts.getConfiguration(printerId);
  const receiptSettings = { ...configuration.receiptSettings, autoPrintAfterPayment };
  receipts.saveConfiguration({ ...configuration, defaultReceiptPrinterId: printerId, receiptSettings });
}

it('prints a sale and its edit, and nothing for a sale that fails', async () => {
  connectPrinter();
  await expect(counter().complete(aSaleRequest([manualRow(500)], { receivedAmount: 400 }))).rejects.toThrow(
    'Cash received cannot be less than total.',
  );
  const sale = await counter().complete(aSaleRequest([manualRow(500)], { receivedAmount: 600 }));
  expect(sale).toMatchObject({ invoiceNumber: '260902000001', balanceAmount: 100, printSucceeded: true });
  const edited = await counter().replaceCompleted(sale.invoiceId, aSaleRequest([manualRow(450)]));

  expect(billOf(edited.invoiceId)).toMatchObject({ grand_total: 450, print_status: 'PRINTED', reprint_count: 0 });
  expect(printEvents()).toEqual(['PRINT_SUCCESS', 'EDIT_REPRINT_SUCCESS']);
  expect(printers.receiptJobs()).toHaveLength(2);
});

it('counts a sale as printed when automatic printing is off', async () => {
  connectPrinter(false);
  const sale = await counter().complete(aSaleRequest([manualRow(10)]));
  expect(sale.printMessage).toBe('Receipt auto-print is disabled.');
  expect(billOf(sale.invoiceId).print_status).toBe('PRINTED');
  expect(printers.receiptJobs()).toEqual([]);
});

it('keeps the sale when printing fails or throws', async () => {
  const sale = await counter().complete(aSaleRequest([manualRow(10)]));
  expect(sale).toMatchObject({
    printSucceeded: false,
    printMessage: 'Default receipt printer is not configured. Reprint available.',
  });
  vi.spyOn(PosReceiptPrinterService.prototype, 'printInvoice').mockRejectedValue(new Error(''));
  const edited = await counter().replaceCompleted(sale.invoiceId, aSaleRequest([manualRow(20)]));

  expect(edited.printMessage).toBe('Receipt printing failed. Reprint available.');
  expect(billOf(edited.invoiceId)).toMatchObject({ workflow_status: 'COMPLETED', print_status: 'FAILED' });
  expect(printEvents()).toEqual(['PRINT_FAILURE', 'EDIT_REPRINT_FAILURE']);
});

it('answers a paid sale even when the outcome of its print cannot be stored', async () => {
  execute(`CREATE TEMP TRIGGER disk_full BEFORE INSERT ON sales_audit BEGIN SELECT RAISE(ABORT, 'Disk full.'); END`);
  const sale = await counter().complete(aSaleRequest([manualRow(10)]));
  expect(billOf(sale.invoiceId)).toMatchObject({ workflow_status: 'COMPLETED', print_status: 'PENDING' });
});

it('reprints the bill that was paid last, and counts every try', async () => {
  const paidLast = anUnpaidBill([manualRow(10)]);
  expect(await counter().reprintLast()).toEqual({
    success: false,
    message: 'No completed bill is available to reprint.',
    invoiceNumber: null,
  });
  aSale([manualRow(20)]);
  moveClock();
  aPayment(paidLast);
  sales().cancelCompletedSale(aSale([manualRow(30)]).invoiceId);

  expect((await counter().reprintLast()).success).toBe(false);
  connectPrinter();
  expect(await counter().reprintLast()).toMatchObject({ success: true, invoiceNumber: paidLast.invoiceNumber });
  expect(billOf(paidLast.saleId)).toMatchObject({ print_status: 'PRINTED', reprint_count: 2 });
  expect(printEvents()).toEqual(['REPRINT_FAILURE', 'REPRINT_SUCCESS']);
});
