import { describe, expect, test, vi } from 'vitest';
import type { SupplierInput, SupplierPaymentInput } from '#common/catalogue/supplier';
import { PurchaseRepository } from '#core/purchases/purchase-repository';
import { aDraftPurchase, aProduct, aSupplier, aVerifiedPurchase } from '#tests/support/catalogue';
import { countRows, expectRefusal } from '#tests/support/refusals';
import { useShop } from '#tests/support/shop';
import { SupplierRepository } from './supplier-repository.ts';

useShop();

const suppliers = () => SupplierRepository.getInstance();
const GSTIN = '29ABCDE1234F1Z5';

describe('suppliers', () => {
  test('are stored in a normal form, and an update changes only what it names', () => {
    const supplier = aSupplier({
      gstin: GSTIN.toLowerCase(),
      email: 'Mill@Example.com',
      creditDays: 5000,
      openingBalance: 250.456,
    });
    expect(supplier).toMatchObject({
      supplierCode: 'SUP000001',
      gstin: GSTIN,
      email: 'mill@example.com',
      country: 'India',
      creditDays: 3650,
      openingBalance: 250.46,
      currentBalance: 250.46,
    });

    const changes = { gstin: GSTIN, email: null, openingBalance: 1 };
    suppliers().updateSupplier(supplier.id, changes, 1);
    expect(suppliers().findById(supplier.id)).toEqual({
      ...supplier,
      email: null,
      version: 2,
      updatedAt: expect.any(Number),
    });
  });

  test('the form that made one can correct its opening balance after a lost answer', () => {
    const form = { newId: 'supplier 1', supplierName: 'Loom Mills' };
    aSupplier({ ...form, openingBalance: 50_000 });
    for (const openingBalance of [5000, 5000, -20.5, 0]) {
      expect(aSupplier({ ...form, openingBalance })).toMatchObject({ openingBalance, currentBalance: openingBalance });
    }
    expectRefusal(() => aSupplier({ ...form, openingBalance: 70, pan: 'ABC' }), 'Enter a valid PAN.');
  });

  test('bad input is refused without using up a code', () => {
    const { id } = aSupplier({ supplierName: 'Loom Mills', gstin: GSTIN });
    const cases: [Partial<SupplierInput>, string][] = [
      [{ supplierName: ' loom mills ' }, 'Supplier "loom mills" already exists.'],
      [{ gstin: GSTIN.toLowerCase() }, `GSTIN "${GSTIN}" is already assigned to another supplier.`],
      [{ gstin: `${GSTIN}0` }, 'Enter a valid GSTIN.'],
      [{ pan: 'ABCDE12345' }, 'Enter a valid PAN.'],
      [{ email: 'mill@example' }, 'Enter a valid email address.'],
      [{ creditDays: 2.5 }, 'Credit days must be a positive whole number.'],
      [{ country: ' ' }, 'Failed to create SUPPLIER.'],
      [{ openingBalance: NaN }, 'Failed to create SUPPLIER.'],
    ];
    for (const [fields, message] of cases) {
      expectRefusal(() => aSupplier(fields), message);
    }
    expectRefusal(() => suppliers().updateSupplier(id, { gstin: `${GSTIN}0` }, 1), 'Text cannot exceed 15 characters.');
  });

  test('the search answers each with its own balance', () => {
    aSupplier({ supplierName: 'Weavers', openingBalance: -100, phone: '98450' });
    aSupplier({ supplierName: 'dyers' });
    aSupplier({ supplierName: 'Closed', openingBalance: 40, isActive: false });

    expect(
      suppliers()
        .search()
        .map(({ currentBalance }) => currentBalance),
    ).toEqual([0, -100]);
    expect(suppliers().search({ query: '845' })).toMatchObject([{ supplierName: 'Weavers' }]);
    expect(suppliers().search({ includeInactive: true, limit: 1 })).toMatchObject([{ currentBalance: 40 }]);
    expect(countRows('supplier_ledger')).toBe(2);
  });

  test('a draft keeps the last name of its deleted supplier', () => {
    const supplier = aSupplier({ openingBalance: 500 });
    const draft = aDraftPurchase({ supplier });
    suppliers().updateSupplier(supplier.id, { supplierName: 'Renamed' }, 1);
    suppliers().deleteSupplier(supplier.id, 2);

    expect(PurchaseRepository.getInstance().getById(draft.id)).toMatchObject({ supplierName: 'Renamed', version: 1 });
  });

  test('one that is owed for a purchase, or is referenced, cannot be deleted', () => {
    const { supplierId } = aVerifiedPurchase();
    const remove = () => suppliers().deleteSupplier(supplierId, 1);

    suppliers().addReference(supplierId, 'ORDER', '1', 'supplierId');
    suppliers().addReference(supplierId, 'ORDER', '1', 'supplierId');
    expectRefusal(remove, 'This supplier cannot be deleted because it is used by 1 record(s). Deactivate it instead.');
    suppliers().removeReferencesForEntity('ORDER', '1');
    expectRefusal(remove, 'This supplier cannot be deleted because ledger transactions exist. Deactivate it instead.');
  });
});

