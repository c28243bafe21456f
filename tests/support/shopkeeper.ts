/*
 * Plays a shopkeeper whose steps are decided by given `Choices`, and compares the real shop with a
 * simple model of it. Each step works out from `ShopBooks` whether the shop must refuse, then runs
 * the real operation through `attempt` or directly, and enters the result in the books after it
 * succeeds. Sales and unpaid bills share `withCart`, which prepares goods, credit and totals,
 * while `tender` settles how they are paid. The books must follow the shop exactly, since later
 * steps take their expectations from them.
 */
import { randomUUID } from 'node:crypto';
import { expect } from 'vitest';
import { DAY_MS, startOfLocalDay } from '#common/local-date';
import type { PaymentMode } from '#common/sales/bill';
import { priceBill } from '#common/sales/bill-pricing';
import type { SaleCompletionRequest, SaleSubmissionRow } from '#common/sales/bill-requests';
import { execute } from '#core/database/connection';
import { ExpenseService } from '#core/expense/expense-service';
import { aVerifiedPurchase } from './catalogue.ts';
import { databaseContent } from './refusals.ts';
import {
  anEditedSale,
  anExchange,
  anUnpaidBill,
  aPayment,
  aReservedCredit,
  aSale,
  cashSessions,
  eligibilityOf,
  exchanges,
  manualRow,
  moveClock,
  rowOf,
  sales,
  till,
} from './sales.ts';
import { type Bill, isCancellable, netPaid, payout, rupees, ShopBooks, toPaise } from './shop-books.ts';

/** The dice of one step. */
export interface Choices {
  /** Picks a SKU, a bill or a credit. */
  which: number;
  /**
   * Units to receive, sell or return, but days in `changeShift` and half days in `setClock`.
   */
  quantity: number;
  /** A small amount: a discount, a fee, a cash movement. */
  paise: number;
  /**
   * Beyond the way of paying, CASH makes an exchange a cash refund and turns a cash movement into
   * an expense.
   */
  mode: PaymentMode;
  /**
   * Its meaning depends on the step: spend a credit, return a single unit, put cash in, reopen the
   * shift or move the clock forward.
   */
  either: boolean;
  /** Return Cash, in paise. */
  cashReturn: number;
  /** The product's price and GST change between the scan and the payment. */
  repriced: boolean;
  /** Tries what the shop must refuse: a unit or a credit that is taken, too little cash, a wrong count. */
  carelessly: boolean;
}

/**
 * A step is skipped when there is nothing to do it with, such as a payment while no bill waits for
 * one.
 */
export type Outcome = 'done' | 'refused' | 'skipped';

/**
 * What `withCart` hands to a sale: the bill as the books expect it, and the request to send.
 * `isForbidden` covers the goods, the credit and the totals; the payment has its own.
 */
interface Cart {
  bill: Bill;
  rows: SaleSubmissionRow[];
  fields: Partial<SaleCompletionRequest>;
  isForbidden: boolean;
}

/** Counts from the newest, since those are the bills that customers come back with. */
function pick<Item>(items: Item[], { which }: Choices): Item | undefined {
  // With three items and `which` 4, 4 % 3 is 1, so this is `at(-2)`, the second newest. An empty
  // list gives NaN, which `at` reads as 0, and so undefined.
  return items.at(-1 - (which % items.length));
}

/** A step that the books forbid must fail and change nothing. Any other must succeed. */
function attempt(isForbidden: boolean, step: () => void): Outcome {
  if (!isForbidden) {
    step();
    return 'done';
  }
  // Steps write to the books after the call that throws, so a refusal leaves the books unchanged
  // as well.
  const before = databaseContent();
  // A refusal is a sentence with a capital and a full stop. A crash such as "x is not a function"
  // does not match and fails the test.
  expect(step).toThrow(/^[A-Z].*\.$/);
  expect(databaseContent()).toEqual(before);
  return 'refused';
}

/** Sends a request again, as a till does after a lost answer. */
function twice<Answer extends { duplicate: boolean }>(send: () => Answer): Answer {
  const answer = send();
  const before = databaseContent();
  // The repeat must give the first answer again, marked as a duplicate, and write nothing. `send`
  // must therefore use the same key both times.
  expect(send()).toEqual({ ...answer, duplicate: true });
  expect(databaseContent()).toEqual(before);
  return answer;
}

