import http from 'node:http';
import { text } from 'node:stream/consumers';
import { AnswerInParts } from '#common/bridge/answer-in-parts';
import type { ShopInfrastructureConfig } from '#common/network/configuration';
import type { HubConnectionState } from '#common/network/infrastructure-status';
import type { LocalEvent } from '#common/network/local-event';
import { finiteNumber, isRecord, optionalText } from '#common/plain-values';
import { ANSWER_SIGNATURE_HEADER } from './answer-signature.ts';
import { HubEventStream } from './hub-event-stream.ts';
import { type HubAnswer, OLDER_HOST, requireSuccess, sendToHub } from './hub-http.ts';
import {
  HEALTH_PATH,
  IN_PARTS_HEADER,
  LOCAL_HUB_BUSINESS_DOMAINS,
  LOCAL_HUB_PROTOCOL_VERSION,
  OPERATION_METHOD,
  PUBLISH_PATH,
} from './hub-protocol.ts';
import type { LocalEventListener } from './local-event-bus.ts';
import type { HubRequest } from './request-signing.ts';
import { type ActionOf, type AnswerOf, type BodyOf, type RouteArea, routePath } from './routes/route-table.ts';

const HEALTH_TIMEOUT_MS = 8000;
const REQUEST_TIMEOUT_MS = 30_000;
/** Shorter than the server's limit, so that no request is sent on a connection that the server is closing. */
const IDLE_CONNECTION_MS = 30_000;
const RECHECK_MS = 3000;
/** Far fewer than the server lets wait for their verification, so that a burst of requests is no flood to it. */
const MOST_CONNECTIONS = 32;

const CHECK_FIRST = 'For a save or confirmation, check the Main / Host list before retrying';
const UNREACHABLE = 'Cannot reach Main / Host. Check the Host app, LAN address and firewall.';
const UNREACHABLE_ON_OPERATION = `${UNREACHABLE} ${CHECK_FIRST}; the operation may already have completed.`;
const TIMED_OUT = `Main / Host request timed out. Reopen the screen. ${CHECK_FIRST}; it may already have completed.`;
const INTERRUPTED = `Computer mode changed during the request. Reopen the screen. ${CHECK_FIRST}; it may already have completed.`;

/** An Additional System's end of the shop network. It never repeats a request: a lost answer may hide a sale. */
export class LocalHubClient {
  private readonly config: ShopInfrastructureConfig;
  private readonly stream: HubEventStream;
  private readonly agent = new http.Agent({
    keepAlive: true,
    timeout: IDLE_CONNECTION_MS,
    maxSockets: MOST_CONNECTIONS,
  });
  private readonly inFlight = new Set<AbortController>();
  private recheckTimer: NodeJS.Timeout | undefined;
  private stopped = false;

  constructor(config: ShopInfrastructureConfig, onEvent: LocalEventListener = () => {}) {
    this.config = config;
    this.stream = new HubEventStream(config, onEvent);
  }

  start(): void {
    this.stopped = false;
    this.stream.start();
  }

  stop(): void {
    this.stopped = true;
    clearTimeout(this.recheckTimer);
    this.stream.stop();
    this.inFlight.forEach((request) => request.abort(new Error(INTERRUPTED)));
    this.agent.destroy();
  }

  status(): HubConnectionState {
    return this.stream.state;
  }

  connectionError(): string | null {
    return this.stream.lastError;
  }

  post<Area extends RouteArea, Action extends ActionOf<Area>>(
    area: Area,
    action: Action,
    body: BodyOf<Area, Action>,
  ): Promise<AnswerOf<Area, Action>> {
    return this.operate(routePath(area, action), body ?? {});
  }

  publish(event: LocalEvent): Promise<{ accepted: boolean; eventId: string }> {
    return this.operate(PUBLISH_PATH, event);
  }

