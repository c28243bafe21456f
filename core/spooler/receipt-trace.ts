import { log } from '#core/logging/log';
import type { SpoolerResult } from './spooler-result.ts';

/** What a receipt is made of; it only feeds the development log. */
export interface ReceiptDiagnostics {
  mode?: string;
  /** The roles of the receipt's parts, in print order. */
  semanticOrder?: readonly string[];
}

const COUNTED_COMMANDS = {
  'GS V 0': '\x1d\x56\x00',
  'GS V 1': '\x1d\x56\x01',
  'GS V 48': '\x1d\x56\x30',
  'GS V 49': '\x1d\x56\x31',
  'ESC i': '\x1b\x69',
  'ESC m': '\x1b\x6d',
  FF: '\x0c',
};

/** Shows where a receipt could be cut, which is what goes wrong when one comes out in pieces. */
export function logReceiptBuffer(
  bytes: Buffer,
  capturePath: string,
  usePageLifecycle: boolean,
  { mode = 'NORMAL', semanticOrder = [] }: ReceiptDiagnostics,
): void {
  const text = bytes.toString('latin1');
  const counts = Object.entries(COUNTED_COMMANDS).map(([name, command]) => [name, text.split(command).length - 1]);
  log.info('[ReceiptTransport] FINAL BUFFER', {
    capturePath,
    bytes: bytes.length,
    usePageLifecycle,
    mode,
    boundaries: semanticOrder.flatMap((role) => [`${role.toUpperCase()} START`, `${role.toUpperCase()} END`]),
    commands: Object.fromEntries(counts),
    last100Bytes: bytes.subarray(-100).toString('hex'),
  });
}

export function logReceiptStart(bytes: Buffer, capturePath: string | undefined): void {
  log.info('[ReceiptTransport] PRINT JOB START', {
    windowsJobs: 1,
    transportWrites: 1,
    bytes: bytes.length,
    first32Bytes: bytes.subarray(0, 32).toString('hex'),
    last32Bytes: bytes.subarray(-32).toString('hex'),
    capturePath,
  });
}

export function logReceiptEnd({ jobId, lifecycle }: SpoolerResult): void {
  const { writePrinter, writtenBytes, endPage, endDoc, closePrinter } = lifecycle ?? {};
  log.info('[ReceiptTransport] PRINT JOB END', { jobId, writePrinter, writtenBytes, endPage, endDoc, closePrinter });
}
