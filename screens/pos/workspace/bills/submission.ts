import { roundMoney } from '#common/money';
import { type BillDiscount, type BillPricing, priceBill } from '#common/sales/bill-pricing';
import type { SaleSubmissionRow } from '#common/sales/bill-requests';
import { chosenUnitsOf } from '#common/sales/chosen-units';
import type { BillSession, CartLine } from './bill-session';
import { priced } from './cart-lines';

export type ReceiptRow = Pick<CartLine, 'productName' | 'variant' | 'rate' | 'quantity' | 'lineTotal'>;

/** The preview shows like lines as one row, and manual lines of one name too. */
export function receiptItems(lines: readonly CartLine[]): ReceiptRow[] {
  return mergeLines(lines, (line) => [line.productName.trim().toLowerCase(), line.rate, line.taxRate, line.taxMode]);
}

function submissionItems(lines: readonly CartLine[]): SaleSubmissionRow[] {
  return billedLines(lines).map(submissionRow);
}

/** The figures that the desktop core will give the bill, which it rounds row by row. */
export function billedTotals(lines: readonly CartLine[], discount: BillDiscount | null): BillPricing<CartLine> {
  const rows = billedLines(lines).map((line) => ({
    ...line,
    unitPrice: line.lineType === 'MANUAL' ? line.rate : roundMoney(line.rate),
  }));
  return priceBill(rows, discount);
}

export function discountOf({ discountType, discountValue }: BillSession): BillDiscount | null {
  return discountType ? { discountType, discountValue } : null;
}

/** What a bill sends to the desktop core, whether it is paid at once or sent to the cashier. */
export function billContents(bill: BillSession, cashier: string) {
  return {
    items: submissionItems(bill.items),
    cashier,
    billKey: bill.billKey,
    shownTotal: billedTotals(bill.items, discountOf(bill)).grandTotal,
    discount: discountOf(bill),
    returnCashAmount: bill.returnCashAmount,
    exchangeCreditId: bill.exchangeCreditId,
    exchangeReservationToken: bill.exchangeCreditId ? bill.id : null,
  };
}

function billedLines(lines: readonly CartLine[]): CartLine[] {
  return mergeLines(lines, (line) => [line.id]);
}

function mergeLines(lines: readonly CartLine[], manualKey: (line: CartLine) => unknown[]): CartLine[] {
  const groups = Map.groupBy(lines, (line) =>
    [line.lineType, ...(line.lineType === 'MANUAL' ? manualKey(line) : inventoryKey(line))].join('|'),
  );
  return [...groups.values()].map((group) =>
    group.reduce((merged, line) =>
      priced({
        ...merged,
        productItemIds: [...merged.productItemIds, ...line.productItemIds],
        chosenItemIds: [...chosenUnitsOf(merged), ...chosenUnitsOf(line)],
        quantity: merged.quantity + line.quantity,
      }),
    ),
  );
}

function inventoryKey(line: CartLine): unknown[] {
  const { productId, skuId, rate, taxRate, taxMode, originalStockStatus, sellOverride } = line;
  return [productId, skuId, rate, taxRate, taxMode, originalStockStatus, sellOverride];
}

function submissionRow(line: CartLine): SaleSubmissionRow {
  const { productItemIds, originalStockStatus, sellOverride, quantity, taxRate, taxMode } = line;
  const row = { rowId: line.id, productItemIds, unitPrice: line.rate, originalStockStatus, sellOverride };
  if (line.lineType === 'MANUAL') {
    const manual = { manualName: line.productName, quantity, taxRate, taxMode };
    return { ...row, ...manual, lineType: 'MANUAL', productId: null, skuId: null };
  }
  const goods = { productId: line.productId ?? '', skuId: line.skuId ?? '', chosenItemIds: chosenUnitsOf(line) };
  return { ...row, ...goods, lineType: 'INVENTORY' };
}
