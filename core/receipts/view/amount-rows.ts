/*
 * Turns the figures of a receipt document into label and value rows on a ReceiptSheet. Totals,
 * settlement and payment are separate steps, and rows land on the sheet in the order of the calls,
 * so the caller decides how the sections follow each other. Switches in the design select most
 * rows, while credits and returned cash bypass them and are marked as always shown. Nearly all
 * rows pass through the private addRow, which looks up their styles and widths by row id.
 */
import { withoutNoise } from '#common/money';
import { finiteNumber, sum, trimmedText } from '#common/plain-values';
import { MONEY_ROW_ELEMENTS, moneyRowWidthsOf, type MoneyRowId } from '#common/receipts/bill-design';
import { resolveStyle } from '#common/receipts/element-style';
import { exchangeSettlement } from '#common/sales/exchange-settlement';
import type { Amount, ReceiptDocument, ReceiptPayment } from '../receipt-document.ts';
import { gstRows } from './gst-rows.ts';
import type { ReceiptSheet } from './receipt-sheet.ts';
import type { MoneyText } from './receipt-texts.ts';
import { capacity, type Column } from './row-segments.ts';

/** Without it the paper would not add up to the money that changed hands. */
const ALWAYS_SHOWN = { isAlwaysShown: true };

/** The rows of a receipt that are made of a label and a value: the totals and the payment. */
export class AmountRows {
  private readonly sheet: ReceiptSheet;
  private readonly money: MoneyText;

  constructor(sheet: ReceiptSheet, money: MoneyText) {
    this.sheet = sheet;
    this.money = money;
  }

  /** Every row above the grand total leads to it. */
  addTotals({ invoice, items }: ReceiptDocument, printTaxSummary: boolean): void {
    const { design } = this.sheet;
    // Negative quantities count as zero, so lines of 2 and -1 give a total of 2.
    const totalQuantity = sum(items, (item) => Math.max(0, finiteNumber(item.quantity)));
    this.addRow('totalQty', 'Total Qty', String(withoutNoise(totalQuantity)));
    if (design.subtotal) this.addAmount('subtotal', 'Subtotal', invoice.subtotal);
    // The stored discount carries no sign, so the minus is put in front of the formatted text
    // here; a zero discount gets no row.
    if (design.discount && isNotZero(invoice.discount_total)) {
      this.addRow('discount', 'Discount', `-${this.money(invoice.discount_total)}`);
    }
    // The printer setting and the design must both allow tax. Each row from gstRows uses the same
    // row id and so shares one style and one pair of widths.
    if (printTaxSummary && design.tax) {
      for (const { label, amount } of gstRows(invoice.tax_amount, items)) this.addAmount('tax', label, amount);
    }
    if (design.roundOff && isNotZero(invoice.round_off)) this.addAmount('roundOff', 'Round Off', invoice.round_off);
    if (design.total) this.addAmount('grandTotal', 'GRAND TOTAL', invoice.grand_total);
  }

  /** What lies between the grand total and the money that the customer parts with. */
  addSettlement({ invoice, payment }: ReceiptDocument): void {
    // These rows ignore the design switches. The cash paid out for leftover credit is printed
    // without a minus, unlike the credit itself, and only where the document has a payment.
    const credit = finiteNumber(invoice.exchange_credit_amount);
    if (credit > 0) {
      this.addCredit(credit, trimmedText(invoice.exchange_credit_number));
      const { cashReturn } = exchangeSettlement(finiteNumber(invoice.grand_total), credit);
      if (payment && cashReturn > 0) {
        this.addRow('discount', 'Credit Paid in Cash', this.money(cashReturn), ALWAYS_SHOWN);
      }
    }
    if (isPositive(invoice.cash_return_amount)) this.addDeduction('Return Cash', invoice.cash_return_amount);
  }

  addPayment(payment: ReceiptPayment): void {
    const { design } = this.sheet;
    // Upper case lets a stored 'upi' match the mode comparisons here and in the two helpers that
    // receive it.
    const mode = trimmedText(payment.payment_mode).toUpperCase();
    this.sheet.addSeparator('separatorBeforePayment');
    if (design.paymentMethod && mode) {
      this.addRow('paymentMethod', 'Payment', mode === 'SPLIT' ? 'CASH + UPI' : mode);
    }
    if (design.cashReceived) this.addCashPart(mode, payment);
    if (design.upiReference) this.addCashlessPart(mode, payment);
    if (design.balance && isNotZero(payment.balance_amount)) {
      this.addAmount('balance', 'Balance', payment.balance_amount);
    }
  }

