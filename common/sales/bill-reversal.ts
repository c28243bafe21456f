import type { ExchangeStatus } from './exchange.ts';
import type { SaleDetails } from './sale-details.ts';

/** The statuses in which an exchange has taken its goods back. */
export const EFFECTIVE_EXCHANGE_STATUSES: readonly ExchangeStatus[] = ['CONFIRMED', 'CREDIT_ISSUED', 'CONSUMED'];

/** Refuses a paid bill that can be neither cancelled nor replaced by an edit. */
export function requireReversible({ sale, exchanges }: SaleDetails): void {
  if (exchanges.some(({ status }) => EFFECTIVE_EXCHANGE_STATUSES.includes(status))) {
    throw new Error('This bill has an exchange/return and cannot be cancelled directly.');
  }
  // A spent credit is never given back, so the customer would lose it. The goods can return through an exchange.
  if (sale.exchange_credit_id) {
    throw new Error('This bill was paid with an exchange credit and cannot be cancelled directly.');
  }
}
