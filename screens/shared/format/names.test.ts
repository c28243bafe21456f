import { expect, test } from 'vitest';
import { namedFirst } from './names';

test('a list begins with the name that was typed, and goes on with those that begin like it', () => {
  const names = ['Chanderi Saree', 'Big Hand-Towel', 'Hand Kerchief', 'Hand'];
  const found = namedFirst(
    names.map((productName) => ({ productName })),
    'hand',
  );
  expect(found.map(({ productName }) => productName)).toEqual(names.toReversed());
});
