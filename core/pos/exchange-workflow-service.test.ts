/*
 * Takes goods back from real test sales and follows the money: as a cash refund out of the drawer,
 * or as a store credit that is reserved, attached to a bill and used up. Results are checked in
 * receipts, stock levels and the drawer's expected cash. The clock stands still until a test moves
 * it, which matters for expiry limits and for the order of bills. Several tests expect the number
 * EXC000001, so they need a shop without earlier exchanges.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import type { ExchangeSelection } from '#common/sales/exchange';
import { execute } from '#core/database/connection';
import { findExchangeReceipt } from '#core/sale-records/exchange-receipt';
import { readStockLevel } from '#core/stock/stock-ledger';
import { aStockedProduct } from '#tests/support/catalogue';
import { expectRefusal } from '#tests/support/refusals';
import {
  anEditedSale,
  anExchange,
  anOpenShift,
  anUnpaidBill,
  aPayment,
  aReservedCredit,
  aSale,
  eligibilityOf,
  exchanges,
  expectedCash,
  freezeClock,
  manualRow,
  moveClock,
  rowOf,
  sales,
} from '#tests/support/sales';
import { useShop } from '#tests/support/shop';
import { unitOf } from '#tests/support/stock';

const ALREADY_RETURNED = 'This item has already been returned from this bill.';

useShop();
beforeEach(() => freezeClock());

describe('returning goods', () => {
  it('pays back exactly what was paid for a line, however it comes back', () => {
    const { items } = aStockedProduct({ productName: 'Scarf', quantity: 6, sellingPrice: 50 });
    // Three scarves at 50 less 50 leave 100 to share among three units.
    const discount = { discountType: 'FIXED_AMOUNT', discountValue: 50 } as const;
    const oneByOne = aSale([rowOf(items.slice(0, 3))], { discount }).invoiceId;
    // Thirds of 100 do not come out even. The running totals are 33.33, 66.67 and 100, so the
    // middle unit gets the extra 0.01 and the sum is exact.
    expect([1, 2, 3].map(() => anExchange(oneByOne).amount)).toEqual([33.33, 33.34, 33.33]);
    expectRefusal(() => anExchange(oneByOne), 'This quantity has already been exchanged.');

    const twoAtOnce = aSale([rowOf(items.slice(3))], { discount }).invoiceId;
    // Two units together give 66.67, the same as one after the other, which leaves 33.33 for the
    // last.
    const { exchangeId, exchangeNumber } = anExchange(twoAtOnce, { quantity: 2 });
    const receiptLines = findExchangeReceipt(exchangeId)?.lines ?? [];
    // Sorted because the order of the receipt lines is not part of what is tested.
    expect(receiptLines.map((line) => `${line.product_name} ${line.line_total}`).sort()).toEqual([
      'Scarf 33.33',
      'Scarf 33.34',
    ]);
    expect(eligibilityOf(twoAtOnce).items).toMatchObject([{ remainingQuantity: 1, exchangeValue: 33.33 }]);
    expect(sales().getSale(twoAtOnce)).toMatchObject({
      items: [{ exchanged_quantity: 2, exchanged_value: 66.67 }],
      exchanges: [{ credit_number: exchangeNumber, credit_status: 'ISSUED', returned_quantity: 2 }],
    });
    expectRefusal(
      () => sales().cancelCompletedSale(twoAtOnce),
      'This bill has an exchange/return and cannot be cancelled directly.',
    );
  });

  it('tells why a line cannot come back', () => {
    const reasons = (saleId: string) => eligibilityOf(saleId).items.map((line) => line.reason);
    expect(reasons(anUnpaidBill([manualRow(10)]).saleId)).toEqual(['Original sale is not completed.']);

    const { invoiceId } = aSale([rowOf(aStockedProduct({ isReturnable: false }).items), manualRow(10)]);
    // The last millisecond in which the bill can still be exchanged. One more and both lines
    // expire, and expiry is then reported ahead of the non-returnable reason.
    freezeClock('2026-09-09T23:59:59.999');
    expect(reasons(invoiceId)).toEqual(['This item was sold as non-returnable.', null]);
    moveClock(1);
    expect(reasons(invoiceId)).toEqual(['Exchange period expired.', 'Exchange period expired.']);
  });

  it('refuses a selection that does not fit the bill', () => {
    const { sku } = aStockedProduct();
    // Two units are sold and the third stays in stock, to stand for a unit that is not on the
    // bill.
    const [first, second, unsold] = [unitOf(sku, 0), unitOf(sku, 1), unitOf(sku, 2)];
    const { invoiceId } = aSale([rowOf([first, second])]);
    const originalSaleItemId = eligibilityOf(invoiceId).items[0]?.saleItemId ?? '';
    // Each case changes one valid selection of quantity 1. A quantity of 1.5 is below the 2 sold
    // but not whole, the same unit named twice does not make two, and an empty change leaves open
    // which of the two units comes back.
    const cases: [Partial<ExchangeSelection>, string][] = [
      [{ quantity: 3 }, 'Exchange quantity exceeds the remaining eligible quantity.'],
      [{ quantity: 1.5 }, 'Exchange quantity exceeds the remaining eligible quantity.'],
      [{ quantity: 2, productItemIds: [first.id, first.id] }, 'Select the exact physical item(s) being returned.'],
      [{}, 'Select the exact physical item(s) being returned.'],
      [{ productItemIds: [unsold.id] }, 'A selected item does not belong to the original sale line.'],
      [{ originalSaleItemId: 'of another bill' }, 'The selected items have no exchangeable value.'],
    ];
    for (const [selection, message] of cases) {
      const items = [{ originalSaleItemId, quantity: 1, ...selection }];
      expectRefusal(() => anExchange(invoiceId, { items }), message);
    }
    expectRefusal(() => anExchange(invoiceId, { items: [] }), 'Select at least one eligible item.');
    expectRefusal(() => anExchange(invoiceId, { originalSaleId: 'unknown' }), 'Original sale was not found.');
    expectRefusal(() => anExchange(invoiceId, { idempotencyKey: ' ' }), 'Exchange idempotency key is required.');
  });

  it('refunds in cash once, and only from an open shift', () => {
    // Paid by UPI, so the sale itself puts no cash in the drawer and only the refund moves the
    // expected amount.
    const { invoiceId } = aSale([rowOf(aStockedProduct({ sellingPrice: 500 }).items)], { paymentMode: 'UPI' });
    // Every call carries the same key. The refusal without a shift must leave nothing behind under
    // it, or the later call could not go through.
    const refund = () => anExchange(invoiceId, { settlementType: 'CASH_REFUND', idempotencyKey: 'refund' });
    expectRefusal(refund, 'Open the POS cash shift before returning cash.');

    anOpenShift(1000);
    const result = refund();
    expect(result).toMatchObject({ exchangeNumber: 'EXC000001', status: 'REFUNDED', amount: 500, duplicate: false });
    // The repeat returns the first result and pays nothing: 1000 - 500 stays 500.
    expect(refund()).toEqual({ ...result, duplicate: true });
    expect(expectedCash()).toBe(500);
    // A cash refund uses up its credit, so the customer cannot also spend it on a new bill.
    expectRefusal(() => aReservedCredit(result), 'Exchange credit already used.');
  });

  it('finds the sale by any unit of it, and offers a choice when the unit was sold twice', () => {
    const { items, sku } = aStockedProduct({ quantity: 2 });
    const unit = unitOf(sku, 1);
    expect(() => exchanges().lookupSale(unit.barcode)).toThrow('No completed sale was found for this barcode.');
    const first = aSale([rowOf(items)]).invoiceId;
    expect(eligibilityOf(unit.barcode).sale.id).toBe(first);
    // Scanners and people may drop leading zeros, and the sale is still found.
    expect(eligibilityOf(unit.barcode.replace(/^0+/, '')).sale.id).toBe(first);

    // The unit has to be back in stock before it can be sold a second time.
    anExchange(first, { quantity: 2 });
    // Gives the second bill a later time, since the newest is expected first.
    moveClock();
    const second = aSale([rowOf([unit])]).invoiceId;
    // The second bill holds one unit at 200, the first held two and so shows 400 although nothing
    // of it is left to return.
    expect(exchanges().lookupSale(unit.barcode)).toMatchObject([
      { saleId: second, lineValue: 200, eligible: true, reason: null },
      { saleId: first, lineValue: 400, eligible: false, reason: ALREADY_RETURNED },
    ]);
    expect(anExchange(second).amount).toBe(200);
  });

  it('offers the latest bills of a barcode that very many hold', () => {
    // All 31 units carry one barcode, one more than the 30 bills that a lookup offers.
    const { items } = aStockedProduct({ quantity: 31, barcodeMode: 'PER_SKU' });
    const bills = items.map((item) => {
      // Each bill gets its own time, which makes it certain that the oldest is the one left out.
      moveClock();
      return aSale([rowOf([item])]).invoiceId;
    });
    const found = exchanges().lookupSale(items[0]?.barcode ?? '');
    expect(found).toMatchObject(
      bills
        .toReversed()
        .slice(0, 30)
        .map((saleId) => ({ saleId, eligible: true })),
    );
    expect(found).toHaveLength(30);
  });

  it('refuses the scan of a unit that is back already, but not of a barcode that other units carry too', () => {
    // The unit with the lowest id is expected to come back first, so sorting by id tells which one
    // was returned and which was kept.
    const own = aStockedProduct({ quantity: 2 }).items.toSorted((first, second) => (first.id < second.id ? -1 : 1));
    const [returned, kept] = own;
    anExchange(aSale([rowOf(own)]).invoiceId);
    expect(() => exchanges().lookupSale(returned?.barcode ?? '')).toThrow(ALREADY_RETURNED);
    expect(eligibilityOf(kept?.barcode ?? '').scanned).toMatchObject({ productItemId: kept?.id });

    // With a shared barcode the scan cannot tell which unit is meant. It is therefore not refused
    // even though both units are back, and no unit id is given.
    const shared = aStockedProduct({ quantity: 2, barcodeMode: 'PER_SKU' }).items;
    anExchange(aSale([rowOf(shared)]).invoiceId, { quantity: 2 });
    expect(eligibilityOf(shared[0]?.barcode ?? '').scanned).toMatchObject({ productItemId: null });
  });
});

describe('store credit', () => {
  // Card payment keeps the drawer out of these tests.
  const aCreditOf = (amount: number) => anExchange(aSale([manualRow(amount)], { paymentMode: 'CARD' }).invoiceId);

  it('is spent once and whole, with the rest paid out of the till', () => {
    const { items, sku } = aStockedProduct({ quantity: 1, purchasePrice: 100, sellingPrice: 500 });
    const original = aSale([rowOf(items)], { paymentMode: 'UPI' });
    const credit = anExchange(original.invoiceId);
    // The unit returns to stock at its cost of 100, not at the 500 it was sold for.
    expect(readStockLevel(sku.id)).toMatchObject({ quantityOnHand: 1, inventoryValue: 100 });

    const claim = aReservedCredit(credit);
    // A credit of 500 against a bill of 320 leaves 0 to pay and 180 to hand back.
    const bill = anUnpaidBill([manualRow(320)], claim);
    expect(bill).toMatchObject({ grandTotal: 320, amountPayable: 0, exchangeCreditAmount: 500 });
    expect(sales().paymentQueue()).toMatchObject([{ grandTotal: 0 }]);
    // Once a bill is stored with the credit, releasing the reservation no longer frees it.
    exchanges().releaseCredit(claim.exchangeReservationToken);
    expect(exchanges().lookupCredit(credit.creditNumber).status).toBe('RESERVED');
    expectRefusal(() => anUnpaidBill([manualRow(1)], claim), 'Exchange credit could not be attached to this bill.');
    // The 180 left over are paid in cash, which needs an open shift even though the bill asks for
    // no money.
    expectRefusal(() => aPayment(bill), 'Open the POS cash shift before returning unused exchange credit.');

    anOpenShift(1000);
    aPayment(bill);
    // 1000 at opening less the 180 handed back.
    expect(expectedCash()).toBe(820);
    // Nothing remains on the credit, because the unused part was paid out. This lookup goes by id,
    // the one before by number.
    expect(exchanges().lookupCredit(credit.creditId)).toMatchObject({
      status: 'CONSUMED',
      availableAmount: 0,
      consumedInvoiceNumber: bill.invoiceNumber,
    });
    // The stored amount keeps its sign: 320 - 500 = -180 is owed to the customer.
    expect(sales().getSale(bill.saleId)).toMatchObject({
      sale: { amount_payable: -180 },
      appliedExchangeCredit: { exchange_number: 'EXC000001', original_invoice_number: original.invoiceNumber },
    });
    expectRefusal(() => aSale([manualRow(600)], claim), 'Exchange credit is not reserved for this bill.');
    // An edit begins by cancelling the old bill, so it meets the same refusal.
    expectRefusal(
      () => anEditedSale(bill.saleId, [manualRow(300)]),
      'This bill was paid with an exchange credit and cannot be cancelled directly.',
    );
  });

  it('is held for one open bill at a time, until it is released or that bill is cancelled', () => {
    const credit = aCreditOf(1000);
    aReservedCredit(credit, 'first tab');
    // The same open bill may reserve the credit again without an error.
    aReservedCredit(credit, 'first tab');
    expectRefusal(
      () => aReservedCredit(credit, 'second tab'),
      'Exchange credit is currently being used by another sale.',
    );
    expectRefusal(() => aReservedCredit(credit, ' '), 'A replacement bill session is required.');

    exchanges().releaseCredit('first tab');
    // Cancelling the unpaid bill frees its credit, or the third tab could not reserve it.
    sales().cancelSale(anUnpaidBill([manualRow(1200)], aReservedCredit(credit, 'second tab')).saleId);
    // 1200 - 1000 leaves 200 to pay, so 500 received gives 300 back.
    const sale = aSale([manualRow(1200)], { ...aReservedCredit(credit, 'third tab'), receivedAmount: 500 });
    expect(sale).toMatchObject({ grandTotal: 1200, balanceAmount: 300 });
  });

  it('can be taken over from an open bill after 30 minutes, but never from a stored one', () => {
    const inUse = 'Exchange credit is currently being used by another sale.';
    const credit = aCreditOf(100);
    const lostTab = aReservedCredit(credit, 'lost tab');
    // At exactly 30 minutes the first tab still holds the credit; one millisecond later it can be
    // taken over.
    moveClock(30 * 60_000);
    expectRefusal(() => aReservedCredit(credit, 'new tab'), inUse);
    moveClock(1);
    const newTab = aReservedCredit(credit, 'new tab');
    // The takeover starts a new hold, so the tab that lost the credit cannot simply take it back.
    expectRefusal(() => aReservedCredit(credit, 'lost tab'), inUse);
    expectRefusal(() => aSale([manualRow(500)], lostTab), 'Exchange credit is not reserved for this bill.');

    // A late release by the old tab must not touch the new hold, which the next bill depends on.
    exchanges().releaseCredit('lost tab');
    anUnpaidBill([manualRow(500)], newTab);
    // An hour is well past the limit, yet a stored bill keeps its credit for as long as it stands.
    moveClock(60 * 60_000);
    expectRefusal(() => aReservedCredit(credit, 'third tab'), inUse);
  });

  it('does not pay a bill that has lost it', () => {
    const bill = anUnpaidBill([manualRow(500)], aReservedCredit(aCreditOf(100)));
    // Written straight to the table to take the credit from under the stored bill. There is no
    // condition because this shop has one credit.
    execute(`UPDATE exchange_credits SET status = 'ISSUED', reservation_token = NULL, reserved_by_sale_id = NULL`);
    expectRefusal(() => aPayment(bill), 'Exchange credit is not reserved for this bill.');
    // The bill can still be cancelled without its credit; the test fails if this throws.
    sales().cancelSale(bill.saleId);
  });

  it('is found however it is typed or scanned', () => {
    const { creditId } = aCreditOf(100);
    // Covers added prefixes, line ends, small letters, spaces and missing zeros, all leading to
    // one credit.
    for (const key of ['EXC000001', ']C1EXC000001\r', '{BEXC000001\n', 'exc - 000001', 'EXC1', '0000000000017', '1']) {
      // The key is passed as the message, so a failure names the spelling that was not found.
      expect(exchanges().lookupCredit(key).id, key).toBe(creditId);
    }
    // Bare digits are filled up to six, so '28' is looked for as EXC000028.
    expect(() => exchanges().lookupCredit('28')).toThrow('Exchange credit EXC000028 was not found.');
    // A lone control character leaves nothing to search for and counts as empty input.
    expect(() => exchanges().lookupCredit('\u0002')).toThrow('Scan or enter an exchange credit number.');
  });

  it('is not found by a receipt or a garment whose number ends like its own', () => {
    const { items } = aStockedProduct({ quantity: 1 });
    const { invoiceNumber } = aSale([rowOf(items)]);
    expect(anExchange(invoiceNumber).creditNumber).toBe('EXC000001');
    // Fixes the codes used below: the receipt and the garment both end in 1, as the credit's
    // number does.
    expect([invoiceNumber, items[0]?.barcode]).toEqual(['260902000001', '000000000001']);
    // The last code found the credit in the test before. Here a garment carries 000000000001, and
    // the code no longer leads to the credit.
    for (const code of ['260902000001', '000000000001', '0000000000017']) {
      expect(() => exchanges().lookupCredit(code)).toThrow(`Exchange credit ${code} was not found.`);
    }
  });
});
