import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { z } from 'zod';
import { parseJson } from '#common/plain-values';
import { ensureFolder } from '#core/platform/file-system';
import { NumberedFiles } from './numbered-files.ts';
import { sha256 } from './sha256.ts';
import {
  type ProcessAnswer,
  processFailure,
  processOutput,
  type ScriptVariables,
  type SpoolerHost,
  type SpoolerScript,
} from './spooler-host.ts';
import { type AnswerLine, MISSING_PRINTER, type PrinterState } from './spooler-result.ts';

export const VIRTUAL_LABEL_PRINTER = 'Virtual Label Printer';
export const VIRTUAL_RECEIPT_PRINTER = 'Virtual Receipt Printer';

/**
 * A file of this name in the spool folder makes a printer misbehave, from its first job or from a later one:
 * `{ "Virtual Label Printer": { "fault": "PAPER_OUT", "fromJob": 2 } }`.
 * "HOLD" keeps a job in the printer until the fault is taken out of the file.
 */
export const CONTROL_FILE = 'control.json';

const faultSchema = z.enum(['PAPER_OUT', 'OFFLINE', 'JOB_FAILED', 'HOLD']);
const controlSchema = z.record(z.string(), z.object({ fault: faultSchema, fromJob: z.number().optional() }));

export type PrinterFault = z.infer<typeof faultSchema>;
export type PrinterControl = z.infer<typeof controlSchema>;

const FAILED_JOB_STATUS = { PAPER_OUT: 'PaperOut', JOB_FAILED: 'Error' };
const HOLD_POLL_MS = 10;

// Values of the Windows class Win32_Printer.
const STATUS_IDLE = 3;
const STATE_NO_ERROR = 2;
const STATE_NO_PAPER = 4;

/**
 * Stands in for Windows and its spooler scripts, so that every print path runs on any system.
 * Each printed job becomes one file of its raw bytes: label-001.zpl, receipt-001.bin and so on.
 */
export class VirtualPrinters implements SpoolerHost {
  readonly folder: string;
  private readonly printers: Map<string, NumberedFiles>;

  constructor(folder: string) {
    ensureFolder(folder);
    this.folder = folder;
    this.printers = new Map([
      [VIRTUAL_LABEL_PRINTER, new NumberedFiles(folder, 'label-', '.zpl')],
      [VIRTUAL_RECEIPT_PRINTER, new NumberedFiles(folder, 'receipt-', '.bin')],
    ]);
  }

  isWindows(): boolean {
    return true;
  }

  async spawnPowerShell(script: SpoolerScript, variables: ScriptVariables, timeoutMs: number): Promise<ProcessAnswer> {
    // A real process answers on a later turn, and the core serves other requests meanwhile.
    await delay(0);
    switch (script) {
      case 'list-printers':
        return processOutput(JSON.stringify([...this.printers.keys()]));
      case 'printer-state':
        return processOutput(JSON.stringify(this.stateOf(variables.ORMIDA_PRINTER_NAME ?? '')));
      case 'send-raw':
        return this.print(variables, timeoutMs);
    }
  }

  /** The files of the jobs that a printer has printed, oldest first. */
  jobFiles(printerName: string): string[] {
    return (this.printers.get(printerName)?.list() ?? []).map((file) => file.path);
  }

  private stateOf(printerName: string): PrinterState {
    if (!this.printers.has(printerName)) {
      return MISSING_PRINTER;
    }
    const fault = this.faultOf(printerName);
    return {
      exists: true,
      workOffline: fault === 'OFFLINE',
      printerStatus: STATUS_IDLE,
      detectedErrorState: fault === 'PAPER_OUT' ? STATE_NO_PAPER : STATE_NO_ERROR,
    };
  }

  private async print(variables: ScriptVariables, timeoutMs: number): Promise<ProcessAnswer> {
    const { ORMIDA_PRINTER_NAME: printerName = '', ORMIDA_ZPL_PATH: dataPath = '' } = variables;
    const jobs = this.printers.get(printerName);
    if (!jobs) {
      return processFailure('SPOOLER_REJECTED', 'Configured Windows printer was not found.');
    }
    const bytes = readFileSync(dataPath);

    const startedAt = performance.now();
    let fault = this.faultOf(printerName);
    while (fault === 'HOLD') {
      if (performance.now() - startedAt > timeoutMs) {
        return processFailure('SPOOLER_TIMEOUT');
      }
      await delay(HOLD_POLL_MS);
      fault = this.faultOf(printerName);
    }
    if (fault === 'OFFLINE') {
      return processFailure('SPOOLER_REJECTED', 'The printer is offline.');
    }
    if (fault) {
      const detail = `Windows print job ${this.nextJob(printerName)} failed with status ${FAILED_JOB_STATUS[fault]}`;
      return processFailure('SPOOLER_REJECTED', detail);
    }

    const usesPage = variables.ORMIDA_USE_PAGE_LIFECYCLE !== 'false';
    const answer = completedJob(jobs.add(bytes).number, bytes, usesPage, performance.now() - startedAt);
    return processOutput(JSON.stringify(answer));
  }

  private faultOf(printerName: string): PrinterFault | undefined {
    const path = join(this.folder, CONTROL_FILE);
    const control = existsSync(path) ? controlSchema.safeParse(parseJson(readFileSync(path, 'utf8'))).data : undefined;
    const order = control?.[printerName];
    return order && this.nextJob(printerName) >= (order.fromJob ?? 1) ? order.fault : undefined;
  }

  private nextJob(printerName: string): number {
    return this.jobFiles(printerName).length + 1;
  }
}

function completedJob(jobId: number, bytes: Buffer, usesPage: boolean, durationMs: number): AnswerLine {
  return {
    success: true,
    jobId,
    expectedBytes: bytes.length,
    writtenBytes: bytes.length,
    openPrinter: true,
    startDoc: true,
    startPage: usesPage,
    writePrinter: true,
    endPage: usesPage,
    endDoc: true,
    closePrinter: true,
    jobComplete: true,
    finalJobStatus: 'Removed',
    bufferHash: sha256(bytes),
    durationMs: Math.round(durationMs),
  };
}
