/*
 * Checks the helpers around asynchronous work by settling promises by hand or rejecting them at
 * once. They cover which of two overlapping requests reports back, what a second start yields
 * while the first still runs, and which sentence a failure leaves on show.
 */
import { expect, test } from 'vitest';
import { Busy } from './busy';
import { Feedback } from './feedback';
import { LatestRequest } from './latest-request';

test.each(['resolve', 'reject'] as const)('an overtaken request that comes to %s is dropped', async (outcome) => {
  const latest = new LatestRequest();
  const seen: unknown[] = [];
  const record = (value: unknown) => void seen.push(value);
  const [first, second] = [Promise.withResolvers<string>(), Promise.withResolvers<string>()];
  // Both runs start before either promise settles, so the second takes the higher ticket and the
  // first is already overtaken.
  const runs = [first, second].map(({ promise }) => latest.run(() => promise, record, record));

  first[outcome]('old');
  await runs[0];
  // The overtaken run must not end the waiting: only the holder of the newest ticket sets it to
  // false.
  expect(latest.pending()).toBe(true);
  second.resolve('new');
  await runs[1];

  expect([seen, latest.pending()]).toEqual([['new'], false]);
});

test('work does not start again while it runs, and can after it failed', async () => {
  const busy = new Busy();
  const failing = busy.run(() => Promise.reject(new Error('No.')));
  // Not awaited above, so this call meets a run still in progress and resolves to undefined.
  const ignored = busy.run(async () => 'second');

  await expect(failing).rejects.toThrow('No.');
  expect([await ignored, await busy.run(async () => 'third')]).toEqual([undefined, 'third']);
});

test.each([
  [new Error("Error invoking remote method 'pos:get-sale': Error: Bill was not found."), 'Bill was not found.'],
  [new Error("Error invoking remote method 'products:update': RecordConflictError: Modified."), 'Modified.'],
  [new Error('RecordNotFoundError: SUPPLIER record "7c1e" was not found.'), 'This was deleted elsewhere meanwhile.'],
  [new Error(''), 'Unable to load.'],
  [{ code: 7 }, 'Unable to load.'],
])('the failure %s is shown as "%s"', async (failure, shown) => {
  const feedback = new Feedback();
  expect(await feedback.attempt('Unable to load.', () => Promise.reject(failure))).toBe(false);
  expect(feedback.error()).toBe(shown);
});
