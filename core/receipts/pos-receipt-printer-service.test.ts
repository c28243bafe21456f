/*
 * Sells, exchanges and reprints through the real services, then reads back the bytes that reached
 * virtual printers and compares them as rows, barcodes, pictures and raw commands. Most tests
 * first call configureReceipts, because without it no default receipt printer is set up and a
 * print is answered with a failure. Two tests replace the spooler under the adapter with a stub,
 * so that a slow or failing job can be timed and counted exactly. Throughout, a print that fails
 * must leave the sale or bill as it stands.
 */
import { expect, it, vi } from 'vitest';
import type { ManualSubmissionRow } from '#common/sales/bill-requests';
import { execute } from '#core/database/connection';
import { ExchangeWorkflowService } from '#core/pos/exchange-workflow-service';
import { PosSaleService } from '#core/pos/pos-sale-service';
import { SalesWorkflowService } from '#core/pos/sales-workflow-service';
import { findExchangeReceipt } from '#core/sale-records/exchange-receipt';
import { VIRTUAL_RECEIPT_PRINTER } from '#core/spooler/virtual-printers';
import { WindowsRawSpooler } from '#core/spooler/windows-raw-spooler';
import { aShopProfile, aStockedProduct } from '#tests/support/catalogue';
import { argumentsOf, printedImages, printedLines, scannedBarcodes } from '#tests/support/escpos-reader';
import { aReceiptPrinter, useVirtualPrinters } from '#tests/support/printers';
import { configureReceipts, stripedPicture } from '#tests/support/receipts';
import { useShop } from '#tests/support/shop';
import { EscPosReceiptPrinterAdapter } from './esc-pos-receipt-printer-adapter.ts';
import { unlessItHangs } from './hanging-printer.ts';
import { PosReceiptPrinterService } from './pos-receipt-printer-service.ts';

const SOUND_STOCK = { originalStockStatus: 'AVAILABLE', sellOverride: false } as const;

const shop = useShop();
const printers = useVirtualPrinters();
const receipts = () => new PosReceiptPrinterService();
const sales = () => SalesWorkflowService.getInstance();
/**
 * With no job printed this gives an empty buffer, so a missing print shows up as a failed
 * comparison and not as an error in the reader.
 */
const lastJob = () => printers.receiptJobs().at(-1) ?? Buffer.alloc(0);

/**
 * A manual line has no stock behind it, so its product and SKU are null and its list of pieces is
 * empty.
 */
function manual(manualName: string, quantity: number, unitPrice: number): ManualSubmissionRow {
  const ids = { productId: null, skuId: null, productItemIds: [] };
  return { ...SOUND_STOCK, ...ids, lineType: 'MANUAL', manualName, quantity, unitPrice };
}

/**
 * The usual basket is 2 × 269 + 12,999 = 13,537, so 14,000 in cash leaves a balance of 463. One
 * price above 9,999 tests the thousands separator and the width of the amount columns.
 */
function sellForCash(items = [manual('Shirt', 2, 269), manual('Saree', 1, 12_999)]) {
  return PosSaleService.getInstance().complete({ items, cashier: 'Asha', paymentMode: 'CASH', receivedAmount: 14_000 });
}

/**
 * The bill is read back by its id after it is created, because the print methods take the full
 * stored details and not the answer of createBill.
 */
function pendingBill() {
  return sales().getSale(sales().createBill({ items: [manual('Shirt', 1, 269)], cashier: 'Asha' }).saleId);
}

/**
 * Sells a stocked piece by card and takes the same piece back. Its item ids go into both the sale
 * and the return.
 */
