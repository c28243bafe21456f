import { expect, it } from 'vitest';
import { resolveStockPrice } from './stock-price.ts';

it.each([
  [149, 129, 149],
  [0, 129, 0],
  [null, 129, 129],
  [undefined, 129, 129],
  ['', 129, 129],
  [-5, 129, 129],
  ['dear', 129, 129],
  [null, null, 0],
])('prices a snapshot of %j with fallback %j at %j', (snapshot, fallback, price) => {
  expect(resolveStockPrice(snapshot, fallback)).toBe(price);
});
