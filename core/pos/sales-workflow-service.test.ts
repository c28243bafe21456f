import { beforeEach, describe, expect, it } from 'vitest';
import { calculateEan13Checksum } from '#common/barcodes/ean13-encoder';
import type { BillCreationRequest } from '#common/sales/bill-requests';
import { AuditLogService } from '#core/audit/audit-service';
import { execute, queryAll } from '#core/database/connection';
import { readItemState } from '#core/stock/item-state';
import { readStockLevel } from '#core/stock/stock-ledger';
import { aStockedProduct } from '#tests/support/catalogue';
import { expectRefusal } from '#tests/support/refusals';
import {
  anOpenShift,
  anUnpaidBill,
  aPayment,
  aSale,
  damagedRowOf,
  expectedCash,
  freezeClock,
  manualRow,
  moveClock,
  rowOf,
  sales,
  till,
} from '#tests/support/sales';
import { useShop } from '#tests/support/shop';
import { inventory, unitOf } from '#tests/support/stock';

useShop();
beforeEach(() => freezeClock());

const notSellable = (name: string) => `${name} is no longer sellable. Remove it from the bill, then scan it again.`;

describe('creating a bill', () => {
  it('prices it at the displayed price and the tax of the SKU, and keeps it for the cashier', () => {
    const shirt = aStockedProduct({ productName: 'Shirt', quantity: 2, gstRate: 5 });
    const wrap = manualRow(20, { manualName: ' Gift wrap ', quantity: 2.5, taxRate: 18, taxMode: 'EXCLUSIVE' });
    const bill = anUnpaidBill([rowOf(shirt.items, { unitPrice: 49.999 }), wrap], {
      discount: { discountType: 'PERCENTAGE', discountValue: 10 },
      pendingPrintCopies: 7,
    });

    const { sale, items, payment } = sales().getSale(bill.invoiceNumber);
    expect(bill).toMatchObject({ status: 'AWAITING_PAYMENT', grandTotal: 143.1, amountPayable: 143.1, version: 1 });
    expect(sale).toMatchObject({ subtotal: 150, discount_total: 15, tax_amount: 12.39, pending_print_copies: 3 });
    expect(payment).toBeNull();
    expect(items).toMatchObject([
      { product_name: 'Shirt', quantity: 2, unit_price: 50, line_total: 90, barcode: unitOf(shirt.sku, 0).barcode },
      { product_name: 'Gift wrap', product_id: '__MANUAL__', line_total: 53.1, barcodes: '', product_item_ids: '' },
    ]);
    const byId = shirt.items.toSorted((first, second) => (first.id < second.id ? -1 : 1));
    expect(items[0]?.product_item_ids).toBe(byId.map((item) => item.id).join('|'));
    expect(items[0]?.barcodes).toBe(byId.map((item) => item.barcode).join(' · '));
    expect(sales().paymentQueue(' 0001 ')).toMatchObject([{ id: bill.saleId, itemCount: 2, grandTotal: 143.1 }]);
    expect(sales().paymentQueue('0007')).toEqual([]);
  });

  it('refuses a bad request and changes nothing', () => {
    const { sku } = aStockedProduct({ productName: 'Shirt', variants: [{ size: 'M' }] });
    const [unit, damaged, sold] = [unitOf(sku, 0), unitOf(sku, 1), unitOf(sku, 2)];
    const retired = aStockedProduct({ productName: 'Coat' });
    execute('UPDATE products SET is_active = 0 WHERE id = ?', [retired.id]);
    inventory().createAdjustment({ productItemId: damaged.id, targetStatus: 'DAMAGED' });
    aSale([rowOf([sold])]);

    const cases: [Partial<BillCreationRequest>, string][] = [
      [{ items: [] }, 'Add at least one item before creating the bill.'],
      [{ items: [manualRow(10, { quantity: 0 })] }, 'Invalid bill item allocation.'],
      [{ items: [manualRow(10, { taxRate: -100 })] }, 'Invalid bill item allocation.'],
      [{ items: [rowOf([unit], { productItemIds: [] })] }, 'Invalid bill item allocation.'],
      [{ items: [rowOf([unit]), rowOf([unit])] }, 'A physical item appears more than once in this bill.'],
      [{ items: [rowOf([sold])] }, notSellable(`Shirt - M (${sold.barcode})`)],
      [{ items: [rowOf([unit, { id: 'unknown' }])] }, notSellable('Shirt - M')],
      [
        { items: [rowOf([damaged], { originalStockStatus: 'DAMAGED' })] },
        notSellable(`Shirt - M (${damaged.barcode})`),
      ],
      [{ items: [damagedRowOf([unit])] }, notSellable(`Shirt - M (${unit.barcode})`)],
      [
        { items: [rowOf(retired.items)] },
        'Coat is inactive or deleted. Make it active again, or remove it from the bill.',
      ],
      [{ items: [rowOf([unit], { unitPrice: -1 })] }, 'The displayed item price is invalid. Refresh the bill.'],
      [{ discount: { discountType: 'FIXED_AMOUNT', discountValue: 201 } }, 'Discount cannot exceed the subtotal.'],
      [{ returnCashAmount: 200.01 }, 'Return cash must be between zero and the bill payment amount.'],
    ];
    for (const [fields, message] of cases) {
      expectRefusal(() => anUnpaidBill([rowOf([unit])], fields), message);
    }
  });

  it('refuses a unit that was corrected to another variant after it was scanned', () => {
    const { sku, skus } = aStockedProduct({ productName: 'Shirt', variants: [{ size: 'M' }, { size: 'L' }] });
    const unit = unitOf(sku, 0);
    const scanned = rowOf([unit]);
    inventory().correctItem({ productItemId: unit.id, targetProductSkuId: skus[1]?.id ?? '', reason: 'Wrong size' });
    expectRefusal(() => anUnpaidBill([scanned]), notSellable(`Shirt - M (${unit.barcode})`));
  });
});

