import { expect, test } from 'vitest';
import { readTypedNumber } from './typed-number';

test.each([
  ['Rs. 250', '250'],
  ['Rs.250', '250'],
  ['250/-', '250'],
  ['₹ 1,23,456.50\r\n', '123456.50'],
  ['1,234', '1234'],
  ['.5', '.5'],
  ['-12', '-12'],
  ['18 %', '18'],
  ['250,50', undefined],
  ['250 300', undefined],
  ['M-40', undefined],
  ['/-', undefined],
])('%j is read as %s', (text, digits) => {
  expect(readTypedNumber(text)).toBe(digits);
});
