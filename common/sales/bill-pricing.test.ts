/*
 * Checks `priceBill` and `discountRefusal` with worked bills, edge cases and randomly drawn carts.
 * The helpers build lines and discounts, with a quantity of 1 and no tax unless a test says
 * otherwise.
 */
import fc from 'fast-check';
import { describe, expect, it } from 'vitest';
import { sum } from '#common/plain-values';
import { type BillDiscount, discountRefusal, type PriceableLine, priceBill } from './bill-pricing.ts';

function line(unitPrice: number, fields: Partial<PriceableLine> = {}): PriceableLine {
  return { quantity: 1, unitPrice, taxRate: 0, taxMode: 'INCLUSIVE', ...fields };
}
const percent = (discountValue: number): BillDiscount => ({ discountType: 'PERCENTAGE', discountValue });
const fixed = (discountValue: number): BillDiscount => ({ discountType: 'FIXED_AMOUNT', discountValue });

describe('priceBill', () => {
  it('takes the discount off before tax, whether the price includes tax or not', () => {
    const lines = [line(100, { taxRate: 5 }), line(50, { taxRate: 18, taxMode: 'EXCLUSIVE' })];
    // The first line is 100 - 10 = 90, of which 90 - 90 / 1.05 = 4.29 is tax already included. The
    // second is 50 - 5 = 45, and 18% of it adds 8.10, giving 53.10.
    expect(priceBill(lines, percent(10))).toMatchObject({
      lines: [
        { discount: 10, tax: 4.29, total: 90 },
        { discount: 5, tax: 8.1, total: 53.1 },
      ],
      subtotal: 150,
      discountAmount: 15,
      taxableAmount: 135,
      taxAmount: 12.39,
      grandTotal: 143.1,
    });
  });

  it('gives the paisa left over by rounding to the first of the largest lines', () => {
    // Each share rounds to 33.33, together 99.99, so 0.01 is left. `indexOf` finds the first of
    // the equal grosses, which therefore gets 33.34.
    const bill = priceBill([line(100), line(100), line(100)], fixed(100));
    expect(bill.lines.map((priced) => priced.discount)).toEqual([33.34, 33.33, 33.33]);
    expect(bill.grandTotal).toBe(200);
  });

  it.each([
    ['a full discount', [line(99.99), line(0.335)], percent(100), 0],
    ['a discount that has outgrown the cart', [line(40)], fixed(100), 0],
    ['a fractional quantity', [line(40, { quantity: 1.5 })], null, 60],
    ['an empty cart', [], fixed(5), 0],
  ])('prices %s', (_, lines, discount, grandTotal) => {
    // A discount equal to the subtotal sets each line to 0 directly, so a gross like 0.335 leaves
    // no stray paisa. The fixed 100 on a cart of 40 is first capped at 40.
    expect(priceBill(lines, discount).grandTotal).toBe(grandTotal);
  });

  it('charges exactly the subtotal less the discount when prices include tax', () => {
    const anyLine = fc.record({
      paise: fc.integer({ min: 0, max: 500_000 }),
      quantity: fc.integer({ min: 1, max: 9 }),
    });
    fc.assert(
      fc.property(fc.array(anyLine, { minLength: 1 }), fc.integer({ min: 0, max: 100 }), (drawn, percentage) => {
        const lines = drawn.map(({ paise, quantity }) => line(paise / 100, { quantity, taxRate: 12 }));
        const bill = priceBill(lines, percent(percentage));
        // Adding rounded shares as floating-point numbers can leave a tiny error, hence the
        // tolerance here.
        expect(sum(bill.lines, (priced) => priced.discount)).toBeCloseTo(bill.discountAmount, 6);
        expect(bill.grandTotal).toBe(bill.taxableAmount);
      }),
      { seed: 1, numRuns: 500 },
    );
  });
});

// A discount equal to the subtotal is still accepted. 100.5 percent would also exceed 150, but the
// validity check comes first and decides the message.
it.each([
  [null, null],
  [fixed(150), null],
  [fixed(150.01), 'Discount cannot exceed the subtotal.'],
  [percent(100.5), 'Enter a valid discount.'],
  [fixed(-1), 'Enter a valid discount.'],
  [fixed(NaN), 'Enter a valid discount.'],
])('answers the discount %j on 150 with %j', (discount, refusal) => {
  expect(discountRefusal(150, discount)).toBe(refusal);
});