describe('paying a bill', () => {
  it('holds a unit for one bill, and takes a repeated split payment once', () => {
    const unit = unitOf(aStockedProduct({ sellingPrice: 500 }).sku, 0);
    anOpenShift(1000);
    const bill = anUnpaidBill([rowOf([unit])]);
    expectRefusal(
      () => anUnpaidBill([rowOf([unit])]),
      `Item ${unit.barcode} is already reserved in ${bill.invoiceNumber}. ` +
        'Complete or cancel that bill before continuing.',
    );

    const split = { method: 'SPLIT', cashAmount: 300, upiAmount: 200 } as const;
    const payment = aPayment(bill, split);
    expect(aPayment(bill, split)).toEqual({ ...payment, duplicate: true });
    expectRefusal(() => aPayment(bill, { idempotencyKey: 'another' }), 'This bill is already paid.');
    expect(expectedCash()).toBe(1300);
    expect(sales().paymentQueue()).toEqual([]);

    sales().cancelCompletedSale(bill.saleId);
    expect(aPayment(bill, split)).toMatchObject({ status: 'CANCELLED', duplicate: true });
  });

  it('completes and hands over the bill at once, and leaves a trail', () => {
    const createdAt = Date.now();
    const bill = anUnpaidBill([manualRow(100)], { discount: { discountType: 'FIXED_AMOUNT', discountValue: 5 } });
    moveClock();
    const { completedAt } = aPayment(bill, { saleId: bill.invoiceNumber });

    expect(sales().getSale(bill.saleId).sale).toMatchObject({
      workflow_status: 'COMPLETED',
      version: 2,
      completed_at: createdAt,
      delivered_at: completedAt,
      paid_at: null,
    });
    expect(queryAll('SELECT event_type, entity_version FROM sales_events ORDER BY rowid')).toEqual([
      { event_type: 'SALE_CREATED', entity_version: 1 },
      { event_type: 'SALE_AWAITING_PAYMENT', entity_version: 1 },
      { event_type: 'PAYMENT_COMPLETED', entity_version: 2 },
      { event_type: 'DELIVERY_COMPLETED', entity_version: 3 },
    ]);
    const audit = AuditLogService.getInstance().getByEntity('SALES_INVOICE', bill.saleId);
    expect(audit.map((entry) => entry.action)).toEqual(['UPDATE', 'DISCOUNT_APPLIED', 'CREATE']);
    const handOver = sales().completeDelivery({ saleId: bill.saleId, idempotencyKey: 'delivery:1' });
    expect(handOver).toMatchObject({ completedAt, duplicate: true });
  });

  it('leaves the bill unpaid when any step fails', () => {
    const bill = anUnpaidBill([rowOf(aStockedProduct().items)], { returnCashAmount: 20 });
    expectRefusal(() => aPayment(bill, { idempotencyKey: ' ' }), 'Payment idempotency key is required.');
    expectRefusal(() => aPayment(bill, { saleId: 'unknown' }), 'Bill was not found.');
    expectRefusal(() => aPayment(bill, { amount: 999.99 }), 'Payment amount must equal the authoritative bill total.');
    expectRefusal(() => aPayment(bill), 'Open the POS cash shift before returning cash.');

    anOpenShift(0);
    expect(aPayment(bill, { amount: 1000.005 }).paymentNumber).toBe('PAY000001');
    expect(expectedCash()).toBe(980);
  });

  it('hands over a bill that an older version left paid', () => {
    const unpaid = anUnpaidBill([manualRow(10)]);
    const deliver = (saleId: string) => sales().completeDelivery({ saleId, idempotencyKey: `delivery:${saleId}` });
    expectRefusal(() => deliver(unpaid.saleId), 'Only a paid bill can be delivered.');

    const { invoiceId } = aSale([manualRow(10)]);
    execute('DELETE FROM sales_deliveries');
    expectRefusal(() => deliver(invoiceId), 'Already Delivered');
    execute(`UPDATE sales_invoices SET workflow_status = 'PAID' WHERE id = ?`, [invoiceId]);
    expect(sales().deliveryQueue()).toMatchObject([{ id: invoiceId }]);
    expect([deliver(invoiceId).duplicate, deliver(invoiceId).duplicate]).toEqual([false, true]);
    expect(sales().deliveryQueue()).toEqual([]);
  });
});

