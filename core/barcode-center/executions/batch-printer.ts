import { parseLayout } from '#common/labels/parse-layout';
import type { PrinterResult } from '#common/labels/printer-records';
import type { PrintTarget } from '../print-target.ts';
import { printSettings } from '../printers/calibration.ts';
import type { WindowsPrinterAdapter } from '../printers/windows-printer-adapter.ts';
import { ZplLabelGeneratorService } from '../zpl/zpl-label-generator-service.ts';
import { type JobCopies, physicalBatchSize } from './batches.ts';

interface DrawnBatch {
  zpl: string;
  labelCount: number;
}

/** Draws and sends batches of labels for one target, the same way for a local run and a LAN print. */
export class BatchPrinter {
  readonly target: PrintTarget;
  private readonly adapter: WindowsPrinterAdapter;
  private readonly settings;
  private readonly generator = new ZplLabelGeneratorService();

  constructor(adapter: WindowsPrinterAdapter, target: PrintTarget) {
    this.adapter = adapter;
    this.target = target;
    this.settings = printSettings(target.profile, target.printer);
  }

  batchSize(setting: number): number {
    return physicalBatchSize(setting, this.settings.columnCount);
  }

  draw(batch: readonly JobCopies[]): DrawnBatch {
    const labels = batch.flatMap(({ data, copies }) => Array.from({ length: copies }, () => data));
    const layout = parseLayout(this.target.template.layout_json, this.target.profile.code);
    return this.generator.generate(labels, this.settings, layout, this.target.template.dpi);
  }

  /** Answers the printer's status instead when it is not ready. */
  async send({ zpl, labelCount }: DrawnBatch): Promise<PrinterResult> {
    const { printer, profile } = this.target;
    const status = await this.adapter.getStatus(printer);
    if (!status.success) {
      return status;
    }
    const media = { profile: profile.code };
    return this.adapter.print({ printerName: printer.printer_name, zpl, copies: labelCount, media });
  }
}

/** How a printer's refusal reads on a job. */
export function refusalText({ code, message }: PrinterResult): string {
  return `${code}: ${message}`;
}
