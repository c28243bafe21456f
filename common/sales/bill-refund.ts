import { roundMoney } from '#common/money';
import type { PaymentRow } from './bill.ts';

export interface BillRefund {
  cash: number;
  /** To be refunded by UPI or card, which the drawer has no part in. */
  cashless: number;
}

/** What goes back when a payment is undone. Return Cash that the customer holds comes off the cash first. */
export function billRefund(payment: Pick<PaymentRow, 'amount' | 'cash_amount'>, cashReturn: number): BillRefund {
  const cash = roundMoney(Math.max(0, payment.cash_amount - cashReturn));
  return { cash, cashless: roundMoney(Math.max(0, payment.amount - cashReturn - cash)) };
}
