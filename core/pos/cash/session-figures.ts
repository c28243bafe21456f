/*
 * Adds up the cash movements and takings of shifts, for one session or for all that opened in a
 * period. Both queries embed the same subqueries, which refer to the outer row as `session`, so
 * that alias has to stay.
 */
import { roundMoneyWithEpsilon } from '#common/money';
import type {
  CashDirection,
  CashSessionHistoryRow,
  CashSessionRow,
  CashSessionState,
} from '#common/sales/cash-session';
import { queryAll, queryOne } from '#core/database/connection';
import { takingsSql } from './shift-takings.ts';

/** What the drawer of an open session should hold now. */
export function sessionState(session: CashSessionRow): CashSessionState {
  const sums = queryOne<{ cashSales: number; cashIn: number; cashOut: number }>(
    `SELECT ${movedCashSql('IN')} AS cashIn,
            ${movedCashSql('OUT')} AS cashOut,
            ${takingsSql('cash_amount')} AS cashSales
     FROM pos_cash_sessions session
     WHERE session.id = ?`,
    [session.id],
  );
  const openingCash = roundMoneyWithEpsilon(session.opening_cash);
  // The fallback to 0 covers a session that is no longer stored.
  const cashSales = roundMoneyWithEpsilon(sums?.cashSales ?? 0);
  const cashIn = roundMoneyWithEpsilon(sums?.cashIn ?? 0);
  const cashOut = roundMoneyWithEpsilon(sums?.cashOut ?? 0);
  // With 1000 at opening, no cash sales and 500 paid out, the expected cash is 500.
  return {
    required: true,
    sessionId: session.id,
    sessionNumber: session.session_number,
    status: session.status,
    openedAt: session.opened_at,
    openingCash,
    cashSales,
    cashIn,
    cashOut,
    expectedCash: roundMoneyWithEpsilon(openingCash + cashSales + cashIn - cashOut),
  };
}

/**
 * The start is included and the end is not, so adjoining periods never list a session twice.
 */
export function sessionHistory(start: number, end: number): CashSessionHistoryRow[] {
  return queryAll<CashSessionHistoryRow>(
    `SELECT session.*,
            ROUND(${movedCashSql('IN')}, 2) AS cash_in,
            ROUND(${movedCashSql('OUT')}, 2) AS cash_out,
            ROUND(${takingsSql('cash_amount')}, 2) AS cash_sales,
            ROUND(${takingsSql('amount')}, 2) AS total_sales
     FROM pos_cash_sessions session
     WHERE session.opened_at >= @start AND session.opened_at < @end
     ORDER BY session.opened_at DESC`,
    { start, end },
  );
}

function movedCashSql(direction: CashDirection): string {
  // TOTAL gives 0 for a shift without movements, where SUM would give NULL and blank out the
  // rounded figures.
  return `(SELECT TOTAL(amount) FROM pos_cash_movements WHERE session_id = session.id AND direction = '${direction}')`;
}
