// Readers for values of unknown shape: requests, stored JSON and answers from the network.

export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** The value's text form without surrounding blanks; empty for null and undefined. */
export function trimmedText(value: unknown): string {
  return String(value ?? '').trim();
}

/** Like `trimmedText`, with null for an empty text. */
export function optionalText(value: unknown): string | null {
  return trimmedText(value) || null;
}

/** The value read as a number; the fallback when it is absent or not a finite number. */
export function finiteNumber(value: unknown, fallback = 0): number {
  const number = Number(value ?? Number.NaN);
  return Number.isFinite(number) ? number : fallback;
}

/** A whole number from 1 up to the limit. */
export function isCount(value: unknown, limit = Infinity): value is number {
  return typeof value === 'number' && Number.isInteger(value) && value >= 1 && value <= limit;
}

export function listOrEmpty(value: unknown): unknown[] {
  return Array.isArray(value) ? value : [];
}

/** Undefined when the text is absent or is not JSON. */
export function parseJson(text: string | null | undefined): unknown {
  try {
    return JSON.parse(text ?? '');
  } catch {
    return undefined;
  }
}

export function isOneOf<const Choice>(choices: readonly Choice[], value: unknown): value is Choice {
  return choices.some((choice) => choice === value);
}

export function clamp(value: number, lowest: number, highest: number): number {
  return Math.min(highest, Math.max(lowest, value));
}

export function sum<Item>(items: readonly Item[], amountOf: (item: Item) => number): number {
  return items.reduce((total, item) => total + amountOf(item), 0);
}

const naturalOrder = new Intl.Collator('en', { numeric: true, sensitivity: 'base' });

/** Orders names as people do: without regard to case, and "Size 9" before "Size 10". */
export function compareText(first: string, second: string): number {
  return naturalOrder.compare(first, second);
}
