/*
 * Builds local bus events from the results of sales and exchange operations, and recognises such
 * events by their entity type. The operation's result arrives with an unknown shape, so the id,
 * version and status are picked out one by one, each with its own answer for a missing value.
 */
import { randomUUID } from 'node:crypto';
import type { LocalEvent } from '#common/network/local-event';
import { finiteNumber, isRecord } from '#common/plain-values';
import type { LocalEventBus } from './local-event-bus.ts';

const SALES_ENTITY_TYPES = ['SALES_INVOICE', 'EXCHANGE', 'EXCHANGE_CREDIT'];

export interface SalesEventKind {
  type: string;
  /** Replaces the usual entity type when another computer asked for the operation. */
  routedEntityType?: string;
}

interface EventOrigin {
  shopId: string;
  deviceId: string;
  routed: boolean;
}

export function isSalesEvent(event: LocalEvent): boolean {
  return SALES_ENTITY_TYPES.includes(event.entityType);
}

export function publishSalesEvent(
  bus: LocalEventBus,
  kind: SalesEventKind,
  result: unknown,
  origin: EventOrigin,
): void {
  // A result that is no record still gives an event, with an empty entity id and an empty payload.
  const { exchangeId, creditId, saleId, invoiceId, version, status } = isRecord(result) ? result : {};
  // The prefix also covers a type such as EXCHANGE_CREDIT, which becomes EXCHANGE here. Another
  // entity type comes only from routedEntityType.
  const usualEntityType = kind.type.startsWith('EXCHANGE') ? 'EXCHANGE' : 'SALES_INVOICE';
  bus.publish({
    eventId: randomUUID(),
    eventType: kind.type,
    shopId: origin.shopId,
    sourceDeviceId: origin.deviceId,
    entityType: (origin.routed && kind.routedEntityType) || usualEntityType,
    entityId: String(exchangeId ?? creditId ?? saleId ?? invoiceId ?? ''),
    version: finiteNumber(version, 1),
    sequence: bus.nextSequence(),
    occurredAt: Date.now(),
    payload: status === undefined ? {} : { status },
  });
}
