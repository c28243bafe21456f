/*
 * Listens for the shop's other computers, runs their signed requests and passes local events on to
 * them. A request is first verified by the intake, then its caller is noted as a terminal, and it
 * either becomes an event stream or gets one JSON answer; a failure on the way ends in refuse.
 * Events travel from the bus through broadcast to every open stream. The field running ties this
 * together: it is set only once the port listens and cleared first on a stop, and requests still
 * under way look at it to learn that the hub has stopped.
 */
import { once } from 'node:events';
import http from 'node:http';
import type { Socket } from 'node:net';
import type { ShopInfrastructureConfig } from '#common/network/configuration';
import type { HubMode } from '#common/network/infrastructure-status';
import type { LocalEvent } from '#common/network/local-event';
import { log } from '#core/logging/log';
import { dispatchHubBusinessData, type HubSurroundings } from './business-dispatcher.ts';
import { LocalHubDiscoveryResponder } from './hub-discovery.ts';
import { invalidInput, localHubFailure } from './hub-failure.ts';
import {
  EVENT_STREAM_PATH,
  HEALTH_PATH,
  LOCAL_HUB_BUSINESS_DOMAINS,
  LOCAL_HUB_PROTOCOL_VERSION,
  OPERATION_METHOD,
  parseLocalEvent,
  PUBLISH_PATH,
  TCP_KEEP_ALIVE_MS,
} from './hub-protocol.ts';
import { HubReply } from './hub-reply.ts';
import { RequestIntake } from './request-intake.ts';
import type { HubCaller, HubRequest } from './request-signing.ts';
import { requestObject } from './routes/member-readers.ts';

const IDLE_CONNECTION_MS = 65_000;
/** How long a stop waits for answers that are under way. */
const STOP_GRACE_MS = 3000;

/**
 * Kept per device id, not per connection: a device with several connections has one entry.
 */
interface Terminal {
  deviceId: string;
  terminalRole: string;
  connectedAt: number;
  lastSeenAt: number;
}

interface JsonAnswer {
  status: number;
  body: unknown;
}

/** The Main / Host's end of the shop network: it runs the other computers' requests and streams events to them. */
export class LocalHubServer {
  private readonly config: ShopInfrastructureConfig;
  private readonly surroundings: HubSurroundings;
  private readonly discovery = new LocalHubDiscoveryResponder();
  /**
   * A reply is in here from the opening of its stream until its connection closes or fails, or the
   * hub stops.
   */
  private readonly streams = new Set<HubReply>();
  /**
   * Filled by verified requests and emptied only by a stop, so its size counts the devices seen
   * since the start, not those connected now.
   */
  private readonly terminals = new Map<string, Terminal>();
  private running: { server: http.Server; port: number; unsubscribe(): void } | undefined;

  constructor(config: ShopInfrastructureConfig, surroundings: HubSurroundings) {
    this.config = config;
    this.surroundings = surroundings;
  }

  /** Nothing else is set up until the port listens, so a failed start leaves nothing behind. */
  async start(): Promise<void> {
    const { shopId, hubAuthSecret, hubPort } = this.config;
    if (!hubAuthSecret) {
      throw new Error('Local Hub authentication secret is not configured.');
    }
    if (this.running) {
      return;
    }
    const server = http.createServer({
      noDelay: true,
      keepAlive: true,
      keepAliveInitialDelay: TCP_KEEP_ALIVE_MS,
      keepAliveTimeout: IDLE_CONNECTION_MS,
    });
    // Has to exist before the server listens: it starts its clock on the listening event and must
    // see the first connection. Its own request listener also runs before the one below.
    const intake = new RequestIntake(server, shopId, hubAuthSecret);
    server.on('request', (incoming, response) => {
      const reply = new HubReply(response, hubAuthSecret);
      // The emitter ignores a returned promise, so without this catch a refused request would
      // become an unhandled rejection and its caller would get no answer.
      this.handle(incoming, reply, intake).catch((failure) => this.refuse(reply, failure));
    });
    // Rejects if an error comes first, for example when the port is taken. It listens on every
    // IPv4 interface, whatever hubHost says.
    await once(server.listen(hubPort, '0.0.0.0'), 'listening');
    // From here on nobody awaits the server, and an error event without a listener would throw.
    server.on('error', (failure) => log.error('[Hub] Server error', failure));

    const address = server.address();
    // With a configured port of 0 the system picks one, and only the bound address knows it.
    // Discovery must announce this port, not the configured one.
    const port = typeof address === 'object' && address ? address.port : hubPort;
    this.running = { server, port, unsubscribe: this.surroundings.events.subscribe((event) => this.broadcast(event)) };
    this.discovery.start(shopId, hubAuthSecret, port);
    log.info('[Hub] Running', { port, shopId });
  }

  async stop(): Promise<void> {
    if (!this.running) {
      return;
    }
    const { server, unsubscribe } = this.running;
    // Cleared before anything is awaited, so a second stop returns at once and answers still under
    // way close their connections.
    this.running = undefined;
    this.discovery.stop();
    unsubscribe();
    // An event stream does not end by itself, so the close below would otherwise wait for the full
    // grace period.
    this.streams.forEach(({ response }) => response.end());
    this.streams.clear();

    const impatience = setTimeout(() => server.closeAllConnections(), STOP_GRACE_MS);
    // Closing also ends the connections that are only being kept alive.
    await once(server.close(), 'close');
    clearTimeout(impatience);
    this.terminals.clear();
    log.info('[Hub] Stopped');
  }

