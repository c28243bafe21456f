import { withoutNoise } from '#common/money';
import { finiteNumber, sum, trimmedText } from '#common/plain-values';
import {
  DEFAULT_ITEM_COLUMN_WIDTHS,
  MONEY_ROW_ELEMENTS,
  moneyRowWidthsOf,
  type MoneyRowId,
} from '#common/receipts/bill-design';
import type { Amount, ReceiptDocument, ReceiptItem, ReceiptPayment } from '../receipt-document.ts';
import { designFontSize, resolveStyle } from './element-style.ts';
import type { ReceiptSheet } from './receipt-sheet.ts';
import { formatReceiptGstLabel, invoiceGstMode, invoiceGstRate, wrap } from './receipt-texts.ts';
import type { Column } from './row-segments.ts';

type MoneyText = (amount: Amount) => string;
type RowOptions = Pick<Column, 'size' | 'bold' | 'isFigure'>;

const NUMBER_COLUMNS = ['price', 'qty', 'total'] as const;
const PLAIN_TEXT: RowOptions = { isFigure: false };

/** The rows of a receipt that carry amounts: the items, the totals and the payment. */
export class AmountRows {
  private readonly sheet: ReceiptSheet;
  private readonly money: MoneyText;

  constructor(sheet: ReceiptSheet, money: MoneyText) {
    this.sheet = sheet;
    this.money = money;
  }

  addItemTable(items: ReceiptItem[]): void {
    const { sheet } = this;
    sheet.addRow('itemHeader', this.itemColumns('Header', 'NAME', ['PRICE', 'QTY', 'TOTAL']));
    sheet.addSeparator('separatorAfterItemHeader');
    const { size } = resolveStyle(sheet.design, 'nameValue', { size: designFontSize(sheet.design, 'itemFontSize') });
    const nameWidth = sheet.regionCharacters(this.itemWidths().name, size);
    for (const item of items) {
      const figures = [this.money(item.unit_price), trimmedText(item.quantity), this.money(item.line_total)];
      sheet.addBlock('itemValue', () => {
        for (const [index, name] of wrap(trimmedText(item.product_name), nameWidth).entries()) {
          sheet.addRow('itemValue', this.itemColumns('Value', name, index === 0 ? figures : []));
        }
      });
    }
    sheet.addSeparator('separatorAfterItems');
  }

  addTotals({ invoice, items }: ReceiptDocument, printTaxSummary: boolean): void {
    const { design } = this.sheet;
    const totalQuantity = sum(items, (item) => Math.max(0, finiteNumber(item.quantity)));
    this.addRow('totalQty', 'Total Qty', String(withoutNoise(totalQuantity)));
    if (design.subtotal) {
      this.addAmount('subtotal', 'Subtotal', invoice.subtotal, { size: designFontSize(design, 'subtotalFontSize') });
    }
    if (design.discount && isNotZero(invoice.discount_total)) this.addDeduction('Discount', invoice.discount_total);
    if (isPositive(invoice.exchange_credit_amount)) {
      const creditNumber = trimmedText(invoice.exchange_credit_number);
      const label = creditNumber ? `Exchange Credit · ${creditNumber}` : 'Exchange Credit';
      this.addDeduction(label, invoice.exchange_credit_amount);
    }
    if (isPositive(invoice.cash_return_amount)) this.addDeduction('Return Cash', invoice.cash_return_amount);
    if (printTaxSummary && design.tax && isNotZero(invoice.tax_amount)) {
      this.addAmount('tax', formatReceiptGstLabel(invoiceGstRate(items), invoiceGstMode(items)), invoice.tax_amount);
    }
    if (design.roundOff && isNotZero(invoice.round_off)) this.addAmount('roundOff', 'Round Off', invoice.round_off);
    if (design.total) {
      const size = designFontSize(design, 'grandTotalFontSize');
      this.addAmount('grandTotal', 'GRAND TOTAL', invoice.grand_total, { size, bold: true });
    }
  }

  addPayment(payment: ReceiptPayment): void {
    const { design } = this.sheet;
    const mode = trimmedText(payment.payment_mode).toUpperCase();
    this.sheet.addSeparator('separatorBeforePayment');
    if (design.paymentMethod && mode) {
      this.addRow('paymentMethod', 'Payment', mode === 'SPLIT' ? 'CASH + UPI' : mode, PLAIN_TEXT);
    }
    if (design.cashReceived) this.addCashPart(mode, payment);
    if (design.upiReference) this.addCashlessPart(mode, payment);
    if (design.balance && isNotZero(payment.balance_amount)) {
      this.addAmount('balance', 'Balance', payment.balance_amount);
    }
  }

  private addCashPart(mode: string, { received_amount, cash_amount }: ReceiptPayment): void {
    if (mode === 'CASH' && received_amount !== undefined) {
      this.addAmount('cashReceived', 'Cash Received', received_amount);
    }
    if (mode === 'SPLIT' && isPositive(cash_amount)) this.addAmount('cashReceived', 'Cash', cash_amount);
  }

  private addCashlessPart(mode: string, { upi_amount, reference_number }: ReceiptPayment): void {
    const isPartlyUpi = mode === 'SPLIT' && isPositive(upi_amount);
    if (isPartlyUpi) this.addAmount('upiReference', 'UPI', upi_amount);
    const reference = trimmedText(reference_number);
    if (reference && (isPartlyUpi || mode === 'UPI' || mode === 'CARD')) {
      this.addRow('upiReference', mode === 'CARD' ? 'Card Reference' : 'UPI Reference', reference, PLAIN_TEXT);
    }
  }

  private addDeduction(label: string, amount: Amount): void {
    this.addRow('discount', label, `-${this.money(amount)}`);
  }

  private addAmount(row: MoneyRowId, label: string, amount: Amount, options?: RowOptions): void {
    this.addRow(row, label, this.money(amount), options);
  }

  private addRow(row: MoneyRowId, label: string, value: string, { isFigure = true, ...font }: RowOptions = {}): void {
    const [labelRole, valueRole] = MONEY_ROW_ELEMENTS[row];
    const widths = moneyRowWidthsOf(this.sheet.design, row);
    this.sheet.addRow(row, [
      { ...font, role: labelRole, text: label, widthPercent: widths.label },
      { ...font, role: valueRole, text: value, widthPercent: widths.value, align: 'RIGHT', isFigure },
    ]);
  }

  private itemColumns(kind: 'Header' | 'Value', name: string, numbers: string[]): Column[] {
    const widths = this.itemWidths();
    const font = { size: designFontSize(this.sheet.design, 'itemFontSize'), bold: kind === 'Header' };
    const numberColumns = NUMBER_COLUMNS.map((column, index): Column => ({
      ...font,
      role: `${column}${kind}`,
      text: numbers[index] ?? '',
      widthPercent: widths[column],
      align: 'RIGHT',
      isFigure: kind === 'Value',
    }));
    return [{ ...font, role: `name${kind}`, text: name, widthPercent: widths.name }, ...numberColumns];
  }

  private itemWidths() {
    return this.sheet.design.itemColumnWidths ?? DEFAULT_ITEM_COLUMN_WIDTHS;
  }
}

function isNotZero(amount: Amount): boolean {
  return finiteNumber(amount) !== 0;
}

function isPositive(amount: Amount): boolean {
  return finiteNumber(amount) > 0;
}