async function exchangeOfOneShirt() {
  const { id: productId, sku, items } = aStockedProduct({ sellingPrice: 269, quantity: 1 });
  const productItemIds = items.map(({ id }) => id);
  const { invoiceId } = await PosSaleService.getInstance().complete({
    items: [{ ...SOUND_STOCK, lineType: 'INVENTORY', productId, skuId: sku.id, productItemIds, unitPrice: 269 }],
    cashier: 'Asha',
    paymentMode: 'CARD',
  });
  // A return refers to the stored sale line and not to the product, so the sale has to be read
  // back first to learn the ids of its lines.
  const returned = sales()
    .getSale(invoiceId)
    .items.map(({ id }) => ({ originalSaleItemId: id, quantity: 1, productItemIds }));
  return ExchangeWorkflowService.getInstance().confirm({
    originalSaleId: invoiceId,
    idempotencyKey: 'exchange',
    items: returned,
  });
}

// At 48 characters the shirt fits on one row, but the longer amounts of the saree push its name
// onto a row of its own. At 32 characters both names stand alone and the bill number loses its
// label. In either layout no figure may be cut short.
it.each([
  [48, 'Bill No: ', ['Shirt | 269.00 | 2 | 538.00', 'Saree', '12,999.00 | 1 | 12,999.00']],
  [32, '', ['Shirt', '269.00 | 2 | 538.00', 'Saree', '12,999.00 | 1 | 12,999.00']],
])('prints every figure of a cash sale whole at %i characters', async (charactersPerLine, prefix, itemLines) => {
  configureReceipts({ charactersPerLine });
  const sale = await sellForCash();
  expect(sale.printMessage).toBe(`Receipt sent to ${VIRTUAL_RECEIPT_PRINTER}.`);

  const job = lastJob();
  // Separator rows are dropped, and the row after the bill row is skipped unchecked. Everything
  // below it must match exactly and in order.
  const [billRow, , ...lines] = printedLines(job).filter((line) => !line.startsWith('--'));
  // Date and time come from the clock, so only their form is checked.
  expect(billRow).toMatch(new RegExp(`^${prefix}${sale.invoiceNumber} \\| \\d+/\\d+/\\d{4} \\| \\d\\d:\\d\\d [ap]m$`));
  expect(lines).toEqual([
    ...itemLines,
    'Total Qty | 3',
    'Subtotal | Rs.13,537.00',
    'Payment | CASH',
    'Cash Received | Rs.14,000.00',
    'Balance | Rs.463.00',
    'Thank you',
  ]);
  // The scanned code is the invoice number followed by one more digit, so a scan is not equal to
  // the printed number.
  expect(await scannedBarcodes(job)).toEqual([expect.stringMatching(`^${sale.invoiceNumber}\\d$`)]);
  expect(job.toString('hex')).toMatch(/^1b40.*1b64041b4a181d5601$/);
});

it('works without a printer, and reprints with what was saved since', async () => {
  expect(receipts().preview().lines.at(-1)?.text).toBe('Thank you');
  expect(await sellForCash()).toMatchObject({
    printSucceeded: false,
    printMessage: 'Default receipt printer is not configured. Reprint available.',
  });

  // The shop details and footer are saved only after the sale, so finding them on the reprint
  // proves that a reprint uses the present settings. The district is filled in, yet the address
  // row holds just the street and the city.
  aShopProfile({ logoPath: stripedPicture(1000, 500), addressLine1: '12 MG Road', city: 'Kochi', district: 'Unseen' });
  configureReceipts({ printLogo: true, footerText: 'Visit again' });
  expect(await PosSaleService.getInstance().reprintLast()).toMatchObject({ success: true });
  // A picture of 1000 by 500 is read back as 120 by 60, which keeps its proportion of two to one.
  expect(printedImages(lastJob())[0]).toEqual(Array(60).fill('#'.repeat(120)));
  expect(printedLines(lastJob())).toEqual(expect.arrayContaining(['12 MG Road, Kochi', 'Visit again']));
});

