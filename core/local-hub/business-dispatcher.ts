/*
 * Carries out a request that another computer sent to this one. The path selects an action, the
 * body's members go through that action's readers, and the action runs on behalf of the calling
 * device. Only after it succeeds are the sales event published and the follow-up work started, so
 * a failing action causes neither.
 */
import { ErpUserControlSyncService } from '#core/erp-login/erp-user-control-sync-service';
import { log } from '#core/logging/log';
import { onBehalfOf } from '#core/pos/this-computer';
import { LocalHubHttpError } from './hub-failure.ts';
import type { LocalEventBus } from './local-event-bus.ts';
import type { HubCaller, HubRequest } from './request-signing.ts';
import { requestObject } from './routes/member-readers.ts';
import { type AnyAction, findAction } from './routes/route-table.ts';
import { publishSalesEvent } from './sales-events.ts';

/** In these areas an unknown action is explained. Elsewhere it is a bare "not found". */
const EXPLAINED_PATH = /^\/local\/(masters|suppliers|purchases)\/[a-z-]+$/;

export interface HubSurroundings {
  events: LocalEventBus;
  onBusinessChange(): void;
}

/** Runs an Additional System's request on this computer's database. Undefined when the path names no action. */
export async function dispatchHubBusinessData(
  request: HubRequest,
  caller: HubCaller,
  surroundings: HubSurroundings,
): Promise<{ result: unknown } | undefined> {
  const action = findAction(request.path);
  if (!action && !EXPLAINED_PATH.test(request.path)) {
    return undefined;
  }
  // An empty body counts as an empty object, so actions without arguments need none.
  const body = requestObject(JSON.parse(request.body || '{}'));
  if (!action) {
    const message = 'This LAN operation is not supported. Update both computers to the same Ormida build.';
    throw new LocalHubHttpError(404, 'NOT_FOUND', message);
  }

  const members = readMembers(action, body);
  // An action's runRouted takes precedence over run where it has one.
  const result: unknown = await onBehalfOf(caller.deviceId, () =>
    Reflect.apply(action.runRouted ?? action.run, undefined, [members]),
  );
  if (action.event) {
    publishSalesEvent(surroundings.events, action.event, result, { ...caller, routed: true });
  }
  if (action.afterRouted === 'BUSINESS_SYNC') {
    notifyBusinessChange(surroundings);
  } else if (action.afterRouted === 'LOGIN_EXCHANGE') {
    // Not awaited, so the answer does not wait for this exchange.
    void ErpUserControlSyncService.getInstance().sync('EMPLOYEE_CHANGE');
  }
  return { result };
}

function readMembers({ reads = {} }: AnyAction, body: Record<string, unknown>): Record<string, unknown> {
  // Each listed member is read even when the body lacks it; its reader then receives undefined.
  const members = Object.entries(reads).map(([member, read]) => [member, read?.(body[member])]);
  // Read values replace the raw ones. With a reader for id alone, { id: 5, note: 'x' } keeps note
  // as sent.
  return { ...body, ...Object.fromEntries(members) };
}

function notifyBusinessChange(surroundings: HubSurroundings): void {
  // The action has already run by now, so a failing notification is logged and does not turn its
  // answer into an error.
  try {
    surroundings.onBusinessChange();
  } catch (failure) {
    log.warn('[Hub] Background sync notification failed.', failure);
  }
}
