// A credit is held for one open bill of a screen by that bill's token, until a stored bill takes it over.
import { trimmedText } from '#common/plain-values';
import {
  CREDIT_HOLD_MINUTES,
  type CreditReservationRequest,
  type ExchangeCreditDetails,
  type ExchangeCreditRow,
} from '#common/sales/exchange';
import { AuditLogService } from '#core/audit/audit-service';
import { queryAll, queryOne, transaction, updateRow } from '#core/database/connection';
import { creditDetails, requireCredit } from './credit-lookup.ts';

/**
 * Reads the credit, checks it and marks it in one transaction, so no other reservation comes
 * between the check and the write. A screen may ask again with its own token: the check lets it
 * through, and the answer is the same.
 */
export function reserveCredit(request: CreditReservationRequest | undefined): ExchangeCreditDetails {
  if (!request || !trimmedText(request.reservationToken)) {
    throw new Error('A replacement bill session is required.');
  }
  const { reservationToken, userId = null } = request;
  return transaction(() => {
    const credit = requireCredit(trimmedText(request.creditNumber));
    requireReservable(credit, reservationToken);
    // A repeat within the hold time leaves the row as it is, so it does not extend the hold. Once
    // the hold has lapsed, the same token or a new one takes it afresh with a new reserved_at.
    if (credit.status === 'ISSUED' || isAbandoned(credit)) {
      changeCredit(credit, { status: 'RESERVED', reservation_token: reservationToken, reserved_at: Date.now() });
    }
    auditCredit(credit, 'EXCHANGE_CREDIT_RESERVED', userId, { reservationToken });
    // The row was read before the change, so its status is set here by hand.
    return creditDetails({ ...credit, status: 'RESERVED' });
  });
}

/** A credit that a stored bill counts on stays with that bill: it is paid with it, or cancelled. */
export function releaseCredit(reservationToken: string, userId: string | null): void {
  transaction(() => {
    // A token without held credits gives an empty list, and the release then does nothing. The
    // unary plus keeps SQLite from using an index on reserved_by_sale_id for this condition.
    const credits = queryAll<ExchangeCreditRow>(
      `SELECT * FROM exchange_credits
       WHERE status = 'RESERVED' AND reservation_token = ? AND +reserved_by_sale_id IS NULL`,
      [reservationToken],
    );
    for (const credit of credits) {
      release(credit, userId, {});
    }
  });
}

export function releaseCreditForSale(saleId: string, userId: string | null): void {
  const credit = findCreditHeldBy(saleId);
  if (credit) {
    release(credit, userId, { saleId });
  }
}

export function findCreditHeldBy(saleId: string): ExchangeCreditRow | undefined {
  return queryOne<ExchangeCreditRow>(
    `SELECT * FROM exchange_credits WHERE reserved_by_sale_id = ? AND status = 'RESERVED'`,
    [saleId],
  );
}

/**
 * The new version is counted from the row passed in, so pass a row just read in the same
 * transaction. Two changes from one stale row would both write the same version.
 */
export function changeCredit(credit: ExchangeCreditRow, changes: Partial<ExchangeCreditRow>): void {
  updateRow('exchange_credits', credit.id, { ...changes, version: credit.version + 1 });
}

export function auditCredit(credit: ExchangeCreditRow, action: string, userId: string | null, details: object): void {
  AuditLogService.getInstance().create({
    entityType: 'EXCHANGE_CREDIT',
    entityId: credit.id,
    action,
    userId,
    newValue: { creditNumber: credit.credit_number, ...details },
  });
}

/**
 * Lets through an ISSUED credit, one held under this same token, and one whose hold has lapsed.
 */
function requireReservable(credit: ExchangeCreditRow, reservationToken: string): void {
  if (credit.status === 'CONSUMED') {
    throw new Error('Exchange credit already used.');
  }
  if (credit.status === 'CANCELLED') {
    throw new Error('Exchange credit is cancelled.');
  }
  if (credit.status === 'RESERVED' && credit.reservation_token !== reservationToken && !isAbandoned(credit)) {
    throw new Error('Exchange credit is currently being used by another sale.');
  }
}

/** A reservation from the future was made under a wrong clock, and must not hold until then. */
function isAbandoned(credit: ExchangeCreditRow): boolean {
  // A missing reserved_at counts as 1970, so such a hold has lapsed long ago.
  const minutes = Math.abs(Date.now() - (credit.reserved_at ?? 0)) / 60_000;
  // A credit bound to a stored bill does not lapse, however old the reservation is.
  return credit.reserved_by_sale_id === null && minutes > CREDIT_HOLD_MINUTES;
}

function release(credit: ExchangeCreditRow, userId: string | null, details: object): void {
  // Token, bill and time go together, so that nothing of the old hold is left on an ISSUED credit.
  // The available amount needs no reset, because reserving does not touch it.
  changeCredit(credit, { status: 'ISSUED', reservation_token: null, reserved_by_sale_id: null, reserved_at: null });
  auditCredit(credit, 'EXCHANGE_CREDIT_RELEASED', userId, details);
}
