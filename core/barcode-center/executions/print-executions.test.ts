import { spawn } from 'node:child_process';
import { once } from 'node:events';
import fs from 'node:fs';
import path from 'node:path';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { EraseSelection } from '#common/database/erase';
import type { LabelJobStatus } from '#common/labels/job-records';
import { execute } from '#core/database/connection';
import { shippedFile, userDataPath } from '#core/platform/platform';
import { VIRTUAL_LABEL_PRINTER } from '#core/spooler/virtual-printers';
import { aProduct, aShopProfile, aStockedProduct, aVerifiedPurchase } from '#tests/support/catalogue';
import {
  aLabelPrinter,
  barcodesIn,
  endOf,
  labelService,
  pendingJobIds,
  printLabels,
  useVirtualPrinters,
} from '#tests/support/printers';
import { expectRefusal } from '#tests/support/refusals';
import { aSale, rowOf, sales } from '#tests/support/sales';
import { useShop } from '#tests/support/shop';
import { inventory } from '#tests/support/stock';
import { NOTHING_LEFT } from './job-selection.ts';

const ALREADY_PRINTING = 'Some selected labels are already being printed.';
const NOT_PRINTABLE = 'Only pending or failed labels with remaining copies can be printed.';

const shop = useShop();
const printers = useVirtualPrinters();
let printerId: string;

beforeEach(() => {
  printerId = aLabelPrinter().id;
});

function queueLabels(quantity: number): string[] {
  aStockedProduct({ quantity });
  return pendingJobIds();
}

function jobCounts(): Partial<Record<LabelJobStatus, number>> {
  return Object.fromEntries(
    labelService()
      .getQueueSummary()
      .map(({ status, count }) => [status, count]),
  );
}

const batchSizes = () => printers.labelJobs().map((zpl) => barcodesIn(zpl).length);

