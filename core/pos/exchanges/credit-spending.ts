// The steps that a bill takes with its credit. Each runs in the transaction of the bill's creation or payment.
import type { BillRow } from '#common/sales/bill';
import type { BillCreationRequest } from '#common/sales/bill-requests';
import { CREDIT_NOT_RESERVED } from '#common/sales/exchange';
import { exchangeSettlement } from '#common/sales/exchange-settlement';
import { execute } from '#core/database/connection';
import { payCustomer } from '../cash/cash-movements.ts';
import { findCredit } from './credit-lookup.ts';
import { auditCredit, changeCredit, findCreditHeldBy } from './credit-reservation.ts';

type CreditClaim = Pick<BillCreationRequest, 'exchangeCreditId' | 'exchangeReservationToken'>;

/** The amount that the claimed credit takes off the bill, which is always all of it. 0 without a claim. */
export function bindReservedCredit(claim: CreditClaim, grandTotal: number): number {
  if (!claim.exchangeCreditId) {
    return 0;
  }
  // A restore or an erase can take the credit away under an open bill.
  const credit = findCredit(String(claim.exchangeCreditId));
  if (credit?.status !== 'RESERVED' || credit.reservation_token !== claim.exchangeReservationToken) {
    throw new Error(CREDIT_NOT_RESERVED);
  }
  if (!Number.isFinite(grandTotal) || grandTotal < 0) {
    throw new Error('Replacement total is invalid.');
  }
  return credit.amount;
}

/** Only a reservation that no bill holds yet can be attached, so one reservation never pays two bills. */
export function attachReservedCreditToSale(claim: CreditClaim, saleId: string): void {
  if (!claim.exchangeCreditId) {
    return;
  }
  const attached = execute(
    `UPDATE exchange_credits SET reserved_by_sale_id = ?, version = version + 1
     WHERE id = ? AND status = 'RESERVED' AND reservation_token = ? AND reserved_by_sale_id IS NULL`,
    [saleId, claim.exchangeCreditId, claim.exchangeReservationToken ?? null],
  );
  if (attached !== 1) {
    throw new Error('Exchange credit could not be attached to this bill.');
  }
}

/** Spends the bill's credit, and pays out in cash whatever the bill leaves of it. */
export function consumeCreditForSale(bill: BillRow, userId: string | null): void {
  if (!bill.exchange_credit_id) {
    return;
  }
  const credit = findCreditHeldBy(bill.id);
  if (credit?.id !== bill.exchange_credit_id) {
    throw new Error(CREDIT_NOT_RESERVED);
  }
  const { cashReturn } = exchangeSettlement(bill.grand_total, credit.amount);
  if (cashReturn > 0) {
    const notes = `Unused exchange credit ${credit.credit_number} · sale ${bill.id}`;
    payCustomer(
      { reasonName: 'Unused exchange credit refund', amount: cashReturn, notes, userId },
      'Open the POS cash shift before returning unused exchange credit.',
    );
  }
  const now = Date.now();
  changeCredit(credit, { status: 'CONSUMED', available_amount: 0, consumed_by_sale_id: bill.id, consumed_at: now });
  execute(`UPDATE exchanges SET status = 'CONSUMED', completed_at = ?, version = version + 1 WHERE id = ?`, [
    now,
    credit.exchange_id,
  ]);
  auditCredit(credit, 'EXCHANGE_CREDIT_CONSUMED', userId, { saleId: bill.id });
}