  private addCashPart(mode: string, { received_amount, cash_amount }: ReceiptPayment): void {
    // Only a missing field leaves the row out; a received amount of zero is still printed. A split
    // payment uses its cash part instead, and only when that is above zero.
    if (mode === 'CASH' && received_amount !== undefined) {
      this.addAmount('cashReceived', 'Cash Received', received_amount);
    }
    if (mode === 'SPLIT' && isPositive(cash_amount)) this.addAmount('cashReceived', 'Cash', cash_amount);
  }

  private addCashlessPart(mode: string, { upi_amount, reference_number }: ReceiptPayment): void {
    // A reference needs a cashless part to belong to: in a split without a positive UPI amount it
    // is not printed, nor is it for plain cash. In a split it is labelled as a UPI reference.
    const isPartlyUpi = mode === 'SPLIT' && isPositive(upi_amount);
    if (isPartlyUpi) this.addAmount('upiReference', 'UPI', upi_amount);
    const reference = trimmedText(reference_number);
    if (reference && (isPartlyUpi || mode === 'UPI' || mode === 'CARD')) {
      this.addRow('upiReference', mode === 'CARD' ? 'Card Reference' : 'UPI Reference', reference);
    }
  }

  /** A number that would be cut off beside its label goes on a line of its own. */
  private addCredit(amount: number, creditNumber: string): void {
    const { sheet } = this;
    const label = creditNumber ? `Exchange Credit · ${creditNumber}` : 'Exchange Credit';
    // The label share is a percentage of the printable width: 60 percent of a width of 500 leaves
    // 300 for the label.
    const labelWidth = (sheet.printableWidth * moneyRowWidthsOf(sheet.design, 'discount').label) / 100;
    // The prefix takes 18 characters, so a number of 12 makes a label of 30. It stays on one line
    // with a capacity of 30 and is moved below at 29.
    if (!creditNumber || label.length <= capacity(resolveStyle(sheet.design, 'discountLabel'), labelWidth)) {
      this.addDeduction(label, amount);
      return;
    }
    // The block keeps the amount and its number together as one discount entry. The second row
    // goes straight to the sheet, so it has to set isAlwaysShown itself.
    sheet.addBlock('discount', () => {
      this.addDeduction('Exchange Credit', amount);
      sheet.addRow('discount', [{ role: 'discountLabel', text: creditNumber, widthPercent: 100, isAlwaysShown: true }]);
    });
  }

  /**
   * Callers pass amounts above zero only; a negative one would end up with two signs.
   */
  private addDeduction(label: string, amount: Amount): void {
    this.addRow('discount', label, `-${this.money(amount)}`, ALWAYS_SHOWN);
  }

  private addAmount(row: MoneyRowId, label: string, amount: Amount): void {
    this.addRow(row, label, this.money(amount));
  }

  /**
   * Label and value take their roles from MONEY_ROW_ELEMENTS in that order. Only the value is
   * marked as a figure, and without options isAlwaysShown stays undefined, which leaves the row an
   * ordinary one.
   */
  private addRow(
    row: MoneyRowId,
    label: string,
    value: string,
    { isAlwaysShown }: Pick<Column, 'isAlwaysShown'> = {},
  ): void {
    const [labelRole, valueRole] = MONEY_ROW_ELEMENTS[row];
    const widths = moneyRowWidthsOf(this.sheet.design, row);
    this.sheet.addRow(row, [
      { role: labelRole, text: label, widthPercent: widths.label, isAlwaysShown },
      { role: valueRole, text: value, widthPercent: widths.value, isFigure: true, isAlwaysShown },
    ]);
  }
}

/**
 * Negative amounts count too, so a round off of -0.38 gets its row.
 */
function isNotZero(amount: Amount): boolean {
  return finiteNumber(amount) !== 0;
}

function isPositive(amount: Amount): boolean {
  return finiteNumber(amount) > 0;
}
