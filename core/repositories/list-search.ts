import { trimmedText } from '#common/plain-values';

const DEFAULT_LIMIT = 100;
const MAX_LIMIT = 500;

/** A LIKE pattern for "contains", or null without a query. "%" and "_" in the query stay wildcards on purpose. */
export function containsPattern(query: unknown): string | null {
  const text = trimmedText(query);
  return text ? `%${text}%` : null;
}

export function listLimit(limit: number | undefined): number {
  return limit !== undefined && Number.isInteger(limit) && limit >= 1 ? Math.min(limit, MAX_LIMIT) : DEFAULT_LIMIT;
}

/** A long list may end before what begins as it was typed, and for a whole name no further letter would lead there. */
export function withNamed<Row extends { id: string }>(found: Row[], named: Row[], limit: number): Row[] {
  const foundIds = new Set(found.map(({ id }) => id));
  if (named.every(({ id }) => foundIds.has(id))) {
    return found;
  }
  const namedIds = new Set(named.map(({ id }) => id));
  return [...found.filter(({ id }) => !namedIds.has(id)).slice(0, limit - named.length), ...named];
}
