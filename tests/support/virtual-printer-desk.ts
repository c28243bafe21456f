import { mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import {
  CONTROL_FILE,
  type PrinterControl,
  type PrinterFault,
  VIRTUAL_LABEL_PRINTER,
  VIRTUAL_RECEIPT_PRINTER,
  VirtualPrinters,
} from '#core/spooler/virtual-printers';

/** A test's view of a spool folder. It works through files alone, so the core may run in another process. */
export class VirtualPrinterDesk {
  /** What the core is given as ORMIDA_SPOOL_DIR. */
  folder: string;

  constructor(folder: string) {
    this.folder = folder;
  }

  /** The ZPL of each label job, oldest first. */
  labelJobs(): string[] {
    return this.jobsOf(VIRTUAL_LABEL_PRINTER).map((bytes) => bytes.toString('utf8'));
  }

  receiptJobs(): Buffer[] {
    return this.jobsOf(VIRTUAL_RECEIPT_PRINTER);
  }

  /** Replaces any earlier fault. `fromJob` counts the printer's jobs from 1, those already printed included. */
  setFault(printerName: string, fault: PrinterFault, fromJob = 1): void {
    const control: PrinterControl = { [printerName]: { fault, fromJob } };
    const path = join(this.folder, CONTROL_FILE);
    mkdirSync(this.folder, { recursive: true });
    writeFileSync(`${path}.tmp`, JSON.stringify(control));
    renameSync(`${path}.tmp`, path);
  }

  clearFaults(): void {
    rmSync(join(this.folder, CONTROL_FILE), { force: true });
  }

  private jobsOf(printerName: string): Buffer[] {
    return new VirtualPrinters(this.folder).jobFiles(printerName).map((path) => readFileSync(path));
  }
}
