/*
 * Totals a purchase from its lines, charges, discount and payment, counting absent amounts as 0.
 */
import { sum } from '#common/plain-values';

export interface PurchaseAmounts {
  transportCharge: number;
  labourCharge: number;
  otherCharge: number;
  discount: number;
  paidAmount: number;
}

export interface PurchaseTotals {
  purchaseTotal: number;
  grandTotal: number;
  balanceAmount: number;
}

interface PricedLine {
  quantity: number;
  purchasePrice: number;
}

export function purchaseLineTotal(line: PricedLine): number {
  return line.quantity * line.purchasePrice;
}

/** Nothing is rounded here: a purchase keeps the figures of the supplier's bill as they work out. */
export function calculatePurchaseTotals(
  lines: readonly PricedLine[],
  amounts: Partial<PurchaseAmounts>,
): PurchaseTotals {
  const purchaseTotal = sum(lines, purchaseLineTotal);
  const withCharges =
    purchaseTotal + (amounts.transportCharge ?? 0) + (amounts.labourCharge ?? 0) + (amounts.otherCharge ?? 0);
  // A discount above the sum gives 0, not a negative total.
  const grandTotal = Math.max(0, withCharges - (amounts.discount ?? 0));
  // Lines of 1000 with 50 transport and 100 discount come to 950; paying 1000 leaves a balance of
  // 0, so an overpayment does not show here.
  return { purchaseTotal, grandTotal, balanceAmount: Math.max(0, grandTotal - (amounts.paidAmount ?? 0)) };
}
