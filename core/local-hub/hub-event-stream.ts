/*
 * Keeps a connection to the Main / Host open and passes the shop's events to one listener. start
 * begins connect, which completes the handshake, reads frames until the stream ends or fails, and
 * then schedules the next try. The attempt field identifies the current connection, so one that
 * settles after stop neither changes the state nor reconnects. Every successful handshake is first
 * announced to the listener as an event made here.
 */
import { randomUUID } from 'node:crypto';
import { text } from 'node:stream/consumers';
import { messageOf } from '#common/failure-text';
import type { ShopInfrastructureConfig } from '#common/network/configuration';
import type { HubConnectionState } from '#common/network/infrastructure-status';
import { log } from '#core/logging/log';
import { type HubAnswer, isSuccess, requireSuccess, sendToHub } from './hub-http.ts';
import { EVENT_SIGNATURE_PREFIX, EVENT_STREAM_PATH, parseLocalEvent, TCP_KEEP_ALIVE_MS } from './hub-protocol.ts';
import type { LocalEventListener } from './local-event-bus.ts';
import { RecentIds } from './recent-ids.ts';

const HANDSHAKE_TIMEOUT_MS = 10_000;
const FIRST_DELAY_MS = 1000;
const LONGEST_DELAY_MS = 30_000;
const DATA_PREFIX = 'data: ';

/** An Additional System's standing connection for the shop's events. It comes back by itself until it is stopped. */
export class HubEventStream {
  state: HubConnectionState = 'DISCONNECTED';
  lastError: string | null = null;

  private readonly config: ShopInfrastructureConfig;
  private readonly onEvent: LocalEventListener;
  /**
   * Outlives single connections, so an event repeated after a reconnect is still recognised.
   */
  private readonly received = new RecentIds();
  private wanted = false;
  private failedAttempts = 0;
  private attempt: AbortController | undefined;
  private reconnectTimer: NodeJS.Timeout | undefined;

  constructor(config: ShopInfrastructureConfig, onEvent: LocalEventListener) {
    this.config = config;
    this.onEvent = onEvent;
  }

  start(): void {
    // A second start while one is in force does nothing, and without a hub secret no connection is
    // tried.
    if (!this.wanted && this.config.hubAuthSecret) {
      this.wanted = true;
      void this.connect();
    }
  }

  stop(): void {
    this.wanted = false;
    this.attempt?.abort();
    // Cleared in the same turn as the abort, so connect finds another value when its wait ends and
    // leaves the state set below alone.
    this.attempt = undefined;
    clearTimeout(this.reconnectTimer);
    this.failedAttempts = 0;
    this.lastError = null;
    this.state = 'DISCONNECTED';
  }

  private async connect(): Promise<void> {
    const attempt = new AbortController();
    this.attempt = attempt;
    // Both endings become a value: null when the Main / Host closed the stream, otherwise the text
    // of the failure.
    const failure = await this.follow(attempt).then(
      () => null,
      (cause: unknown) =>
        attempt.signal.aborted
          ? 'Main / Host connection timed out. Check that the Host is running and reachable.'
          : messageOf(cause, 'Main / Host is unreachable.'),
    );
    // One that proved nothing would stay open at the other end.
    attempt.abort();
    // True after stop, even if start has since begun another attempt.
    if (this.attempt !== attempt) {
      return;
    }
    this.attempt = undefined;
    this.lastError = failure ?? 'Main / Host connection closed. Reconnecting...';
    // Logs the first failure of a series only; the count returns to zero once a connection
    // succeeds.
    if (this.failedAttempts === 0) {
      log.warn('[HubClient] Disconnected', this.lastError);
    }
    this.scheduleReconnect();
  }

  /** Settles when the Main / Host ends the stream. */
  private async follow(attempt: AbortController): Promise<void> {
    const answer = await this.handshake(attempt);
    // Covers an abort that came just as the handshake finished, which would otherwise set the
    // state to CONNECTED after a stop.
    attempt.signal.throwIfAborted();
    const stream = answer.message;
    stream.socket.setKeepAlive(true, TCP_KEEP_ALIVE_MS);
    this.state = 'CONNECTED';
    this.lastError = null;
    this.failedAttempts = 0;
    this.announceConnection();

    let unread = '';
    for await (const piece of stream.setEncoding('utf8')) {
      // Pieces can end in the middle of a frame. After 'data: a\n\nda' the rest 'da' is kept, and
      // a following 'ta: b\n\n' completes 'data: b'.
      const frames = (unread + piece).split('\n\n');
      unread = frames.pop() ?? '';
      frames.forEach((frame) => this.receive(frame, answer));
    }
  }

  private async handshake(attempt: AbortController): Promise<HubAnswer> {
    // Limits the handshake only. The finally below clears it, so a quiet stream is not cut off
    // after ten seconds.
    const timer = setTimeout(() => attempt.abort(), HANDSHAKE_TIMEOUT_MS);
    try {
      const request = { method: 'GET', path: EVENT_STREAM_PATH, body: '' };
      // A connection of its own, because pooled ones have an idle limit and the stream may be silent for hours.
      const answer = await sendToHub(this.config, request, { agent: false, signal: attempt.signal });
      const { message } = answer;
      // A stream's head is signed as an answer without a body.
      requireSuccess(answer, isSuccess(message.statusCode) ? '' : await text(message));
      // Such an answer succeeds but can carry no events, so it is treated as a failure and tried
      // again later.
      if (message.statusCode === 204 || message.headers['content-length'] === '0') {
        message.destroy();
        throw new Error('Main / Host returned an empty event stream.');
      }
      return answer;
    } finally {
      clearTimeout(timer);
    }
  }

  /** Missed events are never sent again, so open queues are told to reload. */
  announceConnection(): void {
    this.onEvent({
      eventId: randomUUID(),
      eventType: 'HUB_RECONNECTED',
      shopId: this.config.shopId,
      sourceDeviceId: this.config.deviceId,
      entityType: 'SALES_INVOICE',
      entityId: '*',
      version: 0,
      sequence: 0,
      occurredAt: Date.now(),
      payload: { connection: 'CONNECTED' },
    });
  }

  private receive(frame: string, { expectSignature }: HubAnswer): void {
    const lines = frame.split('\n');
    const after = (prefix: string) => lines.find((line) => line.startsWith(prefix))?.slice(prefix.length);
    const data = after(DATA_PREFIX);
    // The signature covers the text after the data prefix and is checked before that text is
    // parsed. Frames without data or with a wrong signature are dropped silently.
    if (data === undefined || !expectSignature().add(data).matches(after(EVENT_SIGNATURE_PREFIX))) {
      return;
    }
    const event = parseLocalEvent(JSON.parse(data));
    // The shop is compared first, so events of another shop do not enter the remembered ids.
    if (event?.shopId === this.config.shopId && this.received.remember(event.eventId)) {
      this.onEvent(event);
    }
  }

  private scheduleReconnect(): void {
    // Doubles from 1 second through 2, 4, 8 and 16; the sixth would be 32 and is held at 30.
    const delay = Math.min(LONGEST_DELAY_MS, FIRST_DELAY_MS * 2 ** this.failedAttempts);
    this.failedAttempts += 1;
    this.state = 'RECONNECTING';
    // The timer is kept so that stop can cancel a reconnect that is still waiting.
    this.reconnectTimer = setTimeout(() => void this.connect(), delay);
  }
}
