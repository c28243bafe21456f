/*
 * Fills the running shop by living through its trading days one at a time under a mocked clock.
 * Each morning a delivery is bought, its sellable units go on the shelf and waiting labels are
 * printed, and then the cashier serves from that same shelf. The order matters, because a shift
 * can sell only what has been shelved by then.
 */
import { mock } from 'node:test';
import { getDatabase } from '#core/database/connection';
import { aShopProfile } from '#tests/support/catalogue';
import { aLabelPrinter, labelService, printLabels } from '#tests/support/printers';
import { configureReceipts } from '#tests/support/receipts';
import type { ProgressLine } from '../progress-line.ts';
import { Buyer } from './buyer.ts';
import { Cashier } from './cashier.ts';
import { readShelvedUnits, Shelf } from './shelf.ts';

const DAYS_OF_HISTORY = 730;
const HOUR = 3_600_000;
const OPENING_TIME = 9 * HOUR;
const SELLING_TIME = 11 * HOUR;

export interface ShopPlan {
  products: number;
  bills: number;
  suppliers: number;
  /** Spread evenly over the two years. */
  tradingDays: number;
}

/** Plays two years on the running shop, up to yesterday. The last delivery's labels are left waiting. */
export async function playTradingHistory(plan: ShopPlan, progress: ProgressLine): Promise<void> {
  // Worked out before the clock is mocked, because morningOf() counts back from the real today.
  const mornings = Array.from({ length: plan.tradingDays }, (_, day) => morningOf(day, plan));
  // Only Date is mocked, so code that waits on real timers still gets its turn.
  mock.timers.enable({ apis: ['Date'], now: mornings[0] });
  furnishShop();
  const shelf = new Shelf();
  const buyer = new Buyer(plan.suppliers);
  const cashier = new Cashier(shelf);

  for (const [day, morning] of mornings.entries()) {
    // Rounding the running total down, not each day's share, makes the shares add up to the total.
    // With 500 bills over 7 days, 71, 142 and 214 are due after the first three days, which
    // therefore get 71, 71 and 72.
    const dueBy = (total: number, days: number) => Math.floor((total * days) / plan.tradingDays);
    const todaysShare = (total: number) => dueBy(total, day + 1) - dueBy(total, day);
    const isLast = day === plan.tradingDays - 1;

    mock.timers.setTime(morning);
    const purchase = buyer.buy(todaysShare(plan.products), isLast);
    shelf.add(readShelvedUnits(getDatabase(), purchase.id));
    if (!isLast) {
      await printWaitingLabels();
    }
    await playShift(cashier, todaysShare(plan.bills));
    progress.show(dueBy(plan.bills, day + 1), plan.bills, 'bills');
  }
  mock.timers.reset();
}

function morningOf(day: number, { tradingDays }: ShopPlan): number {
  // Day 0 falls 730 days ago and the last day 1 day ago. With 7 trading days, day 1 gives 730 -
  // round(121.5) = 608. The division needs at least two trading days.
  const daysAgo = DAYS_OF_HISTORY - Math.round((day * (DAYS_OF_HISTORY - 1)) / (tradingDays - 1));
  const date = new Date();
  date.setDate(date.getDate() - daysAgo);
  return date.setHours(0, 0, 0, 0) + OPENING_TIME;
}

function furnishShop(): void {
  aShopProfile({ addressLine1: '12 Market Road', city: 'Kochi' });
  configureReceipts({ autoPrintAfterPayment: false });
  aLabelPrinter({ mediaWidthMm: 110 });
  labelService().setBatchSize(100);
}

async function printWaitingLabels(): Promise<void> {
  const { status } = await printLabels();
  if (status !== 'COMPLETED') {
    throw new Error(`A label run ended as ${status}.`);
  }
}

async function playShift(cashier: Cashier, billCount: number): Promise<void> {
  cashier.openShift();
  for (let bill = 0; bill < billCount; bill += 1) {
    // Rounded down, so that the ticks of a shift never exceed its 11 hours: 71 bills come 557,746
    // ms apart.
    mock.timers.tick(Math.floor(SELLING_TIME / billCount));
    await cashier.serveCustomer();
  }
  cashier.closeShift();
}
