// One core plays both computers here: the routes call its own Main / Host operations.
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { LanPrintRequest } from '#common/labels/lan-print-records';
import { LABEL_ROUTES } from '#core/local-hub/routes/label-routes';
import { VIRTUAL_LABEL_PRINTER } from '#core/spooler/virtual-printers';
import { aStockedProduct } from '#tests/support/catalogue';
import {
  aLabelPrinter,
  barcodesIn,
  labelService,
  pendingJobIds,
  printLabels,
  useVirtualPrinters,
} from '#tests/support/printers';
import { expectRefusal } from '#tests/support/refusals';
import { useShop } from '#tests/support/shop';
import { inventory } from '#tests/support/stock';
import { requireJob } from '../jobs/job-rows.ts';
import { PrintReports } from './print-reports.ts';
import type { HostLabelRoutes } from './print-through-host.ts';

const NOT_PRINTABLE = 'Only pending or failed labels with remaining copies can be printed.';
const PAPER_OUT = 'PAPER_OUT: Printer is out of labels.';

useShop();
const printers = useVirtualPrinters();
let jobA: string;
let jobB: string;

beforeEach(() => {
  aStockedProduct({ quantity: 2 });
  [jobA = '', jobB = ''] = pendingJobIds();
});

const host: HostLabelRoutes = {
  prepare: async ({ ids, copies, preparedAt }) => labelService().prepareLanPrint(ids, copies, preparedAt),
  complete: async (report) => labelService().completeLanPrint(report),
  fail: async (report) => labelService().failLanPrint(report),
};

function aThirdJob(): string {
  aStockedProduct({ quantity: 1 });
  return pendingJobIds().find((id) => id !== jobA && id !== jobB) ?? '';
}

const printBoth = (copies: number, routes = host) =>
  labelService().printThroughHost({ ids: [jobA, jobB], copies, printedBy: 'Asha' }, routes);

it('prints in whole rows and reports the copies to the Main / Host', async () => {
  aLabelPrinter();

  const execution = await printBoth(20);

  expect(execution).toMatchObject({ status: 'COMPLETED', printed_labels: 40, batch_size: 18, total_batches: 3 });
  expect(execution).not.toHaveProperty('lanResult');
  expect(printers.labelJobs().map((zpl) => barcodesIn(zpl).length)).toEqual([18, 18, 4]);
  expect(requireJob(jobB)).toMatchObject({ status: 'PRINTED', printed_copies: 20, spooler_job_id: 3 });
  expect(labelService().getHistoryByJob(jobB)).toMatchObject([
    { copies: 20, printed_by: 'Asha', printer_id: VIRTUAL_LABEL_PRINTER },
  ]);
});

it.each([
  [10, { status: 'FAILED', failure_message: PAPER_OUT, remaining_copies: 10 }],
  [7, { status: 'PENDING', printed_copies: 3, remaining_copies: 4 }],
])('keeps the accepted copies when the paper runs out, with %i copies a job', async (copies, secondJob) => {
  aLabelPrinter({ columnCount: 1 });
  labelService().setBatchSize(10);
  printers.setFault(VIRTUAL_LABEL_PRINTER, 'PAPER_OUT', 2);

  await expect(printBoth(copies)).rejects.toThrow(PAPER_OUT);

  expect(requireJob(jobA)).toMatchObject({ status: 'PRINTED', printed_copies: copies });
  expect(requireJob(jobB)).toMatchObject(secondJob);
  expect(labelService().getRecoverableExecutions()).toEqual([]);

  printers.clearFaults();
  await labelService().printThroughHost({ ids: [jobB] }, host);
  expect(requireJob(jobB)).toMatchObject({ status: 'PRINTED', printed_copies: copies });
});

it('prints every value that the Main / Host has for the label', async () => {
  aLabelPrinter();
  const fields = ['mrp', 'variant', 'brand', 'category', 'sku', 'batch'].map((key, index) => {
    return { key, visible: true, x: 6, y: 4 + 24 * index, width: 180, fontHeight: 20 };
  });
  const { id } = labelService().saveTemplate({
    ...{ templateCode: 'ALL', templateName: 'All', labelProfile: 'APPAREL_35X22', paperType: 'THERMAL' },
    ...{ labelWidth: 35, labelHeight: 22, dpi: 203, layoutJson: JSON.stringify({ fields }) },
  });
  labelService().setDefaultTemplate(id);
  await printLabels([jobA]);
  await labelService().printThroughHost({ ids: [jobB] }, host);
  const [there, here] = printers.labelJobs();
  expect(here).toContain('^FDOpening Stock^FS');
  expect(here).toBe(there);
});

it('replaces the labels whose price changes after the Main / Host has handed them out', async () => {
  aLabelPrinter();
  const productItemIds = [jobA, jobB].map((id) => requireJob(id).product_item_id);
  const repriceMeanwhile = async (request: LanPrintRequest) => {
    const prepared = await host.prepare(request);
    inventory().updateItems({ productItemIds, sellingPrice: 700, reason: 'Price', reprint: true });
    return prepared;
  };
  await printBoth(1, { ...host, prepare: repriceMeanwhile });
  expect(labelService().getPendingLabels()).toMatchObject([{ selling_price: 700 }, { selling_price: 700 }]);
});

