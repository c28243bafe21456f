/**
 * Tests values after conversion to numbers: '12' passes, while 0, null, NaN and Infinity fail.
 */
export function areAboveZero(...values: unknown[]): boolean {
  return values.every((value) => Number.isFinite(Number(value)) && Number(value) > 0);
}
