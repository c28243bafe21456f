import type { LabelJobSource } from './job-records.ts';
import type { LabelData } from './label-data.ts';

/** The Additional System chooses the time that marks the reservation, so it can hand the jobs back without an answer. */
export interface LanPrintRequest {
  ids: string[];
  copies?: number;
  /** Earlier versions leave it to the Main / Host. */
  preparedAt?: number;
}

/** The jobs that the Main / Host has reserved for an Additional System, with what to print on them. */
export interface PreparedLanPrint {
  preparedAt: number;
  items: {
    jobId: string;
    barcodeId: string;
    copies: number;
    source: LabelJobSource;
    reason: string | null;
    data: LabelData;
  }[];
}

/** What an Additional System's printer accepted. */
export interface LanPrintResult {
  items: { jobId: string; copies: number }[];
  templateId: string;
  templateName: string;
  printerId: string;
  printerName: string;
  spoolerJobId: number | null;
}

export interface LanCompletionReport extends LanPrintResult {
  printedBy?: string;
  /** Tells the reservation from a later one of the same jobs, as the report may come late. */
  preparedAt?: number;
}

export interface LanFailureReport {
  ids: string[];
  message: string;
  preparedAt?: number;
}
