import { randomBytes } from 'node:crypto';

/** An id in the form of those that SQL itself makes: 32 hexadecimal characters. */
export function newHexId(): string {
  return randomBytes(16).toString('hex');
}
