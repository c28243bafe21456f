import { z } from 'zod';
import type { LocalEvent } from '#common/network/local-event';

/** From version 3 on, every answer and event is signed. */
export const LOCAL_HUB_PROTOCOL_VERSION = 3;
export const LOCAL_HUB_BUSINESS_DOMAINS = ['products', 'masters', 'suppliers', 'purchases'];

export const HEALTH_PATH = '/local/health';
export const EVENT_STREAM_PATH = '/local/events/stream';
export const PUBLISH_PATH = '/local/events/publish';

/** How a counter asks for an operation. An older Main / Host, which could not sign its answer, carries out only a POST. */
export const OPERATION_METHOD = 'PUT';

/** Marks an answer that is long enough to be passed on while it arrives. It is JSON like any other. */
export const IN_PARTS_HEADER = 'x-ormida-in-parts';

/** The line of a stream's frame that holds the signature of its data. */
export const EVENT_SIGNATURE_PREFIX = 'signature: ';

/** Lets the operating system notice a computer that lost its power or its cable without closing a connection. */
export const TCP_KEEP_ALIVE_MS = 15_000;

const localEventShape = z.looseObject({
  // The id has a line of its own in a stream frame.
  eventId: z.string().regex(/^[^\r\n]+$/),
  eventType: z.string(),
  shopId: z.string(),
  sourceDeviceId: z.string(),
  entityType: z.string(),
  entityId: z.string(),
  version: z.number(),
  sequence: z.number(),
  occurredAt: z.number(),
  payload: z.record(z.string(), z.unknown()),
});

export function parseLocalEvent(value: unknown): LocalEvent | undefined {
  return localEventShape.safeParse(value).data;
}
