import { openWindow } from '#tests/support/screens';
import { beforeEach, expect, test, vi } from 'vitest';
import { aDraftPurchase, aProduct, aSupplier, aVerifiedPurchase } from '#tests/support/catalogue';
import { chooseMode } from '#tests/support/network';
import { useShop } from '#tests/support/shop';
import { PaymentStore } from './payment-store';
import { SupplierDetailsStore } from './supplier-details-store';

const shop = useShop();

beforeEach(() => chooseMode(shop, 'SINGLE'));

async function openDetails(supplierId: string, bridge = shop.bridge) {
  const window = openWindow(bridge, [SupplierDetailsStore, PaymentStore]);
  const details = window.get(SupplierDetailsStore);
  await details.load(supplierId);
  return { details, payment: window.get(PaymentStore) };
}

test('only completed purchases count, and the latest cost is that of the newest by date', async () => {
  const supplier = aSupplier();
  const { sku, skus } = aProduct({ variants: [{ color: 'Red' }, { color: 'Blue' }] });
  aVerifiedPurchase({ supplier, purchaseDate: '2026-03-10', lines: [{ sku, purchasePrice: 130 }] });
  aVerifiedPurchase({ supplier, purchaseDate: '2026-02-01', lines: skus.map((sku) => ({ sku, quantity: 2 })) });
  aDraftPurchase({ supplier, lines: [{ sku, quantity: 50 }] });

  const { details } = await openDetails(supplier.id);

  expect(details.totalPurchaseValue()).toBe(530);
  expect(details.productHistory()).toMatchObject([
    { skuIds: { size: 2 }, totalReceived: 5, latestPurchaseDate: '2026-03-10', latestPurchaseCost: 130 },
  ]);
});

test('a supplier of many years is read whole', async () => {
  const supplier = aSupplier();
  const purchase = aVerifiedPurchase({ supplier, lines: [{ sku: aProduct().sku, purchasePrice: 10 }] });
  const search: typeof shop.bridge.purchases.search = async ({ limit = 0, offset = 0 } = {}) =>
    Array.from({ length: Math.min(limit, 501 - offset) }, () => purchase);

  const { details } = await openDetails(supplier.id, {
    ...shop.bridge,
    purchases: { ...shop.bridge.purchases, search },
  });

  expect(details.totalPurchaseValue()).toBe(501 * purchase.grandTotal);
});

test('a payment is checked, dated at noon and recorded once however often it is confirmed', async () => {
  const { details, payment } = await openDetails(aSupplier({ openingBalance: 1500 }).id);
  payment.paymentDate.set('');
  const refusals = [
    [null, 'Enter a valid payment amount.', true],
    [1500.01, 'Payment cannot exceed the outstanding balance of ₹1,500.00.', true],
    [1500.004, 'Select a valid payment date.', false],
  ] as const;
  for (const [amount, message, isOfAmount] of refusals) {
    payment.paymentAmount.set(amount);
    await payment.savePayment();
    expect([payment.feedback.error(), payment.isAmountRefused()]).toEqual([message, isOfAmount]);
  }

  payment.paymentDate.set('2026-03-10');
  payment.paymentAmount.set(100.456);
  await Promise.all([payment.savePayment(), payment.savePayment()]);

  expect(details.payments()).toMatchObject([{ amount: 100.46, paymentDate: new Date(2026, 2, 10, 12).getTime() }]);
  expect(details.balance()).toBe(1399.54);
});

test('a due that was paid from another window meanwhile is not paid again unseen', async () => {
  const { id } = aSupplier({ openingBalance: 7000 });
  const [first, second] = [await openDetails(id), await openDetails(id)];
  for (const { payment } of [first, second]) {
    payment.paymentAmount.set(3000);
    await payment.savePayment();
  }
  expect(second.payment.feedback.error()).toMatch(/changed since it was shown, and nothing was paid/);
  expect([second.details.balance(), second.details.payments().length]).toEqual([4000, 1]);

  await second.payment.savePayment();
  expect([second.details.balance(), second.details.payments().length]).toEqual([1000, 2]);
});

test('a payment whose answer was lost is shown as recorded, and is not made again by another dialog', async () => {
  const { suppliers } = shop.bridge;
  const lose = () => Promise.reject(new Error('Main / Host request timed out.'));
  const createPayment = vi.fn(suppliers.createPayment).mockImplementation(async (input) => {
    await suppliers.createPayment(input);
    return lose();
  });
  const listPayments = vi.fn(suppliers.listPayments);
  const bridge = { ...shop.bridge, suppliers: { ...suppliers, createPayment, listPayments } };
  const { details, payment } = await openDetails(aSupplier({ openingBalance: 7000 }).id, bridge);
  const pay = async (amount: number) => {
    details.openPayment();
    payment.paymentAmount.set(amount);
    await payment.savePayment();
  };

  listPayments.mockImplementationOnce(lose);
  await pay(3000);
  expect([details.paymentOpen(), payment.feedback.error()]).toEqual([true, 'Main / Host request timed out.']);
  await pay(3000);
  expect([details.paymentOpen(), details.balance(), details.payments().length]).toEqual([false, 4000, 1]);
  expect(details.feedback.warning()).toBe('Payment PAY000001 is recorded: ₹3,000.00, Cash.');

  await pay(500);
  expect([details.balance(), details.payments().length]).toEqual([3500, 2]);
});
