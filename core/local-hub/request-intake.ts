import type http from 'node:http';
import { UnverifiedConnections } from '#common/network/unverified-connections';
import { type HubCaller, type HubRequest, HubRequestAuthenticator } from './request-signing.ts';

/** Room for the largest that a screen sends: an attachment, or a stocktake with half a million differences. */
const MAX_BODY_BYTES = 64 * 1024 * 1024;
const MAX_UNPROVEN_BODY_BYTES = 1024 * 1024;

/** Reads and verifies a server's requests. Anyone on the network can reach it, so it holds little for a stranger. */
export class RequestIntake {
  private readonly authenticator: HubRequestAuthenticator;
  private readonly unverified = new UnverifiedConnections();

  constructor(server: http.Server, shopId: string, connectionKey: string) {
    this.authenticator = new HubRequestAuthenticator(shopId, connectionKey);
    server.on('connection', (socket) => this.unverified.admit(socket));
    server.on('request', ({ socket }) => this.unverified.charge(socket));
    server.once('listening', () => {
      const clock = setInterval(() => this.unverified.tick(), 1000);
      server.once('close', () => clearInterval(clock));
    });
  }

  /** Reports the request's nonce as soon as its caller has shown the connection key. */
  async receive(
    incoming: http.IncomingMessage,
    onProven: (nonce: string) => void,
  ): Promise<{ request: HubRequest; caller: HubCaller }> {
    const [path = ''] = (incoming.url ?? '').split('?');
    const head = { method: incoming.method ?? 'GET', path };
    const { isProven, nonce, verify } = this.authenticator.admit(head, incoming.headersDistinct);
    const trust = () => {
      this.unverified.trust(incoming.socket);
      onProven(nonce);
    };
    if (isProven) {
      trust();
    }
    const body = await this.readBody(incoming, isProven ? MAX_BODY_BYTES : MAX_UNPROVEN_BODY_BYTES);
    const caller = verify(body);
    trust();
    return { request: { ...head, body }, caller };
  }

  /** An oversized body is read to its end and thrown away: a caller that is cut off would never see the refusal. */
  private async readBody(incoming: http.IncomingMessage, maxBytes: number): Promise<string> {
    const { socket } = incoming;
    const chunks: Buffer[] = [];
    let size = 0;
    for await (const chunk of incoming as AsyncIterable<Buffer>) {
      size += chunk.length;
      if (size <= maxBytes) {
        chunks.push(chunk);
        this.unverified.charge(socket, chunk.length);
      }
    }
    if (size > maxBytes) {
      throw new Error('PAYLOAD_TOO_LARGE');
    }
    return Buffer.concat(chunks).toString('utf8');
  }
}
