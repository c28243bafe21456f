/*
 * Turns goods of an earlier bill into a stored exchange with a credit of its own, or pays their
 * value out in cash. One transaction covers the whole path: look up the request's key, check the
 * bill and the chosen goods, store the exchange, take the goods back, pay any cash, issue the
 * credit, then store the key and the audit entries. The exchange row made early on is handed from
 * step to step, and the settlement type in it decides between cash and credit. A request whose key
 * is already stored skips all the writing and gets its answer rebuilt from the stored rows.
 */
import { randomUUID } from 'node:crypto';
import { roundMoney } from '#common/money';
import { isRecord, sum, trimmedText } from '#common/plain-values';
import type { BillRow } from '#common/sales/bill';
import type { ExchangeConfirmationRequest, ExchangeResult, ExchangeRow } from '#common/sales/exchange';
import { AuditLogService } from '#core/audit/audit-service';
import { insertRow, queryOne, transaction } from '#core/database/connection';
import { IdentityService } from '#core/identity/identity-service';
import { findBill } from '#core/sale-records/bill-records';
import { payCustomer } from '../cash/cash-movements.ts';
import { callingComputer } from '../this-computer.ts';
import { selectedGoods, takeBack } from './returned-goods.ts';

interface ConfirmedExchange extends ExchangeRow {
  credit_id: string;
}

/** Takes sold goods back for store credit or cash. A repeated key answers the first exchange. */
export function confirmExchange(request: ExchangeConfirmationRequest): ExchangeResult {
  // The request itself may be missing, which ends in the same error as a blank key.
  const key = trimmedText(request?.idempotencyKey);
  if (!key) {
    throw new Error('Exchange idempotency key is required.');
  }
  return transaction(() => {
    // The key is looked up and stored in the same transaction as the exchange. A confirmation that
    // fails part way thus leaves no key behind, and the screen can send the same one again.
    const earlier = findConfirmedExchange(key);
    if (earlier) {
      return exchangeResult(earlier, true);
    }
    const exchange = makeExchange(request);
    insertRow('exchange_command_keys', { idempotency_key: key, exchange_id: exchange.id, created_at: Date.now() });
    auditExchange(exchange);
    return exchangeResult(exchange, false);
  });
}

function findConfirmedExchange(key: string): ConfirmedExchange | undefined {
  // The inner join on the credit loses no exchange, since a cash refund gets a credit row too.
  return queryOne<ConfirmedExchange>(
    `SELECT exchange.*, credit.id AS credit_id
     FROM exchange_command_keys command
     JOIN exchanges exchange ON exchange.id = command.exchange_id
     JOIN exchange_credits credit ON credit.exchange_id = exchange.id
     WHERE command.idempotency_key = ?`,
    [key],
  );
}

/**
 * All checks on the bill, the items and their total come before the first write.
 */
function makeExchange(request: ExchangeConfirmationRequest): ConfirmedExchange {
  const sale = findBill(trimmedText(request.originalSaleId));
  if (!sale) {
    throw new Error('Original sale was not found.');
  }
  if (!Array.isArray(request.items) || request.items.length === 0 || !request.items.every(isRecord)) {
    throw new Error('Select at least one eligible item.');
  }
  const goods = selectedGoods(sale, request.items);
  // Goods that are worth nothing in sum are refused, so no exchange or credit of zero is stored.
  const total = roundMoney(sum(goods, (returned) => returned.value));
  if (total <= 0) {
    throw new Error('The selected items have no exchangeable value.');
  }
  // The exchange is stored before the goods are taken back, because taking back works from its
  // row.
  const exchange = insertExchange(sale, request, total);
  for (const returned of goods) {
    takeBack(exchange, returned);
  }
  if (isCashRefund(exchange)) {
    const notes = `Cash refund ${exchange.exchange_number}`;
    payCustomer({ reasonName: 'Customer exchange refund', amount: total, notes, userId: exchange.created_by_user_id });
  }
  // The credit id is added only to the returned object. It is no column of the exchange row that
  // was inserted.
  return { ...exchange, credit_id: issueCredit(exchange) };
}

