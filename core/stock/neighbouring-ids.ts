import { randomUUID } from 'node:crypto';

const SHARED_DIGITS = 4;

/**
 * A random UUID that begins like the given one, and so sorts next to it. A unit's rows stand in eight indexes by id.
 * With ids spread evenly, a receipt of a thousand units rewrites thousands of index pages; with neighbours, a few.
 */
export function randomIdNear(id: string): string {
  return id.slice(0, SHARED_DIGITS) + randomUUID().slice(SHARED_DIGITS);
}
