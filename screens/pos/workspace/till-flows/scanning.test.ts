import { useTill } from '#tests/till/open-till';
import { describe, expect, test, vi } from 'vitest';
import { execute } from '#core/database/connection';
import { aProduct, aStockedProduct, aVerifiedPurchase } from '#tests/support/catalogue';
import { anExchange, anOpenShift, aSale, manualRow, rowOf } from '#tests/support/sales';
import { UnbilledGoods } from '../bills/unbilled-goods';
import { LineEditing } from '../cart/line-editing';
import { InputQueue } from '../frame/input-queue';
import { ProductSearch } from '../scanning/product-search';
import { ScanFlow } from '../scanning/scan-flow';
import { ScannedItems } from '../scanning/scanned-items';
import { InventoryCheck } from '../side-tasks/inventory-check';

const { shop, openTill, bookedBills } = useTill();

describe('scanning', () => {
  test('a half-typed barcode adds nothing, and a whole one needs no Enter and is added once', async () => {
    const { items } = aStockedProduct();
    const { get, store } = await openTill();
    const scanning = get(ScanFlow);

    scanning.updateScan('0000000001');
    await vi.waitUntil(() => !get(ProductSearch).lookupBusy(), 20_000);
    expect(store.lines()).toEqual([]);

    scanning.updateScan(items[1]?.barcode ?? '');
    await vi.waitUntil(() => store.lines().length > 0, 20_000);
    await scanning.submitScan();
    expect(store.reservedProductItemIds()).toEqual([items[1]?.id]);
  });

  test('an unknown text comes back into the field, unless the next scan has begun', async () => {
    const { get, store, type, message } = await openTill();
    await type('nothing');
    expect([message(), store.activeSession().scanInput]).toEqual(['Barcode not found.', 'nothing']);

    const unknown = type('nothing');
    get(ScanFlow).updateScan('0');
    await unknown;
    expect(store.activeSession().scanInput).toBe('0');
  });

  test('a short number sells nothing before it is chosen with an arrow key, and then its own garment', async () => {
    const { items } = aStockedProduct({ productName: 'Saree 500' });
    const { get, store, enter, message, isHeldBack } = await openTill();
    const search = get(ProductSearch);
    const number = items[1]?.barcode.replace(/^0+/, '') ?? '';
    for (const text of ['500', '500', number, number]) {
      await enter(text);
      expect([store.lines(), search.searchResults().length, search.highlighted()], text).toEqual([[], 1, undefined]);
      expect(message()).toContain(`${text} is not on the bill.`);
    }
    expect(store.missedScans()).toMatchObject([{ text: '500', quantity: 1 }]);
    get(LineEditing).requestRemoveSelected();

    await enter(number);
    search.moveHighlight(1);
    await get(ScanFlow).submitScan();
    expect([store.reservedProductItemIds(), isHeldBack()]).toEqual([[items[1]?.id], false]);
  });

  test('a number is first of all the design that is named so, and is missing until that is chosen', async () => {
    aStockedProduct({ productName: 'Polo', quantity: 12 });
    aStockedProduct({ productName: 'Kurti 12-B' });
    const { get, store, enter, isHeldBack } = await openTill();
    const found = await get(ProductSearch).find('12');
    expect(found.map(({ productName }) => productName)).toEqual(['Kurti 12-B', 'Polo']);

    await enter('12');
    expect(isHeldBack()).toBe(true);
    get(ProductSearch).moveHighlight(1);
    await get(ScanFlow).submitScan();
    expect([store.lines(), isHeldBack()]).toMatchObject([[{ productName: 'Kurti 12-B' }], false]);
  });

  test('a scan without an answer is repeated, and one that still has none stays named and holds back the payment', async () => {
    anOpenShift();
    const [repeated, missed, after] = aStockedProduct().items;
    const { get, store, scan, payment, isHeldBack } = await openTill();
    const lookup = vi.spyOn(shop.bridge.pos, 'lookupBarcode');
    const noAnswer = new Error('No answer.');

    lookup.mockRejectedValueOnce(noAnswer);
    await scan(repeated?.barcode);
    lookup.mockRejectedValueOnce(noAnswer).mockRejectedValueOnce(noAnswer);
    await scan(missed?.barcode);
    await scan(after?.barcode);
    expect(store.reservedProductItemIds()).toEqual([repeated?.id, after?.id]);

    payment.openPayment();
    expect([payment.paymentVisible(), store.missedScans()]).toMatchObject([false, [{ text: missed?.barcode }]]);
    get(UnbilledGoods).backToBill();
    await scan(missed?.barcode);
    payment.openPayment();
    expect([payment.paymentVisible(), store.lines().length]).toEqual([true, 3]);
    expect(isHeldBack()).toBe(false);
  });

  test('a silence of the core is not repeated, and ends at once for every scan behind it', async () => {
    const [unit] = aStockedProduct().items;
    const shared = aStockedProduct({ barcodeMode: 'PER_SKU', quantity: 3 }).sku.barcodeValue ?? '';
    const { get, store, scan } = await openTill();
    const missed = () => store.missedScans().map(({ text }) => text);
    vi.useFakeTimers({ toFake: ['performance', 'setTimeout', 'clearTimeout'] });
    const lookup = vi.spyOn(shop.bridge.pos, 'lookupBarcode').mockImplementationOnce(() => {
      vi.advanceTimersByTime(30_000);
      expect(get(InputQueue).isSlow()).toBe(true);
      return Promise.reject(new Error('No answer.'));
    });
    await Promise.all([unit?.barcode, unit?.barcode, shared, shared].map(scan));
    expect([lookup.mock.calls.length, missed()]).toEqual([1, [unit?.barcode, unit?.barcode, shared, shared]]);
    expect(get(InputQueue).isSlow()).toBe(false);

    vi.advanceTimersByTime(1000);
    await scan(unit?.barcode);
    await scan(shared);
    expect([store.lines().length, missed()]).toEqual([2, [shared]]);
  });

  test('a name is sold although its list was never seen', async () => {
    aStockedProduct({ productName: 'Polo' });
    aStockedProduct({ productName: 'Belt' });
    const { store, type } = await openTill();
    await Promise.all([type('polo'), type('belt')]);
    expect(store.lines()).toMatchObject([{ productName: 'Polo' }, { productName: 'Belt' }]);
  });

  test('what is missing is asked for before the payment, and what was scanned since is of the next bill', async () => {
    anOpenShift();
    const [unit, another] = aStockedProduct().items;
    const { get, store, scan, payment } = await openTill();
    const goods = get(UnbilledGoods);
    const missed = () => store.missedScans().map(({ text }) => text);
    const part = another?.barcode.slice(0, -1) ?? '';
    await scan('8901234567894');
    await scan(unit?.barcode);
    await scan(part);
    payment.openPayment();
    expect([payment.paymentVisible(), missed()]).toEqual([false, ['8901234567894', part]]);
    get(ScanFlow).noteTurnedAway('TS4521');
    goods.backToBill();
    expect(missed()).toEqual(['8901234567894', part, 'TS4521']);

    payment.openPayment();
    goods.leaveOff();
    expect([payment.paymentVisible(), missed()]).toEqual([true, ['TS4521']]);
    payment.selectPaymentOption('CASH');
    payment.tender.updateReceived('500');
    get(ScanFlow).noteTurnedAway('TS9999');
    await payment.completePayment();
    expect([goods.isAsking(), payment.tender.paymentStep(), payment.tender.receivedAmount()]).toEqual([
      true,
      'CASH',
      '500',
    ]);
    await goods.leaveOff();
    expect([(await bookedBills()).length, store.lines(), missed()]).toEqual([1, [], ['TS4521', 'TS9999']]);
  });

  test('a scanned code sells nothing that it resembles, and a typed name is missing until one of its list is chosen', async () => {
    aStockedProduct({ productName: 'TS4521 Polo', variants: [{ size: 'M' }] });
    const { get, store, scan, type, isHeldBack } = await openTill();
    await scan('TS4521');
    expect([store.lines(), get(ProductSearch).searchResults()]).toMatchObject([[], [{}]]);
    get(ScanFlow).closeSearch();
    expect(isHeldBack(), 'with its list closed').toBe(true);
    await type('polo');
    expect([store.lines().length, isHeldBack()]).toEqual([1, false]);

    aStockedProduct({ productName: 'Polo Red' });
    await type('polo');
    expect([store.lines().length, isHeldBack()]).toEqual([1, true]);
    get(ScanFlow).selectSearchResult();
    expect([store.lines().length, isHeldBack()]).toEqual([2, false]);

    Array.from({ length: 31 }, (_, position) => aStockedProduct({ productName: `Polo ${position + 10}` }));
    await type('polo');
    await type('polo 4');
    await type('polo 40');
    expect([store.lines().length, isHeldBack()], 'refined beyond its list').toEqual([3, false]);
  });

  test('a garment that is already sold stays named until one of its kind is billed by name', async () => {
    const { items } = aStockedProduct({ productName: 'Dupatta' });
    aSale([rowOf(items.slice(0, 1))]);
    const { get, store, scan, type, isHeldBack } = await openTill();
    await scan(items[0]?.barcode);
    get(ScannedItems).cancelStatusScan();
    await scan(items[1]?.barcode);
    expect([store.reservedProductItemIds().length, isHeldBack()]).toEqual([1, true]);
    await type('dupatta');
    expect([store.reservedProductItemIds().length, isHeldBack()]).toEqual([2, false]);
  });

  test('a quantity behind an unknown code is of that code', async () => {
    const [garment] = aStockedProduct().items;
    const { get, store, scan } = await openTill();
    await scan(garment?.barcode);
    await scan('8901234567894');
    for (const quantity of ['3', '2']) {
      get(LineEditing).beginQuantityEdit();
      get(LineEditing).updateQuantityDraft(quantity);
      await get(LineEditing).confirmQuantityEdit();
    }
    expect(store.lines()).toMatchObject([{ quantity: 1 }]);
    expect(store.missedScans()).toMatchObject([{ text: '8901234567894', quantity: 2 }]);
  });

  test('part of a metre is typed by hand, and counts as missing until then', async () => {
    aStockedProduct({ productName: 'Lining', quantity: 30 });
    const { get, store, type, message, isHeldBack } = await openTill();
    const setQuantity = (quantity: string) => {
      get(LineEditing).beginQuantityEdit();
      get(LineEditing).updateQuantityDraft(quantity);
      return get(LineEditing).confirmQuantityEdit();
    };
    await type('lining');
    for (const [quantity, missing] of [
      ['2.5', 1.5],
      ['2,5', 1.5],
      ['0.8', 0.8],
    ] as const) {
      await setQuantity(quantity);
      expect([store.lines(), store.missedScans()]).toMatchObject([[{ quantity: 1 }], [{ quantity: missing }]]);
      expect(message()).toMatch(/whole number.*Manual item/);
    }
    await setQuantity('2');
    store.updateQuantity(2.75);
    await type('lining');
    expect([message(), store.activeSession().scanQuantity]).toEqual([expect.stringMatching('whole number'), 1]);
    expect([store.lines(), isHeldBack()]).toMatchObject([[{ quantity: 2 }], true]);

    store.addManualItem('Lining', 0.5, 110);
    await setQuantity('0.75');
    expect(store.lines()).toMatchObject([{ quantity: 2 }, { quantity: 0.75 }]);
  });

  test("the customer's slips are no goods, and the till says where they belong", async () => {
    anOpenShift();
    const { invoiceNumber } = aSale([manualRow(100)]);
    const { creditNumber } = anExchange(invoiceNumber);
    const { scan, message, isHeldBack } = await openTill();
    for (const [slip, advice] of [
      [creditNumber, 'Press F7 for Exchange'],
      [invoiceNumber, 'Press F7 to take goods back'],
    ] as const) {
      await scan(slip);
      expect([isHeldBack(), message()]).toEqual([false, expect.stringContaining(advice)]);
    }
  });

  test('a code that was not found on one bill holds back no other', async () => {
    const { store, scan, isHeldBack } = await openTill();
    await scan('8901234567894');
    store.createSession();
    await scan(aStockedProduct().items[0]?.barcode);
    expect(isHeldBack()).toBe(false);
  });

  test('a garment that was scanned during the payment of one bill is missing there until it is on another', async () => {
    const [garment] = aStockedProduct().items;
    const { get, store, scan, isHeldBack } = await openTill();
    store.addManualItem('Alteration', 1, 100);
    get(ScanFlow).noteTurnedAway(garment?.barcode ?? '');
    store.createSession();
    await scan(garment?.barcode);
    store.cycleSession(1);
    expect(isHeldBack()).toBe(false);
  });

  test('a quantity without an answer holds back the payment until it is set', async () => {
    aStockedProduct({ productName: 'Polo' });
    const { get, store, type, isHeldBack } = await openTill();
    await type('polo');
    const noAnswer = new Error('No answer.');
    vi.spyOn(shop.bridge.pos, 'getAvailableProductItems')
      .mockRejectedValueOnce(noAnswer)
      .mockRejectedValueOnce(noAnswer);
    await get(LineEditing).stepSelectedQuantity(1);
    expect(isHeldBack()).toBe(true);
    await get(LineEditing).stepSelectedQuantity(1);
    expect([isHeldBack(), store.lines()]).toMatchObject([false, [{ quantity: 2 }]]);
  });

  test('goods that the books no longer hold, or another open bill has, hold back the payment', async () => {
    const socks = aStockedProduct({ productName: 'Socks', barcodeMode: 'PER_SKU', quantity: 2 }).sku.barcodeValue ?? '';
    const [garment] = aStockedProduct().items;
    const { get, store, scan, isHeldBack } = await openTill();
    const setQuantity = (quantity: string) => {
      get(LineEditing).beginQuantityEdit();
      get(LineEditing).updateQuantityDraft(quantity);
      return get(LineEditing).confirmQuantityEdit();
    };
    await scan(socks);
    await setQuantity('3');
    expect([isHeldBack(), store.missedScans()]).toMatchObject([true, [{ text: 'Socks', quantity: 2 }]]);
    await setQuantity('2');
    expect(isHeldBack()).toBe(false);
    await scan(socks);
    expect(isHeldBack()).toBe(true);
    store.settleCode(socks);
    await setQuantity('3');
    get(LineEditing).confirmRemoveSelected();
    expect(isHeldBack(), 'taken off the bill').toBe(false);

    await scan(garment?.barcode);
    await scan(garment?.barcode);
    expect(isHeldBack(), 'scanned twice').toBe(false);
    store.createSession();
    await scan(garment?.barcode);
    expect(isHeldBack()).toBe(true);
  });

  test('of a product that is out of stock, the list comes back to choose another', async () => {
    aProduct({ productName: 'Polo Blue' });
    aStockedProduct({ productName: 'Polo Red' });
    const { get, store, message, enter, isHeldBack } = await openTill();
    await enter('polo');
    expect([message(), store.activeSession().scanInput]).toEqual(['Item is out of stock.', 'polo']);
    get(ProductSearch).moveHighlight(1);
    get(ScanFlow).selectSearchResult();
    expect([isHeldBack(), store.lines()]).toMatchObject([false, [{ productName: 'Polo Red' }]]);
  });

  test('a garment is billed by its own label although the till had chosen its unit for one sold by name', async () => {
    const { items } = aStockedProduct({ productName: 'Polo', quantity: 3 });
    const { store, scan, type, message } = await openTill();
    await type('polo');
    const [chosen] = items.filter(({ id }) => store.reservedProductItemIds().includes(id));

    await scan(chosen?.barcode);
    expect(store.lines().map(({ quantity }) => quantity)).toEqual([1, 1]);
    expect(store.lines()[1]?.productItemIds).toEqual([chosen?.id]);

    await scan(chosen?.barcode);
    expect([store.lines().length, message()]).toEqual([2, 'This physical item is already in the bill.']);
  });

  test('a quantity that was typed before a garment is scanned does not count, and the till says so', async () => {
    const { items } = aStockedProduct({ quantity: 3 });
    const { store, scan, message } = await openTill();
    store.updateQuantity(3);
    await scan(items[0]?.barcode);
    expect(message()).toMatch(/^Only the scanned item was added/);
    await scan(items[1]?.barcode);
    await scan(items[2]?.barcode);
    expect(store.reservedProductItemIds()).toHaveLength(3);
  });

  test('a shared barcode that is scanned again asks how many more', async () => {
    const { items } = aStockedProduct({ barcodeMode: 'PER_SKU', quantity: 4 });
    const { get, store, message, isHeldBack } = await openTill();
    const scanned = get(ScannedItems);
    const match = await shop.bridge.pos.lookupBarcode(items[0]?.barcode ?? '');
    const scanShared = () => match && scanned.handleExactScan({ ...match, barcodeType: 'SHARED' });
    const addMore = (quantity: string) => {
      scanned.sharedBarcodeQuantityDraft.set(quantity);
      scanned.addSharedBarcodeQuantity();
    };

    scanShared();
    scanShared();
    scanned.openSharedBarcodeQuantity();
    // The other two of them were scanned behind the question.
    get(ScanFlow).noteTurnedAway(match?.barcode ?? '');
    get(ScanFlow).noteTurnedAway(match?.barcode ?? '');
    addMore('9');
    expect(message()).toBe('Only 3 items available.');
    addMore('1');
    expect([store.lines()[0]?.quantity, isHeldBack()]).toEqual([2, true]);
    scanShared();
    scanned.openSharedBarcodeQuantity();
    addMore('2');
    expect([store.lines()[0]?.quantity, scanned.sharedBarcodeQuantity()]).toEqual([4, null]);
    expect(isHeldBack()).toBe(false);
  });
});

