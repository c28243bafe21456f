import { randomUUID } from 'node:crypto';
import { isDeepStrictEqual } from 'node:util';
import { roundMoneyWithEpsilon } from '#common/money';
import { optionalText, trimmedText } from '#common/plain-values';
import {
  type CashCount,
  type CashDirection,
  type CashMovementRequest,
  type CashSessionCloseRequest,
  type CashSessionHistoryRow,
  type CashSessionOpenRequest,
  type CashSessionRow,
  type CashSessionState,
  COUNTED_SHIFT_IS_CLOSED,
  DIFFERENCE_NEEDS_REASON,
  MOVEMENT_IS_SAVED,
  NO_OPEN_SESSION,
} from '#common/sales/cash-session';
import { insertRow, queryOne, transaction, updateRow } from '#core/database/connection';
import { singleInstance } from '#core/platform/single-instance';
import { accountForMovement } from './cash/cash-ledgers.ts';
import { type CashMovement, enteredAmount, insertCashMovement } from './cash/cash-movements.ts';
import { cashSessionNumber } from './cash/cash-numbers.ts';
import { openSession } from './cash/open-sessions.ts';
import { sessionHistory, sessionState } from './cash/session-figures.ts';
import { thisComputer } from './this-computer.ts';

type NewMovement = Omit<CashMovement, 'sessionId' | 'at'>;

/** The till shift: opened from a counted drawer and closed against the cash that it should hold. */
export class PosCashSessionService {
  static getInstance(): PosCashSessionService {
    return singleInstance(PosCashSessionService);
  }

  getStatus(): CashSessionState {
    const session = openSession();
    return session ? sessionState(session) : { ...NO_OPEN_SESSION };
  }

  history(start: number, end: number): CashSessionHistoryRow[] {
    return sessionHistory(start, end);
  }

  open(request: CashSessionOpenRequest | undefined): CashSessionState {
    const openingCash = countedTotal(request?.denominations, 'Opening cash is invalid.');
    return transaction(() => {
      if (openSession()) {
        throw new Error('A cash shift is already open for this shop.');
      }
      const now = Date.now();
      insertRow('pos_cash_sessions', {
        id: randomUUID(),
        session_number: cashSessionNumber(now),
        shop_id: thisComputer().shopId,
        device_id: thisComputer().deviceId ?? 'LOCAL',
        opened_by: request?.userId ?? null,
        status: 'OPEN',
        opening_cash: openingCash,
        opening_denominations_json: JSON.stringify(request?.denominations),
        opened_at: now,
        version: 1,
      });
      return this.getStatus();
    });
  }

  recordMovement(request: CashMovementRequest | undefined): CashSessionState {
    const entry = checkedMovement(request);
    return transaction(() => {
      if (isRepeated(entry)) {
        return this.getStatus();
      }
      const session = requireOpenSession();
      const movement = { ...entry, sessionId: session.id, at: Date.now() };
      accountForMovement(movement, insertCashMovement(movement));
      return sessionState(session);
    });
  }

  close(request: CashSessionCloseRequest | undefined): CashSessionState {
    const counted = countedTotal(request?.denominations, 'Closing cash is invalid.');
    const reason = optionalText(request?.varianceReason);
    return transaction(() => {
      if (request?.sessionId && request.sessionId !== openSession()?.id) {
        throw new Error(COUNTED_SHIFT_IS_CLOSED);
      }
      const session = requireOpenSession();
      const state = sessionState(session);
      const variance = roundMoneyWithEpsilon(counted - state.expectedCash);
      if (variance !== 0 && !reason) {
        throw new Error(DIFFERENCE_NEEDS_REASON);
      }
      updateRow('pos_cash_sessions', session.id, {
        status: 'CLOSED',
        expected_closing: state.expectedCash,
        counted_closing: counted,
        closing_denominations_json: JSON.stringify(request?.denominations),
        variance,
        variance_reason: reason,
        closed_by: request?.userId ?? null,
        closed_at: Date.now(),
        version: session.version + 1,
      });
      return { ...state, status: 'CLOSED' };
    });
  }
}

/** A saved movement never changes, so a repeat that was corrected must not pass for saved. */
function isRepeated({ id, direction, reasonName, amount, notes }: NewMovement): boolean {
  const saved = queryOne<{ direction: CashDirection; reason_name: string; amount: number; notes: string | null }>(
    'SELECT direction, reason_name, amount, notes FROM pos_cash_movements WHERE id = ?',
    [id ?? null],
  );
  if (saved && !isDeepStrictEqual({ ...saved }, { direction, reason_name: reasonName, amount, notes })) {
    const name = saved.direction === 'IN' ? 'Cash In' : 'Cash Out';
    throw new Error(
      `${MOVEMENT_IS_SAVED}, as ${name} of ₹${saved.amount.toFixed(2)} for ${saved.reason_name}. Cancel to enter another.`,
    );
  }
  return saved !== undefined;
}

function requireOpenSession(): CashSessionRow {
  const session = openSession();
  if (!session) {
    throw new Error('Open the cash session first.');
  }
  return session;
}

function countedTotal(count: CashCount | undefined, invalidMessage: string): number {
  const total = count?.total ?? NaN;
  if (!Number.isFinite(total) || total < 0) {
    throw new Error(invalidMessage);
  }
  return roundMoneyWithEpsilon(total);
}

function checkedMovement(request: CashMovementRequest | undefined): NewMovement {
  const reasonName = trimmedText(request?.reasonName);
  if (!request || !reasonName) {
    throw new Error('Reason is required.');
  }
  const amount = enteredAmount(request.amount);
  if (!['IN', 'OUT'].includes(request.direction)) {
    throw new Error('Select cash in or cash out.');
  }
  return {
    direction: request.direction,
    reasonMasterId: optionalText(request.reasonMasterId),
    reasonName,
    amount,
    notes: optionalText(request.notes),
    userId: request.userId ?? null,
    id: optionalText(request.newId) ?? undefined,
  };
}