describe('a print run', () => {
  it('prints received stock on the supplied template and records every label', async () => {
    aShopProfile({ shopName: 'Meera Textiles' });
    aStockedProduct({ quantity: 7, sellingPrice: 569, productName: 'Kurta', variants: [{ color: 'Red', size: 'M' }] });
    const ids = pendingJobIds();

    const started = labelService().printJobs([...ids, ` ${ids[0]} `], 'Asha');
    expect(started).toMatchObject({ status: 'RUNNING', total_batches: 1, current_printer_id: printerId });
    expect(await endOf(started)).toMatchObject({ status: 'COMPLETED', printed_labels: 7, remaining_labels: 0 });

    const formats = printers.labelJobs().flatMap((zpl) => zpl.split('\r\n'));
    expect(formats).toEqual(Array(3).fill(expect.stringMatching(/^\^XA\^CI28\^MNY\^PW871\^LL192/)));
    expect(formats[0]).toContain('^FO229,112^A0N,30,26^FB51,1,0,L,0^FD569^FS');
    expect(formats[0]).toMatch(/FDMeera Textiles.*FDKurta.*FDRed.*FDM\^/);
    expect(jobCounts()).toEqual({ PRINTED: 7 });
    expect(labelService().getPendingLabels()).toEqual([]);

    const entry = { execution_id: started.id, batch_number: 1, copies: 1, remaining: 0, printed_by: 'Asha' };
    const origin = { source: 'OPENING_STOCK', template_id: 'template-apparel', printer_id: printerId };
    expect(labelService().getPrintHistory()).toMatchObject(Array(7).fill({ ...entry, ...origin }));
  });

  it('stops when the paper runs out and resumes without printing a barcode twice', async () => {
    const ids = queueLabels(50);
    printers.setFault(VIRTUAL_LABEL_PRINTER, 'PAPER_OUT', 2);

    const failed = await printLabels(ids);
    expect(failed).toMatchObject({ status: 'FAILED', error_code: 'PAPER_OUT', printed_labels: 18, total_batches: 3 });
    expect(jobCounts()).toEqual({ PRINTED: 18, FAILED: 18, PENDING: 14 });
    expect(labelService().getQueue('FAILED')[0]?.failure_message).toBe('PAPER_OUT: Printer is out of labels.');
    expect(labelService().getRecoverableExecutions()).toEqual([failed]);

    printers.clearFaults();
    const resumed = await endOf(labelService().resumeExecution(failed.id));

    expect(resumed).toMatchObject({ status: 'COMPLETED', printed_labels: 50, total_batches: 3, error_code: null });
    expect(batchSizes()).toEqual([18, 18, 14]);
    expect(new Set(printers.labelJobs().flatMap(barcodesIn)).size).toBe(50);
    const batches = labelService().getExecutionBatches(failed.id);
    expect(batches.map((batch) => `${batch.batch_number} ${batch.status}`)).toEqual([
      '1 ACCEPTED',
      '2 FAILED',
      '2 ACCEPTED',
      '3 ACCEPTED',
    ]);
  });

  it.each([
    ['OFFLINE', 'PRINTER_OFFLINE'],
    ['JOB_FAILED', 'SPOOLER_REJECTED'],
  ] as const)('counts nothing as printed when the printer reports %s', async (fault, code) => {
    const ids = queueLabels(2);
    printers.setFault(VIRTUAL_LABEL_PRINTER, fault);

    expect(await printLabels(ids)).toMatchObject({ status: 'FAILED', error_code: code, printed_labels: 0 });
    expect(pendingJobIds()).toEqual(ids);
    expect(labelService().getPrintHistory()).toEqual([]);
  });

  it('splits the copies of a job over batches of whole rows, at the size set when it started', async () => {
    const ids = queueLabels(2);
    labelService().setBatchSize(10);
    const started = labelService().printJobs(ids, undefined, undefined, 10);
    labelService().setBatchSize(100);
    await endOf(started);

    expect(batchSizes()).toEqual([9, 9, 2]);
    expect(labelService().getHistoryByJob(ids[0] ?? '')).toMatchObject([
      { copies: 1, remaining: 0 },
      { copies: 9, remaining: 1 },
    ]);
    expectRefusal(() => labelService().setBatchSize(15), 'Batch size must be 10, 20, 25, 50, or 100.');
  });

  it('labels each receipt of a shared barcode at its own price, on duplicates too', async () => {
    const { sku } = aProduct({ barcodeMode: 'PER_SKU' });
    for (const sellingPrice of [129, 149]) {
      aVerifiedPurchase({ lines: [{ sku, quantity: 2, sellingPrice }] });
      await printLabels();
    }
    const latestJobId = labelService().getQueue('PRINTED')[0]?.id ?? '';
    await printLabels([labelService().reprint(latestJobId, 'Torn').id]);

    const prices = printers.labelJobs().map((zpl) => zpl.match(/(?<=\^FD)1\d9(?=\^FS)/g)?.join());
    expect(prices).toEqual(['129,129', '149,149', '149']);
  });

  it.each(['PER_ITEM', 'PER_SKU'] as const)(
    'prints the new price on the later labels of a run and replaces the outdated ones (%s)',
    async (barcodeMode) => {
      const { items } = aStockedProduct({ quantity: 12, sellingPrice: 500, barcodeMode });
      labelService().setBatchSize(10);
      printers.setFault(VIRTUAL_LABEL_PRINTER, 'HOLD');
      const run = labelService().printJobs(pendingJobIds());
      const productItemIds = items.map(({ id }) => id);
      inventory().updateItems({ productItemIds, sellingPrice: 700, reason: 'Price', reprint: true });
      printers.clearFaults();
      await endOf(run);
      await printLabels();

      const prices = printers
        .labelJobs()
        .join('')
        .match(/(?<=\^FD)[57]00(?=\^FS)/g);
      expect(prices).toEqual([...Array<string>(9).fill('500'), ...Array<string>(12).fill('700')]);
      expect(labelService().getPendingLabels()).toEqual([]);
    },
  );

  it('fails at once when the label cannot be drawn, and can be resumed after the cause is mended', async () => {
    const ids = queueLabels(1);
    execute('UPDATE printer_profiles SET boundary_tolerance_dots = 0');
    const failed = labelService().printJobs(ids);
    expect(failed).toMatchObject({ status: 'FAILED', error_code: 'EXECUTION_ERROR' });
    expect(failed.error_message).toMatch(/^Calibration error/);

    execute('UPDATE printer_profiles SET boundary_tolerance_dots = 2');
    printers.setFault(VIRTUAL_LABEL_PRINTER, 'HOLD');
    labelService().resumeExecution(failed.id);
    await vi.waitUntil(() => fs.readdirSync(userDataPath('PrinterDebug')).length > 0);
    expect(labelService().getRecoverableExecutions()).toEqual([]);

    printers.clearFaults();
    expect(await endOf(failed)).toMatchObject({ status: 'COMPLETED' });
  });

  it('refuses a request that cannot be printed and changes nothing, not even the copies', async () => {
    const [printed = '', cancelled = '', pending = ''] = queueLabels(3);
    await printLabels([printed]);
    labelService().cancelJob(cancelled);
    const print = (ids: string[], copies?: number, templateId?: string) => () =>
      labelService().printJobs(ids, undefined, templateId, copies);

    expectRefusal(print([]), 'Select at least one pending label.');
    expectRefusal(print([pending, 'gone']), 'Print job not found.');
    expectRefusal(print([pending], 101), 'Labels to print must be between 1 and 100 per selected barcode.');
    expectRefusal(
      print([pending, printed], 5),
      'Copies cannot be changed after printing has started for any selected item.',
    );
    expectRefusal(print([pending, cancelled], 5), NOT_PRINTABLE);
    expectRefusal(print([pending], 5, 'template-accessories'), 'Selected label template is not active.');
    labelService().deactivatePrinter(printerId);
    expectRefusal(
      print([pending], 5),
      'No active default printer is configured for the selected label template. Configure it in Settings or Printers.',
    );
  });
});

