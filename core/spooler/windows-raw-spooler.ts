/*
 * Turns finished label text or receipt bytes into a temporary file, has a host script pass that
 * file to the named printer, and converts the script's answer into a result. Labels and receipts
 * share that last stretch but reach it differently: labels go through one process-wide chain and
 * have their hash compared afterwards, while receipts start at once. Checks that fail before
 * printing come back as failure results rather than exceptions. Printer queries use the same host
 * but throw when their script fails.
 */
import { randomUUID } from 'node:crypto';
import { writeFileSync } from 'node:fs';
import { unlink } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { log } from '#core/logging/log';
import { ensureFolder } from '#core/platform/file-system';
import { getPlatform, userDataPath } from '#core/platform/platform';
import { singleInstance } from '#core/platform/single-instance';
import { LabelDiagnostics } from './label-diagnostics.ts';
import { NumberedFiles } from './numbered-files.ts';
import { powerShellHost } from './powershell-host.ts';
import { logReceiptBuffer, logReceiptEnd, logReceiptStart, type ReceiptDiagnostics } from './receipt-trace.ts';
import type { ScriptVariables, SpoolerHost, SpoolerScript } from './spooler-host.ts';
import {
  MISSING_PRINTER,
  type PrinterState,
  readAnswerLine,
  readPrinterNames,
  readPrinterState,
  spoolerFailure,
  type SpoolerResult,
} from './spooler-result.ts';
import { VirtualPrinters } from './virtual-printers.ts';

const SEND_TIMEOUT_MS = 60_000;
const QUERY_TIMEOUT_MS = 10_000;

/** Label sends of the whole core run one after the other, whichever spooler object starts them. */
class LabelChain {
  /**
   * Settles when the latest send has ended. It starts out resolved, so the first send has nothing
   * to wait for.
   */
  private last: Promise<unknown> = Promise.resolve();

  join(send: () => Promise<SpoolerResult>): Promise<SpoolerResult> {
    const result = this.last.then(send);
    // The chain keeps a version that cannot reject, otherwise one throwing send would make every
    // later one reject without running. The caller still gets the original promise, with its
    // error.
    this.last = result.catch(() => undefined);
    return result;
  }
}

interface RawJob {
  printerName: string;
  bytes: Uint8Array;
  fileName: string;
  timeoutMs: number;
  usePageLifecycle: boolean;
}

/** Hands printer-ready bytes unchanged to a Windows printer and reports what became of the job. */
export class WindowsRawSpooler {
  /**
   * When given, this host wins over both the environment variable and PowerShell.
   */
  private readonly givenHost: SpoolerHost | undefined;
  private readonly labelDiagnostics: LabelDiagnostics;
  private readonly receiptCaptures: NumberedFiles;
  private virtualPrinters: VirtualPrinters | undefined;

  constructor(host?: SpoolerHost) {
    const folder = userDataPath('PrinterDebug');
    ensureFolder(folder);
    log.info('[PrinterDebugDirectory]', folder);
    this.givenHost = host;
    this.labelDiagnostics = new LabelDiagnostics(folder);
    this.receiptCaptures = new NumberedFiles(folder, 'debug-receipt-print-', '.bin');
  }

  /** Sends labels, once every label send before it has ended. */
  send(
    printerName: string,
    zpl: string,
    media?: { profile: string },
    timeoutMs = SEND_TIMEOUT_MS,
  ): Promise<SpoolerResult> {
    // The checks in `sendNow` also run only when the turn comes, and the timeout does not count
    // the time spent waiting. The profile goes no further than the debug log.
    return singleInstance(LabelChain).join(() => this.sendNow(printerName, zpl, media?.profile, timeoutMs));
  }

  /** Sends one copy of a receipt. A customer is waiting, so it does not queue behind labels. */
  async sendRaw(
    printerName: string,
    data: Uint8Array,
    timeoutMs = SEND_TIMEOUT_MS,
    usePageLifecycle = true,
    diagnostics: ReceiptDiagnostics = {},
  ): Promise<SpoolerResult> {
    if (!this.host.isWindows()) {
      return spoolerFailure('UNSUPPORTED_PLATFORM', 'RAW receipt printing requires Windows.');
    }
    if (printerName.trim() === '') {
      return spoolerFailure('INVALID_PRINTER', 'Receipt printer name is required.');
    }

    // A copy, so the capture, the trace and the print file all come from the same bytes even if
    // the caller reuses its array.
    const bytes = Buffer.from(data);
    // In the "LIVE" environment no receipt is kept on disk, and the buffer trace is skipped with
    // it.
    const capture = getPlatform().environment === 'LIVE' ? undefined : this.receiptCaptures.add(bytes);
    if (capture) {
      logReceiptBuffer(bytes, capture.path, usePageLifecycle, diagnostics);
    }
    logReceiptStart(bytes, capture?.path);
    const fileName = `ormida-receipt-${randomUUID()}.bin`;
    const result = await this.run({ printerName, bytes, fileName, timeoutMs, usePageLifecycle });
    logReceiptEnd(result);
    return result;
  }

