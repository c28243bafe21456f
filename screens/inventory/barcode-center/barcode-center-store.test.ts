import { openWindow, overtaken } from '#tests/support/screens';
import { beforeEach, expect, test, vi } from 'vitest';
import { VIRTUAL_LABEL_PRINTER } from '#core/spooler/virtual-printers';
import { aProduct, aStockedProduct, aSupplier, aVerifiedPurchase } from '#tests/support/catalogue';
import { getDatabase } from '#core/database/connection';
import { chooseMode } from '#tests/support/network';
import {
  aLabelPrinter,
  barcodesIn,
  labelService,
  pendingJobIds,
  printLabels,
  recordPrints,
  useVirtualPrinters,
} from '#tests/support/printers';
import { useShop } from '#tests/support/shop';
import { inventory, unitOf, unitsOf } from '#tests/support/stock';
import { BarcodeCenterStore } from './barcode-center-store';
import { HistoryFilter } from './history/history-filter';
import { PendingLabelsStore } from './pending/pending-labels-store';
import { ExecutionStore } from './printing/execution-store';
import { PrintedLabelsStore } from './printed/printed-labels-store';
import { LabelPrintStore } from './printing/label-print-store';

const shop = useShop();
const printers = useVirtualPrinters();
beforeEach(async () => {
  await chooseMode(shop, 'SINGLE');
  aLabelPrinter({ columnCount: 1 });
});

const PATIENTLY = { timeout: 15_000 };

async function openCenter() {
  const window = openWindow(shop.bridge, [BarcodeCenterStore, PendingLabelsStore, ExecutionStore, LabelPrintStore]);
  const center = window.get(BarcodeCenterStore);
  await center.refresh();
  return { window, center, pending: window.get(PendingLabelsStore), print: window.get(LabelPrintStore) };
}

function messageOf({ feedback }: BarcodeCenterStore): string {
  return feedback.error() || feedback.warning() || feedback.success();
}

function printedCount(): number {
  return printers.labelJobs().flatMap((job) => barcodesIn(job)).length;
}

test.each([
  { typed: undefined, asks: true, labels: 120 },
  { typed: '1', asks: false, labels: 1 },
  { typed: '3', asks: true, labels: 3 },
  { typed: '150', asks: true, labels: 100 },
])('one job of 120 copies prints $labels labels when $typed is typed', async ({ typed, asks, labels }) => {
  aStockedProduct({ barcodeMode: 'PER_SKU', quantity: 120 });
  const { center, print } = await openCenter();
  if (typed) {
    print.setCopies(typed);
  }

  await print.printAll();
  expect(print.printConfirmOpen()).toBe(asks);
  await print.confirmPrint();

  await expect.poll(() => messageOf(center), PATIENTLY).toBe(`${labels} Labels Printed Successfully`);
  expect([printedCount(), pendingJobIds()]).toEqual([labels, []]);
});

test('goods that another window receives appear by themselves in an empty list', async () => {
  const { pending } = await openCenter();
  expect(pending.pendingCount()).toBe(0);
  aStockedProduct({ quantity: 2 });
  await expect.poll(() => pending.pendingCount(), PATIENTLY).toBe(2);
});

test('a late look at an empty list brings back no label that was printed since', async () => {
  const { center } = await openCenter();
  aStockedProduct({ quantity: 2 });
  const { barcodeCenter } = shop.bridge;
  const print = async () => {
    await printLabels();
    await center.refresh();
  };
  vi.spyOn(barcodeCenter, 'getPendingLabels').mockImplementationOnce(overtaken(barcodeCenter.getPendingLabels, print));
  await center.lookForLabels();
  expect(center.queue()).toEqual([]);
});

test('the copies typed for one print are not those of the next, nor those typed for one label those of all', async () => {
  aStockedProduct({ barcodeMode: 'PER_SKU', quantity: 5 });
  const { center, pending, print } = await openCenter();
  print.setCopies('2');
  await print.printAll();
  await print.confirmPrint();
  await expect.poll(() => messageOf(center), PATIENTLY).toBe('2 Labels Printed Successfully');

  aStockedProduct({ barcodeMode: 'PER_SKU', quantity: 12 });
  await center.refresh();
  await print.printAll();
  await print.confirmPrint();
  await expect.poll(() => messageOf(center), PATIENTLY).toBe('12 Labels Printed Successfully');

  aStockedProduct({ barcodeMode: 'PER_SKU', quantity: 12 });
  aStockedProduct({ quantity: 3 });
  await center.refresh();
  pending.tree.selectedIds.set(new Set(pendingJobIds().slice(0, 1)));
  print.setCopies('1');
  await print.printAll();
  await print.confirmPrint();
  await expect.poll(() => messageOf(center), PATIENTLY).toBe('15 Labels Printed Successfully');
});

