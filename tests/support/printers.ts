import { rmSync } from 'node:fs';
import { setTimeout as delay } from 'node:timers/promises';
import { afterEach, beforeEach } from 'vitest';
import type { PrintExecutionRow } from '#common/labels/execution-records';
import { LABEL_PROFILES } from '#common/labels/label-profiles';
import type { PrinterInput, PrinterRow } from '#common/labels/printer-records';
import { standardCalibration } from '#common/labels/standard-calibrations';
import { BarcodeCenterService } from '#core/barcode-center/barcode-center-service';
import { execute } from '#core/database/connection';
import { VIRTUAL_LABEL_PRINTER, VIRTUAL_RECEIPT_PRINTER } from '#core/spooler/virtual-printers';
import { temporaryFolder } from './temporary-folder.ts';
import { VirtualPrinterDesk } from './virtual-printer-desk.ts';

/** Gives each test of the file the two virtual printers, with nothing printed yet. */
export function useVirtualPrinters(): VirtualPrinterDesk {
  const desk = new VirtualPrinterDesk('');
  beforeEach(() => {
    desk.folder = temporaryFolder();
    process.env['ORMIDA_SPOOL_DIR'] = desk.folder;
  });
  afterEach(() => {
    delete process.env['ORMIDA_SPOOL_DIR'];
    rmSync(desk.folder, { recursive: true, force: true });
  });
  return desk;
}

/** The virtual label printer with the standard apparel roll, as the default of both label profiles. */
export function labelPrinterInput(fields: Partial<PrinterInput> = {}): PrinterInput {
  return {
    ...standardCalibration('APPAREL_35X22'),
    printerName: VIRTUAL_LABEL_PRINTER,
    printerType: 'WINDOWS',
    connectionType: 'SYSTEM',
    compatibleProfiles: [...LABEL_PROFILES],
    isDefault: true,
    ...fields,
  };
}

export function aLabelPrinter(fields: Partial<PrinterInput> = {}): PrinterRow {
  return labelService().savePrinter(labelPrinterInput(fields));
}

export function receiptPrinterInput(fields: Partial<PrinterInput> = {}): PrinterInput {
  return {
    printerName: VIRTUAL_RECEIPT_PRINTER,
    printerType: 'WINDOWS',
    printerUsage: 'RECEIPT',
    connectionType: 'SYSTEM',
    paperWidth: 80,
    paperHeight: 297,
    dpi: 203,
    compatibleProfiles: [],
    ...fields,
  };
}

/** Only the printer's profile: choosing it for receipts belongs to the printing configuration. */
export function aReceiptPrinter(fields: Partial<PrinterInput> = {}): PrinterRow {
  return labelService().savePrinter(receiptPrinterInput(fields));
}

/** Waits until the run has completed, failed, paused or been cancelled. */
export async function endOf({ id }: Pick<PrintExecutionRow, 'id'>): Promise<PrintExecutionRow> {
  for (;;) {
    const execution = labelService().getPrintExecution(id);
    if (!execution) {
      throw new Error(`There is no print execution ${id}.`);
    }
    if (!['RUNNING', 'PAUSE_REQUESTED', 'CANCEL_REQUESTED'].includes(execution.status)) {
      return execution;
    }
    await delay(2);
  }
}

/** Prints the jobs, or every pending label, and waits for the end. Needs `useVirtualPrinters`. */
export function printLabels(jobIds?: string[]): Promise<PrintExecutionRow> {
  if (!labelService().getDefaultPrinter()) {
    aLabelPrinter();
  }
  return endOf(labelService().printJobs(jobIds ?? pendingJobIds()));
}

/** Thousands of labels are too many for a virtual printer. */
export function recordPrints(purchase: { id: string }): void {
  execute(
    `INSERT INTO print_history (id, print_job_id, barcode_id, template_id, printer_id, copies, printed_at, source, success)
     SELECT id, id, barcode_id, '', '', 1, 0, 'QUEUE', 1 FROM barcode_print_jobs WHERE source_reference = ?`,
    [purchase.id],
  );
}

export function labelService(): BarcodeCenterService {
  return BarcodeCenterService.getInstance();
}

export function pendingJobIds(): string[] {
  return labelService()
    .getPendingLabels()
    .map((label) => label.id);
}

/** The values of the Code 128 symbols in a label job, in print order. */
export function barcodesIn(zpl = ''): string[] {
  return [...zpl.matchAll(/\^BC[^^]*\^FD([^^]*)/g)].map(([, value = '']) => value);
}
