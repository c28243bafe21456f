/*
 * Records that the goods of a paid bill were handed over. In one transaction completeDelivery
 * looks for a delivery stored under the key or for the bill, and if it finds one, answers with
 * that and writes nothing. Otherwise it inserts the delivery, moves the bill to COMPLETED and
 * writes the event and the audit entry, all with the same time or version.
 */
import { randomUUID } from 'node:crypto';
import { trimmedText } from '#common/plain-values';
import type { DeliveryRequest, DeliveryResult } from '#common/sales/bill-requests';
import { insertRow, queryOne, transaction } from '#core/database/connection';
import { saleRow } from '#core/sale-records/bill-records';
import { callingComputer } from '../this-computer.ts';
import { actingHere, auditBill, recordSalesEvent, updateState } from './bill-state.ts';

type Delivery = Pick<DeliveryResult, 'saleId' | 'invoiceNumber' | 'completedAt'>;

/** Hands over a paid bill of an older database. A bill paid today was handed over at payment and answers a repeat. */
export function completeDelivery(request: DeliveryRequest): DeliveryResult {
  // The trimmed text only decides whether the key is blank; the key is looked up and stored as it
  // was sent.
  if (!trimmedText(request?.idempotencyKey)) {
    throw new Error('Delivery idempotency key is required.');
  }
  const { saleId, idempotencyKey, userId = null } = request;
  return transaction(() => {
    // The second lookup finds a bill that was delivered under another key, so a repeat with a new
    // key still gets the first completedAt.
    const earlier = findDelivery('idempotency_key', idempotencyKey) ?? findDelivery('invoice_id', saleRow(saleId).id);
    if (earlier) {
      return { ...earlier, status: 'COMPLETED', duplicate: true };
    }
    const bill = saleRow(saleId);
    // A COMPLETED bill reaches this check only if it has no delivery row, as one with a row was
    // answered above.
    if (bill.workflow_status !== 'PAID' && bill.workflow_status !== 'READY_FOR_DELIVERY') {
      throw new Error(
        bill.workflow_status === 'COMPLETED' ? 'Already Delivered' : 'Only a paid bill can be delivered.',
      );
    }
    const completedAt = Date.now();
    insertDelivery(bill.id, idempotencyKey, userId, completedAt);
    updateState(bill, 'COMPLETED', completedAt);
    recordSalesEvent(bill.id, 'DELIVERY_COMPLETED', bill.version + 1, userId);
    auditBill(bill.id, 'UPDATE', actingHere(userId), { event: 'DELIVERY_COMPLETED', completedAt });
    return { saleId: bill.id, invoiceNumber: bill.invoice_number, status: 'COMPLETED', completedAt, duplicate: false };
  });
}

export function insertDelivery(billId: string, idempotencyKey: string, userId: string | null, now: number): void {
  const { shopId, deviceId } = callingComputer();
  insertRow('sales_deliveries', {
    id: randomUUID(),
    invoice_id: billId,
    idempotency_key: idempotencyKey,
    status: 'COMPLETED',
    shop_id: shopId,
    device_id: deviceId,
    user_id: userId,
    completed_at: now,
    version: 1,
  });
}

/**
 * A placeholder cannot stand for a column, so its name is written into the SQL and the type limits
 * it to two literals. The value is bound.
 */
function findDelivery(column: 'idempotency_key' | 'invoice_id', value: string): Delivery | undefined {
  return queryOne<Delivery>(
    `SELECT bill.id AS saleId, bill.invoice_number AS invoiceNumber, delivery.completed_at AS completedAt
     FROM sales_deliveries delivery
     JOIN sales_invoices bill ON bill.id = delivery.invoice_id
     WHERE delivery.${column} = ?`,
    [value],
  );
}
