import type { PushChannel, Pushes } from './channels.ts';

/** A failure travels as an answer, so that its text does not depend on how a transport carries errors. */
export type Reply = { ok: true; value: unknown } | { ok: false; failure: string };

/** What a host gives the page to reach the core. It is never exposed to the screens. */
export interface PageTransport {
  request(channel: string, args: unknown[]): Promise<Reply>;
  send(channel: string, message: unknown): void;
  subscribe<Channel extends PushChannel>(channel: Channel, receiver: (value: Pushes[Channel]) => void): () => void;
}

/**
 * Copies a value as JSON carries it. A transport that could carry more (NaN, dates, members that are undefined) sends
 * this copy, so that the core and the screens see the same values under every host.
 */
export function overTheWire<Value>(value: Value): Value {
  return value === undefined ? value : JSON.parse(JSON.stringify(value));
}
