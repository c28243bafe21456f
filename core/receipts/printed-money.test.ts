// Real bills, read back from the bytes that reach the printer.
import { beforeEach, describe, expect, it } from 'vitest';
import { sum } from '#common/plain-values';
import type { SaleCompletionRequest } from '#common/sales/bill-requests';
import { cancelCompletedSale } from '#core/pos/bills/bill-cancellation';
import { aStockedProduct } from '#tests/support/catalogue';
import { printedLines } from '#tests/support/escpos-reader';
import { useVirtualPrinters } from '#tests/support/printers';
import { configureReceipts } from '#tests/support/receipts';
import {
  anExchange,
  anOpenShift,
  aReservedCredit,
  aSale,
  anUnpaidBill,
  expectedCash,
  rowOf,
  sales,
} from '#tests/support/sales';
import { useShop } from '#tests/support/shop';
import { EscPosReceiptPrinterAdapter } from './esc-pos-receipt-printer-adapter.ts';
import { PosReceiptPrinterService } from './pos-receipt-printer-service.ts';
import { ReceiptRasterTextRenderer } from './raster/receipt-raster-text-renderer.ts';
import { ReceiptDocumentRenderer } from './receipt-document-renderer.ts';

useShop();
const printers = useVirtualPrinters();

/** Without fonts the grand total is sent as text too, and can be read like the other rows. */
class FontlessTextRenderer extends ReceiptRasterTextRenderer {
  /**
   * The error makes the renderer's bitmap path fail, so that the adapter falls back to sending
   * text.
   */
  override renderTextElementBitmap(): never {
    throw new Error('No fonts.');
  }
}

const lastLines = () => printedLines(printers.receiptJobs().at(-1) ?? Buffer.alloc(0));

async function printedBill(saleId: string): Promise<string[]> {
  // The undefined first argument keeps the adapter's default spooler, so the job still lands at
  // the virtual printer. Only the text renderer is replaced.
  const adapter = new EscPosReceiptPrinterAdapter(undefined, new ReceiptDocumentRenderer(new FontlessTextRenderer()));
  await new PosReceiptPrinterService(adapter).printSaleSnapshot(sales().getSale(saleId), 'BILL_COPY');
  return lastLines();
}

/**
 * Two pieces are stocked and sold, so a line is worth twice its price, and one of them can go back
 * while the other stays sold.
 */
function aLine(sellingPrice: number, gstRate = 0, gstMode: 'INCLUSIVE' | 'EXCLUSIVE' = 'INCLUSIVE') {
  return rowOf(aStockedProduct({ sellingPrice, gstRate, gstMode, quantity: 2 }).items);
}

/**
 * Adds up the last column of the rows in whole paise: 'Subtotal | Rs.13,537.00' counts as
 * 1,353,700. Rounding after the sum removes floating-point remainders, so the totals can be
 * compared exactly.
 */
function paise(lines: string[]): number {
  return Math.round(
    100 *
      sum(lines, (line) =>
        Number(
          line
            .split(' | ')
            .at(-1)
            ?.replace(/Rs\.|,/g, ''),
        ),
      ),
  );
}

// The shift gives the drawer 50,000 to pay out from. The void keeps the hook from returning a
// value, since Vitest would run a returned function as its cleanup.
beforeEach(() => void anOpenShift(50_000));

