import { PAYMENT_MODE_TEXTS, type PaymentRow } from '#common/sales/bill';
import type { SalesHistory } from '#common/sales/sales-history';
import { formatMoney, NO_VALUE } from '#screens/shared/format/numbers';
import type { Tone } from '#screens/shared/ui/tone';

const DAY = { day: '2-digit', month: '2-digit', year: 'numeric' } as const;
const CLOCK = { hour: '2-digit', minute: '2-digit' } as const;

const STATUS_TONES: Partial<Record<string, Tone>> = {
  COMPLETED: 'success',
  CONSUMED: 'success',
  AWAITING_PAYMENT: 'warning',
  RESERVED: 'warning',
  CANCELLED: 'danger',
};

function timeFormat(options: Intl.DateTimeFormatOptions): (time: number | null | undefined) => string {
  const format = new Intl.DateTimeFormat('en-IN', options);
  return (time) => (time ? format.format(time) : NO_VALUE);
}

/** "05/03/2026" */
export const shiftDay = timeFormat(DAY);
/** "05/03/26, 02:30 pm" */
export const listedTime = timeFormat({ ...DAY, year: '2-digit', ...CLOCK });
/** "05/03/2026, 02:30:15 pm" */
export const exactTime = timeFormat({ ...DAY, ...CLOCK, second: '2-digit' });

/** For the status of a bill, an exchange or a credit. */
export function statusTone(status: string): Tone {
  return STATUS_TONES[status] ?? 'info';
}

/** "Cash ₹300.00 + UPI ₹200.00" */
export function paymentBreakdown(payment: PaymentRow | null): string {
  if (!payment) {
    return NO_VALUE;
  }
  const parts = [
    { name: 'Cash', amount: payment.cash_amount },
    { name: 'UPI', amount: payment.upi_amount },
  ].filter(({ amount }) => amount > 0);
  if (parts.length === 0) {
    parts.push({ name: PAYMENT_MODE_TEXTS[payment.payment_mode].label, amount: payment.amount });
  }
  return parts.map(({ name, amount }) => `${name} ${formatMoney(amount)}`).join(' + ');
}

/** Null when the list holds every bill that its summary counts. */
export function cutListNote({ rows, summary }: SalesHistory): string | null {
  const [listed, found] = [rows.length, summary.invoice_count].map((count) => count.toLocaleString('en-IN'));
  return rows.length < summary.invoice_count
    ? `Only the newest ${listed} of ${found} bills are listed. The totals cover all. Choose a shorter period for the rest.`
    : null;
}
