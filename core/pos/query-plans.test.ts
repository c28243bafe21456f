import { expect, it, vi } from 'vitest';
import { getDatabase } from '#core/database/connection';
import { aStockedProduct } from '#tests/support/catalogue';
import { printLabels, useVirtualPrinters } from '#tests/support/printers';
import {
  anEditedSale,
  anExchange,
  anOpenShift,
  aReservedCredit,
  aSale,
  cashSessions,
  exchanges,
  rowOf,
  sales,
  till,
} from '#tests/support/sales';
import { useShop } from '#tests/support/shop';
import { batchOf, inventory, unitOf } from '#tests/support/stock';
import { PosSettingsService } from './pos-settings-service.ts';

useShop();
useVirtualPrinters();

/** Lists that a statement makes for itself, and the index that holds the open cash sessions only. */
const SMALL_SCANS =
  /VIRTUAL TABLE|CONSTANT ROW|ux_pos_cash_session_open_device|^SCAN (ledger|shown|scanned|matching_\w+)$/;

/** An index on a status or a flag alone still walks through years of rows. */
const WIDE_SEARCHES = /AUTOMATIC|\((status|workflow_status|is_deleted|is_active|line_type|source_type)=\?\)/;

/** Runs the work, and answers the steps of its statements that read more rows as the shop grows. */
function growingReads(work: () => unknown): string[] {
  const database = getDatabase();
  const statementMethods = Object.getPrototypeOf(database.prepare('SELECT 1'));
  const spies = ['all', 'get', 'run'].map((method) => vi.spyOn(statementMethods, method));
  work();
  const calls = spies.flatMap(({ mock }) =>
    mock.calls.map((params, index) => ({ params, sql: String(Reflect.get(Object(mock.contexts[index]), 'source')) })),
  );
  vi.restoreAllMocks();

  expect(calls).not.toEqual([]);
  // The plan of a plain insert lists foreign key scans that run only while a violation is outstanding.
  return calls
    .filter(({ sql }) => !/^INSERT .* VALUES/.test(sql))
    .flatMap(({ sql, params }) =>
      database.prepare<unknown[], { detail: string }>(`EXPLAIN QUERY PLAN ${sql}`).all(...params),
    )
    .map((step) => step.detail)
    .filter((step) => (step.startsWith('SCAN') && !SMALL_SCANS.test(step)) || WIDE_SEARCHES.test(step));
}

it('reads no whole table for the work of the till', async () => {
  const { sku } = aStockedProduct();
  const shared = aStockedProduct({ barcodeMode: 'PER_SKU' }).sku;
  await printLabels();
  const { scanCode } = inventory().replaceLostLabels({ ...batchOf(sku), purchasePrice: 100, copies: 1 });
  const unit = unitOf(sku, 0);
  const rows = [rowOf([unit])];
  anOpenShift();

  const operations = {
    scan: () => [unit.barcode, shared.barcodeValue, scanCode, '77'].map((value) => till().lookupBarcode(value ?? '')),
    cart: () => [till().validateCartAllocations([unit.id]), till().getSkuTaxes([sku.id])],
    trade: () => {
      const edited = anEditedSale(aSale(rows, { billKey: 'key' }).invoiceId, rows);
      const sale = aSale(rows, aReservedCredit(anExchange(edited.invoiceId)));
      sales().lookupSaleByReceipt(sale.invoiceNumber);
      exchanges().lookupSale(unit.barcode.replace(/^0+/, ''));
    },
    shift: () => cashSessions().getStatus(),
    history: () => sales().salesHistory({ status: 'CANCELLED', search: 'shirt', gstRate: 5 }),
    exchangeHistory: () => sales().salesHistory({ status: 'EXCHANGE' }),
    billCount: () => PosSettingsService.getInstance().completedToday(),
  };
  for (const [name, operation] of Object.entries(operations)) {
    expect.soft(growingReads(operation), name).toEqual([]);
  }
  // The bills that wait are few, however many there have been.
  expect(growingReads(() => sales().paymentQueue())).toEqual([expect.stringContaining('(workflow_status=?)')]);
});