test.each([
  { printedSince: 4, notice: '2 Labels Printed Successfully' },
  { printedSince: 6, notice: expect.stringMatching(/^Nothing is left to print/) },
])('a failed run of six resumes with what $printedSince later prints left', async ({ printedSince, notice }) => {
  aStockedProduct({ quantity: 6 });
  printers.setFault(VIRTUAL_LABEL_PRINTER, 'PAPER_OUT');
  await printLabels();
  printers.clearFaults();
  const { window, center } = await openCenter();
  await printLabels(pendingJobIds().slice(0, printedSince));

  await window.get(ExecutionStore).resumeActiveExecution();

  await expect.poll(() => messageOf(center), PATIENTLY).toEqual(notice);
  expect([window.get(ExecutionStore).shown(), labelService().getRecoverableExecutions()]).toEqual([null, []]);
});

test('more than 100 labels are refused, and only what was selected before stays so', async () => {
  aStockedProduct({ quantity: 101 });
  const { center, pending, print } = await openCenter();
  pending.tree.selectedIds.set(new Set(pendingJobIds().slice(0, 2)));
  await print.printAll();
  expect(messageOf(center)).toMatch(/^This selection would print 101 labels\./);
  expect([pending.selectedRemaining(), print.printConfirmOpen()]).toEqual([2, false]);
});

test('any number of corrected labels with one barcode are printed together, but not several times over', async () => {
  const { sku } = aStockedProduct({ barcodeMode: 'PER_SKU', quantity: 101 });
  await printLabels();
  const productItemIds = unitsOf(sku).map(({ id }) => id);
  inventory().updateItems({ productItemIds, sellingPrice: 777, reason: 'Markdown', reprint: true });
  const { center, print } = await openCenter();
  print.setCopies('2');
  await print.printAll();
  expect(messageOf(center)).toMatch(/^This selection would print 202 labels\./);

  print.setCopies('1');
  await print.printAll();
  await print.confirmPrint();
  await expect.poll(() => messageOf(center), PATIENTLY).toBe('101 Labels Printed Successfully');
});

test('"Print All Pending" says why it leaves out what a counter has yet to report', async () => {
  aStockedProduct({ quantity: 2 });
  const [atCounter, waiting] = pendingJobIds();
  labelService().prepareLanPrint([atCounter]);
  const { center, pending, print } = await openCenter();
  await print.printAll();
  expect([pending.selectedJobs().map(({ id }) => id), print.leftOut()]).toEqual([
    [waiting],
    expect.stringMatching(/^1 label is left out: still printing/),
  ]);

  await print.confirmPrint();
  await expect.poll(() => messageOf(center), PATIENTLY).toBe('1 Labels Printed Successfully');
  await print.printAll();
  expect(messageOf(center)).toBe(print.leftOut());

  labelService().failLanPrint({ ids: [atCounter] });
  await print.printAll();
  await expect.poll(() => messageOf(center), PATIENTLY).toBe('1 Labels Printed Successfully');
});

test('labels that were printed elsewhere meanwhile are refused once, and then gone from the queue', async () => {
  aStockedProduct({ quantity: 2 });
  const { center, pending, print } = await openCenter();
  await printLabels();

  await print.printAll();
  await print.confirmPrint();
  expect(messageOf(center)).toMatch(/^Only pending or failed labels/);
  expect(pending.pendingCount()).toBe(0);
});

test('a run is paused after its batch, and what remains can be cancelled', async () => {
  aStockedProduct({ quantity: 25 });
  labelService().setBatchSize(10);
  printers.setFault(VIRTUAL_LABEL_PRINTER, 'HOLD', 2);
  const { window, center, pending, print } = await openCenter();
  const execution = window.get(ExecutionStore);
  await print.printAll();
  await print.confirmPrint();
  await expect.poll(() => execution.shown()?.printed_labels, PATIENTLY).toBe(10);

  await execution.pauseActiveExecution();
  printers.clearFaults();
  await expect.poll(pending.pendingCount, PATIENTLY).toBe(5);
  expect(execution.shown()?.status).toBe('PAUSED');
  await execution.pauseActiveExecution();
  expect(messageOf(center)).toBe('Only a running execution can be paused.');

  await execution.cancelActiveExecution();
  expect([execution.shown()?.status, printedCount()]).toEqual(['CANCELLED', 20]);
});

