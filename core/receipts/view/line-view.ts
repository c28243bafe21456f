import { trimmedText } from '#common/plain-values';
import { DEFAULT_BILL_ROW_WIDTHS, elementStyleOf, type FontSizeField } from '#common/receipts/bill-design';
import type { ReceiptSettings } from '#common/receipts/printing-configuration';
import type { ReceiptView } from '#common/receipts/receipt-view';
import type { LogoPictures } from '../raster/logo-pictures.ts';
import type { ReceiptDocument } from '../receipt-document.ts';
import { AmountRows } from './amount-rows.ts';
import { addBarcodeLine } from './barcode-line.ts';
import { boundedWhole, designFontSize } from './element-style.ts';
import { addLogo } from './logo-line.ts';
import { ReceiptSheet } from './receipt-sheet.ts';
import { billDate, billTime, formatReceiptMoney, validUntilDate, type ReceiptTarget } from './receipt-texts.ts';
import { BILL_NUMBER_PREFIX } from './row-segments.ts';

type Invoice = ReceiptDocument['invoice'];

/** Lays a receipt out from top to bottom. Everything comes from the document, its design and the settings. */
export function buildLineView(
  document: ReceiptDocument,
  settings: ReceiptSettings,
  target: ReceiptTarget,
  logos: LogoPictures,
): ReceiptView {
  const { invoice, payment, template: design } = document;
  const sheet = new ReceiptSheet(design, boundedWhole(settings.charactersPerLine, 48, 24, 64));
  const amounts = new AmountRows(sheet, (amount) => formatReceiptMoney(amount, target, settings.currencySymbolMode));
  const billMoment = new Date(invoice.completed_at ?? Date.now());

  const showsLogo = elementStyleOf(design, 'shopLogo').visible ?? settings.printLogo;
  if (showsLogo && invoice.shop_logo_path) addLogo(sheet, invoice.shop_logo_path, logos);
  addShopHeader(sheet, invoice, settings.printShopHeader);
  if (design.invoiceNumber || design.dateTime) addBillRow(sheet, invoice, billMoment);
  sheet.addSeparator('separatorAfterBill');
  if (design.itemTable) amounts.addItemTable(document.items);
  amounts.addTotals(document, settings.printTaxSummary);
  if (settings.printPaymentDetails && payment) amounts.addPayment(payment);
  if (trimmedText(design.policyText)) addExchangePolicy(sheet, billMoment);
  if (design.barcode !== false && design.invoiceNumber) addBarcodeSection(sheet, invoice);
  if (settings.printFooter && design.footerText && settings.footerText) addFooter(sheet, settings.footerText);

  return {
    charactersPerLine: sheet.charactersPerLine,
    paperWidthMm: settings.paperWidthMm,
    topFeedPx: settings.topFeedPx ?? 0,
    bottomFeedBeforeCutPx: settings.bottomFeedBeforeCutPx ?? 24,
    lines: sheet.lines,
    warnings: sheet.warnings,
  };
}

function centred(sheet: ReceiptSheet, sizeField: FontSizeField) {
  return { align: 'CENTER', size: designFontSize(sheet.design, sizeField) } as const;
}

function addShopHeader(sheet: ReceiptSheet, invoice: Invoice, printShopName: boolean): void {
  const { design } = sheet;
  if (invoice.copy_label) sheet.addText('shopName', invoice.copy_label, { align: 'CENTER', size: 14, bold: true });
  if (printShopName && design.shopName && invoice.shop_name) {
    sheet.addText('shopName', invoice.shop_name, { ...centred(sheet, 'shopNameFontSize'), bold: true });
  }
  if (design.address && invoice.shop_address) {
    sheet.addParagraphs('address', [invoice.shop_address], centred(sheet, 'addressFontSize'));
  }
  for (const contact of [design.phone && invoice.shop_phone, invoice.shop_email, invoice.shop_website]) {
    if (contact) sheet.addText('phone', contact, centred(sheet, 'phoneFontSize'));
  }
  if (design.gstNumber && invoice.shop_gst) {
    sheet.addText('gst', `GST: ${invoice.shop_gst}`, centred(sheet, 'gstFontSize'));
  }
}

function addBillRow(sheet: ReceiptSheet, invoice: Invoice, moment: Date): void {
  const { invoiceNumber, dateTime, billRowWidths } = sheet.design;
  const widths = billRowWidths ?? DEFAULT_BILL_ROW_WIDTHS;
  const number = invoiceNumber ? BILL_NUMBER_PREFIX + (invoice.invoice_number ?? '') : '';
  sheet.addRow('bill', [
    { role: 'billNumber', text: number, widthPercent: widths.billNumber, size: 14, bold: true, isFigure: true },
    { role: 'date', text: dateTime ? billDate(moment) : '', widthPercent: widths.date, align: 'RIGHT', size: 10 },
    { role: 'time', text: dateTime ? billTime(moment) : '', widthPercent: widths.time, align: 'RIGHT', size: 10 },
  ]);
}

function addExchangePolicy(sheet: ReceiptSheet, billMoment: Date): void {
  const style = centred(sheet, 'policyFontSize');
  sheet.addSeparator('separatorBeforePolicy');
  sheet.addText('policyTitle', 'Exchange & Return Policy', { ...style, bold: true });
  sheet.addParagraphs('policyText', String(sheet.design.policyText).split('\n'), style);
  const days = boundedWhole(sheet.design.exchangePeriodDays, 7, 0, 365);
  if (days > 0) {
    const text = `Exchange Valid Until : ${validUntilDate(billMoment, days)}`;
    sheet.addText('policyValidUntil', text, { align: 'CENTER', size: 10, bold: true });
  }
}

function addBarcodeSection(sheet: ReceiptSheet, invoice: Invoice): void {
  const billNumber = invoice.invoice_number ?? '';
  sheet.addSeparator('separatorBeforeBarcode');
  addBarcodeLine(sheet, invoice.barcode_value ?? billNumber, billNumber);
  sheet.addText('barcodeText', billNumber, { align: 'CENTER', size: 10 });
}

function addFooter(sheet: ReceiptSheet, text: string): void {
  const { design } = sheet;
  const defaults = { align: design.footerAlignment ?? 'CENTER', size: designFontSize(design, 'footerFontSize') };
  sheet.addParagraphs('footer', text.split('\n'), defaults);
}
