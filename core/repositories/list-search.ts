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