  async listPrinters(timeoutMs = QUERY_TIMEOUT_MS): Promise<string[]> {
    return this.host.isWindows() ? readPrinterNames(await this.query('list-printers', {}, timeoutMs)) : [];
  }

  async getPrinterState(printerName: string, timeoutMs = QUERY_TIMEOUT_MS): Promise<PrinterState> {
    if (!this.host.isWindows()) {
      return MISSING_PRINTER;
    }
    return readPrinterState(await this.query('printer-state', { ORMIDA_PRINTER_NAME: printerName }, timeoutMs));
  }

  private get host(): SpoolerHost {
    // Read at each access, so a changed variable takes effect on the next call. An unset or empty
    // one leads to PowerShell.
    const spoolFolder = process.env['ORMIDA_SPOOL_DIR'];
    return this.givenHost ?? (spoolFolder ? this.virtualPrintersIn(spoolFolder) : powerShellHost);
  }

  /** Kept, because new ones would list the whole folder to number their first job. */
  private virtualPrintersIn(folder: string): VirtualPrinters {
    if (this.virtualPrinters?.folder !== folder) {
      this.virtualPrinters = new VirtualPrinters(folder);
    }
    return this.virtualPrinters;
  }

  private async sendNow(
    printerName: string,
    zpl: string,
    profile: string | undefined,
    timeoutMs: number,
  ): Promise<SpoolerResult> {
    if (!this.host.isWindows()) {
      return spoolerFailure('UNSUPPORTED_PLATFORM', 'RAW Zebra printing requires Windows.');
    }
    if (printerName.trim() === '') {
      return spoolerFailure('INVALID_PRINTER', 'Windows printer name is required.');
    }
    // Trimming serves this test only: the text is captured and sent with its outer whitespace.
    if (!isLabelData(zpl.trim())) {
      return spoolerFailure('INVALID_ZPL', 'The generated label is not valid raw Zebra command data.');
    }

    const capture = this.labelDiagnostics.capture(printerName, zpl);
    // Taken after the wait in the chain, so the logged duration covers this send alone.
    const startedAt = Date.now();
    const fileName = `ormida-${randomUUID()}.zpl`;
    const answer = await this.run({
      printerName,
      bytes: Buffer.from(zpl),
      fileName,
      timeoutMs,
      usePageLifecycle: true,
    });
    const result = withVerifiedHash(answer, capture.hash);
    this.labelDiagnostics.appendDebugLog({ capture, printerName, profile, result, elapsedMs: Date.now() - startedAt });
    return result;
  }

  private async run(job: RawJob): Promise<SpoolerResult> {
    const dataPath = join(tmpdir(), job.fileName);
    const variables: ScriptVariables = {
      ORMIDA_PRINTER_NAME: job.printerName,
      ORMIDA_ZPL_PATH: dataPath,
      ORMIDA_USE_PAGE_LIFECYCLE: job.usePageLifecycle ? 'true' : 'false',
    };
    try {
      // With "wx" the write fails if the name already exists, instead of overwriting another job's
      // data.
      writeFileSync(dataPath, job.bytes, { flag: 'wx' });
      // Must be awaited inside the `try`: the `finally` block deletes the file, which the script
      // needs until it ends.
      const { output, ...answer } = await this.host.spawnPowerShell('send-raw', variables, job.timeoutMs);
      // A successful run only means that there is an answer to read; the line in the output
      // decides whether the job succeeded. A failed run is returned as it is, without its output.
      return answer.success ? readAnswerLine(output) : answer;
    } finally {
      // A file left in the temporary folder must not turn a printed job into a failure.
      await unlink(dataPath).catch(() => undefined);
    }
  }

  private async query(script: SpoolerScript, variables: ScriptVariables, timeoutMs: number): Promise<string> {
    const answer = await this.host.spawnPowerShell(script, variables, timeoutMs);
    // Callers expect plain text to parse, so a failure has to be an exception; an empty printer
    // list would otherwise hide it.
    if (!answer.success) {
      throw new Error(answer.message);
    }
    return answer.output;
  }
}

/** Whole label formats, or the lone command that makes the printer measure its media. */
function isLabelData(zpl: string): boolean {
  // Only the two ends are examined: "^XA^FDhi^XZ" passes, while "^XA^FDhi" is refused.
  return zpl === '~JC' || (zpl.startsWith('^XA') && zpl.endsWith('^XZ'));
}

function withVerifiedHash(result: SpoolerResult, expectedHash: string): SpoolerResult {
  const rawHash = result.lifecycle?.bufferHash;
  // Without a reported hash there is nothing to compare, so the result stands, including a failure
  // from before the printer was reached.
  if (!rawHash || rawHash === expectedHash) {
    return result;
  }
  // Overrides even a reported success, but keeps the other fields and adds both hashes after any
  // earlier errors.
  return {
    ...result,
    success: false,
    code: 'RAW_HASH_MISMATCH',
    message: 'The Buffer read by WritePrinter does not match the captured final ZPL.',
    errors: [...result.errors, `Expected SHA-256 ${expectedHash}; RAW SHA-256 ${rawHash}.`],
  };
}