it('counts the other labels when an item is deleted while they print', async () => {
  aLabelPrinter();
  const prepare: HostLabelRoutes['prepare'] = async (request) => {
    const prepared = await host.prepare(request);
    inventory().removeItem({ productItemId: requireJob(jobA).product_item_id, reason: 'Miscount' });
    return prepared;
  };
  await printBoth(1, { ...host, prepare });
  expect([jobA, jobB].map((id) => requireJob(id).status)).toEqual(['CANCELLED', 'PRINTED']);
});

it('hands the jobs back when this computer has no printer', async () => {
  const message = 'No active default printer is configured on this Additional System for the selected label template.';
  await expect(printBoth(1)).rejects.toThrow(message);
  expect(requireJob(jobA)).toMatchObject({ status: 'FAILED', failure_message: message });
});

describe('while the Main / Host cannot take the report', () => {
  const unreachable = () => Promise.reject(new Error('Cannot reach Main / Host.'));
  const cutOff: HostLabelRoutes = { ...host, complete: unreachable, fail: unreachable };
  const statuses = () => [jobA, jobB].map((id) => requireJob(id).status);

  it('keeps the labels reserved, and reports them even after a restart of the counter', async () => {
    vi.useFakeTimers({ toFake: ['Date'] });
    aLabelPrinter();
    expect(await printBoth(1, cutOff)).toMatchObject({ status: 'COMPLETED', printed_labels: 2 });

    vi.advanceTimersByTime(24 * 60 * 60_000);
    const pending = await LABEL_ROUTES['pending-labels'].run({});
    expect(await pending.read()).toMatchObject([{ status: 'PRINTING' }, { status: 'PRINTING' }]);
    const other = aThirdJob();
    expectRefusal(() => labelService().printJobs([jobA, other]), NOT_PRINTABLE);

    const restarted = new PrintReports();
    await restarted.deliver(cutOff);
    await restarted.deliver(host);
    await restarted.deliver(cutOff);
    expect(statuses()).toEqual(['PRINTED', 'PRINTED']);
  });

  it('hands back the labels of a print that the counter did not survive', async () => {
    const { preparedAt } = new PrintReports().open([jobA, jobB]);
    labelService().prepareLanPrint([jobA, jobB], 1, preparedAt);
    await new PrintReports().deliver(host);
    expect(statuses()).toEqual(['FAILED', 'FAILED']);
  });

  it('hands back the labels whose reservation was never answered, and no other reservation', async () => {
    const answerLost: HostLabelRoutes = { ...host, prepare: (request) => host.prepare(request).then(unreachable) };
    await expect(printBoth(1, answerLost)).rejects.toThrow('Cannot reach Main / Host.');
    await expect.poll(statuses).toEqual(['FAILED', 'FAILED']);

    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - 1000 });
    labelService().prepareLanPrint([jobA]);
    vi.useRealTimers();
    await expect(printBoth(1)).rejects.toThrow(NOT_PRINTABLE);
    await labelService().deliverPrintReports(host);
    expect(statuses()).toEqual(['PRINTING', 'FAILED']);
  });

  it('prints them anew for whoever chooses nothing else an hour later, and then drops the late report', async () => {
    vi.useFakeTimers({ toFake: ['Date'] });
    aLabelPrinter();
    await printBoth(1, cutOff);
    vi.advanceTimersByTime(60 * 60_000);
    expectRefusal(() => labelService().prepareLanPrint([jobA], 9), NOT_PRINTABLE);

    vi.advanceTimersByTime(1);
    labelService().prepareLanPrint([jobA, jobB]);
    await new PrintReports().deliver(host);
    expect(statuses()).toEqual(['PRINTING', 'PRINTING']);
    expect(labelService().getPrintHistory()).toEqual([]);
  });
});

it('records a completion whole or not at all, and never more copies than remain', () => {
  labelService().prepareLanPrint([jobA], 3);
  const complete =
    (...items: object[]) =>
    () =>
      labelService().completeLanPrint({ items });
  const fiveOfA = { jobId: jobA, copies: 5 };

  expectRefusal(complete(), 'No completed LAN labels were reported.');
  expectRefusal(complete({ jobId: jobA, copies: 0 }), 'Invalid completed LAN label quantity.');
  expectRefusal(
    complete(fiveOfA, { jobId: jobB, copies: 1 }),
    'The Main / Host print job is no longer reserved for printing.',
  );

  complete(fiveOfA)();
  labelService().failLanPrint({ ids: [jobA, 'gone'] });
  expect(requireJob(jobA)).toMatchObject({ status: 'PRINTED', printed_copies: 3 });
  expect(labelService().getPrintHistory()).toMatchObject([{ copies: 3, template_id: 'lan-template' }]);
});

it.each([
  [null, 'Main / Host returned no labels to print.'],
  [{ items: [{ jobId: 'a', copies: 1.5, data: {} }] }, 'Invalid label quantity from Main / Host.'],
  [{ items: [{ jobId: 'a', copies: 1 }] }, 'Label data from Main / Host is incomplete.'],
])('refuses the prepared answer %j', async (prepared, message) => {
  await expect(labelService().printPreparedLanJobs(prepared)).rejects.toThrow(message);
});
