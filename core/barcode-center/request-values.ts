export function requiredId(value: unknown, label: string): string {
  if (typeof value !== 'string' || value.trim() === '') {
    throw new Error(`${label} is required.`);
  }
  return value.trim();
}

/** A whole number from 1 up to the limit. */
export function isCount(value: unknown, limit = Infinity): value is number {
  return typeof value === 'number' && Number.isInteger(value) && value >= 1 && value <= limit;
}

export function areAboveZero(...values: unknown[]): boolean {
  return values.every((value) => Number.isFinite(Number(value)) && Number(value) > 0);
}

export function listOrEmpty(value: unknown): unknown[] {
  return Array.isArray(value) ? value : [];
}
