import { openWindow } from '#tests/support/screens';
import { expect, test } from 'vitest';
import { chooseMode } from '#tests/support/network';
import { anOpenShift, aPayment, anUnpaidBill, manualRow, sales } from '#tests/support/sales';
import { useShop } from '#tests/support/shop';
import { SaleDetailsStore } from './sale-details-store';

const shop = useShop();

test('a bill counts as paid, less its Return Cash, only from its payment to its cancellation', async () => {
  await chooseMode(shop, 'SINGLE');
  anOpenShift();
  const details = openWindow(shop.bridge, [SaleDetailsStore]).get(SaleDetailsStore);
  const bill = anUnpaidBill([manualRow(500)], { returnCashAmount: 20 });
  const shown = async () => {
    await details.load(bill.saleId);
    return [details.amountPaid(), details.returnCash()];
  };

  expect(await shown()).toEqual([0, 0]);
  aPayment(bill);
  expect(await shown()).toEqual([500, 20]);
  sales().cancelCompletedSale(bill.saleId, null);
  expect(await shown()).toEqual([0, 0]);
});
