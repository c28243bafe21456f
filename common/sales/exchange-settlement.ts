import { roundMoney } from '#common/money';

export interface ExchangeSettlement {
  /** Negative when the credit exceeds the bill. */
  balance: number;
  payable: number;
  /** The unused part of the credit, which is paid out in cash. */
  cashReturn: number;
}

/** A credit is always spent whole: either the customer pays the rest of the bill, or the till pays the rest of it. */
export function exchangeSettlement(grandTotal: number, creditAmount: number): ExchangeSettlement {
  const balance = roundMoney(grandTotal - creditAmount);
  return {
    balance,
    payable: Math.max(0, balance),
    cashReturn: Math.max(0, -balance),
  };
}
