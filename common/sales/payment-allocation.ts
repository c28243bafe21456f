import { amountsEqual } from '#common/money';
import type { PaymentMode } from './bill.ts';

/** What the cashier entered. A text that holds a number counts as that number. */
export interface TenderedAmounts {
  receivedAmount?: number | string | null;
  cashAmount?: number | string | null;
  upiAmount?: number | string | null;
}

export interface PaymentAllocation {
  /** What stays in the till: the change is never part of it. */
  cashAmount: number;
  upiAmount: number;
  receivedAmount: number;
  /** The change due to the customer. */
  balanceAmount: number;
}

export function resolvePaymentAllocation(
  method: PaymentMode,
  total: number,
  tendered: TenderedAmounts,
): PaymentAllocation {
  const partPaidBy = (mode: PaymentMode, entered: TenderedAmounts['cashAmount']): number => {
    if (method === 'SPLIT') {
      return Number(entered ?? 0);
    }
    return method === mode ? total : 0;
  };
  const receivedAmount = Number(tendered.receivedAmount ?? total);
  const cashAmount = partPaidBy('CASH', tendered.cashAmount);
  const upiAmount = partPaidBy('UPI', tendered.upiAmount);

  if ([receivedAmount, cashAmount, upiAmount].some((amount) => !Number.isFinite(amount) || amount < 0)) {
    throw new Error('Payment amounts are invalid.');
  }
  if (method === 'CASH' && receivedAmount < total) {
    throw new Error('Cash received cannot be less than total.');
  }
  if (method === 'SPLIT' && !amountsEqual(cashAmount + upiAmount, total)) {
    throw new Error('Split cash and UPI amounts must equal the bill total.');
  }
  return {
    cashAmount,
    upiAmount,
    receivedAmount,
    balanceAmount: method === 'CASH' ? receivedAmount - total : 0,
  };
}
