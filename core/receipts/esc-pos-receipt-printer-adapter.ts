import { messageOf } from '#common/failure-text';
import { boundedWhole } from '#common/receipts/element-style';
import { MAX_COPIES, type ReceiptSettings } from '#common/receipts/printing-configuration';
import type { ReceiptPrinterResult } from '#common/receipts/receipt-printer-result';
import type { ReceiptView } from '#common/receipts/receipt-view';
import { log } from '#core/logging/log';
import { WindowsRawSpooler } from '#core/spooler/windows-raw-spooler';
import { DRAWER_KICK, feedDots, feedLines, FULL_CUT, INITIALIZE, NOTHING, PARTIAL_CUT } from './escpos/commands.ts';
import { noteJobEnd } from './hanging-printer.ts';
import { ReceiptDocumentRenderer } from './receipt-document-renderer.ts';
import type { ReceiptDocument } from './receipt-document.ts';

const JOB_TIMEOUT_MS = 60_000;
/** A test print is a receipt like any other: every line, and the cut as the settings say. */
const RECEIPT_TEST_DIAGNOSTIC_MODE = 'NORMAL';

/** Some drivers accept a RAW document without a page and then never advance the paper. */
const WITH_PAGE_LIFECYCLE = true;

const OFF_WINDOWS = {
  errorCode: 'PLATFORM_UNSUPPORTED',
  errorMessage: 'Native receipt printing is not implemented on this platform. Reprint remains available.',
};

type ReceiptSpooler = Pick<WindowsRawSpooler, 'sendRaw'>;
type SendFailure = Pick<ReceiptPrinterResult, 'errorCode' | 'errorMessage'>;

/** Prints one document on one printer: renders it once, frames it, and spools one RAW job for each copy. */
export class EscPosReceiptPrinterAdapter {
  private readonly spooler: ReceiptSpooler;
  private readonly renderer: ReceiptDocumentRenderer;

  constructor(spooler: ReceiptSpooler = new WindowsRawSpooler(), renderer = new ReceiptDocumentRenderer()) {
    this.spooler = spooler;
    this.renderer = renderer;
  }

  /** A failure to render is raised, before anything is sent. A failure to send is answered. */
  async printReceipt(
    printerName: string,
    settings: ReceiptSettings,
    document: ReceiptDocument,
  ): Promise<ReceiptPrinterResult> {
    const view = this.renderer.view(document, settings, 'PRINT');
    const semanticOrder = rolesInPrintOrder(view);
    if (log.isDebugEnabled) {
      const marks = semanticOrder.flatMap((role) => [`${role.toUpperCase()} START`, `${role.toUpperCase()} END`]);
      log.debug('[Receipt] Physical segment order', marks);
    }
    const body = this.renderer.toEscPos(view, settings.encoding);

    const startedAt = Date.now();
    const failure = await this.send(printerName, settings, body, semanticOrder);
    return {
      success: !failure,
      printerName,
      errorCode: failure?.errorCode,
      errorMessage: [failure?.errorMessage, ...view.warnings].filter(Boolean).join(' ') || undefined,
      durationMs: Date.now() - startedAt,
    };
  }

  /** Stops at the first copy that fails. */
  private async send(
    printerName: string,
    settings: ReceiptSettings,
    body: Buffer,
    semanticOrder: string[],
  ): Promise<SendFailure | null> {
    try {
      const stream = framed(body, settings);
      // A test print's settings are not validated, and a success must always mean that something was sent.
      const copies = boundedWhole(settings.copies, 1, 1, MAX_COPIES);
      for (let copy = 1; copy <= copies; copy += 1) {
        const diagnostics = { mode: RECEIPT_TEST_DIAGNOSTIC_MODE, semanticOrder };
        const job = await this.spooler.sendRaw(printerName, stream, JOB_TIMEOUT_MS, WITH_PAGE_LIFECYCLE, diagnostics);
        noteJobEnd();
        if (job.code === 'UNSUPPORTED_PLATFORM') return OFF_WINDOWS;
        if (!job.success) return { errorCode: job.code, errorMessage: job.message };
      }
      return null;
    } catch (failure) {
      return { errorCode: 'RECEIPT_PRINT_FAILED', errorMessage: messageOf(failure, 'Receipt printing failed.') };
    }
  }
}

function framed(body: Buffer, settings: ReceiptSettings): Buffer {
  return Buffer.concat([
    INITIALIZE,
    settings.openCashDrawer ? DRAWER_KICK : NOTHING,
    feedDots(settings.topFeedPx, 80),
    finalizeReceipt(body, settings),
  ]);
}

/** The cutter sits behind the print head, so the paper is fed past it before the cut. */
function finalizeReceipt(body: Buffer, settings: ReceiptSettings): Buffer {
  return Buffer.concat([
    body,
    feedLines(settings.bottomFeedBeforeCutLines, 10),
    feedDots(settings.bottomFeedBeforeCutPx),
    cut(settings),
  ]);
}

function cut({ autoCut, cutMode }: ReceiptSettings): Buffer {
  if (!autoCut || cutMode === 'NONE') return NOTHING;
  return cutMode === 'FULL' ? FULL_CUT : PARTIAL_CUT;
}

function rolesInPrintOrder(view: ReceiptView): string[] {
  return view.lines.flatMap((line) => line.segments?.map((segment) => segment.role) ?? [line.role]);
}