  /** Makes sure that the other end is this shop's Main / Host, another computer, and speaks this protocol. */
  async testConnection(
    unreachable = UNREACHABLE,
  ): Promise<{ deviceId: string | null; address: string | null; port: number }> {
    const question = { method: 'GET', path: HEALTH_PATH, body: '' };
    const health = await this.request<unknown>(question, HEALTH_TIMEOUT_MS, unreachable);
    const { ok, address, port, role, shopId, deviceId, protocolVersion, businessDomains } = isRecord(health)
      ? health
      : {};
    if (ok !== true || role !== 'HUB' || shopId !== this.config.shopId) {
      throw new Error('Main / Host health check failed for this shop. Check the Host address.');
    }
    if (deviceId === this.config.deviceId) {
      throw new Error(
        'This connection points to the same installation. Use the address and key of a different Main / Host computer.',
      );
    }
    const servesEveryDomain =
      Array.isArray(businessDomains) && LOCAL_HUB_BUSINESS_DOMAINS.every((domain) => businessDomains.includes(domain));
    if (finiteNumber(protocolVersion) < LOCAL_HUB_PROTOCOL_VERSION || !servesEveryDomain) {
      throw new Error(OLDER_HOST);
    }
    return { deviceId: optionalText(deviceId), address: optionalText(address), port: finiteNumber(port) };
  }

  /** While the Main / Host is closed, another account of its computer could listen at its port, and read the PINs. */
  private async operate<Answer>(path: string, body: object): Promise<Answer> {
    if (this.stream.state !== 'CONNECTED') {
      await this.testConnection(UNREACHABLE_ON_OPERATION);
    }
    const operation = { method: OPERATION_METHOD, path, body: JSON.stringify(body) };
    return this.request(operation, REQUEST_TIMEOUT_MS, UNREACHABLE_ON_OPERATION);
  }

  private async request<Answer>(request: HubRequest, timeoutMs: number, unreachable: string): Promise<Answer> {
    if (this.stopped) {
      throw new Error('Computer mode changed. Reopen this screen before continuing.');
    }
    const controller = new AbortController();
    const { signal } = controller;
    const timer = setTimeout(() => controller.abort(new Error(TIMED_OUT)), timeoutMs);
    this.inFlight.add(controller);
    const end = () => {
      clearTimeout(timer);
      this.inFlight.delete(controller);
    };
    const fail = (failure: unknown): never => {
      end();
      this.recheck();
      signal.throwIfAborted();
      throw new Error(unreachable, { cause: failure });
    };
    const answer = await sendToHub(this.config, request, { agent: this.agent, signal }).catch(fail);
    answer.message.once('close', end);
    if (answer.message.headers[IN_PARTS_HEADER]) {
      // It may take long on a slow network, and is late only when nothing more arrives.
      return new AnswerInParts(partsOf(answer, fail, () => timer.refresh())) as Answer;
    }
    const body = await text(answer.message).catch(fail);
    requireSuccess(answer, body);
    return JSON.parse(body || 'null');
  }

  /**
   * A request can fail while the stream holds. Then no reconnection tells the screens to read again, so this does, as
   * soon as the Main / Host answers.
   */
  private recheck(): void {
    clearTimeout(this.recheckTimer);
    if (!this.stopped && this.stream.state === 'CONNECTED') {
      this.recheckTimer = setTimeout(
        () =>
          void this.testConnection().then(
            () => this.stream.announceConnection(),
            () => undefined,
          ),
        RECHECK_MS,
      );
    }
  }
}

/** Passed on as they arrive. What proves them comes last, and without it the whole answer fails. */
async function* partsOf(
  { message, expectSignature }: HubAnswer,
  fail: (failure: unknown) => never,
  onPart: () => unknown,
) {
  const signature = expectSignature();
  try {
    for await (const part of message as AsyncIterable<Buffer>) {
      onPart();
      signature.add(part);
      yield part;
    }
  } catch (failure) {
    fail(failure);
  }
  if (!signature.matches(message.trailers[ANSWER_SIGNATURE_HEADER])) {
    throw new Error(OLDER_HOST);
  }
}