describe.each([32, 48])('at %i characters', (charactersPerLine) => {
  it.each<[string, Partial<SaleCompletionRequest>, number]>([
    ['mixed GST', { receivedAmount: 20_000 }, 0],
    ['a discount', { discount: { discountType: 'PERCENTAGE', discountValue: 7.5 } }, 0],
    ['a credit below the total', { receivedAmount: 20_000 }, 1500],
    ['a credit above the total', {}, 25_000],
    ['Return Cash', { returnCashAmount: 100 }, 0],
  ])('the figures of a bill with %s add up to what was paid', async (_, fields, creditAmount) => {
    configureReceipts({ charactersPerLine });
    const credit = creditAmount ? anExchange(aSale([aLine(creditAmount)]).invoiceId) : undefined;
    // Two pieces of each come to about 10,580 with tax. That lies below the 20,000 received, above
    // the credit of 1,500 and below the one of 25,000, so each case takes the course its name
    // says.
    const items = [aLine(599, 5), aLine(3899.7, 18, 'EXCLUSIVE'), aLine(80, 12, 'EXCLUSIVE')];
    // Read after the credit is made, because the sale behind that credit moves cash too.
    const cashBefore = expectedCash();
    const { invoiceId } = aSale(items, { ...fields, ...(credit && aReservedCredit(credit)) });
    const paid = Math.round(100 * (expectedCash() - cashBefore));

    const lines = await printedBill(invoiceId);
    const from = (label: string) => lines.findIndex((line) => line.startsWith(label));
    const rows = (pattern: RegExp) => lines.filter((line) => pattern.test(line));
    // Included tax is already part of the subtotal, so its row is left out; adding it would count
    // the tax twice. Rows without a column separator hold no amount.
    const addends = (first: string, end: string) =>
      lines.slice(from(first), from(end)).filter((line) => line.includes(' | ') && !line.includes('Included'));
    const total = paise(rows(/^GRAND TOTAL/));
    // Included tax is named with its rate, while the excluded 18% and 12% share a single row.
    expect(rows(/^GST/).map((line) => line.split(' | ')[0])).toEqual(['GST (5%) Included', 'GST Excluded']);
    // The item rows must reach the grand total by themselves, so their amounts already hold the
    // excluded tax and their part of a discount.
    expect(paise(rows(/ \| 2 \| /))).toBe(total);
    expect(paise(addends('Subtotal', 'GRAND TOTAL'))).toBe(total);
    // A credit that exceeds the bill leaves a negative rest, which is the payout.
    const payout = paise(rows(/^Credit Paid in Cash/));
    expect(paise(addends('GRAND TOTAL', 'Payment')) - payout).toBe(paid);
    // The same sum from the customer's side: cash handed over, less the balance given back and
    // less a payout. With a payout the drawer loses money, and the paid amount is negative.
    expect(paise(rows(/^(Cash Received|Return Cash)/)) - paise(rows(/^Balance/)) - payout).toBe(paid);
    expect(lines.join()).toContain(credit?.creditNumber ?? '');
  });
});

it('names a credit, a spent credit, a cash refund and a cancelled bill as such, whatever the design hides', async () => {
  configureReceipts({ printShopHeader: false }, { barcode: false, elementStyles: { shopName: { visible: false } } });
  // The kept bill has two pieces, which is why it can be exchanged twice below.
  const [kept, cancelled] = [aSale([aLine(500)]).invoiceId, aSale([aLine(300)]).invoiceId];
  cancelCompletedSale(cancelled, null, 'CANCELLED');
  expect(await printedBill(kept)).not.toContain('CANCELLED');
  expect(await printedBill(cancelled)).toContain('CANCELLED');

  const noticesOf = async ({ exchangeId }: { exchangeId: string }) => {
    await new PosReceiptPrinterService().printExchange(exchangeId);
    // Only rows made up of capitals and spaces count as notices, which leaves out rows with
    // numbers or amounts.
    return lastLines().filter((line) => /^[A-Z ]+$/.test(line));
  };
  const credit = anExchange(kept);
  expect(await noticesOf(credit)).toEqual(['STORE CREDIT']);
  expect(await noticesOf(anExchange(kept, { settlementType: 'CASH_REFUND' }))).toEqual(['CASH REFUND']);
  // The new bill of 600 uses up the whole credit of 500. Printing the same exchange again must
  // then show its present state and not the one at its creation.
  aSale([aLine(300)], aReservedCredit(credit));
  expect(await noticesOf(credit)).toEqual(['CREDIT USED']);
});

// The bill is 2 × 1,124.50 = 2,249, and the credit is one returned piece at 1,299.50, which leaves
// 949.50. At 24 characters the words and the amount no longer fit on one row.
it.each([
  [48, ['TO PAY Rs.949.50']],
  [24, ['TO PAY', 'Rs.949.50']],
])(
  'asks on both slips of a pending bill for what a credit leaves, at %i characters',
  async (charactersPerLine, rest) => {
    configureReceipts({ charactersPerLine });
    const credit = anExchange(aSale([aLine(1299.5)]).invoiceId);
    const { saleId } = anUnpaidBill([aLine(1124.5)], aReservedCredit(credit));
    await new PosReceiptPrinterService().printPendingSaleSnapshot(sales().getSale(saleId));
    const slips = printers.receiptJobs().map((job) => printedLines(job));
    // Goods and cashier slip must both ask for the reduced amount, or the customer would be told
    // two different sums.
    expect(slips).toEqual([expect.arrayContaining(rest), expect.arrayContaining(rest)]);
  },
);