/** Works the real till, and enters in the books whatever succeeded. */
export class Shopkeeper {
  /**
   * Creating the books stocks products and opens a shift, so the shop must be running before a
   * `Shopkeeper` is made.
   */
  readonly books = new ShopBooks();

  receive({ quantity, paise }: Choices): Outcome {
    // With `paise` 250 the purchase price is 5250 paise, or 52.50 rupees.
    aVerifiedPurchase({
      lines: this.books.skus.map((sku) => ({ sku, quantity, purchasePrice: rupees(5000 + paise) })),
    });
    this.books.noteNewUnits();
    return 'done';
  }

  sell(choices: Choices): Outcome {
    return this.sellAtCounter(choices);
  }

  edit(choices: Choices): Outcome {
    // Picks from bills in any state; one that cannot be cancelled makes the edit a forbidden step.
    const replaced = pick(this.books.bills, choices);
    return replaced ? this.sellAtCounter(choices, replaced) : 'skipped';
  }

  sendToCashier(choices: Choices): Outcome {
    return this.withCart(choices, undefined, ({ bill, rows, fields, isForbidden }) =>
      attempt(isForbidden, () => {
        // The cart's `billKey` is fixed before this, so both sends count as one bill.
        const created = twice(() => anUnpaidBill(rows, { ...fields, cashier: 'Billing counter' }));
        expect(created.amountPayable).toBe(rupees(bill.due));
        this.books.noteBill(bill, created.saleId, created.invoiceNumber);
      }),
    );
  }

  pay(choices: Choices): Outcome {
    // A careless choice may land on a paid or cancelled bill, and the state check below then
    // expects a refusal.
    const bill = pick(
      choices.carelessly ? this.books.bills : this.books.bills.filter(({ state }) => state === 'unpaid'),
      choices,
    );
    if (!bill) {
      return 'skipped';
    }
    const { tendered, cash, isForbidden } = this.tender(bill, choices);
    // The key is made once, outside `payBill`, so that `twice` repeats it. It also replaces the
    // default of `aPayment`, with which a careless second payment would look like a repeat.
    const request = { ...tendered, method: choices.mode, idempotencyKey: randomUUID() };
    const payBill = () => aPayment({ saleId: bill.id, amountPayable: rupees(bill.due) }, request);
    return attempt(isForbidden || bill.state !== 'unpaid', () => {
      twice(payBill);
      this.books.notePayment(bill, cash);
    });
  }

  cancel(choices: Choices): Outcome {
    const bill = pick(this.books.bills, choices);
    if (!bill) {
      return 'skipped';
    }
    return attempt(!isCancellable(bill), () => {
      sales().cancelCompletedSale(bill.id);
      this.books.noteCancellation(bill);
    });
  }

  exchange(choices: Choices): Outcome {
    const bill = pick(
      choices.carelessly ? this.books.bills : this.books.bills.filter(({ state }) => state === 'paid'),
      choices,
    );
    if (!bill) {
      return 'skipped';
    }
    const quantity = choices.either ? 1 : choices.quantity;
    const inCash = choices.mode === 'CASH';
    // Sorted by id in a copy, so the choice does not depend on the order in the books. With two
    // units left and a quantity of 3, the slice is too short and the step is forbidden.
    const returned = bill.units.toSorted((first, second) => (first.id < second.id ? -1 : 1)).slice(0, quantity);
    // A bill made on the 2nd at 10:00 has its limit on the 9th at 10:00. The 9th began before
    // that, so the whole day still counts; the 10th is too late.
    const isTooLate = startOfLocalDay() > bill.createdAt + 7 * DAY_MS;
    const isForbidden =
      bill.state !== 'paid' || returned.length < quantity || isTooLate || (inCash && this.books.drawer === null);
    return attempt(isForbidden, () => {
      // The fee comes back with the last unit, and then the customer has had back exactly what they paid.
      const isWhole = returned.length === bill.units.length;
      // The lines come in the order of the cart, goods and then fee, so the second is taken just
      // for a whole return.
      const items = eligibilityOf(bill.id)
        .items.slice(0, isWhole ? 2 : 1)
        .map((line, position) => ({
          originalSaleItemId: line.saleItemId,
          quantity: position === 0 ? quantity : 1,
          productItemIds: returned.map((unit) => unit.id),
        }));
      const request = { items, settlementType: inCash ? 'CASH_REFUND' : 'STORE_CREDIT' } as const;
      const idempotencyKey = randomUUID();
      const result = twice(() => anExchange(bill.id, { ...request, idempotencyKey }));
      // Without the key this is a new exchange of units that have already come back, so it must be
      // refused.
      attempt(true, () => anExchange(bill.id, request));
      bill.refunded += toPaise(result.amount);
      // Must hold in both directions: a partial return may not reach what was paid, and the last
      // one must reach it to the paisa.
      expect(bill.refunded === netPaid(bill)).toBe(isWhole);
      this.books.freeUnits(bill, returned);
      if (inCash) {
        this.books.noteCash(-toPaise(result.amount));
      } else {
        this.books.credits.push({ ...result, paise: toPaise(result.amount), bill: null });
      }
    });
  }