describe('cancelling a bill', () => {
  it('frees the units of an unpaid bill', () => {
    const { items, sku } = aStockedProduct();
    const bill = anUnpaidBill([rowOf(items)]);
    expect(till().getAvailableProductItems(sku.id)).toEqual([]);
    expect(sales().cancelCompletedSale(bill.saleId)).toMatchObject({ status: 'CANCELLED', version: 2 });
    expect(till().getAvailableProductItems(sku.id)).toHaveLength(5);
    expectRefusal(() => aPayment(bill), 'Only an awaiting-payment bill can be paid.');
    expectRefusal(() => sales().cancelCompletedSale(bill.saleId), 'This bill is already cancelled.');
  });

  it('returns the stock and the cash of a paid bill, and never reuses its number', () => {
    const { items, sku } = aStockedProduct({ purchasePrice: 100, sellingPrice: 250 });
    anOpenShift(1000);
    const row = rowOf(items.slice(0, 2));
    const sale = aSale([row], { receivedAmount: 600 });
    expect(sale).toMatchObject({ invoiceNumber: '260902000001', balanceAmount: 100 });
    expect(readStockLevel(sku.id)).toMatchObject({ quantityOnHand: 3, inventoryValue: 300 });
    expect(expectedCash()).toBe(1500);

    expectRefusal(
      () => sales().cancelSale(sale.invoiceId),
      'Paid or completed sales require a future void/refund workflow.',
    );
    sales().cancelCompletedSale(sale.invoiceId);
    expect(readStockLevel(sku.id)).toMatchObject({ quantityOnHand: 5, inventoryValue: 500 });
    expect(expectedCash()).toBe(1000);
    expect(sales().getSale(sale.invoiceId).payment).toBeNull();
    expect(aSale([row]).invoiceNumber).toBe('260902000002');
  });

  it('sells a damaged unit and restores it without moving stock', () => {
    const { sku } = aStockedProduct({ quantity: 2 });
    const damaged = unitOf(sku, 0);
    inventory().createAdjustment({ productItemId: damaged.id, targetStatus: 'DAMAGED' });
    const { invoiceId } = aSale([damagedRowOf([damaged]), rowOf([unitOf(sku, 1)])]);
    expect(readStockLevel(sku.id).quantityOnHand).toBe(0);
    const { items } = sales().getSale(invoiceId);
    expect(items.map((line) => line.original_stock_status)).toEqual(['DAMAGED', 'AVAILABLE']);

    sales().cancelCompletedSale(invoiceId);
    expect(readItemState(damaged.id)).toBe('DAMAGED');
    expect(readStockLevel(sku.id)).toMatchObject({ quantityOnHand: 1, inventoryValue: 100 });
  });
});

it('finds a bill by the 13 digits that its receipt barcode scans as', () => {
  const { invoiceId, invoiceNumber } = aSale([manualRow(10)]);
  const scan = `${invoiceNumber}${calculateEan13Checksum(invoiceNumber)}\r`;
  expect(sales().lookupSaleByReceipt(scan).sale.id).toBe(invoiceId);
  expect(() => sales().lookupSaleByReceipt(' ')).toThrow('Scan or enter the bill barcode.');
  expect(() => sales().lookupSaleByReceipt('260902000009')).toThrow(
    'Bill not found. Scan the receipt barcode or enter the bill number.',
  );
});