test('of a list that is cut, Enter sells the product that is named in full', async () => {
  aProduct({ productName: 'Blue kurta', variants: Array.from({ length: 30 }, (_, size) => ({ size: `${size}` })) });
  const { sku } = aStockedProduct({ productName: 'Kurta' });
  const { get, store, enter } = await openTill();
  get(ProductSearch).scheduleSearch('kurta');
  await get(ProductSearch).untilAnswered();
  expect(get(ProductSearch).isCut()).toBe(true);
  await enter('kurta');
  expect(store.lines()).toMatchObject([{ skuId: sku.id }]);
});

test('a size behind a name is a size, although another product goes on with its letter', async () => {
  aStockedProduct({ productName: 'Kurti', variants: [{ size: 'S' }, { size: 'L' }] });
  aStockedProduct({ productName: 'Kurti Long' });
  aStockedProduct({ productName: 'Silk Saree', variants: [{ size: 'S' }, { size: 'L' }] });
  aStockedProduct({ productName: 'New Saree Lace' });
  const { store, enter } = await openTill();
  await enter('kurti l');
  await enter('saree l');
  expect(store.lines()).toMatchObject([
    { productName: 'Kurti', variant: 'L' },
    { productName: 'Silk Saree', variant: 'L' },
  ]);
});