  moveCash({ paise, either: isCashIn, mode }: Choices): Outcome {
    moveClock();
    const amount = rupees(paise);
    if (mode === 'CASH') {
      // One that is dated before the shift was not paid from its drawer.
      const expenseDate = cashSessions().getStatus().openedAt ?? Date.now();
      // Succeeds with or without a shift; `noteCash` ignores it while no drawer is open.
      ExpenseService.getInstance().save({ expenseTypeName: 'Tea', amount, paymentMode: mode, expenseDate });
      this.books.noteCash(-paise);
      return 'done';
    }
    return attempt(this.books.drawer === null, () => {
      cashSessions().recordMovement({ direction: isCashIn ? 'IN' : 'OUT', reasonName: 'Float', amount });
      this.books.noteCash(isCashIn ? paise : -paise);
    });
  }

  changeShift({ quantity: days, paise, either: reopens, carelessly }: Choices): Outcome {
    if (this.books.drawer !== null) {
      // A careless count is one paisa too high: a drawer of 100000 paise is counted as 1000.01
      // rupees. The refusal leaves the shift open.
      const total = rupees(this.books.drawer + Number(carelessly));
      if (attempt(carelessly, () => cashSessions().close({ denominations: { total } })) === 'refused') {
        return 'refused';
      }
      this.books.noteShiftClosed();
      if (!reopens) {
        return 'done';
      }
    }
    // Reached after a close that reopens, or when an earlier call left the shop without a shift.
    moveClock(days * DAY_MS);
    // `startShift` takes rupees, so the dice's paise are converted before they are added.
    this.books.startShift(100_000 + rupees(paise));
    return 'done';
  }

  setClock({ quantity, either: isForward }: Choices): Outcome {
    // A quantity of 3 moves the clock by one and a half days, backwards unless `either` is set.
    moveClock(((isForward ? 1 : -1) * quantity * DAY_MS) / 2);
    return 'done';
  }

  private sellAtCounter(choices: Choices, replaced?: Bill): Outcome {
    return this.withCart(choices, replaced, (cart) => {
      // If the old bill gave 500 in Return Cash and the new one gives 300, the customer keeps 300.
      // The new payout then leaves those 300 out, and the cancellation deducts the other 200 from
      // the refund.
      const carried = replaced?.state === 'paid' ? Math.min(replaced.cashReturn, cart.bill.cashReturn) : 0;
      const { tendered, cash, isForbidden } = this.tender(cart.bill, choices, carried);
      const fields = { ...cart.fields, ...tendered, paymentMode: choices.mode };
      return attempt(cart.isForbidden || isForbidden || (replaced !== undefined && !isCancellable(replaced)), () => {
        const sale = twice(() => (replaced ? anEditedSale(replaced.id, cart.rows, fields) : aSale(cart.rows, fields)));
        // The same `billKey` with one more row is not a repeat, so the shop must refuse it.
        attempt(true, () => aSale([...cart.rows, manualRow(1)], fields));
        if (replaced) {
          // The old bill has to go first: cancelling clears the holder of its units and credit,
          // and would otherwise erase the new bill from those that both share.
          this.books.noteCancellation(replaced, carried);
        }
        this.books.noteBill(cart.bill, sale.invoiceId, sale.invoiceNumber);
        this.books.notePayment(cart.bill, cash, carried);
      });
    });
  }

