/*
 * Turns a stored or supplied sale, exchange or sample into a receipt document and hands it to the
 * ESC/POS adapter. Sales and exchanges go through onDefaultPrinter, which settles the printer
 * before anything is looked up or built; the test print does its own check because it answers with
 * error codes. The configuration is read afresh for a print, so a saved change counts from the
 * next one. Data supplied by the caller takes precedence over the local database, while designs
 * and printers are still found locally.
 */
import type { BillDesign } from '#common/receipts/bill-design';
import { asExchangeDesign } from '#common/receipts/exchange-design';
import type { PrintingConfiguration, ReceiptSettings } from '#common/receipts/printing-configuration';
import type { ReceiptPrinterResult } from '#common/receipts/receipt-printer-result';
import type { ReceiptView } from '#common/receipts/receipt-view';
import type { ExchangeReceiptData } from '#common/sales/exchange';
import type { PrintResult } from '#common/sales/print-result';
import type { SaleDetails } from '#common/sales/sale-details';
import type { ShopProfile } from '#common/shop-profile';
import type { BillRole } from '#common/templates/template';
import { findExchangeReceipt } from '#core/sale-records/exchange-receipt';
import { findSaleDetails } from '#core/sale-records/sale-details';
import { ShopProfileRepository } from '#core/settings/shop-profile-repository';
import { checkConfigurationShape, validateConfiguration } from './configuration-rules.ts';
import { EscPosReceiptPrinterAdapter } from './esc-pos-receipt-printer-adapter.ts';
import { usablePrinterName } from './printer-profiles.ts';
import { readConfiguration, readSavableConfiguration, writeConfiguration } from './printing-configuration.ts';
import { ReceiptDocumentRenderer } from './receipt-document-renderer.ts';
import {
  billDocument,
  exchangeDocument,
  sampleDocument,
  shopFieldsOf,
  type ReceiptDocument,
  type ShopFields,
} from './receipt-document.ts';
import { findRoleDesign } from './stored-designs.ts';

const REPRINT_AVAILABLE = 'Reprint available.';
/**
 * Used when the printer is missing or unavailable. An exchange that fails while printing gets the
 * general advice from printResult instead.
 */
const REPRINT_EXCHANGE_LATER = 'Exchange receipt can be reprinted later.';
const NO_EXCHANGE_TEMPLATE =
  'Exchange receipt template is not assigned. Go to Settings → Printing → Templates, ' +
  'duplicate/design a receipt template, and assign it as the default Exchange template.';

/** What an Additional System has read from the Main / Host. Whatever is absent is read from this database. */
interface SuppliedData {
  /**
   * Null and undefined differ here: null means that there is no profile and is used as such, while
   * undefined leads to the local profile.
   */
  shop?: ShopProfile | null;
  sale?: SaleDetails;
  exchange?: ExchangeReceiptData;
}

/** The default receipt printer, ready to print. */
interface Destination {
  printerName: string;
  settings: ReceiptSettings;
  /**
   * Used for a bill whose role has no design of its own. Exchanges do not fall back on it.
   */
  standardDesign: BillDesign;
}

/**
 * Configures and prints receipts on this computer's default receipt printer. A print runs after its business change
 * has committed and writes nothing. Printer failures are answered; a missing or broken design is raised.
 */
export class PosReceiptPrinterService {
  private readonly adapter: EscPosReceiptPrinterAdapter;
  /**
   * Serves the preview alone. Prints are rendered by the adapter, so replacing the adapter does
   * not change what preview shows.
   */
  private readonly renderer = new ReceiptDocumentRenderer();

  /**
   * The adapter can be passed in, so that a job can be sent to another spooler than the usual one.
   */
  constructor(adapter = new EscPosReceiptPrinterAdapter()) {
    this.adapter = adapter;
  }

  /**
   * Without an id this gives the settings of the default receipt printer.
   */
  getConfiguration(printerId?: string): PrintingConfiguration {
    return readSavableConfiguration(printerId);
  }

  /**
   * Validation raises an error on a broken rule and has to come first, so that nothing of a
   * refused configuration is written. The answer is read back for the printer just saved, which
   * need not be the default one. An empty printer id counts as none.
   */
  saveConfiguration(configuration: PrintingConfiguration): PrintingConfiguration {
    validateConfiguration(configuration);
    writeConfiguration(configuration);
    return readConfiguration(configuration.receiptSettings.printerId || undefined);
  }

