/*
 * Tests the sync routes together with the log behind them. Pushes go through the route as the
 * enrolled computer, while most pulls call pullChanges directly on the same database, with a page
 * size of the test's choosing. Expected pages are written as lists of entity ids, which makes the
 * order of serving visible.
 */
import { randomUUID } from 'node:crypto';
import { beforeEach, expect, it } from 'vitest';
import { SYNC_PATHS, type SyncRow } from '#common/sync/sync-exchange';
import { useCloud } from '#tests/support/cloud';
import { enrolHostDevice } from '../devices.ts';
import type { Enrolment } from '../provisioning-file.ts';
import { pullChanges } from './pull.ts';

const cloud = useCloud();
let computer: Enrolment;

beforeEach(() => {
  computer = cloud.enrol();
});

/**
 * Null columns make a deletion. Otherwise `columns` is spread after the id and can override it,
 * which is how a mislabelled row is made.
 */
function change(table: string, entityId: string, columns: SyncRow | null = {}) {
  return {
    id: randomUUID(),
    entityType: table.toUpperCase(),
    entityId,
    operation: columns ? 'CREATE' : 'DELETE',
    version: 1,
    payload: columns ? { table, data: { id: entityId, ...columns } } : { table, id: entityId, deleted: true },
  };
}

const push = async (...changes: object[]) => (await cloud.post(computer, SYNC_PATHS.push, { changes })).body;

function pull(cursor: string | null, limit = 200) {
  const page = pullChanges(cloud.database, cursor, limit);
  // A deletion is shown as its id with a leading minus.
  return { ...page, ids: page.changes.map(({ entityId, payload }) => (payload.deleted ? `-${entityId}` : entityId)) };
}

it('lets nobody empty a separate service, not even the computer that it was once embedded in', async () => {
  await push(change('masters', 'kept'));
  const formerHost = enrolHostDevice(cloud.database, 'Main', cloud.url);
  expect((await cloud.post(formerHost, SYNC_PATHS.empty)).status).toBe(403);
  // The row is still served, so the refused request deleted nothing.
  expect(pull(null).ids).toEqual(['kept']);
});

it('takes an entry once, rejects a bad one alone, and hides nothing once acknowledged', async () => {
  const good = change('masters', 'm');
  const unknown = change('employees', 'e');
  const mislabelled = change('masters', 'n', { id: 'm' });
  await push(good);
  // `good` is sent for the second time and acknowledged again.
  expect(await push(unknown, good, mislabelled)).toMatchObject({
    acknowledgedIds: [good.id],
    rejected: [
      { id: unknown.id, code: 'UNSUPPORTED_ENTITY' },
      { id: mislabelled.id, code: 'INVALID_CHANGE' },
    ],
  });

  await cloud.post(computer, SYNC_PATHS.acknowledge, { eventIds: [good.id] });
  // With a limit of 1, `hasMore` is false only if there is no second row to serve, so neither
  // rejected change was logged.
  expect((await cloud.post(computer, SYNC_PATHS.pull, { cursor: null, limit: 1 })).body).toMatchObject({
    changes: [{ eventId: good.id, source: computer.deviceId, entityType: 'MASTERS' }],
    hasMore: false,
  });
});

it.each([
  ['an equal version', { updated_at: 500, version: 2 }, 'second'],
  ['an overtaken copy', { updated_at: 400, version: 1 }, 'first'],
  ['a later write under a clock that was set back', { updated_at: 400, version: 3 }, 'second'],
  ['a deletion that carries only a small counter', null, undefined],
])('keeps the right state after %s', async (_case, columns, name) => {
  await push(change('masters', 'm', { name: 'first', updated_at: 500, version: 2 }));
  const second = change('masters', 'm', columns && { ...columns, name: 'second' });
  // Even the overtaken copy is acknowledged, although the log drops it.
  expect(await push(second)).toMatchObject({ acknowledgedIds: [second.id] });
  // The round of a null cursor leaves out deletions, so after one there is no first change and the
  // name is undefined.
  expect(pull(null).changes[0]?.payload.data?.['name']).toBe(name);
});

it('serves parents first and skips nothing that is pushed between two pages', async () => {
  // The child goes first, as sequence 1, and its parent follows as 2, yet the pages below give 'p'
  // before 's'.
  await push(change('product_skus', 's'), change('products', 'p'), change('masters', 'm'));
  // Events 4 and 5 cancel out for a first pull: 5 supersedes 4, and the deletion steps are
  // skipped.
  await push(change('suppliers', 'gone'), change('suppliers', 'gone', null));
  const first = pull(null, 1);
  // The open round ends at 5. These deletions are events 6 and 7, so the second page still serves
  // both rows as live, and the round after it brings their deletions.
  await push(change('products', 'p', null), change('product_skus', 's', null));
  await push(change('products', 'p2'), change('masters', 'm2'));
  const second = pull(first.nextCursor);
  const third = pull(second.nextCursor);

  expect([first, second, third, pull(third.nextCursor)]).toMatchObject([
    { ids: ['m'], hasMore: true },
    { ids: ['p', 's'], hasMore: true },
    { ids: ['-s', '-p', 'm2', 'p2'], hasMore: false },
    { ids: [], hasMore: false, nextCursor: third.nextCursor },
  ]);
});

it('starts over for a cursor that it did not issue, or issued for a log that it has lost', async () => {
  await push(change('masters', 'lost'));
  // Sealed with the id of event 1. Once the log is emptied, 'm' becomes event 1 under another id,
  // and the seal no longer matches.
  const outdated = pull(null).nextCursor;
  cloud.database.exec('DELETE FROM sync_events');
  await push(change('masters', 'm'), change('masters', 'gone', null));

  const altered = pull(null).nextCursor.replace(/^\d+/, '1');
  for (const cursor of [outdated, altered, '999']) {
    // All three cursors fall back to the start of the log. Unlike a null cursor, they also get the
    // deletions, since their bearer may hold rows that are gone.
    expect(pull(cursor).ids).toEqual(['-gone', 'm']);
  }
});
