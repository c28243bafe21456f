import type { PrintBatchRow, PrintExecutionRow, PrintJobsRequest } from '../../labels/execution-records.ts';
import type {
  LabelJobInput,
  LabelJobRow,
  LabelJobStatus,
  PendingLabelRow,
  PrintedLabelRow,
  PrintHistoryRow,
  QueueSummaryRow,
  ReprintRequest,
} from '../../labels/job-records.ts';
import type { LabelProfileCode } from '../../labels/label-profiles.ts';
import type { LabelTestMode, PrinterInput, PrinterResult, PrinterRow } from '../../labels/printer-records.ts';
import type { LabelTemplateInput, ListedLabelTemplate } from '../../labels/template-records.ts';
import type { LabelTemplateRow } from '../../templates/label-template-row.ts';

/** Every label request is answered in this envelope; a refusal is an answer, not a failed call. */
export type LabelEnvelope<Data> =
  | { success: true; message: string; data: Data; errors: string[] }
  | { success: false; message: string; data: null; errors: string[] };

interface ById {
  id: string;
}

interface BatchSizeSetting {
  batchSize: number;
}

export interface BarcodeCenterApi {
  getQueue(input?: { status?: LabelJobStatus | '' }): LabelEnvelope<LabelJobRow[]>;
  getPendingLabels(): LabelEnvelope<PendingLabelRow[]>;
  getQueueSummary(): LabelEnvelope<QueueSummaryRow[]>;
  search(input: { query?: string }): LabelEnvelope<PrintedLabelRow[]>;

  getTemplates(): LabelEnvelope<ListedLabelTemplate[]>;
  getTemplateById(input: ById): LabelEnvelope<LabelTemplateRow | null>;
  saveTemplate(input: LabelTemplateInput): LabelEnvelope<LabelTemplateRow>;
  updateTemplate(input: { id: string; template: LabelTemplateInput }): LabelEnvelope<LabelTemplateRow>;
  setDefaultTemplate(input: ById): LabelEnvelope<LabelTemplateRow>;
  activateTemplate(input: ById): LabelEnvelope<LabelTemplateRow>;
  deactivateTemplate(input: ById): LabelEnvelope<LabelTemplateRow>;
  testDesignerLabel(input: LabelTemplateInput): LabelEnvelope<PrinterResult>;

  getPrinters(): LabelEnvelope<PrinterRow[]>;
  getPrinterById(input: ById): LabelEnvelope<PrinterRow | null>;
  savePrinter(input: PrinterInput): LabelEnvelope<PrinterRow>;
  updatePrinter(input: { id: string; printer: PrinterInput }): LabelEnvelope<PrinterRow>;
  setDefaultPrinter(input: { id: string; labelProfile: LabelProfileCode }): LabelEnvelope<PrinterRow>;
  activatePrinter(input: ById): LabelEnvelope<PrinterRow>;
  deactivatePrinter(input: ById): LabelEnvelope<PrinterRow>;
  deletePrinter(input: ById): LabelEnvelope<ById>;
  getDefaultPrinter(input?: { labelProfile?: LabelProfileCode }): LabelEnvelope<PrinterRow | null>;

  getHistory(input?: { query?: string }): LabelEnvelope<PrintHistoryRow[]>;
  getHistoryByBarcode(input: ById): LabelEnvelope<PrintHistoryRow[]>;
  getHistoryByJob(input: ById): LabelEnvelope<PrintHistoryRow[]>;
  getPrintCountForBarcode(input: ById): LabelEnvelope<number>;
  getLastPrintForBarcode(input: ById): LabelEnvelope<PrintHistoryRow | null>;

  queuePrint(input: LabelJobInput | LabelJobInput[]): LabelEnvelope<LabelJobRow | LabelJobRow[]>;
  /** Answers once the run has started; on an Additional System only once it has ended. */
  printJobs(input: PrintJobsRequest): LabelEnvelope<PrintExecutionRow>;
  getBatchSize(): LabelEnvelope<BatchSizeSetting>;
  setBatchSize(input: BatchSizeSetting): LabelEnvelope<BatchSizeSetting>;
  getPrintExecution(input: ById): LabelEnvelope<PrintExecutionRow | null>;
  getRecoverableExecutions(): LabelEnvelope<PrintExecutionRow[]>;
  getExecutionBatches(input: ById): LabelEnvelope<PrintBatchRow[]>;
  pauseExecution(input: ById): LabelEnvelope<PrintExecutionRow>;
  resumeExecution(input: ById): LabelEnvelope<PrintExecutionRow>;
  cancelExecution(input: ById): LabelEnvelope<PrintExecutionRow>;

  markPrinting(input: ById): LabelEnvelope<LabelJobRow>;
  markPrinted(input: { id: string; copies: number; printedBy?: string }): LabelEnvelope<LabelJobRow>;
  markFailed(input: { id: string; message: string }): LabelEnvelope<LabelJobRow>;
  retry(input: ById): LabelEnvelope<LabelJobRow>;
  cancel(input: ById): LabelEnvelope<LabelJobRow>;
  resume(input: ById): LabelEnvelope<LabelJobRow>;
  reprint(input: ReprintRequest): LabelEnvelope<LabelJobRow>;

  testPrinter(input: ById): LabelEnvelope<PrinterResult>;
  testLabel(input: {
    id: string;
    profileCode: LabelProfileCode;
    mode?: LabelTestMode;
    templateId?: string;
  }): LabelEnvelope<PrinterResult>;
  listWindowsPrinters(): LabelEnvelope<string[]>;
  getPrinterStatus(input: ById): LabelEnvelope<PrinterResult>;
}