  /** The receipt of a single-counter sale or an edit: the only print that the shop can switch off. */
  async printInvoice(saleId: string, supplied: SuppliedData = {}): Promise<PrintResult> {
    const configuration = readConfiguration();
    // This comes before the search for a printer, so a shop that has switched printing off gets a
    // success even when no printer is configured.
    if (!configuration.receiptSettings.autoPrintAfterPayment) {
      return { success: true, message: 'Receipt auto-print is disabled.' };
    }
    return this.printInvoiceWithConfiguration(saleId, configuration, 'STANDARD_COMBINED', supplied);
  }

  /**
   * Does not ask the auto-print switch, since a reprint is requested by hand. The role BILL_COPY
   * lets the shop give copies a design of their own.
   */
  async reprintInvoice(saleId: string, supplied: SuppliedData = {}): Promise<PrintResult> {
    return this.printInvoiceWithConfiguration(saleId, readConfiguration(), 'BILL_COPY', supplied);
  }

  async printDeliverySlip(saleId: string, supplied: SuppliedData = {}): Promise<PrintResult> {
    return this.printInvoiceWithConfiguration(saleId, readConfiguration(), 'PAID_DELIVERY', supplied);
  }

  async printSaleSnapshot(
    details: SaleDetails,
    role: BillRole,
    copyLabel?: string,
    supplied: SuppliedData = {},
  ): Promise<PrintResult> {
    // The details are given, so no sale is looked up and an unpaid bill can be printed as well.
    // The copy label is added after the shop fields and would win over a field of the same name.
    return onDefaultPrinter(readConfiguration(), REPRINT_AVAILABLE, (destination) =>
      this.printBill(destination, details, role, { ...activeShop(supplied), copy_label: copyLabel }),
    );
  }

  /** The two slips of a bill that awaits payment. */
  async printPendingSaleSnapshot(details: SaleDetails, supplied: SuppliedData = {}): Promise<PrintResult> {
    // The slips are printed one after the other, and a failed goods slip ends the method before
    // the cashier slip is sent. The inner message already ends with its advice, so none is added
    // here.
    const goods = await this.printSaleSnapshot(details, 'BILL_UNPAID', 'GOODS COPY', supplied);
    if (!goods.success) return failed(`Goods copy failed: ${goods.message}`);
    const cashier = await this.printSaleSnapshot(details, 'PAYMENT_TOKEN', 'CASHIER COPY', supplied);
    if (!cashier.success) return failed(`Goods copy printed, but Cashier copy failed: ${cashier.message}`);
    return { success: true, message: 'Goods and Cashier copies printed.' };
  }

  async printExchange(exchangeId: string, supplied: SuppliedData = {}): Promise<PrintResult> {
    return onDefaultPrinter(readConfiguration(), REPRINT_EXCHANGE_LATER, async ({ printerName, settings }) => {
      // Inside the callback the order decides the message: a missing exchange is reported before a
      // missing template, and both only once a usable printer is found.
      const exchange = supplied.exchange ?? findExchangeReceipt(exchangeId);
      if (!exchange) return failed('Exchange was not found for printing.');
      const design = findRoleDesign('EXCHANGE_RECEIPT');
      // There is no fallback to the standard bill design, so an exchange cannot be printed until a
      // template is assigned to this role.
      if (!design) return failed(NO_EXCHANGE_TEMPLATE);
      const document = exchangeDocument(exchange, asExchangeDesign(design), activeShop(supplied));
      const result = await this.adapter.printReceipt(printerName, settings, document);
      return printResult(result, `Exchange receipt sent to ${printerName}.`, 'Exchange receipt printing failed.');
    });
  }

