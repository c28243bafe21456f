// The Additional System's side of LAN printing: the Main / Host's jobs, on this computer's template and printer.
import { messageOf } from '#common/failure-text';
import type { PrintExecutionRow } from '#common/labels/execution-records';
import type { LanPrintResult } from '#common/labels/lan-print-records';
import { finiteNumber, isCount, isRecord, listOrEmpty, optionalText, trimmedText } from '#common/plain-values';
import { requiredText } from '#core/repositories/field-rules';
import type { ActiveExecutions } from '../executions/active-executions.ts';
import { BatchPrinter, refusalText } from '../executions/batch-printer.ts';
import { batchesOf, getBatchSize, type JobCopies, labelCount } from '../executions/batches.ts';
import {
  changeExecution,
  countAcceptedBatch,
  insertExecution,
  requireExecution,
} from '../executions/execution-rows.ts';
import { type PrintTarget, requirePrintTarget } from '../print-target.ts';
import type { WindowsPrinterAdapter } from '../printers/windows-printer-adapter.ts';
import { resolvePrintTemplate } from '../templates/template-choice.ts';

export type LanPrintExecution = PrintExecutionRow & { lanResult: LanPrintResult };

/** A LAN print that failed after the printer had accepted some of its labels. */
export class PartialLanPrintError extends Error {
  readonly lanResult: LanPrintResult;

  constructor(message: string, lanResult: LanPrintResult) {
    super(message);
    this.lanResult = lanResult;
  }
}

/** Its execution row has no batches and no jobs here; it only lets the screen follow the print. */
export async function printPreparedLanJobs(
  prepared: unknown,
  templateId: string | undefined,
  adapter: WindowsPrinterAdapter,
  active: ActiveExecutions,
): Promise<LanPrintExecution> {
  const jobs = readPreparedJobs(prepared);
  const target = requirePrintTarget(
    resolvePrintTemplate(templateId),
    'No active default printer is configured on this Additional System for the selected label template.',
  );
  const printer = new BatchPrinter(adapter, target);
  const batchSize = printer.batchSize(getBatchSize());
  const jobIds = jobs.map((job) => job.jobId);
  const id = insertExecution({ jobIds, templateId: target.template.id, labels: labelCount(jobs), batchSize });

  const lanResult = await active.whileActive(id, () => printBatches(id, printer, [...batchesOf(jobs, batchSize)]));
  return { ...requireExecution(id), lanResult };
}

async function printBatches(id: string, printer: BatchPrinter, batches: JobCopies[][]): Promise<LanPrintResult> {
  const accepted: JobCopies[] = [];
  let spoolerJobId: number | null = null;
  try {
    for (const batch of batches) {
      const result = await printer.send(printer.draw(batch));
      if (!result.success) {
        throw new Error(refusalText(result));
      }
      accepted.push(...batch);
      spoolerJobId = result.spoolerJobId ?? null;
      countAcceptedBatch(id, labelCount(batch));
      changeExecution(id, { total_batches: batches.length });
    }
    changeExecution(id, { status: 'COMPLETED', completed_at: Date.now() });
    return lanResultOf(printer.target, accepted, spoolerJobId);
  } catch (failure) {
    const message = messageOf(failure, 'Additional System printing failed.');
    // With no labels remaining the row is never offered for resuming: the jobs go back to the Main / Host's queue.
    changeExecution(id, {
      status: 'FAILED',
      remaining_labels: 0,
      error_code: 'LAN_PRINT_FAILED',
      error_message: message,
    });
    throw accepted.length > 0
      ? new PartialLanPrintError(message, lanResultOf(printer.target, accepted, spoolerJobId))
      : failure;
  }
}

function lanResultOf(
  { template, printer }: PrintTarget,
  accepted: JobCopies[],
  spoolerJobId: number | null,
): LanPrintResult {
  const byJob = [...Map.groupBy(accepted, (share) => share.jobId)];
  return {
    items: byJob.map(([jobId, shares]) => ({ jobId, copies: labelCount(shares) })),
    templateId: template.id,
    templateName: template.template_name || template.template_code || template.id,
    printerId: printer.id,
    printerName: printer.printer_name,
    spoolerJobId,
  };
}

function readPreparedJobs(prepared: unknown): JobCopies[] {
  const items = listOrEmpty(isRecord(prepared) ? prepared['items'] : []);
  if (items.length === 0) {
    throw new Error('Main / Host returned no labels to print.');
  }
  return items.map((item) => readPreparedJob(isRecord(item) ? item : {}));
}

function readPreparedJob({ jobId, copies, data }: Record<string, unknown>): JobCopies {
  const id = requiredText(jobId, 'Job ID');
  if (!isCount(copies)) {
    throw new Error('Invalid label quantity from Main / Host.');
  }
  if (!isRecord(data)) {
    throw new Error('Label data from Main / Host is incomplete.');
  }
  return {
    jobId: id,
    copies,
    data: {
      shopName: trimmedText(data['shopName']),
      productName: trimmedText(data['productName']),
      color: optionalText(data['color']),
      size: optionalText(data['size']),
      sellingPrice: finiteNumber(data['sellingPrice']),
      barcode: trimmedText(data['barcode']),
      mrp: finiteNumber(data['mrp']) || undefined,
      variant: optionalText(data['variant']) ?? undefined,
      brand: optionalText(data['brand']) ?? undefined,
      category: optionalText(data['category']) ?? undefined,
      sku: optionalText(data['sku']) ?? undefined,
      batch: optionalText(data['batch']) ?? undefined,
    },
  };
}