describe('payments', () => {
  function pay(supplierId: string, fields: Partial<SupplierPaymentInput>) {
    return suppliers().createPayment({
      supplierId,
      amount: 100,
      paymentMode: 'CASH',
      paymentDate: Date.now(),
      ...fields,
    });
  }

  test('may settle the balance but never pay in advance', () => {
    const { id } = aSupplier({ openingBalance: 1100 });
    const cases: [Partial<SupplierPaymentInput>, string][] = [
      [{ amount: 1100.01 }, 'Payment cannot exceed the outstanding balance of ₹1100.00.'],
      [{ amount: 0.004 }, 'Payment amount must be greater than zero.'],
      [{ amount: NaN }, 'Payment amount must be a valid number.'],
      [{ paymentMode: 'CARD' }, 'Select a valid payment mode.'],
      [{ paymentDate: 0 }, 'Select a valid payment date.'],
      [{ notes: 'x'.repeat(1001) }, 'Text cannot exceed 1000 characters.'],
      [
        { supplierId: aSupplier({ isActive: false }).id },
        'This supplier is inactive. Reactivate it before recording a payment.',
      ],
    ];
    for (const [fields, message] of cases) {
      expectRefusal(() => pay(id, fields), message);
    }

    const { payment, currentBalance } = pay(id, { amount: 1100.004, paymentMode: ' upi ', referenceNumber: ' R1 ' });
    expect(currentBalance).toBe(0);
    expect(payment).toMatchObject({
      paymentNumber: 'PAY000001',
      amount: 1100,
      paymentMode: 'UPI',
      referenceNumber: 'R1',
    });
    expect(suppliers().listPayments(id)).toEqual([payment]);
  });

  test('are recorded once when a lost answer makes the screen repeat them', () => {
    const { id } = aSupplier({ openingBalance: 150 });
    const payment = { newId: 'payment 1', paymentDate: Date.now() };
    const answer = pay(id, payment);
    expect(pay(id, payment)).toEqual(answer);
    for (const correction of [{ amount: 120 }, { paymentMode: 'UPI' }, { paymentDate: 8000 }, { notes: 'Advance' }]) {
      expectRefusal(
        () => pay(id, { ...payment, ...correction }),
        'This payment was recorded already, as ₹100.00 by CASH, and cannot be changed.',
      );
    }
    expect(suppliers().getCurrentBalance(id)).toBe(50);
  });

  test('are listed with the balance as of their own date', () => {
    const noonOfDay = (day: number) => new Date(2026, 2, day, 12).getTime();
    vi.useFakeTimers({ toFake: ['Date'], now: noonOfDay(1) });
    const { id } = aSupplier({ openingBalance: 1000 });
    vi.setSystemTime(noonOfDay(9));
    pay(id, { amount: 100, paymentDate: noonOfDay(9) });
    vi.setSystemTime(noonOfDay(9) + 1);
    pay(id, { amount: 200, paymentDate: noonOfDay(9) });

    expect(pay(id, { amount: 50, paymentDate: noonOfDay(5) + 0.7 }).payment).toMatchObject({
      paymentDate: noonOfDay(5),
      balanceAfter: 650,
    });
    expect(
      suppliers()
        .listPayments(id)
        .map(({ amount, balanceAfter }) => [amount, balanceAfter]),
    ).toEqual([
      [200, 650],
      [100, 850],
      [50, 950],
    ]);
  });

  test('do not count a purchase that was verified after them on the same day', () => {
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 10, 10) });
    const supplier = aSupplier({ openingBalance: 1000 });
    const lines = [{ sku: aProduct().sku, quantity: 1, purchasePrice: 300 }];
    const verifyPurchase = () => aVerifiedPurchase({ supplier, purchaseDate: '2026-03-10', lines });
    vi.setSystemTime(new Date(2026, 2, 10, 11));
    verifyPurchase();
    vi.setSystemTime(new Date(2026, 2, 10, 15));
    pay(supplier.id, { amount: 500, paymentDate: new Date(2026, 2, 10, 12).getTime() });
    vi.setSystemTime(new Date(2026, 2, 10, 16));
    verifyPurchase();

    expect(suppliers().listPayments(supplier.id)).toMatchObject([{ balanceAfter: 800 }]);
    expect(suppliers().getCurrentBalance(supplier.id)).toBe(1100);
  });

  test.each([
    ['the same day', new Date(2026, 2, 10, 12), 1000],
    ['an earlier day', new Date(2026, 2, 9, 12), -500],
  ])('a payment dated %s as a supplier made in the afternoon', (_, paymentDate, balanceAfter) => {
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 10, 16) });
    const { id } = aSupplier({ openingBalance: 1500 });
    pay(id, { amount: 500, paymentDate: paymentDate.getTime() });
    expect(suppliers().listPayments(id)).toMatchObject([{ balanceAfter }]);
  });
});