  /** Like a bill tab of the screen, it reserves a credit first and releases its token when it closes. */
  private withCart(choices: Choices, replaced: Bill | undefined, submit: (cart: Cart) => Outcome): Outcome {
    const sku = pick(this.books.skus, choices);
    // An edit may use the units of the bill it replaces, since they come free with it.
    const isFree = (holder: Bill | null) => holder === null || holder === replaced;
    const offered = [...this.books.units.values()].filter(
      (unit) => unit.sku === sku && (choices.carelessly || isFree(unit.bill)),
    );
    const units = offered.slice(0, choices.quantity);
    if (!sku || units.length === 0) {
      return 'skipped';
    }
    const credit = choices.either
      ? pick(
          this.books.credits.filter(({ bill }) => choices.carelessly || !bill),
          choices,
        )
      : undefined;
    const claim = credit && { exchangeCreditId: credit.creditId, exchangeReservationToken: randomUUID() };
    // A credit that a bill already holds is not reserved. Its claim is sent all the same, and the
    // cart is marked as forbidden.
    if (credit && claim && !credit.bill) {
      aReservedCredit(credit, claim.exchangeReservationToken);
    }

    const goods = rowOf(units);
    const fee = manualRow(10.5);
    const discount = { discountType: 'FIXED_AMOUNT', discountValue: rupees(choices.paise) } as const;
    // A function, because it runs again after the repricing and must then read the new taxes. The
    // price in `goods` was read once and stays.
    const total = () => {
      const lines = [{ ...goods, ...till().getSkuTaxes([sku.id])[0], quantity: units.length }, fee].map((line) => ({
        taxRate: 0,
        taxMode: 'INCLUSIVE' as const,
        ...line,
      }));
      return priceBill(lines, discount).grandTotal;
    };
    const shownTotal = total();
    // This comes after `shownTotal`, as if the product changed while the cart was on screen. The
    // sale is forbidden just when the total really differs.
    if (choices.repriced) {
      const change = 'gst_rate = IIF(gst_rate = 5, 12, 5), selling_price = selling_price + 1, mrp = mrp + 1';
      execute(`UPDATE product_skus SET ${change} WHERE id = ?`, [sku.id]);
    }

    // With a total of 100 rupees and a credit of 150, the balance is -5000 paise, so `due` is 0
    // and `unusedCredit` is 5000. With a credit of 40, `due` is 6000 and nothing is left over.
    const balance = toPaise(shownTotal) - (credit?.paise ?? 0);
    const due = Math.max(0, balance);
    const { cashReturn } = choices;
    const outcome = submit({
      bill: {
        id: '',
        state: 'unpaid',
        createdAt: Date.now(),
        units,
        credit,
        due,
        unusedCredit: due - balance,
        cashReturn,
        cashPaid: 0,
        shift: null,
        refunded: 0,
      },
      rows: [goods, fee],
      fields: { ...claim, discount, returnCashAmount: rupees(cashReturn), billKey: randomUUID(), shownTotal },
      isForbidden:
        units.some((unit) => !isFree(unit.bill)) || Boolean(credit?.bill) || cashReturn > due || total() !== shownTotal,
    });
    // Runs after a refusal as well as after a sale, so a reservation does not stay behind for
    // later steps.
    exchanges().releaseCredit(claim?.exchangeReservationToken ?? '');
    return outcome;
  }

  private tender(bill: Bill, { mode, paise, carelessly }: Choices, carried = 0) {
    const { due } = bill;
    const isShort = carelessly && mode === 'CASH';
    // A split of 1000 paise is 333 in cash and 667 by UPI; rounding down and subtracting keeps the
    // sum exact. The drawer gains this share, not the amount received, whose surplus is change.
    const cash = { CASH: due, SPLIT: Math.floor(due / 3), UPI: 0, CARD: 0 }[mode];
    // Short means one paisa too little, the smallest amount that must be refused.
    const receivedAmount = rupees(isShort ? due - 1 : due + paise);
    return {
      tendered: { receivedAmount, cashAmount: rupees(cash), upiAmount: rupees(due - cash) },
      cash,
      isForbidden: isShort || (payout(bill, carried) > 0 && this.books.drawer === null),
    };
  }
}