it('takes the next sale although the receipt printer hangs, and records the print when it has ended', async () => {
  configureReceipts();
  printers.setFault(VIRTUAL_RECEIPT_PRINTER, 'HOLD');
  // Only these two timers are faked, so that the 15 seconds of patience can be skipped while the
  // database and the promises run on as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const sale = sellForCash();
  // The sale must not be awaited before this step: it is waiting for the very timer that is
  // advanced here.
  await vi.advanceTimersByTimeAsync(15_000);
  // Real timers have to be back before expect.poll below, which needs them to try again.
  vi.useRealTimers();
  const { invoiceId, printSucceeded, printMessage } = await sale;
  expect([printSucceeded, printMessage]).toEqual([false, expect.stringContaining('has not answered yet')]);

  // The sale has returned, but its held print is still open, so the status is pending. Clearing
  // the fault lets the job end, and the status is then written outside anything awaited here,
  // hence the polling.
  const printStatus = () => sales().getSale(invoiceId).sale.print_status;
  expect(printStatus()).toBe('PENDING');
  printers.clearFaults();
  await expect.poll(printStatus).toBe('PRINTED');
});

// Two copies of 10 seconds take 20, longer than the patience of 15. The print succeeds only
// because the end of the first copy restarts the wait: from second 10 it would run out at 25,
// after the second copy has ended at 20.
it('waits for two copies of which each takes its time', async () => {
  configureReceipts({ copies: 2 });
  const bill = pendingBill();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const adapter = new EscPosReceiptPrinterAdapter({
    // The third argument of setTimeout is handed to resolve, so this job succeeds after 10 faked
    // seconds.
    sendRaw: () =>
      new Promise((resolve) => setTimeout(resolve, 10_000, { success: true, code: 'OK', message: '', errors: [] })),
  });
  const print = unlessItHangs(new PosReceiptPrinterService(adapter).printSaleSnapshot(bill, 'BILL_UNPAID'));
  await vi.advanceTimersByTimeAsync(20_000);
  vi.useRealTimers();
  expect((await print).success).toBe(true);
});

// A switched-off print counts as a success, so the cashier sees no printer failure. Printing the
// snapshot directly does not ask the switch, and isEnabled being false does not stop it either.
it('lets automatic printing be switched off for the counter sale alone', async () => {
  configureReceipts({ autoPrintAfterPayment: false, isEnabled: false });
  const sale = await sellForCash();
  expect(sale).toMatchObject({ printSucceeded: true, printMessage: 'Receipt auto-print is disabled.' });
  expect(printers.receiptJobs()).toEqual([]);
  await receipts().printSaleSnapshot(sales().getSale(sale.invoiceId), 'STANDARD_COMBINED');
  expect(printers.receiptJobs()).toHaveLength(1);
});

it('prints all goods copies of a pending bill, then all cashier copies', async () => {
  configureReceipts({ copies: 2, openCashDrawer: true });
  expect((await receipts().printPendingSaleSnapshot(pendingBill())).message).toBe('Goods and Cashier copies printed.');
  const jobs = printers.receiptJobs();
  // Two copies of two slips make four jobs, in the order goods, goods, cashier, cashier. The goods
  // slips carry the items, the cashier slips the call to pay, and all four open the drawer.
  expect(jobs.map((job) => printedLines(job).includes('PAY AT CASH COUNTER'))).toEqual([false, false, true, true]);
  expect(jobs.map((job) => printedLines(job).join().includes('Shirt'))).toEqual([true, true, false, false]);
  expect(jobs.flatMap((job) => argumentsOf(job, 'ESC p'))).toEqual(Array(4).fill('0019fa'));
});

