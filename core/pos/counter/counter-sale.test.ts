/*
 * Checks that a counter sale or an edit takes effect whole or not at all, by looking at stock,
 * bill numbers and bill states after both refusals and successes. The clock stands still, so
 * records of one test share a timestamp and nothing can lean on time for their order.
 */
import { beforeEach, expect, it } from 'vitest';
import { readStockLevel } from '#core/stock/stock-ledger';
import { aStockedProduct } from '#tests/support/catalogue';
import { expectRefusal } from '#tests/support/refusals';
import { anEditedSale, anUnpaidBill, aSale, freezeClock, rowOf, sales, till } from '#tests/support/sales';
import { useShop } from '#tests/support/shop';

useShop();
beforeEach(() => freezeClock());

const TOO_LITTLE_CASH = 'Cash received cannot be less than total.';

it('keeps stock right through edits and a cancellation within one millisecond', () => {
  const { items, sku } = aStockedProduct();
  // The product starts with 5 units that cost 100 each, so selling 2 leaves 3 worth 300.
  const expectStock = (quantity: number) => {
    expect(readStockLevel(sku.id)).toMatchObject({ quantityOnHand: quantity, inventoryValue: quantity * 100 });
    expect(till().getAvailableProductItems(sku.id)).toHaveLength(quantity);
  };
  const oneUnit = [rowOf(items.slice(0, 1))];

  const original = aSale([rowOf(items.slice(0, 2))]);
  expectStock(3);
  // replaceSale cancels the old bill before it takes the payment, so this refusal has to undo the
  // cancellation. The next edit succeeds only if it did.
  expectRefusal(() => anEditedSale(original.invoiceId, oneUnit, { receivedAmount: 1 }), TOO_LITTLE_CASH);
  // Two units come back and one goes out: 3 + 2 - 1 = 4.
  const firstEdit = anEditedSale(original.invoiceId, oneUnit);
  expectStock(4);
  const secondEdit = anEditedSale(firstEdit.invoiceId, oneUnit);
  expectStock(4);
  expect(sales().getSale(secondEdit.invoiceId).payment?.idempotency_key).toBe(
    `edit:${firstEdit.invoiceId}:${secondEdit.invoiceId}`,
  );
  expectRefusal(() => anEditedSale(original.invoiceId, oneUnit), 'This bill is already cancelled.');
  sales().cancelCompletedSale(secondEdit.invoiceId);
  expectStock(5);
});

it('takes over only an unpaid bill of the same cashier for exactly the same units', () => {
  const { items } = aStockedProduct();
  const row = rowOf(items.slice(0, 2));
  const attempt = anUnpaidBill([row]);
  const stillReserved = `is already reserved in ${attempt.invoiceNumber}.`;

  // One unit fewer or one more than the reserved two is a different sale.
  expect(() => aSale([rowOf(items.slice(0, 1))])).toThrow(stillReserved);
  expect(() => aSale([rowOf(items.slice(0, 3))])).toThrow(stillReserved);
  expect(() => aSale([row], { cashier: 'Ravi' })).toThrow(stillReserved);
  expectRefusal(() => aSale([row], { receivedAmount: 1 }), TOO_LITTLE_CASH);
  expectRefusal(() => aSale([]), 'Add at least one item before payment.');
  expectRefusal(() => aSale([row], { paymentMode: undefined }), 'Select a supported payment mode.');

  // The number is the second of the day, so the refused tries used up none.
  expect(aSale([row]).invoiceNumber).toBe('260902000002');
  expect(sales().getSale(attempt.saleId).sale.workflow_status).toBe('CANCELLED');
});