describe('goods that have left the shelf', () => {
  it('get no label from a list that was read before, nor from a resumed run, but keep it for their return', async () => {
    const { items } = aStockedProduct({ quantity: 6 });
    const ids = pendingJobIds();
    const barcodes = items.map((item) => item.barcode);
    const { invoiceId } = aSale([rowOf(items.slice(0, 1))]);
    printers.setFault(VIRTUAL_LABEL_PRINTER, 'PAPER_OUT');
    const failed = await printLabels(ids);
    expect(failed.requested_labels).toBe(5);

    inventory().createAdjustment({ productItemId: items[1]?.id ?? '', targetStatus: 'LOST' });
    printers.clearFaults();
    expect(labelService().getRecoverableExecutions()).toMatchObject([{ remaining_labels: 4 }]);
    await endOf(labelService().resumeExecution(failed.id));
    expect(printers.labelJobs().flatMap(barcodesIn).sort()).toEqual(barcodes.slice(2));

    const soldJobId = labelService().getQueue('PENDING')[0]?.id ?? '';
    expectRefusal(() => labelService().printJobs([soldJobId]), NOTHING_LEFT);
    sales().cancelCompletedSale(invoiceId);
    expect(pendingJobIds()).toEqual([soldJobId]);
  });

  it('get a duplicate that was asked for', async () => {
    const { items } = aStockedProduct({ quantity: 1 });
    const [id = ''] = pendingJobIds();
    await printLabels();
    aSale([rowOf(items)]);
    await printLabels([labelService().reprint(id, 'For the returns desk').id]);
    expect(printers.labelJobs()).toHaveLength(2);
  });
});

it('leaves nothing to resume of a duplicate that failed and was then asked for again', async () => {
  const [id = ''] = queueLabels(1);
  await printLabels([id]);
  const duplicate = () => printLabels([labelService().reprint(id, 'Torn').id]);
  printers.setFault(VIRTUAL_LABEL_PRINTER, 'PAPER_OUT');
  await duplicate();
  expect(labelService().getRecoverableExecutions()).toHaveLength(1);
  printers.clearFaults();
  await duplicate();
  expect([labelService().getRecoverableExecutions(), printers.labelJobs().length]).toEqual([[], 2]);
});

it('prints as many labels of a shared barcode as were asked for, although the printer stops, and then none is left', async () => {
  for (const quantity of [12, 30]) {
    aStockedProduct({ quantity, barcodeMode: 'PER_SKU' });
  }
  const waiting = () =>
    labelService()
      .getPendingLabels()
      .map((label) => label.remaining_copies);
  printers.setFault(VIRTUAL_LABEL_PRINTER, 'PAPER_OUT', 2);
  const failed = await endOf(labelService().printJobs(pendingJobIds().toReversed(), undefined, undefined, 15));
  expect([failed, waiting()]).toMatchObject([{ status: 'FAILED', printed_labels: 18 }, [12]]);
  printers.clearFaults();
  expect(await endOf(labelService().resumeExecution(failed.id))).toMatchObject({ printed_labels: 30 });
  expect(waiting()).toEqual([]);
});

