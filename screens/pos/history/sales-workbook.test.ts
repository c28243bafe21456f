import readWorkbook from 'read-excel-file/universal';
import { beforeEach, expect, test } from 'vitest';
import writeWorkbook from 'write-excel-file/universal';
import type { SalesHistoryFilter } from '#common/sales/sales-history';
import { aStockedProduct } from '#tests/support/catalogue';
import { chooseMode } from '#tests/support/network';
import { anExchange, aSale, freezeClock, manualRow, rowOf } from '#tests/support/sales';
import { useShop } from '#tests/support/shop';
import { isBill, salesWorkbook } from './sales-workbook';

const shop = useShop();

beforeEach(() => chooseMode(shop, 'SINGLE').then(() => freezeClock('2026-09-02T14:05:00')));

/** The sheets by name, as another program reads the file. */
async function exported(filter: SalesHistoryFilter = {}) {
  const { pos } = shop.bridge;
  const history = await pos.salesHistory(filter);
  const lines = await Promise.all(
    history.rows.filter(isBill).map(async ({ id }) => [id, (await pos.getSale(id)).items] as const),
  );
  const file = await writeWorkbook(salesWorkbook(history, new Map(lines))).toBlob();
  return Object.fromEntries((await readWorkbook(file)).map(({ sheet, data }) => [sheet, data]));
}

test('each barcode has a row with its whole line, and text stays text', async () => {
  const variants = [{ modelName: 'Anarkali', color: 'Navy', size: 'M' }];
  const kurta = aStockedProduct({ productName: 'Kurta & <Dupatta>', sellingPrice: 800, quantity: 2, variants });
  const sale = aSale([rowOf(kurta.items), manualRow(50, { manualName: '=1+1' })], {
    paymentMode: 'UPI',
    referenceNumber: '0042',
  });
  const bill = [sale.invoiceNumber, '02/09/26, 02:05 pm'];

  const { Sales, Items } = await exported();

  expect(Sales?.[1]).toEqual([
    ...[...bill, 'SALE', 'Asha', expect.any(String), 2, 3],
    ...[1650, 0, 0, 1650, 0, 'UPI', '0042', 'COMPLETED'],
  ]);
  const line = [...bill, 'Kurta & <Dupatta>', 'Anarkali', 'Navy', 'M', 2, 800, 0, 0, 1600];
  expect(Items?.slice(1, 3)).toEqual(expect.arrayContaining(kurta.items.map(({ barcode }) => [...line, barcode])));
  expect(Items?.slice(3)).toEqual([[...bill, '=1+1', null, null, null, 1, 50, 0, 0, 50, null]]);
});

test('exchange receipts have no items, and an empty list still has its summary', async () => {
  const { exchangeNumber } = anExchange(aSale([rowOf(aStockedProduct({ quantity: 1 }).items)]).invoiceId);

  const receipts = await exported({ status: 'EXCHANGE' });
  expect([receipts.Sales?.[1]?.slice(0, 3), receipts.Items]).toEqual([
    [exchangeNumber, expect.any(String), 'EXCHANGE RECEIPT'],
    [],
  ]);

  expect(await exported({ search: 'nothing like it' })).toEqual({
    Sales: [],
    Items: [],
    Summary: [['Mode', 'Amount'], ...['Cash', 'UPI', 'Card', 'Split', 'Exchange'].map((mode) => [mode, 0])],
  });
});

test('every sheet says so when the list holds only some of the bills', async () => {
  aSale([manualRow(50)]);
  const { rows, summary } = await shop.bridge.pos.salesHistory();
  const sheets = salesWorkbook({ rows, summary: { ...summary, invoice_count: 2345 } }, new Map());
  const workbook = await readWorkbook(await writeWorkbook(sheets).toBlob());
  expect(workbook.map(({ data }) => data[0]?.[0])).toEqual(Array(3).fill(expect.stringContaining('1 of 2,345 bills')));
});
