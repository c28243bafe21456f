import { describe, expect, it, vi } from 'vitest';
import { encodeEan13 } from '#common/barcodes/ean13-encoder';
import type { LabelJobInput } from '#common/labels/job-records';
import { execute, queryAll } from '#core/database/connection';
import { log } from '#core/logging/log';
import { recordItemState } from '#core/stock/item-state';
import { aMaster, aProduct, aStockedProduct, aSupplier, aVerifiedPurchase, itemsOf } from '#tests/support/catalogue';
import {
  aLabelPrinter,
  aReceiptPrinter,
  barcodesIn,
  labelService,
  pendingJobIds,
  printLabels,
  recordPrints,
  useVirtualPrinters,
} from '#tests/support/printers';
import { expectRefusal } from '#tests/support/refusals';
import { aSale, rowOf } from '#tests/support/sales';
import { batchOf, inventory } from '#tests/support/stock';
import { useShop } from '#tests/support/shop';
import { requireJob } from './job-rows.ts';
import { labelData } from './label-data.ts';
import { PENDING_LABELS_SQL } from './pending-labels.ts';

const COPIES = 'Copies must be 1, 2, 3, or 4 per selected ProductItem.';

useShop();
const printers = useVirtualPrinters();

/** The first label of one new unit, and a request for more of it. */
function aFirstLabel() {
  const { items } = aStockedProduct({ quantity: 1 });
  const job = requireJob(pendingJobIds()[0]);
  const input: LabelJobInput = {
    barcodeId: job.barcode_id,
    productItemId: job.product_item_id,
    templateId: 'template-apparel',
    copies: 3,
  };
  return { job, input, barcode: items[0]?.barcode };
}

it("prints the records' own values, for bought and for opening stock", () => {
  const { sku } = aStockedProduct({
    brandId: aMaster('BRAND', 'Raymond').id,
    mrp: 699,
    variants: [{ color: 'Green', size: 'XL' }],
    quantity: 1,
  });
  const purchase = aVerifiedPurchase({ lines: [{ sku, quantity: 1, sellingPrice: 569 }] });
  const labels = pendingJobIds().map((id) => labelData(requireJob(id), 'Meera'));
  const values = { variant: 'Green / XL', mrp: 699, brand: 'Raymond', category: 'Apparel', sku: sku.skuCode };
  expect(labels.sort((a, b) => a.sellingPrice - b.sellingPrice)).toEqual([
    expect.objectContaining({ ...values, sellingPrice: 200, batch: 'Opening Stock' }),
    expect.objectContaining({ ...values, sellingPrice: 569, batch: purchase.purchaseNumber }),
  ]);
});

describe('pending labels', () => {
  it('lists the newest receipt first, with its purchase and its batch', () => {
    vi.useFakeTimers({ toFake: ['Date'] });
    const openedAt = Date.now();
    aStockedProduct({ quantity: 10, barcodeMode: 'PER_SKU' });
    vi.advanceTimersByTime(1000);
    const supplier = aSupplier({ supplierName: 'Surat Mills' });
    const { sku } = aProduct({ productName: 'Kurta' });
    const purchase = aVerifiedPurchase({ supplier, lines: [{ sku, quantity: 2, sellingPrice: 249 }] });

    const purchased = {
      product_name: 'Kurta',
      category_name: 'Apparel',
      selling_price: 249,
      batch_total_quantity: 2,
      sourceType: 'PURCHASE',
      sourceReferenceNo: purchase.purchaseNumber,
      sourceDate: purchase.purchaseDate,
      supplierName: 'Surat Mills',
    };
    const opening = { remaining_copies: 10, batch_total_quantity: 10, sourceDate: openedAt, supplierName: null };
    expect(labelService().getPendingLabels()).toMatchObject([purchased, purchased, opening]);
  });

  it('lists the labels of a purchase in the order of its lines', () => {
    vi.useFakeTimers({ toFake: ['Date'] });
    const { skus } = aProduct({ variants: ['28', '30', '32', '34', '36', '38', '40'].map((size) => ({ size })) });
    aVerifiedPurchase({ lines: skus.map((sku) => ({ sku })) });
    const listed = labelService().getPendingLabels();
    expect(listed.map((label) => label.sku_code)).toEqual(skus.map((sku) => sku.skuCode));
  });

  it('lists corrected labels in the order of the corrections, however long these took', async () => {
    const { items } = aStockedProduct({ quantity: 3 });
    await printLabels();
    vi.useFakeTimers({ toFake: ['Date'] });
    for (const { id } of items) {
      vi.advanceTimersByTime(1);
      inventory().updateItems({ productItemIds: [id], sellingPrice: 150, reason: 'Season sale', reprint: true });
    }
    const listed = labelService().getPendingLabels();
    expect(listed.map((label) => label.barcode)).toEqual(items.map((item) => item.barcode));
  });

  it('hides the label of a unit while it is off the shelf', () => {
    const productItemId = aStockedProduct({ quantity: 2 }).items[0]?.id ?? '';

    recordItemState({ productItemId, state: 'DAMAGED', reason: 'Torn', movementId: null });
    expect(labelService().getPendingLabels()).toMatchObject([{ batch_total_quantity: 2, batch_available_quantity: 1 }]);

    recordItemState({ productItemId, state: 'AVAILABLE', reason: 'Mended', movementId: null });
    expect(pendingJobIds()).toHaveLength(2);
  });

  it('drops the label of a unit that was sold', () => {
    const { items } = aStockedProduct({ quantity: 2 });
    aSale([rowOf(items.slice(0, 1))]);
    expect(labelService().getPendingLabels()).toMatchObject([{ barcode: items[1]?.barcode }]);
  });

  it('reads no table from end to end', () => {
    const steps = queryAll<{ detail: string }>(`EXPLAIN QUERY PLAN ${PENDING_LABELS_SQL}`).map((step) => step.detail);
    const ownResults = /^SCAN (pending|open_batch|open_source|batch|receipt)\b/;
    expect(steps.filter((step) => step.startsWith('SCAN') && !ownResults.test(step))).toEqual([]);
    expect(steps.filter((step) => /SEARCH (?!batch|receipt).*AUTOMATIC/.test(step))).toEqual([]);
  });

  it('warns about broken references at most once a minute, and never about shared barcodes', async () => {
    vi.useFakeTimers({ toFake: ['Date'] });
    const warn = vi.spyOn(log, 'warn');
    aStockedProduct({ quantity: 3, barcodeMode: 'PER_SKU' });
    await labelService().warnAboutViolations();
    execute("UPDATE barcode_print_jobs SET barcode_id = 'gone'");
    await labelService().warnAboutViolations();
    expect(warn).not.toHaveBeenCalled();

    vi.advanceTimersByTime(60_000);
    await labelService().warnAboutViolations();
    expect(warn).toHaveBeenCalledExactlyOnceWith(
      '[BarcodeLifecycle] Integrity violations',
      expect.objectContaining({ pendingJobWithoutBarcode: 1, productItemWithoutBarcode: 0 }),
    );
  });
});

