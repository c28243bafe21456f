/*
 * Pins the rounding at its edges: a price already ending in 9, fractions, and input that is not a
 * positive finite number.
 */
import { expect, test } from 'vitest';
import { proposeSellingPrice, roundToNine } from './round-to-nine.ts';

test.each([
  [101, 109],
  [109, 109],
  [109.01, 119],
  [110, 119],
  [0.2, 9],
  [0, 0],
  [-5, 0],
  [NaN, 0],
  [Infinity, 0],
])('%d rounds to %d', (value, price) => {
  expect(roundToNine(value)).toBe(price);
});

test('floating-point noise does not raise a price by ten', () => {
  // The product is 99.00000000000001, which would round up to 100 and so become 109.
  expect(90 * 1.1).toBeGreaterThan(99);
  expect(proposeSellingPrice(90, 10)).toBe(99);
});
