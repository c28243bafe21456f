import type http from 'node:http';
import { pipeline } from 'node:stream/promises';
import { AnswerInParts } from '#common/bridge/answer-in-parts';
import type { LocalEvent } from '#common/network/local-event';
import { log } from '#core/logging/log';
import { ANSWER_SIGNATURE_HEADER, AnswerSignature } from './answer-signature.ts';
import { EVENT_SIGNATURE_PREFIX, IN_PARTS_HEADER } from './hub-protocol.ts';

/** The Main / Host's answer to one request. A stranger's is not signed: he could try out connection keys on it. */
export class HubReply {
  readonly response: http.ServerResponse;
  private readonly connectionKey: string;
  private provenNonce: string | undefined;

  constructor(response: http.ServerResponse, connectionKey: string) {
    this.response = response;
    this.connectionKey = connectionKey;
  }

  /** The request has shown the connection key. */
  signFor(nonce: string): void {
    this.provenNonce = nonce;
  }

  send(status: number, body: unknown): void {
    if (body instanceof AnswerInParts) {
      return this.sendInParts(status, body);
    }
    const json = Buffer.from(JSON.stringify(body ?? null));
    this.response.writeHead(status, {
      'content-type': 'application/json',
      'content-length': json.length,
      ...this.signatureHeader(status, json),
    });
    this.response.end(json);
  }

  openStream(): void {
    this.response.writeHead(200, {
      'content-type': 'text/event-stream',
      'cache-control': 'no-cache',
      connection: 'keep-alive',
      ...this.signatureHeader(200, ''),
    });
    this.response.write(': connected\n\n');
  }

  sendEvent({ eventId }: LocalEvent, json: string): void {
    const signature = this.signature(200)?.add(json).finish();
    this.response.write(`id: ${eventId}\nevent: ormida\n${EVENT_SIGNATURE_PREFIX}${signature}\ndata: ${json}\n\n`);
  }

  private sendInParts(status: number, { parts }: AnswerInParts): void {
    const { response } = this;
    const signature = this.signature(status);
    async function* signedParts() {
      for await (const part of parts) {
        signature?.add(part);
        yield part;
      }
      response.addTrailers({ [ANSWER_SIGNATURE_HEADER]: signature?.finish() ?? '' });
    }
    response.writeHead(status, {
      'content-type': 'application/json',
      [IN_PARTS_HEADER]: '1',
      trailer: ANSWER_SIGNATURE_HEADER,
    });
    // A failure on the way breaks the connection, so that half an answer is never taken for a whole one.
    pipeline(signedParts, response).catch((failure) => log.info('[Hub] An answer was cut short.', failure));
  }

  private signatureHeader(status: number, body: string | Uint8Array): Record<string, string> {
    const signature = this.signature(status);
    return signature ? { [ANSWER_SIGNATURE_HEADER]: signature.add(body).finish() } : {};
  }

  private signature(status: number): AnswerSignature | undefined {
    return this.provenNonce === undefined
      ? undefined
      : new AnswerSignature(this.connectionKey, this.provenNonce, status);
  }
}
