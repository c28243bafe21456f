import type { PrintingConfiguration } from '../../receipts/printing-configuration.ts';
import type { ReceiptPrinterResult } from '../../receipts/receipt-printer-result.ts';
import type { ReceiptView } from '../../receipts/receipt-view.ts';
import type { LastBillReprintResult } from '../../sales/bill-requests.ts';
import type { PrintResult } from '../../sales/print-result.ts';

/** The members of the `pos` group that configure and print receipts, always on this computer. */
export interface ReceiptPrintingApi {
  /** With the receipt settings of the given printer, else of the default receipt printer. */
  getPrintingConfiguration(printerId?: string): PrintingConfiguration;
  savePrintingConfiguration(configuration: PrintingConfiguration): PrintingConfiguration;
  /** A configuration given here or to the preview is used as it is, without being saved. */
  testReceiptPrinter(printerId?: string, configuration?: PrintingConfiguration): ReceiptPrinterResult;
  previewReceipt(configuration?: PrintingConfiguration): ReceiptView;
  reprintLastBill(): LastBillReprintResult;
  /** Takes the id of a bill or of an exchange. */
  reprintSale(saleId: string): PrintResult;
}
