/** Something that happened in the shop, as it travels to every counter and every window. */
export interface LocalEvent {
  eventId: string;
  eventType: string;
  shopId: string;
  /** The computer on whose behalf the operation ran. */
  sourceDeviceId: string;
  entityType: string;
  /** May be empty. "*" stands for every entity of the type. */
  entityId: string;
  version: number;
  /** The publishing computer's running number; not an order of the whole shop. */
  sequence: number;
  occurredAt: number;
  payload: Record<string, unknown>;
}
