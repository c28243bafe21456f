import type { CashSessionRow } from '#common/sales/cash-session';
import { queryOne } from '#core/database/connection';

/**
 * The shift whose drawer all cash goes through. A database is one shop's, so the shop and the computer that opened it
 * do not matter: both ids change when a backup is restored on a replacement computer.
 */
export function openSession(): CashSessionRow | undefined {
  return queryOne<CashSessionRow>(
    `SELECT * FROM pos_cash_sessions WHERE status = 'OPEN' ORDER BY opened_at DESC LIMIT 1`,
  );
}
