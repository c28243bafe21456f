// An open bill beside the stored bill that has its key.
import { roundMoney, withoutNoise } from '#common/money';
import type { BillRow } from './bill.ts';
import type { SaleDetailsLine } from './sale-details.ts';

interface OpenLine {
  /** Empty for a manual line, which is known by its name and price. */
  productItemIds: string[];
  productName: string;
  rate: number;
  quantity: number;
}

/** What the customer pays. The stored amount is negative when a credit exceeds the bill. */
export function amountDue(bill: Pick<BillRow, 'amount_payable' | 'grand_total'>): number {
  return Math.max(0, bill.amount_payable ?? bill.grand_total);
}

export function alreadyBookedText(bill: BillRow): string {
  const booking = `as ${bill.invoice_number} for ₹${amountDue(bill).toFixed(2)}`;
  switch (bill.workflow_status) {
    case 'CANCELLED':
      return `This bill was booked ${booking} and has since been cancelled.`;
    case 'AWAITING_PAYMENT':
      return `This bill was already sent for payment ${booking}.`;
    default:
      return `This bill was already paid ${booking}.`;
  }
}

/** The lines, each less what the stored bill holds of it. */
export function linesNotBooked<Line extends OpenLine>(lines: readonly Line[], booked: SaleDetailsLine[]): Line[] {
  const bookedUnits = new Set(booked.flatMap((line) => line.product_item_ids.split('|')));
  const bookedManually = booked.filter((line) => line.line_type === 'MANUAL').map((line) => ({ ...line }));

  const restOf = (line: Line): Line => {
    if (line.productItemIds.length > 0) {
      const productItemIds = line.productItemIds.filter((itemId) => !bookedUnits.has(itemId));
      return { ...line, productItemIds, quantity: productItemIds.length };
    }
    let quantity = line.quantity;
    for (const stored of bookedManually.filter((candidate) => isSameManualItem(line, candidate))) {
      const taken = Math.min(quantity, stored.quantity);
      stored.quantity -= taken;
      quantity = withoutNoise(quantity - taken);
    }
    return { ...line, quantity };
  };
  return lines.map(restOf).filter((line) => line.quantity > 0);
}

function isSameManualItem(line: OpenLine, stored: SaleDetailsLine): boolean {
  return line.productName.trim() === stored.product_name && roundMoney(line.rate) === roundMoney(stored.unit_price);
}