  status(): { mode: HubMode; port: number; connectedTerminals: number } {
    return {
      mode: this.running ? 'RUNNING' : 'STOPPED',
      port: this.running?.port ?? 0,
      connectedTerminals: this.terminals.size,
    };
  }

  private async handle(incoming: http.IncomingMessage, reply: HubReply, intake: RequestIntake): Promise<void> {
    // The reply learns the nonce only once the caller has shown the key, so refusals before that
    // go out unsigned.
    const { request, caller } = await intake.receive(incoming, (nonce) => reply.signFor(nonce));
    if (!this.running) {
      // The body arrived after the stop. The database may be closed, or no longer the shop's.
      reply.response.destroy();
      return;
    }
    // Comes after the verification, so a stranger cannot add entries to the terminals.
    this.register(caller);
    if (request.path === EVENT_STREAM_PATH) {
      this.openStream(reply);
    } else {
      this.send(reply, await this.answer(request, caller, incoming.socket));
    }
  }

  private async answer(request: HubRequest, caller: HubCaller, socket: Socket): Promise<JsonAnswer> {
    const description = this.describe(request.path, socket);
    if (description) {
      return { status: 200, body: description };
    }
    if (request.method === OPERATION_METHOD || request.method === 'POST') {
      if (request.path === PUBLISH_PATH) {
        return { status: 202, body: this.publish(request, caller) };
      }
      const outcome = await dispatchHubBusinessData(request, caller, this.surroundings);
      // The result is wrapped, so an operation that returns null still counts as found and is
      // answered with 200 and null.
      if (outcome) {
        return { status: 200, body: outcome.result };
      }
    }
    return { status: 404, body: { error: 'NOT_FOUND' } };
  }

  /** What the hub says about itself, whatever the method. */
  private describe(path: string, { localAddress, localPort }: Socket): object | undefined {
    const { shopId, deviceId, operationMode, hubDeviceId } = this.config;
    switch (path) {
      case HEALTH_PATH:
        return {
          ok: true,
          address: localAddress,
          port: localPort,
          shopId,
          deviceId,
          role: 'HUB',
          protocolVersion: LOCAL_HUB_PROTOCOL_VERSION,
          businessDomains: LOCAL_HUB_BUSINESS_DOMAINS,
        };
      case '/local/shop':
        return { shopId };
      case '/local/config':
        return { operationMode, hubDeviceId, hubPort: this.status().port };
      case '/local/terminals':
        return [...this.terminals.values()];
      default:
        return undefined;
    }
  }

  private register({ deviceId, terminalRole }: HubCaller): void {
    const lastSeenAt = Date.now();
    // A known device keeps its first time: seen at 1000 and again at 5000, it has connectedAt 1000
    // and lastSeenAt 5000.
    const connectedAt = this.terminals.get(deviceId)?.connectedAt ?? lastSeenAt;
    this.terminals.set(deviceId, { deviceId, terminalRole, connectedAt, lastSeenAt });
  }

  private publish(request: HubRequest, caller: HubCaller): { accepted: boolean; eventId: string } {
    const body = requestObject(JSON.parse(request.body || '{}'));
    // A caller may publish only for this shop and under the device id it signed with. An empty
    // body is read as {} and fails here too.
    if (body['shopId'] !== this.config.shopId || body['sourceDeviceId'] !== caller.deviceId) {
      throw new Error('INVALID_EVENT_IDENTITY');
    }
    const event = parseLocalEvent(body);
    if (!event) {
      throw invalidInput();
    }
    // False means that the bus did not take the event, as with a repeated id; the caller still
    // gets a 202.
    return { accepted: this.surroundings.events.publish(event), eventId: event.eventId };
  }

  private openStream(reply: HubReply): void {
    reply.openStream();
    const forget = () => this.streams.delete(reply);
    reply.response.on('close', forget).on('error', forget);
    this.streams.add(reply);
  }

  private broadcast(event: LocalEvent): void {
    // Serialised once for all streams rather than once for each.
    const json = JSON.stringify(event);
    this.streams.forEach((stream) => stream.sendEvent(event, json));
  }

  private refuse(reply: HubReply, failure: unknown): void {
    const { response } = reply;
    // The status is already on the wire, as with an open stream, so all that is left is to end the
    // response.
    if (response.headersSent) {
      response.end();
      return;
    }
    const { status, code, message } = localHubFailure(failure);
    if (status === 401) {
      response.setHeader('WWW-Authenticate', 'Ormida-HMAC realm="Local Hub"');
    }
    this.send(reply, { status, body: { error: message, code, message } });
  }

  private send(reply: HubReply, { status, body }: JsonAnswer): void {
    // An answer that finishes during a stop must not leave its connection alive, or the server's
    // close would wait for it.
    if (!this.running) {
      reply.response.setHeader('connection', 'close');
    }
    reply.send(status, body);
  }
}
