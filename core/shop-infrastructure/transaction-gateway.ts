import type { LocalEvent } from '#common/network/local-event';
import type { LocalEventBus } from '#core/local-hub/local-event-bus';
import type { LocalHubClient } from '#core/local-hub/local-hub-client';

/** Hands an event to the whole shop, by whichever way this computer's mode has. */
export interface TransactionGateway {
  dispatch(event: LocalEvent): Promise<unknown>;
}

export class LocalTransactionGateway implements TransactionGateway {
  private readonly events: LocalEventBus;

  constructor(events: LocalEventBus) {
    this.events = events;
  }

  async dispatch(event: LocalEvent): Promise<unknown> {
    return this.events.publish(event);
  }
}

export class HubTransactionGateway implements TransactionGateway {
  private readonly client: LocalHubClient;

  constructor(client: LocalHubClient) {
    this.client = client;
  }

  dispatch(event: LocalEvent): Promise<unknown> {
    return this.client.publish(event);
  }
}
