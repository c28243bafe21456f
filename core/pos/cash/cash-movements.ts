/*
 * Books cash that enters or leaves the drawer of a shift. payCustomer looks up the open shift and
 * completes the movement for insertCashMovement, which writes the row that the shift's expected
 * cash is later summed from. Neither checks the amount; enteredAmount does that for typed input.
 */
import { randomUUID } from 'node:crypto';
import { roundMoneyWithEpsilon } from '#common/money';
import type { CashDirection } from '#common/sales/cash-session';
import { insertRow, queryOne } from '#core/database/connection';
import { openSession } from './open-sessions.ts';

interface CashPayout {
  reasonName: string;
  amount: number;
  notes: string | null;
  userId: string | null;
}

export interface CashMovement extends CashPayout {
  sessionId: string;
  direction: CashDirection;
  reasonMasterId: string | null;
  at: number;
  id?: string | undefined;
}

export function insertCashMovement(movement: CashMovement): string {
  // A movement without a reason id skips the lookup and keeps just the reason's name, as
  // payCustomer does.
  if (movement.reasonMasterId && !queryOne('SELECT 1 FROM masters WHERE id = ?', [movement.reasonMasterId])) {
    throw new Error('Cash movement reason was not found.');
  }
  const id = movement.id ?? randomUUID();
  insertRow('pos_cash_movements', {
    id,
    session_id: movement.sessionId,
    direction: movement.direction,
    reason_master_id: movement.reasonMasterId,
    reason_name: movement.reasonName,
    amount: movement.amount,
    notes: movement.notes,
    created_by: movement.userId,
    created_at: movement.at,
  });
  return id;
}

/** Cash handed to a customer leaves the drawer, but it is not an expense. */
export function payCustomer(
  payout: CashPayout,
  noShiftMessage = 'Open the POS cash shift before returning cash.',
): void {
  const session = openSession();
  if (!session) {
    throw new Error(noShiftMessage);
  }
  // The amount stays positive: the direction 'OUT' is what makes it count against the drawer.
  insertCashMovement({ ...payout, sessionId: session.id, direction: 'OUT', reasonMasterId: null, at: Date.now() });
}

/** An amount that someone typed for a cash movement or an expense, rounded to paise. */
export function enteredAmount(value: unknown): number {
  // Rounding comes before the check, so 0.004 becomes 0 and is refused. An empty text also gives
  // 0.
  const amount = roundMoneyWithEpsilon(Number(value));
  if (!Number.isFinite(amount) || amount <= 0) {
    throw new Error('Amount must be greater than zero.');
  }
  return amount;
}
