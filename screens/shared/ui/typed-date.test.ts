import { expect, test } from 'vitest';
import { readTypedDate } from './typed-date';

test.each([
  ['5/3/2026', '2026-03-05'],
  ['05/03/26', '2026-03-05'],
  [' 05-03-2026 ', '2026-03-05'],
  ['5.3.26', '2026-03-05'],
  ['5 3 2026', '2026-03-05'],
  ['050326', '2026-03-05'],
  ['2026-03-05', '2026-03-05'],
  ['29/02/2028', '2028-02-29'],
  ['29/02/2026', undefined],
  ['3/25/2026', undefined],
  ['5/3', undefined],
  ['5/3/202', undefined],
  ['', undefined],
])('%j is read as %s', (text, date) => {
  expect(readTypedDate(text)).toBe(date);
});