// With two copies of each slip, job 1 is the first goods copy and job 3 the first cashier copy.
// The message therefore tells whether the goods slips are already out.
it.each([
  [1, 'Goods copy failed: '],
  [3, 'Goods copy printed, but Cashier copy failed: '],
])('sends nothing more after job %i fails, and the bill stands', async (failingJob, beginning) => {
  configureReceipts({ copies: 2 });
  const bill = pendingBill();
  let sent = 0;
  const adapter = new EscPosReceiptPrinterAdapter({
    // The counter goes up before it is compared, so jobs are numbered from 1, and its final value
    // shows that nothing was sent after the failure.
    sendRaw: async () => ({ success: ++sent !== failingJob, code: 'ANY', message: 'Out of paper.', errors: [] }),
  });
  expect(await new PosReceiptPrinterService(adapter).printPendingSaleSnapshot(bill)).toEqual({
    success: false,
    message: `${beginning}Out of paper. Reprint available.`,
  });
  expect(sent).toBe(failingJob);
  expect(sales().getSale(bill.sale.id).sale.workflow_status).toBe('AWAITING_PAYMENT');
});

it.each([48, 32])('prints an exchange whose number scans at %i characters', async (charactersPerLine) => {
  const { exchangeId, exchangeNumber } = await exchangeOfOneShirt();
  configureReceipts({ charactersPerLine });
  expect((await receipts().printExchange(exchangeId)).message).toMatch(/^Exchange receipt sent to /);
  // Unlike the barcode of a bill, this one holds exactly the exchange number, without a further
  // digit.
  expect(await scannedBarcodes(lastJob())).toEqual([exchangeNumber]);
  expect(printedLines(lastJob())).toContain('Subtotal | Rs.269.00');
});

it('prints a slip and an exchange that were read on another computer', async () => {
  const exchange = findExchangeReceipt((await exchangeOfOneShirt()).exchangeId) ?? undefined;
  // The id 'there' is unknown to this database, so whatever prints must come from the supplied
  // data. The phone number differs from the local profile to show whose header is used.
  const supplied = { exchange, sale: pendingBill(), shop: { ...aShopProfile(), phone: '98470 12345' } };
  configureReceipts();
  expect((await receipts().printDeliverySlip('there')).message).toBe('Completed invoice was not found for printing.');
  expect((await receipts().printExchange('there')).message).toBe('Exchange was not found for printing.');

  await receipts().printDeliverySlip('there', supplied);
  await receipts().printExchange('there', supplied);
  expect(printers.receiptJobs().map((job) => printedLines(job)[0])).toEqual(['98470 12345', '98470 12345']);

  // Supplied data replaces the records but not the design, which is still looked up in this
  // database. Without an assigned exchange template even a supplied exchange is refused.
  execute(`UPDATE receipt_templates SET is_default = 0 WHERE template_role = 'EXCHANGE_RECEIPT'`);
  expect((await receipts().printExchange('there', supplied)).message).toMatch(/^Exchange receipt template is not/);
});

// The name spells the drawer command, whose arguments 0019fa appear in the pending bill test. Each
// control character must become a space, so that ESC, p, NUL and EM print as ' p' and two spaces.
// A letter outside the encoding becomes a question mark under ASCII.
it.each([
  ['UTF-8', 'utf8', 'A p  \u00fa \u091d'],
  ['ASCII', 'latin1', 'A p  \u00fa ?'],
] as const)('lets no name in %s command the printer', async (encoding, readAs, printed) => {
  configureReceipts({ encoding });
  await sellForCash([manual('A\u001bp\u0000\u0019\u00fa \u091d', 1, 10)]);
  expect(argumentsOf(lastJob(), 'ESC p')).toEqual([]);
  // One cut is expected, the printer's own at the end of the job.
  expect(argumentsOf(lastJob(), 'GS V')).toEqual(['01']);
  expect(printedLines(lastJob(), readAs)).toContain(`${printed} | Rs.10.00 | 1 | Rs.10.00`);
});

