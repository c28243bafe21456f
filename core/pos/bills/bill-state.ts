/*
 * Holds the writes that follow a bill's change of state: the row itself, its sales event and its
 * audit entry. The functions do not call each other in sequence, so the caller decides the order
 * and passes the version that each event is to carry.
 */
import type { BillRow } from '#common/sales/bill';
import { AuditLogService } from '#core/audit/audit-service';
import { insertRow, updateRow } from '#core/database/connection';
import { randomIdNear } from '#core/repositories/row-id';
import { callingComputer } from '../this-computer.ts';

type SalesEventType =
  'SALE_CREATED' | 'SALE_AWAITING_PAYMENT' | 'PAYMENT_COMPLETED' | 'DELIVERY_COMPLETED' | 'SALE_CANCELLED';

/** Who did something to a bill, and on which computer. */
interface Actor {
  userId: string | null;
  deviceId: string | null;
}

/**
 * Its keys are also the only states that updateState accepts, so a new state needs its time column
 * here.
 */
const TIME_COLUMN_OF_STATE = { COMPLETED: 'delivered_at', CANCELLED: 'cancelled_at' } as const;

export function updateState(
  bill: BillRow,
  state: keyof typeof TIME_COLUMN_OF_STATE,
  now: number,
  others: Partial<BillRow> = {},
): void {
  // The caller's extra columns are spread first, so they cannot override the state or its times.
  const changes = { ...others, workflow_status: state, [TIME_COLUMN_OF_STATE[state]]: now, updated_at: now };
  // A bill read at version 3 is written as version 4, and the 3 is handed to updateRow as well.
  updateRow('sales_invoices', bill.id, { ...changes, version: bill.version + 1 }, bill.version);
}

export function recordSalesEvent(
  billId: string,
  eventType: SalesEventType,
  version: number,
  userId: string | null,
  payload: object = {},
): void {
  // Shop and device are those of the computer that acts now, which may differ from the bill's own.
  const { shopId, deviceId } = callingComputer();
  insertRow('sales_events', {
    id: randomIdNear(billId),
    event_type: eventType,
    invoice_id: billId,
    shop_id: shopId,
    source_device_id: deviceId,
    user_id: userId,
    entity_version: version,
    occurred_at: Date.now(),
    payload_json: JSON.stringify(payload),
  });
}

export function auditBill(billId: string, action: string, actor: Actor, newValue: object): void {
  AuditLogService.getInstance().create({ entityType: 'SALES_INVOICE', entityId: billId, action, ...actor, newValue });
}

export function actingHere(userId: string | null): Actor {
  return { userId, deviceId: callingComputer().deviceId };
}

export function requireReturnableCash(cashReturn: number, due: number): void {
  // NaN needs its own test, since both comparisons with it are false and it would pass.
  if (!Number.isFinite(cashReturn) || cashReturn < 0 || cashReturn > due) {
    throw new Error('Return cash must be between zero and the bill payment amount.');
  }
}
