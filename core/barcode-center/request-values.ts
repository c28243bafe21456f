export function requiredId(value: unknown, label: string): string {
  if (typeof value !== 'string' || value.trim() === '') {
    throw new Error(`${label} is required.`);
  }
  return value.trim();
}

export function areAboveZero(...values: unknown[]): boolean {
  return values.every((value) => Number.isFinite(Number(value)) && Number(value) > 0);
}
