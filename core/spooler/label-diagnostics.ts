import { appendFileSync, existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { log } from '#core/logging/log';
import { type NumberedFile, NumberedFiles } from './numbered-files.ts';
import { sha256 } from './sha256.ts';
import type { SpoolerResult } from './spooler-result.ts';

const RULE = '-'.repeat(36);

interface LabelCapture extends NumberedFile {
  zpl: string;
  byteCount: number;
  hash: string;
  savedHash: string;
}

interface LabelSend {
  capture: LabelCapture;
  printerName: string;
  profile: string | undefined;
  result: SpoolerResult;
  elapsedMs: number;
}

/** Keeps a copy of every label job and a log entry of what became of it, for support. */
export class LabelDiagnostics {
  private readonly folder: string;
  private readonly captures: NumberedFiles;

  constructor(folder: string) {
    this.folder = folder;
    this.captures = new NumberedFiles(folder, 'debug-zpl-print-', '.zpl');
  }

  capture(printerName: string, zpl: string): LabelCapture {
    log.info('[PrinterDebugDirectory]', this.folder);
    const bytes = Buffer.from(zpl, 'utf8');
    const hash = sha256(bytes);
    const file = this.captures.add(bytes);
    const savedHash = existsSync(file.path) ? sha256(readFileSync(file.path)) : '';
    if (savedHash !== hash) {
      throw new Error('Printer diagnostic ZPL capture was not created correctly or its SHA-256 hash differs.');
    }

    const counts = Object.fromEntries(['^XA', '^XZ', '^PQ'].map((command) => [command, zpl.split(command).length - 1]));
    log.info('[FinalLabelZpl]', zpl);
    log.info('[RawLabelSpool]', { ...file, printerName, rawWrites: 1, counts, bytes: bytes.length, hash, savedHash });
    return { ...file, zpl, byteCount: bytes.length, hash, savedHash };
  }

  /** Never fails: the labels are already on paper, and calling the send a failure would print them again. */
  appendDebugLog(send: LabelSend): void {
    try {
      appendFileSync(join(this.folder, 'printer-debug.log'), `${entryLines(send).join('\r\n')}\r\n`);
      if (!existsSync(send.capture.path)) {
        throw new Error(`The capture ${send.capture.path} is gone.`);
      }
    } catch (failure) {
      log.warn('[Barcode Center] Printer diagnostics were not created.', failure);
    }
  }
}

function entryLines({ capture, printerName, profile, result, elapsedMs }: LabelSend): string[] {
  const { lifecycle } = result;
  const errorText = result.errors.join(' ');
  const priceDigits = /\^A0[^^]*\^FB[^^]*\^FD(\d+)\^FS/.exec(capture.zpl)?.[1];
  return [
    RULE,
    `Timestamp: ${new Date().toISOString()}`,
    `Sequential Print Number: ${capture.number}`,
    `Printer: ${printerName}`,
    `Profile: ${profile ?? 'UNKNOWN'}`,
    'Encoding: UTF-8',
    'Rupee rendering: Embedded 1-bit ^GFA',
    `Price digits: ${priceDigits ?? 'NOT PRESENT'}`,
    `Expected UTF-8 bytes: ${lifecycle?.expectedBytes ?? capture.byteCount}`,
    `Written bytes: ${lifecycle?.writtenBytes ?? 'FAILED'}`,
    `OpenPrinter: ${lifecycle?.openPrinter ?? false}`,
    `StartDocPrinter: ${lifecycle?.startDoc ?? false}`,
    `StartPagePrinter: ${lifecycle?.startPage ?? false}`,
    `WritePrinter: ${lifecycle?.writePrinter ?? false}`,
    `EndPagePrinter: ${lifecycle?.endPage ?? false}`,
    `EndDocPrinter: ${lifecycle?.endDoc ?? false}`,
    `ClosePrinter: ${lifecycle?.closePrinter ?? false}`,
    `Windows Job ID: ${result.jobId ?? 'NONE'}`,
    `Final Windows Job Status: ${lifecycle?.finalJobStatus ?? 'FAILED'}`,
    `Total Duration: ${lifecycle?.durationMs ?? elapsedMs} ms`,
    `ZPL Capture Path: ${capture.path}`,
    `Final SHA-256: ${capture.hash}`,
    `Saved File SHA-256: ${capture.savedHash}`,
    `WritePrinter Buffer SHA-256: ${lifecycle?.bufferHash ?? capture.hash}`,
    `Error Operation: ${/([A-Za-z]+Printer) failed/.exec(errorText)?.[1] ?? 'NONE'}`,
    `GetLastError: ${/GetLastError=(\d+)/.exec(errorText)?.[1] ?? 'NONE'}`,
    `Result: ${result.code} ${result.message}`,
    ...result.errors.map((error) => `Error: ${error}`),
    RULE,
  ];
}