test('the tree puts opening stock first, opens on a search and forgets its state with the grouping', async () => {
  aStockedProduct({ productName: 'Kurta', quantity: 2 });
  const { sku } = aProduct({ productName: 'Saree', variants: [{ size: 'Free' }] });
  const supplier = aSupplier({ supplierName: 'Jaipur Prints' });
  const { purchaseNumber } = aVerifiedPurchase({ supplier, lines: [{ sku, supplierLineNumber: 7 }] });
  const { pending } = await openCenter();
  const labels = () => pending.tree.visibleRows().map(({ node }) => node.label);
  const purchase = expect.stringMatching(
    `^${purchaseNumber} - Jaipur Prints - \\d\\d \\w{3} \\d{4} \\d\\d:\\d\\d [AP]M$`,
  );
  expect(labels()).toEqual([expect.stringMatching(/^Opening Stock · /), purchase]);

  pending.updateTreeSearch(' JAIPUR ');
  expect(labels()).toEqual([purchase, 'SL 7', 'Saree', 'Free', unitOf(sku, 0).barcode]);
  expect([pending.pendingCount(), sessionStorage.getItem('ormida.barcode.expanded')]).toEqual([3, null]);

  pending.expandAll();
  pending.tree.visibleRows().forEach(({ node }) => pending.toggleNode(node));
  expect([pending.selectedRemaining(), pending.detailNode()?.kind]).toEqual([1, 'item']);
  pending.changeGroup('PRODUCT');
  expect([labels(), pending.selectedRemaining(), pending.detailNode()]).toEqual([['Saree'], 0, undefined]);
  expect(sessionStorage.getItem('ormida.barcode.expanded')).toBeNull();
});

test('the history lists the newest 5,000 prints, and a search, which a refresh repeats, finds an older one', async () => {
  aStockedProduct({ productName: 'Kurta', quantity: 1 });
  await printLabels();
  aStockedProduct({ productName: 'Saree', quantity: 1 });
  await printLabels();
  const columns = `print_job_id, barcode_id, barcode, product_item_id, template_id, printer_id, copies, success`;
  getDatabase().exec(`
    WITH RECURSIVE counter (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM counter WHERE n < 5000)
    INSERT INTO print_history (id, printed_at, ${columns})
    SELECT 'copy ' || n, printed_at + n, ${columns}
    FROM counter, (SELECT * FROM print_history ORDER BY rowid DESC LIMIT 1)`);
  const window = openWindow(shop.bridge, [BarcodeCenterStore, HistoryFilter]);
  const center = window.get(BarcodeCenterStore);
  center.subPage.set('history');
  await center.refresh();
  const filter = window.get(HistoryFilter);
  expect([filter.filteredHistory().length, filter.isCut()]).toEqual([5000, true]);

  filter.handleSearch('kurta');
  await expect.poll(() => filter.filteredHistory().map((print) => print.product_name), PATIENTLY).toEqual(['Kurta']);
  getDatabase().exec("UPDATE print_history SET reason = 'Kurta section' WHERE id = 'copy 1'");
  await center.refresh();
  expect(filter.filteredHistory()).toHaveLength(2);
  filter.handleSearch('');
  await expect.poll(() => filter.filteredHistory().length, PATIENTLY).toBe(5000);
});

test('a search that finds more than 2,000 printed labels says so, and marks the purchase in which it ends', async () => {
  const { sku } = aProduct();
  for (const [quantity, purchaseDate] of [[3, '2026-01-05'] as const, [1998, '2026-02-01'] as const]) {
    recordPrints(aVerifiedPurchase({ purchaseDate, lines: [{ sku, quantity }] }));
  }
  const printed = openWindow(shop.bridge, [BarcodeCenterStore, PrintedLabelsStore]).get(PrintedLabelsStore);
  await printed.search();

  const purchases = printed.tree.visibleRows().map(({ node }) => [node.rows.length, printed.isPartial(node)]);
  expect([printed.isCut(), purchases]).toEqual([
    true,
    [
      [1998, false],
      [2, true],
    ],
  ]);
});
