import type { LocalEvent } from '#common/network/local-event';
import type { LocalEventBus } from '#core/local-hub/local-event-bus';
import type { LocalHubClient } from '#core/local-hub/local-hub-client';

/** Hands an event to the whole shop, by whichever way this computer's mode has. */
export interface TransactionGateway {
  dispatch(event: LocalEvent): Promise<unknown>;
}

export function localTransactionGateway(events: LocalEventBus): TransactionGateway {
  return { dispatch: async (event) => events.publish(event) };
}

export function hubTransactionGateway(client: LocalHubClient): TransactionGateway {
  return { dispatch: (event) => client.publish(event) };
}
