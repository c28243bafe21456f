/*
 * Passes ZPL to the Windows spooler and turns its answers into the result shape that callers get.
 * Printing and the rupee test share one path, so both count copies the same way. Reading a
 * printer's state is separate: the spooler's raw codes are reduced to one problem or none, and
 * none means ready.
 */
import { messageOf } from '#common/failure-text';
import type { PrinterResult, PrinterRow } from '#common/labels/printer-records';
import type { PrinterState } from '#core/spooler/spooler-result';
import { WindowsRawSpooler } from '#core/spooler/windows-raw-spooler';
import { rupeeGlyphAt } from '../zpl/mark-commands.ts';

type NamedPrinter = Pick<PrinterRow, 'printer_name'>;

interface LabelPrintRequest {
  printerName: string;
  zpl: string;
  /** How many labels the data prints. It is reported back, not sent. */
  copies: number;
  /** Named in the diagnostics log. */
  media: { profile: string };
}

/**
 * The rupee sign is drawn as a glyph at x 20 and the digits follow as printer text from x 42, so
 * one label shows whether both come out together as ₹123.
 */
const RUPEE_TEST = ['^XA', '^PW480', '^LH0,0', rupeeGlyphAt(20, 20), '^FO42,20^A0N,30,24^FD123^FS', '^XZ'].join('\r\n');

// Values of `PrinterStatus` and `DetectedErrorState` of the Windows class Win32_Printer.
const STATUS_OFFLINE = 7;
const ERROR_STATE_OFFLINE = 9;
/**
 * Codes without an entry here, 2 for example, yield no problem and so count as ready.
 */
const ERROR_STATES = new Map([
  [3, { code: 'PAPER_LOW', message: 'Printer paper is low.' }],
  [4, { code: 'PAPER_OUT', message: 'Printer is out of labels.' }],
  [5, { code: 'RIBBON_LOW', message: 'Printer ribbon is low.' }],
  [6, { code: 'RIBBON_OUT', message: 'Printer ribbon is out.' }],
  [7, { code: 'DOOR_OPEN', message: 'Printer door is open.' }],
  [8, { code: 'PAPER_JAM', message: 'Printer reports a media jam.' }],
]);

const NO_COPIES = { requestedCopies: 0, printedCopies: 0 };

/** The label service's one way to a printer. */
export class WindowsPrinterAdapter {
  private readonly spooler: WindowsRawSpooler;

  constructor(spooler = new WindowsRawSpooler()) {
    this.spooler = spooler;
  }

  /** A send prints all its labels or counts none. */
  async print({ printerName, zpl, copies, media }: LabelPrintRequest): Promise<PrinterResult> {
    const { success, code, message, errors, jobId } = await this.spooler.send(printerName, zpl, media);
    // A failed send comes back as a result with zero printed copies, whereas an exception from the
    // spooler passes on to the caller.
    const printedCopies = success ? copies : 0;
    return { success, code, message, errors, requestedCopies: copies, printedCopies, spoolerJobId: jobId };
  }

  async test(printer: NamedPrinter): Promise<PrinterResult> {
    const media = { profile: 'RUPEE_BITMAP_TEST' };
    const result = await this.print({ printerName: printer.printer_name, zpl: RUPEE_TEST, copies: 1, media });
    const message = result.success
      ? 'Rupee bitmap test sent. Confirm that ₹123 printed correctly.'
      : 'Rupee bitmap test failed to reach the printer.';
    // Replaces the message alone; the code and errors of the send stay available for diagnosis.
    return { ...result, message };
  }

  /** Never raises. Low paper and low ribbon count as not ready. */
  async getStatus(printer: NamedPrinter): Promise<PrinterResult> {
    try {
      // Awaiting inside the try is what lets a rejected query end as STATUS_FAILED instead of
      // reaching the caller.
      const problem = problemOf(await this.spooler.getPrinterState(printer.printer_name));
      return problem
        ? { success: false, ...problem, ...NO_COPIES, errors: [problem.message] }
        : { success: true, code: 'READY', message: 'Printer is ready in Windows.', ...NO_COPIES, errors: [] };
    } catch (failure) {
      const errors = [messageOf(failure, 'Unknown status error.')];
      const message = 'Unable to query Windows printer status.';
      return { success: false, code: 'STATUS_FAILED', message, ...NO_COPIES, errors };
    }
  }

  listWindowsPrinters(): Promise<string[]> {
    return this.spooler.listPrinters();
  }
}

function problemOf(state: PrinterState): { code: string; message: string } | undefined {
  if (!state.exists) {
    return { code: 'PRINTER_NOT_FOUND', message: 'Configured printer was not found in Windows.' };
  }
  // Any one of the three signs suffices, and they are read before the error map, so a printer that
  // is set offline and out of labels is reported as offline.
  if (state.workOffline || state.printerStatus === STATUS_OFFLINE || state.detectedErrorState === ERROR_STATE_OFFLINE) {
    return { code: 'PRINTER_OFFLINE', message: 'Printer is offline or its USB connection was removed.' };
  }
  return ERROR_STATES.get(state.detectedErrorState);
}
