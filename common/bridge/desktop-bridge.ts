import type { RestoreProgress } from '../database/maintenance.ts';
import { messageOf, withoutTransportPrefix } from '../failure-text.ts';
import type { LocalEvent } from '../network/local-event.ts';
import type { RuntimeLogInput } from '../runtime-log.ts';
import { type DesktopApi, type GroupName, IPC_CHANNELS, LOG_WRITE_CHANNEL } from './channels.ts';
import { sendRequest } from './long-texts.ts';
import { type DeveloperConsole, tracePendingLabels } from './pending-label-trace.ts';
import type { PageTransport } from './transport.ts';

/** The page's own. This folder is compiled without the DOM's names. */
declare const console: DeveloperConsole;

/** A group as the page sees it: the same members, answering later. */
export type Remote<Api> = {
  [Member in keyof Api]: Api[Member] extends (...args: infer Args) => infer Answer
    ? (...args: Args) => Promise<Answer>
    : never;
};

export type Subscription<Value> = (listener: (value: Value) => void) => () => void;

type PosGroup = Omit<Remote<DesktopApi['pos']>, 'releaseExchangeCredit'> & {
  releaseExchangeCredit(token: string, userId?: string | null): Promise<{ released: true }>;
  onSalesEvent: Subscription<LocalEvent>;
};

/** The page global `ormidaDesktop`: all that the screens see of the core. */
export type DesktopBridge = { [Group in Exclude<GroupName, 'pos'>]: Remote<DesktopApi[Group]> } & {
  database: { onRestoreProgress: Subscription<RestoreProgress> };
  pos: PosGroup;
  logs: { write(input: RuntimeLogInput): void };
};

type Invoke = (channel: string, args: unknown[]) => Promise<unknown>;

/** The one place where untyped messages become the typed members of a group. */
function requestGroup<Group extends GroupName>(group: Group, invoke: Invoke): Remote<DesktopApi[Group]> {
  const members = Object.entries<string>(IPC_CHANNELS[group]).map(([member, channel]) => [
    member,
    (...args: unknown[]) => invoke(channel, args),
  ]);
  return Object.fromEntries(members);
}

export function createDesktopBridge(transport: PageTransport, developerConsole = console): DesktopBridge {
  const writeLog = (input: RuntimeLogInput): void => {
    try {
      transport.send(LOG_WRITE_CHANNEL, input);
    } catch {
      // A log that cannot be written must not change what the caller sees.
    }
  };

  const logFailure = (channel: string, text: string, failure: unknown): void => {
    const stack = failure instanceof Error ? failure.stack : undefined;
    writeLog({ level: 'ERROR', source: 'RENDERER', module: 'Desktop IPC', message: `${channel}: ${text}`, stack });
  };

  const invokePlain: Invoke = async (channel, args) => {
    const reply = await sendRequest(transport, channel, args);
    if (!reply.ok) {
      throw new Error(reply.failure);
    }
    return reply.value;
  };

  /** Fails with the transport's own text. */
  const invokeLogged: Invoke = (channel, args) =>
    invokePlain(channel, args).catch((failure: unknown) => {
      logFailure(channel, messageOf(failure), failure);
      throw failure;
    });

  /** Fails with the core's sentence alone. */
  const invokeDesktop: Invoke = (channel, args) =>
    invokePlain(channel, args.slice(0, 1)).catch((failure: unknown) => {
      const rawText = messageOf(failure);
      const cleanText = withoutTransportPrefix(rawText);
      logFailure(channel, cleanText || rawText, failure);
      throw new Error(cleanText || 'The desktop operation failed.');
    });

  const pos = requestGroup('pos', invokeLogged);
  const billWorkflow = requestGroup('pos', invokeDesktop);
  const labels = requestGroup('barcodeCenter', invokeLogged);

  return {
    activation: requestGroup('activation', invokeLogged),
    cloudSync: requestGroup('cloudSync', invokeLogged),
    accessControl: requestGroup('accessControl', invokeDesktop),
    employee: requestGroup('employee', invokeDesktop),
    templates: requestGroup('templates', invokeDesktop),
    database: {
      ...requestGroup('database', invokeDesktop),
      onRestoreProgress: (listener) => transport.subscribe('database:restore-progress', listener),
    },
    identity: requestGroup('identity', invokeLogged),
    shopProfile: requestGroup('shopProfile', invokeLogged),
    masters: requestGroup('masters', invokeLogged),
    suppliers: requestGroup('suppliers', invokeLogged),
    aiPurchase: requestGroup('aiPurchase', invokeLogged),
    purchases: requestGroup('purchases', invokeLogged),
    inventory: requestGroup('inventory', invokeLogged),
    expenses: requestGroup('expenses', invokeLogged),
    pos: {
      ...pos,
      salesHistory: (input) => pos.salesHistory(input ?? ''),
      createBill: billWorkflow.createBill,
      paymentQueue: billWorkflow.paymentQueue,
      deliveryQueue: billWorkflow.deliveryQueue,
      getSale: billWorkflow.getSale,
      recordPayment: billWorkflow.recordPayment,
      completeDelivery: billWorkflow.completeDelivery,
      lookupExchangeSale: billWorkflow.lookupExchangeSale,
      confirmExchange: billWorkflow.confirmExchange,
      lookupExchangeCredit: billWorkflow.lookupExchangeCredit,
      reserveExchangeCredit: billWorkflow.reserveExchangeCredit,
      releaseExchangeCredit: (token, userId) =>
        billWorkflow.releaseExchangeCredit({ reservationToken: token, userId: userId ?? null }),
      onSalesEvent: (listener) => transport.subscribe('pos:sales-event', listener),
    },
    products: requestGroup('products', invokeLogged),
    barcodeCenter: {
      ...labels,
      async getPendingLabels() {
        const answer = await labels.getPendingLabels();
        tracePendingLabels(answer, developerConsole);
        return answer;
      },
    },
    application: requestGroup('application', invokeLogged),
    logs: { ...requestGroup('logs', invokePlain), write: writeLog },
  };
}

/** What a host places in the page before the screens start. */
export function pageGlobals(bridge: DesktopBridge): Record<string, unknown> {
  return { ormidaDesktop: bridge, barcodeCenter: bridge.barcodeCenter };
}
