import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { localMidnight } from '#common/local-date';
import { type FilterState, hasFilters, historyFilter, readFilterState } from './history-filters';

// A Sunday that ends a month, early enough to be Saturday in UTC.
beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'], now: new Date('2027-01-31T01:00:00') }));
afterEach(() => void vi.useRealTimers());

test.each<[Partial<FilterState>, string, string]>([
  [{}, '2027-01-31', '2027-02-01'],
  [{ datePreset: 'YESTERDAY' }, '2027-01-30', '2027-01-31'],
  [{ datePreset: 'WEEK' }, '2027-01-25', '2027-02-01'],
  [{ datePreset: 'MONTH' }, '2027-01-01', '2027-02-01'],
  [{ datePreset: 'DATE', selectedDate: '2026-12-31' }, '2026-12-31', '2027-01-01'],
  [{ datePreset: 'CUSTOM', customFrom: '2027-01-05', customTo: '2027-01-09' }, '2027-01-05', '2027-01-10'],
  [{ datePreset: 'CUSTOM', customFrom: '2027-01-05', customTo: '' }, '2027-01-05', '2027-01-06'],
  [{ datePreset: 'CUSTOM', customFrom: '', customTo: '' }, '2027-01-31', '2027-02-01'],
])('%j lists from %s until before %s', (changes, start, end) => {
  const filter = historyFilter({ ...readFilterState(), ...changes });
  expect(filter).toMatchObject({ start: localMidnight(start), end: localMidnight(end) });
});

test('filters come back from their text, and what is unreadable takes its default', () => {
  const chosen: FilterState = { ...readFilterState(), gstRate: 0, customTo: '' };
  expect(readFilterState(JSON.stringify(chosen))).toEqual(chosen);
  expect(hasFilters(chosen)).toBe(true);

  for (const text of ['{', 'null', '{"datePreset":"DECADE","search":7,"minAmount":"5","discountedOnly":"yes"}']) {
    expect(readFilterState(text)).toEqual(readFilterState());
  }
  expect(hasFilters({ ...readFilterState(), search: ' ', customFrom: '2020-01-01' })).toBe(false);
});
