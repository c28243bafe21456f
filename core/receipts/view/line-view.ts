/*
 * Builds the printable view of a receipt by adding its parts to one sheet, so the order of the
 * calls is the order on paper. Each part is switched by the design, the settings, the document's
 * data or a mix of them. The item table and the amount rows write to the same sheet and share one
 * money format. At the end the sheet's lines and warnings go into the view with the paper's
 * measures.
 */
import { trimmedText } from '#common/plain-values';
import { DEFAULT_BILL_ROW_WIDTHS } from '#common/receipts/bill-design';
import { DEFAULT_EXCHANGE_PERIOD_DAYS } from '#common/receipts/design-defaults';
import { boundedWhole, showsLogo } from '#common/receipts/element-style';
import type { ReceiptSettings } from '#common/receipts/printing-configuration';
import type { ReceiptView } from '#common/receipts/receipt-view';
import type { LogoPictures } from '../raster/logo-pictures.ts';
import type { Amount, ReceiptDocument } from '../receipt-document.ts';
import { AmountRows } from './amount-rows.ts';
import { addBarcodeLine } from './barcode-line.ts';
import { ItemTable } from './item-table.ts';
import { addLogo } from './logo-line.ts';
import { ReceiptSheet } from './receipt-sheet.ts';
import { billDate, billTime, formatReceiptMoney, validUntilDate, type ReceiptTarget } from './receipt-texts.ts';
import { BILL_NUMBER_PREFIX } from './row-segments.ts';

const COPY_LABEL_SIZE = 14;

type Invoice = ReceiptDocument['invoice'];

/** Lays a receipt out from top to bottom. Everything comes from the document, its design and the settings. */
export function buildLineView(
  document: ReceiptDocument,
  settings: ReceiptSettings,
  target: ReceiptTarget,
  logos: LogoPictures,
): ReceiptView {
  const { invoice, payment, template: design } = document;
  // A missing value gives 48 characters, and one out of range goes to the nearer end: 80 becomes
  // 64.
  const sheet = new ReceiptSheet(design, boundedWhole(settings.charactersPerLine, 48, 24, 64));
  const money = (amount: Amount): string => formatReceiptMoney(amount, target, settings.currencySymbolMode);
  const amounts = new AmountRows(sheet, money);
  // Read once, so the bill row and the exchange period start from the same moment even when the
  // invoice has no completion time.
  const billMoment = new Date(invoice.completed_at ?? Date.now());

  if (showsLogo(design, settings) && invoice.shop_logo_path) addLogo(sheet, invoice.shop_logo_path, logos);
  addShopHeader(sheet, invoice, settings.printShopHeader);
  if (document.notice) sheet.addNotice(document.notice);
  // One of the two is enough for the row; the other then leaves its column empty.
  if (design.invoiceNumber || design.dateTime) addBillRow(sheet, invoice, billMoment);
  sheet.addSeparator('separatorAfterBill');
  if (design.itemTable) new ItemTable(sheet, document.items, money).add();
  amounts.addTotals(document, settings.printTaxSummary);
  amounts.addSettlement(document);
  // Compared with undefined, so an amount of 0 is still printed.
  if (document.amountDue !== undefined) sheet.addNotice(`TO PAY ${money(document.amountDue)}`);
  if (settings.printPaymentDetails && payment) amounts.addPayment(payment);
  // A text of spaces alone drops the whole section, with its separator and title.
  if (trimmedText(design.policyText)) addExchangePolicy(sheet, billMoment);
  // A design without a barcode entry counts as having one; only false turns it off. The section
  // also needs the invoice number to be switched on.
  if (design.barcode !== false && design.invoiceNumber) addBarcodeSection(sheet, invoice);
  // The design only switches the footer on. The words that print are those of the settings.
  if (settings.printFooter && design.footerText && settings.footerText) {
    sheet.addParagraphs('footer', settings.footerText.split('\n'));
  }

  return {
    charactersPerLine: sheet.charactersPerLine,
    paperWidthMm: settings.paperWidthMm,
    topFeedPx: settings.topFeedPx ?? 0,
    bottomFeedBeforeCutPx: settings.bottomFeedBeforeCutPx ?? 24,
    lines: sheet.lines,
    warnings: sheet.warnings,
  };
}

function addShopHeader(sheet: ReceiptSheet, invoice: Invoice, printShopName: boolean): void {
  const { design } = sheet;
  // The copy label depends on neither switch of the shop name, though it takes that element's
  // style with a size of its own.
  if (invoice.copy_label) sheet.addText('shopName', invoice.copy_label, { size: COPY_LABEL_SIZE });
  if (printShopName && design.shopName && invoice.shop_name) sheet.addText('shopName', invoice.shop_name);
  if (design.address && invoice.shop_address) sheet.addParagraphs('address', [invoice.shop_address]);
  // Only the phone has a switch in the design. Email and website print whenever the invoice has
  // them, in the phone's style.
  for (const contact of [design.phone && invoice.shop_phone, invoice.shop_email, invoice.shop_website]) {
    if (contact) sheet.addParagraphs('phone', [contact]);
  }
  if (design.gstNumber && invoice.shop_gst) sheet.addParagraphs('gst', [`GST: ${invoice.shop_gst}`]);
}

function addBillRow(sheet: ReceiptSheet, invoice: Invoice, moment: Date): void {
  const { invoiceNumber, dateTime, billRowWidths } = sheet.design;
  const widths = billRowWidths ?? DEFAULT_BILL_ROW_WIDTHS;
  const number = invoiceNumber ? BILL_NUMBER_PREFIX + (invoice.invoice_number ?? '') : '';
  // As figures, these texts are never cut. In a column of 19 characters, the prefix of 9 and a
  // number of 12 digits are too long together, so the prefix goes; a number that still has no room
  // moves to a line below.
  sheet.addRow('bill', [
    { role: 'billNumber', text: number, widthPercent: widths.billNumber, isFigure: true },
    { role: 'date', text: dateTime ? billDate(moment) : '', widthPercent: widths.date, isFigure: true },
    { role: 'time', text: dateTime ? billTime(moment) : '', widthPercent: widths.time, isFigure: true },
  ]);
}

function addExchangePolicy(sheet: ReceiptSheet, billMoment: Date): void {
  sheet.addSeparator('separatorBeforePolicy');
  sheet.addText('policyTitle', 'Exchange & Return Policy');
  // An empty line in the policy stays an empty line on paper, as wrapping a blank text gives one.
  sheet.addParagraphs('policyText', String(sheet.design.policyText).split('\n'));
  const days = boundedWhole(sheet.design.exchangePeriodDays, DEFAULT_EXCHANGE_PERIOD_DAYS, 0, 365);
  // A period of 0 days prints the policy without a date.
  if (days > 0) sheet.addText('policyValidUntil', `Exchange Valid Until : ${validUntilDate(billMoment, days)}`);
}

function addBarcodeSection(sheet: ReceiptSheet, invoice: Invoice): void {
  const billNumber = invoice.invoice_number ?? '';
  sheet.addSeparator('separatorBeforeBarcode');
  // The invoice's own barcode value comes first, and the bill number stands in when there is none.
  addBarcodeLine(sheet, invoice.barcode_value ?? billNumber, billNumber);
  // Added whatever became of the barcode, so the number is there to read even when only a warning
  // was given.
  sheet.addText('barcodeText', billNumber);
}
