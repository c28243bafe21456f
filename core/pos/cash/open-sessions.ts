// There are three ways to find the open cash session, and they differ on purpose.
import type { CashSessionRow } from '#common/sales/cash-session';
import { queryOne } from '#core/database/connection';
import { thisComputer } from '../this-computer.ts';

/** The shift that the till shows, moves cash in and closes. */
export function shopsOpenSession(): CashSessionRow | undefined {
  return latestOpenSessionWhere('shop_id IS ?', [thisComputer().shopId]);
}

/** The drawer that cash for a customer comes out of. */
export function latestOpenSession(): CashSessionRow | undefined {
  return latestOpenSessionWhere('TRUE', []);
}

/** The drawer that an expense recorded on this computer is paid from. */
export function thisComputersOpenSession(): CashSessionRow | undefined {
  return latestOpenSessionWhere('device_id = ?', [sessionDeviceId()]);
}

export function sessionDeviceId(): string {
  return thisComputer().deviceId ?? 'LOCAL';
}

function latestOpenSessionWhere(condition: string, params: (string | null)[]): CashSessionRow | undefined {
  return queryOne<CashSessionRow>(
    `SELECT * FROM pos_cash_sessions WHERE status = 'OPEN' AND ${condition} ORDER BY opened_at DESC LIMIT 1`,
    params,
  );
}
