// An open bill beside the stored bill that has its key.
import { roundMoney, withoutNoise } from '#common/money';
import type { BillRow } from './bill.ts';
import type { SaleDetailsLine } from './sale-details.ts';

interface OpenLine {
  /** Empty for a manual line, which is known by its name and price. */
  productItemIds: string[];
  chosenItemIds?: string[];
  skuId: string | null;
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
      return `This bill was already sent for payment ${booking}. Reprint its slip if none came out.`;
    default:
      return `This bill was already paid ${booking}.`;
  }
}

/** The lines, each less what the stored bill holds of it. */
export function linesNotBooked<Line extends OpenLine>(lines: readonly Line[], booked: SaleDetailsLine[]): Line[] {
  const bookedUnits = new Set(booked.flatMap(unitsOf));
  const openUnits = new Set(lines.flatMap((line) => line.productItemIds));
  // A booked unit that no line holds took the place of one that the till had chosen.
  const standIns = booked.flatMap((line) =>
    unitsOf(line)
      .filter((itemId) => !openUnits.has(itemId))
      .map(() => line),
  );
  const takeStandIn = (line: Line): boolean => {
    const index = standIns.findIndex((stored) => stored.product_sku_id === line.skuId && hasSamePrice(line, stored));
    return index >= 0 && standIns.splice(index, 1).length > 0;
  };
  const bookedManually = booked.filter((line) => line.line_type === 'MANUAL').map((line) => ({ ...line }));

  const restOf = (line: Line): Line => {
    if (line.productItemIds.length > 0) {
      const productItemIds = line.productItemIds.filter(
        (itemId) => !bookedUnits.has(itemId) && !(line.chosenItemIds?.includes(itemId) && takeStandIn(line)),
      );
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
  return line.productName.trim() === stored.product_name && hasSamePrice(line, stored);
}

function hasSamePrice(line: OpenLine, stored: SaleDetailsLine): boolean {
  return roundMoney(line.rate) === roundMoney(stored.unit_price);
}

function unitsOf(stored: SaleDetailsLine): string[] {
  return stored.product_item_ids.split('|').filter(Boolean);
}