describe('making jobs', () => {
  it('queues a list whole or not at all, outside the pending labels', () => {
    const { job, input } = aFirstLabel();
    const queue = (changes: Partial<LabelJobInput>) => () => labelService().queue([input, { ...input, ...changes }]);
    expectRefusal(queue({}), 'No active default printer is configured for the selected label profile.');

    const printer = aLabelPrinter();
    expectRefusal(queue({ copies: 5 }), COPIES);
    expectRefusal(queue({ barcodeId: 'gone' }), 'Active barcode not found.');
    expectRefusal(queue({ templateId: 'template-accessories' }), 'Active template not found.');
    expectRefusal(queue({ printerId: aReceiptPrinter().id }), 'Printer is not compatible with the template profile.');

    const made = { source: 'MANUAL', status: 'PENDING', printer_id: printer.id };
    expect(queue({ copies: 1 })()).toMatchObject([
      { ...made, remaining_copies: 3 },
      { ...made, remaining_copies: 1 },
    ]);
    expect(pendingJobIds()).toEqual([job.id]);
    expectRefusal(() => labelService().getQueue('WAITING'), 'Invalid print job status.');
  });

  it("prints a shared label's scan code, and the unit's own barcode on a duplicate of it", async () => {
    aLabelPrinter();
    const { input, barcode } = aFirstLabel();
    const pool = { poolId: 'pool', scanCode: '000000009999', reprint: false };
    const shared = labelService().createSharedLabelJob({ ...input, ...pool, copies: 2 });
    expect(shared).toMatchObject({ source_reference: 'pool', reprint_reason: 'LOST_LABEL_REPLACEMENT' });

    expectRefusal(() => labelService().reprint('gone', ' '), 'Reprint reason is required.');
    expectRefusal(() => labelService().reprint(shared.id, 'TORN', 'Asha', 0), COPIES);
    const duplicate = labelService().reprint(shared.id, ' TORN ', 'Asha', undefined, ' ');
    expect(duplicate).toMatchObject({ source: 'REPRINT', source_reference: shared.id, reprint_notes: null });

    await printLabels([shared.id, duplicate.id]);
    expect(barcodesIn(printers.labelJobs()[0])).toEqual([pool.scanCode, pool.scanCode, barcode]);
    expect(printers.labelJobs()[0]).toContain('^FDORMIDA^FS');
    expect(labelService().getPrintCountForBarcode(input.barcodeId)).toBe(3);
    expect(labelService().getLastPrintForBarcode(input.barcodeId)).toMatchObject({ is_reprint: 1, reason: 'TORN' });
  });
});