it("prints a role's own template, and fails the print but not the sale when a design is broken", async () => {
  configureReceipts();
  // Only the role BILL_COPY gets the copied design, so the print made by the sale shows the
  // standard one and the reprint shows DUPLICATE.
  const copy = await shop.bridge.templates.duplicate({ id: 'BILL_80MM_STANDARD', name: 'Copy' });
  await shop.bridge.templates.updateBillDesign({ id: copy.id, design: { policyText: 'DUPLICATE' } });
  await shop.bridge.templates.assignBillRole({ id: copy.id, role: 'BILL_COPY' });
  await receipts().reprintInvoice((await sellForCash()).invoiceId);
  expect(printers.receiptJobs().map((job) => printedLines(job).includes('DUPLICATE'))).toEqual([false, true]);

  // A lone brace is not valid JSON, so reading any design now raises an error during the print.
  // The sale must still complete with its full total.
  execute(`UPDATE receipt_templates SET settings_json = '{'`);
  expect(await sellForCash()).toMatchObject({ printSucceeded: false, grandTotal: 13_537 });
});

// The commands at both ends of the job are compared as hex. A top feed of 100 is sent as 50, which
// is 80, and a bottom feed of 999 as ff, which is 255, the most that one byte holds. With the cut
// off and both bottom feeds at 0 nothing follows the text, and 0 copies still print one.
it.each([
  [{ topFeedPx: 100, bottomFeedBeforeCutPx: 999, cutMode: 'FULL' }, /^1b401b4a50.*1b64041b4aff1d5600$/],
  [{ openCashDrawer: true, cutMode: 'NONE' }, /^1b401b700019fa1b32.*1b64041b4a18$/],
  [{ autoCut: false, bottomFeedBeforeCutLines: 0, bottomFeedBeforeCutPx: 0, copies: 0 }, /^1b401b32.*1b20001b32$/],
] as const)('frames a test print by the unsaved settings %j', async (changes, frame) => {
  const stored = receipts().getConfiguration();
  // The changes are laid over the stored settings and passed in without being saved, so a match
  // proves that the given configuration is the one printed.
  const unsaved = { ...stored, receiptSettings: { ...stored.receiptSettings, ...changes } };
  expect(await receipts().testPrint(aReceiptPrinter().id, unsaved)).toMatchObject({ success: true });
  expect(lastJob().toString('hex')).toMatch(frame);
});

it('tells why a test print failed, before any warning', async () => {
  expect(await receipts().testPrint()).toMatchObject({ errorCode: 'DEFAULT_RECEIPT_PRINTER_MISSING' });
  const warning = 'Logo could not be loaded: Image is empty.';
  aShopProfile();
  // The logo is written straight into the table to get a picture that cannot be loaded. The
  // receipt then prints without it, and a successful result carries the warning.
  execute(`UPDATE shop_profiles SET logo_path = 'data:image/png;base64,AAAA'`);
  configureReceipts({ printLogo: true });
  expect(await receipts().testPrint()).toMatchObject({ success: true, errorMessage: warning });

  printers.setFault(VIRTUAL_RECEIPT_PRINTER, 'JOB_FAILED');
  // The cause of the failure comes first and the logo warning after it, so that the user reads the
  // real obstacle first.
  expect(await receipts().testPrint()).toMatchObject({
    success: false,
    errorCode: 'SPOOLER_REJECTED',
    errorMessage: `Windows rejected the RAW print job. ${warning}`,
  });

  // Starting PowerShell fails the test here, so the platform must be checked before any process is
  // started.
  const offWindows = new WindowsRawSpooler({ isWindows: () => false, spawnPowerShell: () => expect.unreachable() });
  const elsewhere = new PosReceiptPrinterService(new EscPosReceiptPrinterAdapter(offWindows));
  expect(await elsewhere.testPrint()).toMatchObject({ success: false, errorCode: 'PLATFORM_UNSUPPORTED' });

  // The printer stays chosen as the default but is inactive, which is reported differently from
  // having no default at all.
  execute('UPDATE printer_profiles SET is_active = 0');
  expect(await receipts().testPrint()).toMatchObject({ errorCode: 'RECEIPT_PRINTER_UNAVAILABLE' });
  expect((await receipts().printExchange('any')).message).toBe(
    'Configured receipt printer is unavailable. Exchange receipt can be reprinted later.',
  );
});
