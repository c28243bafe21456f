import { randomBytes, randomUUID } from 'node:crypto';

/** An id in the form of those that SQL itself makes: 32 hexadecimal characters. */
export function newHexId(): string {
  return randomBytes(16).toString('hex');
}

/**
 * A random UUID that begins with the same four digits as the given id, and so sorts next to it. For rows that are
 * written together: with ids spread evenly, each of them would rewrite a page of its own in every index by id.
 */
export function randomIdNear(id: string): string {
  const sharedDigits = /^[0-9a-f]{4}/.exec(id)?.[0] ?? '';
  return sharedDigits + randomUUID().slice(sharedDigits.length);
}
