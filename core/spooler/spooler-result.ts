import { z } from 'zod';
import { parseJson } from '#common/plain-values';

const lifecycleSchema = z.object({
  openPrinter: z.boolean(),
  startDoc: z.boolean(),
  startPage: z.boolean(),
  writePrinter: z.boolean(),
  endPage: z.boolean(),
  endDoc: z.boolean(),
  closePrinter: z.boolean(),
  expectedBytes: z.number(),
  writtenBytes: z.number(),
  jobComplete: z.boolean(),
  finalJobStatus: z.string(),
  bufferHash: z.string(),
  durationMs: z.number(),
});

const answerLineSchema = lifecycleSchema.extend({ success: z.boolean(), jobId: z.number() });

/** The line of JSON with which the send script answers. */
export type AnswerLine = z.infer<typeof answerLineSchema>;

export interface SpoolerResult {
  success: boolean;
  code: string;
  message: string;
  errors: string[];
  /** The Windows job id. It and the lifecycle are present once the script has answered. */
  jobId?: number;
  lifecycle?: z.infer<typeof lifecycleSchema>;
}

export interface PrinterState {
  exists: boolean;
  workOffline: boolean;
  /** These two are the properties of the same names of the Windows class Win32_Printer. */
  printerStatus: number;
  detectedErrorState: number;
}

export const MISSING_PRINTER: PrinterState = {
  exists: false,
  workOffline: true,
  printerStatus: 0,
  detectedErrorState: 0,
};

export function spoolerFailure(code: string, message: string): SpoolerResult {
  return { success: false, code, message, errors: [] };
}

export function readAnswerLine(output: string): SpoolerResult {
  const line = answerLineSchema.safeParse(parseJson(output));
  if (!line.success) {
    return spoolerFailure('INVALID_SPOOL_RESPONSE', 'Windows returned an invalid spooler response.');
  }
  const { success, jobId, ...lifecycle } = line.data;
  const { expectedBytes, writtenBytes } = lifecycle;
  if (expectedBytes !== writtenBytes) {
    const message = `RAW write was incomplete. Expected ${expectedBytes} bytes; wrote ${writtenBytes}.`;
    return { ...spoolerFailure('INCOMPLETE_WRITE', message), jobId, lifecycle };
  }
  const message = `RAW print job ${jobId} completed in Windows.`;
  return { success, code: 'SPOOL_COMPLETED', message, errors: [], jobId, lifecycle };
}

export function readPrinterNames(output: string): string[] {
  const names: unknown = output === '' ? [] : JSON.parse(output);
  // PowerShell can write a single printer as a bare text.
  return [names].flat().filter((name) => typeof name === 'string');
}

const printerStateSchema = z.object({
  exists: z.boolean(),
  workOffline: z.boolean(),
  printerStatus: z.number(),
  detectedErrorState: z.number(),
});

export function readPrinterState(output: string): PrinterState {
  return printerStateSchema.parse(JSON.parse(output));
}