  /** A given configuration is printed as it is, so that settings can be tried before they are saved. */
  async testPrint(
    printerId?: string,
    given?: PrintingConfiguration,
    supplied: SuppliedData = {},
  ): Promise<ReceiptPrinterResult> {
    // An empty printer id is treated like a missing one, here and in the next line. A given
    // configuration supplies the settings and the design, but an explicit printer id still decides
    // which printer gets the job.
    const configuration = given ?? readConfiguration(printerId || undefined);
    const id = printerId || configuration.defaultReceiptPrinterId;
    if (!id) return notSent('DEFAULT_RECEIPT_PRINTER_MISSING', 'Select and save a default receipt printer first.');
    const printerName = usablePrinterName(id, 'RECEIPT');
    if (!printerName) {
      return notSent('RECEIPT_PRINTER_UNAVAILABLE', 'The configured receipt printer is inactive or unavailable.');
    }
    // The adapter's result is returned whole, so a warning such as an unreadable logo reaches the
    // settings screen even on success. A configuration of the wrong shape raises an error here and
    // is not answered as a failure.
    return this.adapter.printReceipt(printerName, configuration.receiptSettings, sampleFor(configuration, supplied));
  }

  /**
   * Needs no printer, so it also works before one is configured. It shows the same sample that a
   * test print sends.
   */
  preview(configuration = readConfiguration(), supplied: SuppliedData = {}): ReceiptView {
    return this.renderer.view(sampleFor(configuration, supplied), configuration.receiptSettings, 'PREVIEW');
  }

  private printInvoiceWithConfiguration(
    saleId: string,
    configuration: PrintingConfiguration,
    role: BillRole,
    supplied: SuppliedData,
  ): Promise<PrintResult> {
    // The sale is looked up only after the printer is settled, so with both missing the message
    // names the printer.
    return onDefaultPrinter(configuration, REPRINT_AVAILABLE, async (destination) => {
      const details = supplied.sale ?? findSaleDetails(saleId);
      if (!details) return failed('Completed invoice was not found for printing.');
      return this.printBill(destination, details, role, activeShop(supplied));
    });
  }

  private async printBill(
    { printerName, settings, standardDesign }: Destination,
    details: SaleDetails,
    role: BillRole,
    addedFields: ReceiptDocument['invoice'],
  ): Promise<PrintResult> {
    // The design of the role wins, and the standard bill of the configuration stands in when the
    // role has none.
    const document = billDocument(details, findRoleDesign(role) ?? standardDesign, addedFields);
    const result = await this.adapter.printReceipt(printerName, settings, document);
    return printResult(result, `Receipt sent to ${printerName}.`, 'Receipt printing failed.');
  }
}

/**
 * Answers with a failure if no default is chosen or the chosen one is inactive or not meant for
 * receipts; in both cases the callback does not run. Errors raised inside the callback pass
 * through to the caller.
 */
async function onDefaultPrinter(
  { defaultReceiptPrinterId, receiptSettings, receiptTemplate }: PrintingConfiguration,
  advice: string,
  print: (destination: Destination) => Promise<PrintResult>,
): Promise<PrintResult> {
  if (!defaultReceiptPrinterId) return failed(`Default receipt printer is not configured. ${advice}`);
  const printerName = usablePrinterName(defaultReceiptPrinterId, 'RECEIPT');
  if (!printerName) return failed(`Configured receipt printer is unavailable. ${advice}`);
  return print({ printerName, settings: receiptSettings, standardDesign: receiptTemplate });
}

function activeShop({ shop }: SuppliedData): ShopFields {
  // The comparison with undefined is deliberate: with ?? a supplied null would be replaced by the
  // local profile, and the header of another shop could be printed.
  return shopFieldsOf(shop === undefined ? ShopProfileRepository.getInstance().getActiveProfile() : shop);
}

function sampleFor(configuration: PrintingConfiguration, supplied: SuppliedData): ReceiptDocument {
  // A given configuration may come unsaved from a form, so its shape is checked before its design
  // is used.
  checkConfigurationShape(configuration);
  return sampleDocument(configuration.receiptTemplate, activeShop(supplied));
}

/**
 * On success any warning in the result is dropped in favour of the plain message. On failure the
 * adapter's reason is used if there is one, followed by the advice to reprint.
 */
function printResult(result: ReceiptPrinterResult, sentMessage: string, failureFallback: string): PrintResult {
  if (result.success) return { success: true, message: sentMessage };
  return failed(`${result.errorMessage ?? failureFallback} ${REPRINT_AVAILABLE}`);
}

function failed(message: string): PrintResult {
  return { success: false, message };
}

/**
 * The printer name is empty because no printer had been settled when this is answered.
 */
function notSent(errorCode: string, errorMessage: string): ReceiptPrinterResult {
  return { success: false, printerName: '', errorCode, errorMessage };
}