describe('pausing and cancelling', () => {
  it('take effect after the batch in progress', async () => {
    const run = labelService().printJobs(queueLabels(1), undefined, undefined, 50);

    expect(labelService().pauseExecution(run.id).status).toBe('PAUSE_REQUESTED');
    expect(await endOf(run)).toMatchObject({ status: 'PAUSED', printed_labels: 18, paused_at: expect.any(Number) });
    expect(labelService().getPendingLabels()).toMatchObject([{ status: 'PENDING', remaining_copies: 32 }]);
    expectRefusal(() => labelService().pauseExecution(run.id), 'Only a running execution can be paused.');

    labelService().resumeExecution(run.id);
    labelService().cancelExecution(run.id);
    expect(await endOf(run)).toMatchObject({ status: 'CANCELLED', printed_labels: 36, paused_at: null });
    expect(labelService().getPendingLabels()).toMatchObject([{ status: 'PENDING', remaining_copies: 14 }]);
    expectRefusal(() => labelService().resumeExecution(run.id), 'This execution cannot be resumed.');
    expectRefusal(() => labelService().cancelExecution(run.id), 'This execution cannot be cancelled.');
  });

  it('leaves out a job that was cancelled while it waited, without a gap in the row', async () => {
    const ids = queueLabels(40);
    const run = labelService().printJobs(ids);
    labelService().cancelJob(ids[20] ?? '');

    expect(await endOf(run)).toMatchObject({ status: 'COMPLETED', printed_labels: 39, remaining_labels: 0 });
    expect(batchSizes()).toEqual([18, 18, 3]);
    expect(jobCounts()).toEqual({ PRINTED: 39, CANCELLED: 1 });
  });
});

it('an erase, a restore and a reset wait until a run has ended or paused, so that no batch prints twice', async () => {
  const { database } = shop.bridge;
  const ids = queueLabels(40);
  const backupPath = path.join(shop.folder, 'shop.ormida-backup');
  shop.host.dialogAnswers.push(backupPath, backupPath);
  await database.createBackup();
  const token = (await database.selectRestore())?.token ?? '';
  const selection: EraseSelection = { categories: ['AUDIT_LOGS'], scope: 'LOCAL_ONLY', createBackup: true };
  const erase = () => database.eraseData({ selection, confirmation: 'ERASE' });

  printers.setFault(VIRTUAL_LABEL_PRINTER, 'HOLD', 2);
  const run = labelService().printJobs(ids);
  const restore = () => database.restoreBackup({ token });
  const reset = () => database.factoryReset({ confirmation: 'RESET' });
  for (const change of [erase, restore, reset]) {
    await expect(change()).rejects.toThrow('This computer is printing labels');
  }
  expect(fs.existsSync(userDataPath('backups'))).toBe(false);

  labelService().pauseExecution(run.id);
  printers.clearFaults();
  await endOf(run);
  await erase();
  await endOf(labelService().resumeExecution(run.id));
  expect(batchSizes()).toEqual([18, 18, 4]);
});

describe('one job, one printer', () => {
  it('refuses a job that a running execution is printing or has waiting', async () => {
    const ids = queueLabels(20);
    const run = labelService().printJobs(ids);

    expectRefusal(() => labelService().printJobs(ids.slice(0, 1), undefined, undefined, 5), NOT_PRINTABLE);
    expectRefusal(() => labelService().printJobs(ids.slice(-1), undefined, undefined, 5), ALREADY_PRINTING);
    expectRefusal(() => labelService().prepareLanPrint(ids.slice(-1), 5), ALREADY_PRINTING);
    expect(await endOf(run)).toMatchObject({ status: 'COMPLETED', printed_labels: 20 });
  });

  it('neither resumes a failed run over jobs that were taken since, nor frees them by cancelling it', async () => {
    const ids = queueLabels(20);
    const [shared, others] = [ids.slice(0, 1), ids.slice(1)];
    printers.setFault(VIRTUAL_LABEL_PRINTER, 'OFFLINE');
    const failed = await printLabels(shared);

    const second = labelService().printJobs([...others, ...shared]);
    expectRefusal(() => labelService().resumeExecution(failed.id), ALREADY_PRINTING);
    await endOf(second);

    labelService().prepareLanPrint(shared);
    expectRefusal(() => labelService().resumeExecution(failed.id), ALREADY_PRINTING);
    expect(labelService().cancelExecution(failed.id).status).toBe('CANCELLED');
    expect(labelService().getQueue('PRINTING')).toMatchObject([{ id: shared[0] }]);
  });
});

