import { isRecord, parseJson } from '#common/plain-values';

export type JsonObject = Record<string, unknown>;

export function objectOrEmpty(value: unknown): JsonObject {
  return isRecord(value) ? value : {};
}

/** Text that is not a JSON object counts as an empty one. */
export function storedObject(text: string): JsonObject {
  return objectOrEmpty(parseJson(text));
}

/** Text that is not a JSON list counts as an empty one. */
export function storedTexts(text: string): string[] {
  const value = parseJson(text);
  return Array.isArray(value) ? value.filter((entry) => typeof entry === 'string') : [];
}

export function withoutKeys(object: JsonObject, keys: string[]): JsonObject {
  return Object.fromEntries(Object.entries(object).filter(([key]) => !keys.includes(key)));
}
