import { expect } from 'vitest';
import type { ProductSku } from '#common/catalogue/product';
import { aStockedProduct, itemsOf } from './catalogue.ts';
import { anOpenShift, cashSessions, expectedCash, till } from './sales.ts';

interface Unit {
  id: string;
  sku: ProductSku;
  bill: Bill | null;
}

interface Credit {
  creditId: string;
  creditNumber: string;
  paise: number;
  bill: Bill | null;
}

export interface Bill {
  id: string;
  state: 'unpaid' | 'paid' | 'cancelled';
  createdAt: number;
  units: Unit[];
  credit: Credit | undefined;
  due: number;
  /** The part of the credit that the bill leaves over, which is paid out. */
  unusedCredit: number;
  cashReturn: number;
  cashPaid: number;
  /** The shift that was open at the payment. */
  shift: Shift | null;
  /** The value of what has come back in exchanges. */
  refunded: number;
}

interface Shift {
  id: string | null;
  takings: number;
}

export const rupees = (paise: number): number => paise / 100;
export const toPaise = (amount: number): number => Math.round(amount * 100);

/** A small shop's units, bills, credits and drawer, kept apart from the product and in whole paise. */
export class ShopBooks {
  readonly skus = [
    aStockedProduct({ sellingPrice: 249.5, gstRate: 5 }).sku,
    aStockedProduct({ sellingPrice: 99.99, gstRate: 12, barcodeMode: 'PER_SKU' }).sku,
    aStockedProduct({ sellingPrice: 149.9, gstRate: 5, gstMode: 'EXCLUSIVE' }).sku,
  ];
  readonly units = new Map<string, Unit>();
  readonly bills: Bill[] = [];
  readonly credits: Credit[] = [];
  private readonly billNumbers = new Set<string>();
  private readonly shifts: Shift[] = [];
  private openShift: Shift | null = null;
  /** Null while no shift is open. */
  drawer: number | null = null;

  constructor() {
    this.startShift(100_000);
    this.noteNewUnits();
  }

  check(): void {
    expect(expectedCash(), 'expected cash').toBe(rupees(this.drawer ?? 0));
    const onSale = this.skus.flatMap((sku) => till().getAvailableProductItems(sku.id));
    const free = [...this.units.values()].filter((unit) => !unit.bill);
    expect(onSale.map((item) => item.productItemId).sort(), 'units on sale').toEqual(
      free.map((unit) => unit.id).sort(),
    );
    // The books enter a payment in one shift or in none.
    const shifts = cashSessions().history(0, Infinity);
    expect(new Map(shifts.map(({ id, total_sales }) => [id, toPaise(total_sales)])), 'takings').toEqual(
      new Map(this.shifts.map(({ id, takings }) => [id, takings])),
    );
    expect(
      this.bills.filter((bill) => bill.refunded > netPaid(bill)),
      'bills refunded too much',
    ).toEqual([]);
  }

  startShift(total: number): void {
    this.openShift = { id: anOpenShift(total).sessionId, takings: 0 };
    this.shifts.push(this.openShift);
    this.drawer = toPaise(total);
  }

  noteShiftClosed(): void {
    this.openShift = null;
    this.drawer = null;
  }

  noteNewUnits(): void {
    for (const sku of this.skus) {
      for (const { id } of itemsOf(sku).filter((item) => !this.units.has(item.id))) {
        this.units.set(id, { id, sku, bill: null });
      }
    }
  }

  noteBill(bill: Bill, id: string, billNumber: string): void {
    expect(this.billNumbers, 'bill numbers').not.toContain(billNumber);
    this.billNumbers.add(billNumber);
    bill.id = id;
    this.bills.push(bill);
    for (const held of [...bill.units, ...(bill.credit ? [bill.credit] : [])]) {
      held.bill = bill;
    }
  }

  /** `carried` is Return Cash that the customer already holds from the bill that this one replaces. */
  notePayment(bill: Bill, cash: number, carried = 0): void {
    bill.state = 'paid';
    bill.cashPaid = cash;
    bill.shift = this.openShift;
    this.noteCash(cash - payout(bill, carried));
    if (this.openShift) {
      this.openShift.takings += bill.due;
    }
  }

  /** The customer gets back the cash that was paid, less the Return Cash, from whichever drawer is open. */
  noteCancellation(bill: Bill, carried = 0): void {
    bill.state = 'cancelled';
    this.freeUnits(bill, bill.units);
    this.noteCash(-Math.max(0, bill.cashPaid - (bill.cashReturn - carried)));
    if (bill.shift && bill.shift === this.openShift) {
      bill.shift.takings -= bill.due;
    }
    if (bill.credit) {
      bill.credit.bill = null;
    }
  }

  freeUnits(bill: Bill, units: Unit[]): void {
    bill.units = bill.units.filter((unit) => !units.includes(unit));
    for (const unit of units) {
      unit.bill = null;
    }
  }

  noteCash(paise: number): void {
    if (this.drawer !== null) {
      this.drawer += paise;
    }
  }
}

/** In money and in credit, less what came back at once. */
export function netPaid(bill: Bill): number {
  return bill.due + (bill.credit?.paise ?? 0) - payout(bill);
}

export function payout(bill: Bill, carried = 0): number {
  return bill.unusedCredit + bill.cashReturn - carried;
}

export function isCancellable(bill: Bill): boolean {
  return bill.state === 'unpaid' || (bill.state === 'paid' && bill.refunded === 0 && !bill.credit);
}