test('the inventory check answers for what was scanned last', async () => {
  const [first, last] = aStockedProduct().items;
  const { get } = await openTill();
  const check = get(InventoryCheck);
  const ask = (barcode = '') => {
    check.inventoryCheckQuery.set(barcode);
    return check.checkInventoryBarcode();
  };
  await Promise.all([ask(first?.barcode), ask(last?.barcode)]);
  expect(check.inventoryCheckResult()).toMatchObject({ barcode: last?.barcode });
});

describe('goods in stock at two prices', () => {
  test('sell at the price of each unit, whether found by name or added by quantity', async () => {
    const { sku } = aStockedProduct({ quantity: 2, sellingPrice: 569, productName: 'Kurta' });
    aVerifiedPurchase({ lines: [{ sku, quantity: 2, sellingPrice: 149 }] });
    execute('UPDATE product_skus SET selling_price = 99');
    const { get, store, type } = await openTill();
    const lines = () => store.lines().map(({ quantity, rate }) => `${quantity} × ${rate}`);

    get(ScanFlow).updateScan('kurta');
    await vi.waitFor(() => expect(get(ProductSearch).highlighted()?.sellingPrice).toBe(569));
    get(ScanFlow).selectSearchResult();
    await get(LineEditing).stepSelectedQuantity(1);
    expect(lines()).toEqual(['2 × 569']);

    await get(LineEditing).stepSelectedQuantity(1);
    await type('kurta');
    expect(lines()).toEqual(['2 × 569', '2 × 149']);
  });
});
