/*
 * Checks which units a sale books when the offered ones are no longer free. Rows come in two
 * kinds: chosen units, which may be replaced by others, and scanned ones, which may not. The tests
 * read the booked units back from the bills and compare them with the stock, so a unit that is
 * booked twice or swapped wrongly shows up.
 */
import { expect, it } from 'vitest';
import { aStockedProduct, aVerifiedPurchase, itemsOf } from '#tests/support/catalogue';
import { expectRefusal } from '#tests/support/refusals';
import { anUnpaidBill, aSale, freezeClock, moveClock, rowOf, sales } from '#tests/support/sales';
import { useShop } from '#tests/support/shop';
import { inventory } from '#tests/support/stock';

useShop();

/**
 * Listing the units in chosenItemIds is what lets them give way; a plain rowOf stands for scanned
 * units.
 */
const chosenRowOf = (units: { id: string }[]) => rowOf(units, { chosenItemIds: units.map(({ id }) => id) });
/**
 * A line stores its unit ids as one text joined by bars, so they are split to compare single
 * units.
 */
const unitsOn = (billId: string) =>
  sales()
    .getSale(billId)
    .items.flatMap((line) => line.product_item_ids.split('|'));

it('lets chosen units give way to free ones of their price, and names the line when too few are left', () => {
  const { sku, items } = aStockedProduct({ productName: 'Sock', variants: [{ size: 'M' }], quantity: 5 });
  // Three dearer units of the same SKU, which must not fill in for the ones at 200.
  aVerifiedPurchase({ lines: [{ sku, quantity: 3, sellingPrice: 250 }] });
  const two = chosenRowOf(items.slice(0, 2));
  const one = chosenRowOf(items.slice(0, 1));

  // Both bills offer the same two units, so the second, though still unpaid, gets two others. Four
  // of the five are now taken.
  const bills = [aSale([two]).invoiceId, anUnpaidBill([two]).saleId];
  expectRefusal(() => aSale([two]), 'Only 1 of Sock - M can still be sold at ₹200.00. Lower the quantity.');
  bills.push(aSale([one]).invoiceId);
  // The three units at 250 are still in stock, but none is left at 200.
  expectRefusal(() => aSale([one]), 'Sock - M is no longer in stock at ₹200.00. Remove it from the bill.');

  // Each of the five cheaper units was booked exactly once.
  expect(bills.flatMap(unitsOn).sort()).toEqual(items.map(({ id }) => id).sort());
});

it('names a scanned unit that was deleted since by the barcode on its line', () => {
  const { items } = aStockedProduct({ productName: 'Sock', variants: [{ size: 'M' }], quantity: 2 });
  const [deleted] = items;
  inventory().removeItem({ productItemId: deleted?.id ?? '', reason: 'Miscount' });
  expectRefusal(
    () => aSale([rowOf(items)]),
    `Sock - M (${deleted?.barcode}) is no longer sellable. Remove it from the bill, then scan it again.`,
  );
});

it('prefers a unit of the same receipt, as a replacement label stands only for those', () => {
  freezeClock();
  const { sku, items } = aStockedProduct({ quantity: 1 });
  // The clock moves on between the receipts, as units are matched by the time they were received.
  moveClock();
  aVerifiedPurchase({ lines: [{ sku, quantity: 2 }] });
  const second = itemsOf(sku).slice(1);
  const chosen = chosenRowOf(second.slice(0, 1));
  // The first sale takes the chosen unit, so the second needs a replacement. It must come from the
  // later receipt, although the older unit is free too.
  const sold = [aSale([chosen]), aSale([chosen])].flatMap(({ invoiceId }) => unitsOn(invoiceId));
  expect(sold).not.toContain(items[0]?.id);
});

it("takes no other customer's waiting bill for an abandoned try, and no unit that the bill itself holds", () => {
  const { items } = aStockedProduct({ quantity: 4 });
  const first = chosenRowOf(items.slice(0, 1));
  const waiting = anUnpaidBill([first]);
  // The waiting bill holds the first unit, so this sale gets another one and two stay free.
  const taken = unitsOn(aSale([first]).invoiceId);
  const free = items.slice(1).filter(({ id }) => !taken.includes(id));

  // The replacement for the first unit must skip the free unit scanned on the second row, which
  // leaves only the other free one.
  const { invoiceId } = aSale([first, rowOf(free.slice(0, 1))]);

  expect(unitsOn(invoiceId).sort()).toEqual(free.map(({ id }) => id).sort());
  expect(sales().getSale(waiting.saleId).sale.workflow_status).toBe('AWAITING_PAYMENT');
});

it('knows a repeated bill whose units gave way', () => {
  const { items } = aStockedProduct({ barcodeMode: 'PER_SKU' });
  const row = chosenRowOf(items.slice(0, 2));
  // Uses up the chosen units, so the keyed sale below is booked with different ones than it asked
  // for.
  aSale([row]);
  const sale = aSale([row], { billKey: 'key' });

  expect(aSale([row], { billKey: 'key' })).toEqual({ ...sale, duplicate: true });
  // The same key and units, but now scanned instead of chosen, do not count as a repeat.
  expect(() => aSale([rowOf(items.slice(0, 2))], { billKey: 'key' })).toThrow('Nothing new was booked.');
});
