import { DAY_MS, startOfLocalDay } from '#common/local-date';
import type { SalesHistoryFilter } from '#common/sales/sales-history';

export const MOST_HISTORY_ROWS = 2000;

// Both are indexed in exactly this form. A bill's `completed_at` is never empty: it is set at creation.
export const BILL_TIME_SQL = 'COALESCE(bill.delivered_at, bill.completed_at)';
export const EXCHANGE_TIME_SQL = 'COALESCE(exchange.completed_at, exchange.created_at)';

export function inWindowSql(time: string): string {
  return `${time} >= @start AND ${time} < @end`;
}

/** Today, unless the filter says otherwise. */
export function historyWindow(filter: SalesHistoryFilter): { start: number; end: number } {
  const start = numberOrNull(filter.start) ?? startOfLocalDay(Date.now());
  return { start, end: numberOrNull(filter.end) ?? start + DAY_MS };
}

/** A filter member of the wrong kind sets no condition. */
export function numberOrNull(value: unknown): number | null {
  return typeof value === 'number' && Number.isFinite(value) ? value : null;
}