it('moves a job only along its allowed steps', () => {
  aStockedProduct({ quantity: 3, barcodeMode: 'PER_SKU' });
  const [id = ''] = pendingJobIds();
  const labels = labelService();

  expectRefusal(() => labels.markPrinted(id, 1), 'Only printing jobs can be completed.');
  expectRefusal(() => labels.retryJob(id), 'Only failed jobs can be retried.');
  labels.markPrinting(id);
  expectRefusal(() => labels.markPrinting(id), 'Invalid job status transition: expected PENDING.');
  expectRefusal(() => labels.cancelJob(id), 'Only pending or failed jobs can be cancelled.');
  expectRefusal(() => labels.markFailed(id, ' '), 'Failure message is required.');
  expect(labels.markFailed(id, ' Jam ').failure_message).toBe('Jam');
  expectRefusal(() => labels.resumeJob(id), 'Only partially printed failed jobs can be resumed.');

  labels.markPrinting(labels.retryJob(id).id);
  expect(labels.markPrinted(id, 1)).toMatchObject({ status: 'FAILED', failure_message: 'Print completed partially.' });
  labels.markPrinting(labels.resumeJob(id).id);
  expectRefusal(() => labels.markPrinted(id, 3), 'Printed copies cannot exceed requested copies.');
  expect(labels.markPrinted(id, 2)).toEqual(requireJob(id));

  expect(requireJob(id)).toMatchObject({ status: 'PRINTED', remaining_copies: 0, failure_message: null });
  expect(labels.getHistoryByJob(id)).toMatchObject([
    { source: 'PRINT', copies: 2 },
    { source: 'PRINT', copies: 1 },
  ]);
});

it('searches the labels whose first print is done, newest purchase first', async () => {
  const buy = (productName: string, purchaseDate: string) => {
    const { sku } = aProduct({ productName, variants: [{ color: 'Maroon', size: productName }] });
    return aVerifiedPurchase({ purchaseDate, lines: [{ sku }] });
  };
  const { items } = aStockedProduct({ productName: 'Scarf', quantity: 1 });
  const older = buy('Kurta', '2026-01-05');
  buy('Saree', '2026-02-01');
  await printLabels();
  await printLabels([labelService().reprint(aFirstLabel().job.id, 'TORN').id]);
  const found = (query: string) =>
    labelService()
      .search(query)
      .map((row) => row.product_name);

  expect(found('  ')).toEqual(['Saree', 'Kurta', 'Scarf']);
  expect(found('mAROON')).toEqual(['Saree', 'Kurta']);
  expect(found(encodeEan13(items[0]?.barcode ?? '').encodedValue)).toEqual(['Scarf']);
  expect(labelService().search(older.purchaseNumber)).toMatchObject([
    { source_type: 'PURCHASE', source_id: older.id, supplier_line_number: 1, original_print_copies: 1 },
  ]);
});

it('finds a garment by its purchase after its lost label was replaced', async () => {
  const { sku } = aProduct();
  const { purchaseNumber } = aVerifiedPurchase({ lines: [{ sku }] });
  await printLabels();
  const batch = batchOf(sku);
  const lost = inventory().replaceLostLabels({ ...batch, purchasePrice: batch.purchaseCost, copies: 1 });
  await printLabels(lost.jobIds);

  expect(labelService().search(purchaseNumber)).toMatchObject([{ barcode: itemsOf(sku)[0]?.barcode }]);
});

it('chooses the unit for a duplicate of a shared barcode that the till sells next', async () => {
  const { sku } = aProduct({ barcodeMode: 'PER_SKU' });
  for (const sellingPrice of [129, 149]) {
    aVerifiedPurchase({ lines: [{ sku, sellingPrice }] });
    await printLabels();
  }
  const priceOfDuplicate = () => {
    const [found] = labelService().search(sku.barcodeValue ?? '');
    const { original_print_job_id: jobId = '', product_item_id: unitId } = found ?? {};
    return labelData(labelService().reprint(jobId, 'Torn', null, 1, null, unitId), '').sellingPrice;
  };

  expect(priceOfDuplicate()).toBe(129);
  aSale([rowOf(itemsOf(sku).slice(0, 1))]);
  expect(priceOfDuplicate()).toBe(149);
});

it('looks past the newest purchases when their labels do not fill the search', () => {
  const buy = (productName: string, purchaseDate: string, quantity: number) =>
    aVerifiedPurchase({ purchaseDate, lines: [{ sku: aProduct({ productName }).sku, quantity }] });
  const found = (query: string) =>
    new Set(
      labelService()
        .search(query)
        .map((row) => row.product_name),
    );
  recordPrints(buy('Kurta', '2026-01-05', 1));
  const newest = buy('Socks', '2026-02-01', 6001);
  expect(found('')).toEqual(new Set(['Kurta']));

  recordPrints(newest);
  expect([found(''), found('kurta')]).toEqual([new Set(['Socks']), new Set(['Kurta'])]);
});
