/*
 * Plays a save and the edits around it through the list helpers: `listWithoutSent` forgets what
 * was sent, then `withListChanges` lays the user's list over the stored one.
 */
import { expect, test } from 'vitest';
import { listByKey, listWithoutSent, withListChanges } from './changes';

interface Line {
  id: string;
  quantity: number;
}

const keyOf = ({ id }: Line) => id;

test('lines that were sent added, removed or changed follow what the user made of them afterwards', () => {
  const opened = [
    { id: 'removed', quantity: 1 },
    { id: 'changed', quantity: 1 },
    { id: 'untouched', quantity: 1 },
  ];
  const sent = [
    { id: 'changed', quantity: 7 },
    { id: 'untouched', quantity: 1 },
    { id: 'added', quantity: 1 },
  ];
  // `changed` now keeps only its id, while `removed` and `added` map to {}, so the form decides on
  // them.
  const untouched = listWithoutSent(listByKey(opened, keyOf), sent, keyOf);

  const storedSince = sent.map((line) => (line.id === 'untouched' ? { ...line, quantity: 3 } : line));
  expect(withListChanges(storedSince, untouched, opened, keyOf)).toEqual([
    { id: 'changed', quantity: 1 },
    { id: 'untouched', quantity: 3 },
    { id: 'removed', quantity: 1 },
  ]);
});
