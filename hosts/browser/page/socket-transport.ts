import { PartsReader } from '#common/bridge/answer-in-parts';
import type { PushChannel, Pushes } from '#common/bridge/channels';
import type { PageTransport, Reply } from '#common/bridge/transport';
import { isRecord, parseJson } from '#common/plain-values';
import { type HostMessage, type PageMessage, readPartMessage } from '../page-protocol.ts';

const CONNECTION_LOST = 'The connection to Ormida ERP was lost.';

export interface SocketListener {
  /** Every message that is not the bridge's own. */
  message(message: HostMessage): void;
  closed(): void;
}

/** JSON would turn a left-out last argument into null, which is not the same to a default value. */
function withoutTrailingGaps(args: unknown[]): unknown[] {
  return args.slice(0, args.findLastIndex((argument) => argument !== undefined) + 1);
}

function isGreeting(text: string, countersign: string): boolean {
  const message = parseJson(text);
  return countersign !== '' && isRecord(message) && message['countersign'] === countersign;
}

/**
 * Carries the bridge over a WebSocket. A request is answered or fails; it never waits on a dead connection. Only the
 * first requests wait until one attempt to connect succeeds.
 */
export class SocketTransport implements PageTransport {
  /** Set while the core is known to be at its other end. */
  private socket: WebSocket | undefined;
  private hasOpened = false;
  private readonly waitingToOpen: string[] = [];
  private lastRequestId = 0;
  private readonly pending = new Map<number, PromiseWithResolvers<Reply>>();
  private readonly readers = new Map<number, PartsReader>();
  private readonly subscriptions = new Set<{ channel: string; receiver: (value: never) => void }>();

  connect(socket: WebSocket, countersign: string, listener: SocketListener): void {
    socket.addEventListener('message', ({ data }) => {
      if (this.socket !== socket) {
        if (!isGreeting(data, countersign)) {
          return socket.close();
        }
        this.open(socket);
      }
      const part = readPartMessage(data);
      return part ? this.receivePart(part.id, part.text) : this.receive(JSON.parse(data), listener);
    });
    socket.addEventListener('close', () => {
      this.socket = undefined;
      if (this.hasOpened) {
        this.failRequests();
      }
      listener.closed();
    });
  }

  request(channel: string, args: unknown[]): Promise<Reply> {
    if (!this.socket && this.hasOpened) {
      return Promise.reject(new Error(CONNECTION_LOST));
    }
    const id = ++this.lastRequestId;
    const request = Promise.withResolvers<Reply>();
    this.post({ type: 'request', id, channel, args: withoutTrailingGaps(args) });
    this.pending.set(id, request);
    return request.promise;
  }

  send(channel: string, message: unknown): void {
    this.post({ type: 'send', channel, message });
  }

  subscribe<Channel extends PushChannel>(channel: Channel, receiver: (value: Pushes[Channel]) => void): () => void {
    const subscription = { channel, receiver };
    this.subscriptions.add(subscription);
    return () => void this.subscriptions.delete(subscription);
  }

  post(message: PageMessage): void {
    const text = JSON.stringify(message);
    if (this.socket) {
      this.socket.send(text);
    } else if (!this.hasOpened) {
      this.waitingToOpen.push(text);
    }
  }

  private open(socket: WebSocket): void {
    this.socket = socket;
    this.hasOpened = true;
    this.waitingToOpen.splice(0).forEach((text) => socket.send(text));
  }

  private failRequests(): void {
    this.pending.forEach((request) => request.reject(new Error(CONNECTION_LOST)));
    this.pending.clear();
    this.readers.clear();
  }

  private receive(message: HostMessage, listener: SocketListener): void {
    if (message.type === 'reply') {
      this.settle(message.id, message.reply);
    } else if (message.type === 'reply-end') {
      this.settle(message.id, { ok: true, value: this.readers.get(message.id)?.finish() });
    } else if (message.type === 'push') {
      const receivers = [...this.subscriptions].filter(({ channel }) => channel === message.channel);
      receivers.forEach(({ receiver }) => Reflect.apply(receiver, undefined, [message.value]));
    } else {
      listener.message(message);
    }
  }

  private receivePart(id: number, text: string): void {
    const reader = this.readers.get(id) ?? new PartsReader();
    this.readers.set(id, reader);
    reader.addText(text);
  }

  private settle(id: number, reply: Reply): void {
    this.pending.get(id)?.resolve(reply);
    this.pending.delete(id);
    this.readers.delete(id);
  }
}