describe('after the process ended during a batch', () => {
  const PRINT_EVERYTHING = `
    import { BarcodeCenterService } from '#core/barcode-center/barcode-center-service';
    import { TestShop } from '#tests/support/test-shop';
    await new TestShop().start(process.argv[1]);
    const labels = BarcodeCenterService.getInstance();
    labels.printJobs(labels.getPendingLabels().map((label) => label.id));`;

  async function killDuringSecondBatch(): Promise<string> {
    queueLabels(40);
    printers.setFault(VIRTUAL_LABEL_PRINTER, 'HOLD', 2);
    const secondCapture = userDataPath('PrinterDebug', 'debug-zpl-print-002.zpl');
    await shop.stop();

    const core = spawn(process.execPath, ['--input-type=module', '--eval', PRINT_EVERYTHING, shop.folder], {
      cwd: shippedFile('.'),
      env: { ...process.env, TMPDIR: shop.folder },
      stdio: 'ignore',
    });
    const exit = once(core, 'exit');
    await vi.waitUntil(() => fs.existsSync(secondCapture), { timeout: 45_000 }).finally(() => core.kill('SIGKILL'));
    await exit;

    printers.clearFaults();
    await shop.start();
    const recoverable = labelService().getRecoverableExecutions();
    expect(recoverable).toMatchObject([{ status: 'RECOVERY_REQUIRED', error_code: 'INTERRUPTED', printed_labels: 18 }]);
    return recoverable[0]?.id ?? '';
  }

  it('holds that batch, however long, until cancelling returns it to the queue', async () => {
    const id = await killDuringSecondBatch();
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 2 * 3_600_000 });
    expect(pendingJobIds()).toHaveLength(22);
    expect(jobCounts()).toEqual({ PRINTED: 18, PRINTING: 18, PENDING: 4 });

    expect(labelService().cancelExecution(id).status).toBe('CANCELLED');
    expect(jobCounts()).toEqual({ PRINTED: 18, PENDING: 22 });
  });

  it('neither prints nor frees a waiting job that another computer has reserved since', async () => {
    const id = await killDuringSecondBatch();
    const reserved = labelService().getQueue('PENDING')[0]?.id;
    labelService().prepareLanPrint([reserved]);

    expectRefusal(() => labelService().resumeExecution(id), ALREADY_PRINTING);
    labelService().cancelExecution(id);
    expect(labelService().getQueue('PRINTING')).toMatchObject([{ id: reserved }]);
  });

  it('prints that batch again on resuming', async () => {
    await endOf(labelService().resumeExecution(await killDuringSecondBatch()));
    expect(batchSizes()).toEqual([18, 18, 4]);
    expect(jobCounts()).toEqual({ PRINTED: 40 });
  });
});

it.skipIf(process.platform === 'win32')('without Windows nothing prints and nothing is lost', async () => {
  vi.stubEnv('ORMIDA_SPOOL_DIR', undefined);
  const ids = queueLabels(3);

  expect(await labelService().listWindowsPrinters()).toEqual([]);
  expect(await labelService().testLabel(printerId, 'APPAREL_35X22')).toMatchObject({ code: 'UNSUPPORTED_PLATFORM' });
  expect(await printLabels(ids)).toMatchObject({ status: 'FAILED', error_code: 'PRINTER_NOT_FOUND' });
  expect(pendingJobIds()).toEqual(ids);
  expect(fs.readdirSync(userDataPath('PrinterDebug'))).toEqual([]);
  vi.unstubAllEnvs();
});
