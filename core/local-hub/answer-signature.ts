import { createHmac } from 'node:crypto';
import { isSameSignature } from './request-signing.ts';

/** In an answer's head or, when it travels in parts, at its end. */
export const ANSWER_SIGNATURE_HEADER = 'x-ormida-answer-signature';

/** Shows that an answer belongs to one request, is whole, and comes from a computer that holds the connection key. */
export class AnswerSignature {
  private readonly hash;

  constructor(connectionKey: string, nonce: string, status: number) {
    // A request's signature begins with a shop's id, so neither can stand in for the other.
    this.hash = createHmac('sha256', connectionKey).update(`ANSWER\n${nonce}\n${status}\n`);
  }

  add(part: string | Uint8Array): this {
    this.hash.update(part);
    return this;
  }

  finish(): string {
    return this.hash.digest('hex');
  }

  /** Ends it too. */
  matches(received: unknown): boolean {
    return isSameSignature(String(received), this.finish());
  }
}
