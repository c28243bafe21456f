import { expect } from 'vitest';
import type { ProductSku } from '#common/catalogue/product';
import { aStockedProduct, itemsOf } from './catalogue.ts';
import { anOpenShift, expectedCash, till } from './sales.ts';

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
  /** A cash return, and the unused part of a credit. */
  cashBack: number;
  cashPaid: number;
  hasReturns: boolean;
}

export const rupees = (paise: number): number => paise / 100;
export const toPaise = (amount: number): number => Math.round(amount * 100);

/** A small shop's units, bills, credits and drawer, kept apart from the product and in whole paise. */
export class ShopBooks {
  readonly skus = [
    aStockedProduct({ sellingPrice: 249.5, gstRate: 5 }).sku,
    aStockedProduct({ sellingPrice: 99.99, gstRate: 12, barcodeMode: 'PER_SKU' }).sku,
  ];
  readonly units = new Map<string, Unit>();
  readonly bills: Bill[] = [];
  readonly credits: Credit[] = [];
  private readonly billNumbers = new Set<string>();
  /** Null while no shift is open. */
  drawer: number | null = toPaise(anOpenShift(100_000).openingCash);

  constructor() {
    this.noteNewUnits();
  }

  check(): void {
    expect(expectedCash(), 'expected cash').toBe(rupees(this.drawer ?? 0));
    const onSale = this.skus.flatMap((sku) => till().getAvailableProductItems(sku.id));
    const free = [...this.units.values()].filter((unit) => !unit.bill);
    expect(onSale.map((item) => item.productItemId).sort(), 'units on sale').toEqual(
      free.map((unit) => unit.id).sort(),
    );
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

  notePayment(bill: Bill, cash: number): void {
    bill.state = 'paid';
    bill.cashPaid = cash;
    this.noteCash(cash - bill.cashBack);
  }

  /** The customer gets back the cash that was paid, from whichever drawer is open. */
  noteCancellation(bill: Bill): void {
    bill.state = 'cancelled';
    this.freeUnits(bill, bill.units);
    this.noteCash(-bill.cashPaid);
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

export function isCancellable(bill: Bill): boolean {
  return bill.state === 'unpaid' || (bill.state === 'paid' && !bill.hasReturns && !bill.credit);
}