function insertExchange(sale: BillRow, request: ExchangeConfirmationRequest, total: number): ExchangeRow {
  const now = Date.now();
  const { shopId, deviceId } = callingComputer();
  // Cash has to be asked for by its exact name. Any other settlement type, or none, gives store
  // credit.
  const inCash = request.settlementType === 'CASH_REFUND';
  const exchange: ExchangeRow = {
    id: randomUUID(),
    exchange_number: IdentityService.getInstance().generate('EXCHANGE').formattedValue,
    shop_id: shopId,
    original_sale_id: sale.id,
    original_invoice_number: sale.invoice_number,
    status: inCash ? 'CONSUMED' : 'CREDIT_ISSUED',
    settlement_type: inCash ? 'CASH_REFUND' : 'STORE_CREDIT',
    total_credit_amount: total,
    created_by_user_id: request.userId ?? null,
    created_by_device_id: deviceId,
    created_at: now,
    completed_at: now,
    // Version 1 is the draft, which is never stored.
    version: 2,
  };
  insertRow('exchanges', exchange);
  return exchange;
}

/** Every exchange has a credit. That of a cash refund is used up from the start. */
function issueCredit(exchange: ExchangeRow): string {
  const id = randomUUID();
  const refunded = isCashRefund(exchange);
  // The credit takes the number of its exchange. The result relies on this when it gives the
  // exchange number as the credit number.
  insertRow('exchange_credits', {
    id,
    credit_number: exchange.exchange_number,
    exchange_id: exchange.id,
    shop_id: exchange.shop_id,
    original_sale_id: exchange.original_sale_id,
    amount: exchange.total_credit_amount,
    available_amount: refunded ? 0 : exchange.total_credit_amount,
    status: refunded ? 'CONSUMED' : 'ISSUED',
    issued_at: exchange.created_at,
    consumed_at: refunded ? exchange.created_at : null,
    version: 1,
  });
  return id;
}

/**
 * Writes two entries, one for the exchange and one for its credit, so that the history of either
 * can be followed by its own id. A repeated request does not get here.
 */
function auditExchange(exchange: ConfirmedExchange): void {
  const audit = AuditLogService.getInstance();
  const actor = { userId: exchange.created_by_user_id, deviceId: exchange.created_by_device_id };
  const { exchange_number: exchangeNumber, total_credit_amount: total } = exchange;
  audit.create({
    ...actor,
    entityType: 'EXCHANGE',
    entityId: exchange.id,
    action: 'EXCHANGE_CONFIRMED',
    newValue: { exchangeNumber, originalSaleId: exchange.original_sale_id, total },
  });
  audit.create({
    ...actor,
    entityType: 'EXCHANGE_CREDIT',
    entityId: exchange.credit_id,
    action: isCashRefund(exchange) ? 'EXCHANGE_CASH_REFUNDED' : 'EXCHANGE_CREDIT_ISSUED',
    newValue: { exchangeNumber, total },
  });
}

/**
 * The status follows from how the exchange was settled, not from its present state. A repeat sent
 * after the credit was spent therefore still answers CREDIT_ISSUED, with duplicate set.
 */
function exchangeResult(exchange: ConfirmedExchange, duplicate: boolean): ExchangeResult {
  return {
    exchangeId: exchange.id,
    exchangeNumber: exchange.exchange_number,
    creditId: exchange.credit_id,
    creditNumber: exchange.exchange_number,
    originalSaleId: exchange.original_sale_id,
    amount: exchange.total_credit_amount,
    settlementType: exchange.settlement_type,
    status: isCashRefund(exchange) ? 'REFUNDED' : 'CREDIT_ISSUED',
    duplicate,
  };
}

/**
 * Asks the settlement type because the status cannot tell: an exchange for store credit also
 * becomes CONSUMED once its credit is spent.
 */
function isCashRefund(exchange: ExchangeRow): boolean {
  return exchange.settlement_type === 'CASH_REFUND';
}
