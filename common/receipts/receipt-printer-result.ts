export interface ReceiptPrinterResult {
  /** Whether the spooler accepted the job of every copy. */
  success: boolean;
  printerName: string;
  errorCode?: string;
  /** The failure's message, followed by the receipt's warnings. A success can carry warnings too. */
  errorMessage?: string;
  durationMs?: number;
}
