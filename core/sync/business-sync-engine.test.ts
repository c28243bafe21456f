/*
 * Runs the engine through whole cycles and checks its status, the outbox and the requests that
 * reach the cloud. In the first group a link stands between engine and service, and `fateOf`
 * decides for each request whether it is delivered, lost or answered by the test itself. Each test
 * there starts with ten changes waiting, which is where the expected counts come from. The later
 * tests build the engine, the outbox or the adapter directly. Where waiting times matter the clock
 * is frozen or faked, so that they can be checked to the millisecond.
 */
import fs from 'node:fs/promises';
import Sqlite from 'better-sqlite3';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { DAY_MS } from '#common/local-date';
import { execute, getDatabase, queryAll, queryValue } from '#core/database/connection';
import { aSupplier } from '#tests/support/catalogue';
import { useCloud } from '#tests/support/cloud';
import { freezeClock, moveClock } from '#tests/support/sales';
import { useShop } from '#tests/support/shop';
import { aPulledChange, startSync, useFaultyLink } from '#tests/support/sync';
import { BusinessSyncEngine } from './business-sync-engine.ts';
import { HostedBusinessCloudAdapter } from './hosted-business-cloud-adapter.ts';
import { MockBusinessCloudAdapter } from './mock-business-cloud-adapter.ts';
import { SyncOutboxService } from './sync-outbox-service.ts';

useShop();
const cloud = useCloud();
const link = useFaultyLink(cloud);

const UNAVAILABLE = 'Business cloud is temporarily unavailable.';
const NOT_CONFIGURED = 'Business cloud configuration is unavailable for this shop.';

const answer = (body: object, status = 200) => ({ status, body: JSON.stringify(body) });

describe('against the service', () => {
  let engine: BusinessSyncEngine;

  beforeEach(async () => {
    vi.spyOn(console, 'warn').mockImplementation(() => undefined);
    engine = await startSync(cloud.enrol(), link.url);
  });

  // Each row gives the answer, the resulting error and the number of failed changes. A 503, a 429
  // and a body that is no JSON can pass, so all ten changes stay pending. A 400 will not, so all
  // ten fail. The service's own message is preferred to the general one.
  it.each([
    [{ status: 503, body: '' }, 'Business cloud sync failed (503).', 0],
    [answer({ error: { message: 'Slow down.' } }, 429), 'Slow down.', 0],
    [{ status: 200, body: '<html>' }, UNAVAILABLE, 0],
    [answer({ error: { message: 'No.' } }, 400), 'No.', 10],
  ])('defers or fails a batch that is answered %o', async (fate, lastError, failedChanges) => {
    link.fateOf = () => fate;
    const pendingChanges = 10 - failedChanges;
    expect(await engine.syncNow()).toMatchObject({ cloud: 'OFFLINE', lastError, failedChanges, pendingChanges });
    await expect(engine.testConnection()).rejects.toThrow(lastError);
  });

  it('fails rejected and unanswered entries, but not the cycle, and sends them again on request', async () => {
    // Of the ten entries one is acknowledged and one rejected, and the answer says nothing of the
    // other eight. Those count as failed as well, which makes nine.
    const [accepted, refused] = new SyncOutboxService().ready().map((entry) => entry.id);
    const data = { acknowledgedIds: [accepted], rejected: [{ id: refused, code: 'NO', message: 'Bad row.' }] };
    link.fateOf = (action) => (action === 'push' ? answer({ data }) : 'DELIVERED');
    expect(await engine.syncNow()).toMatchObject({ cloud: 'ONLINE', failedChanges: 9, progress: { uploaded: 1 } });
    expect(queryAll('SELECT last_error AS error FROM sync_outbox ORDER BY rowid LIMIT 3')).toEqual([
      { error: null },
      { error: 'NO: Bad row.' },
      { error: 'Cloud adapter did not acknowledge the change.' },
    ]);

    link.heal();
    // All nine become due again at once, without waiting for their retry times.
    expect(engine.retryFailed()).toBe(9);
    expect(await engine.syncNow()).toMatchObject({ failedChanges: 0, pendingChanges: 0 });
  });

  it('splits a batch that is too large, and fails only a change that is too large by itself', async () => {
    const [, large] = new SyncOutboxService().ready().map((entry) => entry.id);
    link.fateOf = (action, body) => {
      const ids = action === 'push' ? JSON.parse(body).changes.map(({ id }: { id: string }) => id) : [];
      // Refuses more than four changes together, and the large one even when it is alone. The
      // other nine must get through in smaller batches, so just one change ends as failed.
      return ids.length > 4 || ids.includes(large) ? answer({ error: { message: 'Too large.' } }, 413) : 'DELIVERED';
    };
    expect(await engine.syncNow()).toMatchObject({ cloud: 'ONLINE', failedChanges: 1, pendingChanges: 0 });
  });

  it('sends only what a power cut here would spare', async () => {
    const { name } = getDatabase();
    const afterCut = `${name}.after-cut`;
    // Opened only to reach the prototype of Node's file handles, whose class the module does not
    // export.
    const file = await fs.open(name);
    // Each flush to disk is replaced by a copy of the database and its write-ahead log. The copy
    // holds what had been written by then, which is what would be left after a power cut.
    vi.spyOn(Object.getPrototypeOf(file), 'datasync').mockImplementation(async () => {
      await fs.copyFile(name, afterCut);
      await fs.copyFile(`${name}-wal`, `${afterCut}-wal`);
    });
    await file.close();

    const { id } = aSupplier();
    let spared: unknown;
    link.fateOf = (action, body) => {
      if (action === 'push' && body.includes(id)) {
        // Looks into the copy at the moment the supplier is being sent. Had the push gone out
        // before the flush, the supplier would be absent from it.
        const database = new Sqlite(afterCut);
        spared = database.prepare('SELECT id FROM suppliers').pluck().all();
        database.close();
      }
      return 'DELIVERED';
    };
    await engine.syncNow();
    expect(spared).toEqual([id]);
  });

  it('asks again for a first page that it could not apply', async () => {
    const cursors: unknown[] = [];
    link.fateOf = (action, body) => {
      if (action !== 'pull') {
        return 'DELIVERED';
      }
      cursors.push(JSON.parse(body));
      // The page names a next cursor but holds a row that cannot be applied. Going on from '1'
      // would lose that page, so both cycles must ask with a null cursor.
      return answer({ changes: [aPulledChange('employees', { id: 'e' })], nextCursor: '1' });
    };
    await engine.syncNow();
    expect((await engine.syncNow()).lastError).toBe('Unsupported synchronized entity type.');
    expect(cursors).toEqual(Array(2).fill({ cursor: null, limit: 200 }));
  });

  it('ends a pass at its hundredth page, and at a page without a cursor', async () => {
    let pages = 0;
    link.fateOf = (action) => {
      pages += action === 'pull' ? 1 : 0;
      return action === 'pull' ? answer({ cursor: String(pages), hasMore: pages < 100 }) : 'DELIVERED';
    };
    expect((await engine.syncNow()).lastError).toMatch(/^Cloud sync stopped after 100 pull pages\./);
    expect((await engine.syncNow()).cloud).toBe('ONLINE');

    // More pages are announced without a place to go on from, so the next request could not move
    // forward.
    link.fateOf = () => answer({ hasMore: true });
    expect((await engine.syncNow()).lastError).toBe('Cloud sync server returned another page without a cursor.');
  });

  it('backs automatic cycles off while they fail, and runs one cycle at a time', async () => {
    freezeClock();
    const requests = vi.fn(() => 'REQUEST_LOST' as const);
    link.fateOf = requests;
    // The wait doubles from 15 seconds and is held at 300, where the sixth would be 480. In each
    // round the request made a millisecond too early must send nothing, and as a failing cycle
    // ends at its first lost request, the count equals the number of rounds.
    for (const [index, seconds] of [15, 30, 60, 120, 240, 300, 300].entries()) {
      await engine.requestAutomaticSync();
      moveClock(seconds * 1000 - 1);
      await engine.requestAutomaticSync();
      expect(requests).toHaveBeenCalledTimes(index + 1);
      moveClock(1);
    }
    // The eighth cycle sets a wait that lies a day ahead once the clock is put back. That must not
    // hold up the ninth.
    await engine.requestAutomaticSync();
    // The clock was ahead, and is put right.
    moveClock(-DAY_MS);
    await engine.requestAutomaticSync();
    // The first call marks the engine as busy before it first awaits, so the second only reports
    // the running cycle. Seven, one, one and one make ten requests.
    const [first, second] = await Promise.all([engine.syncNow(), engine.syncNow()]);
    expect([first.running, second.running, requests.mock.calls.length]).toEqual([false, true, 10]);
  });
});

it('pushes two seconds after its start, with what an earlier run left behind, and then every fifteen', async () => {
  vi.useFakeTimers();
  const adapter = new MockBusinessCloudAdapter();
  // Without an entity service there is no discovery to complete, so a cycle goes straight to the
  // push.
  const engine = new BusinessSyncEngine(true, new SyncOutboxService(), adapter);
  aSupplier();
  // Imitates a change that an earlier run left as failed, with four minutes still to wait. The
  // start must requeue it, or the first push would hold one change instead of two.
  execute(`UPDATE sync_outbox SET status = 'FAILED', next_attempt_at = ?, last_error = ?`, [
    Date.now() + 240_000,
    'Stock movements are immutable.',
  ]);
  engine.start();

  const pushedAfter = async (milliseconds: number) => {
    await vi.advanceTimersByTimeAsync(milliseconds);
    while (engine.status().running) {
      // The cycle waits for the disk, whose time is real.
      await fs.stat(getDatabase().name);
    }
    aSupplier();
    return adapter.pushed.length;
  };
  // The steps end 1999, 2000 and 15000 milliseconds after the start, and each adds a supplier
  // after its wait. The push at two seconds therefore takes the old and the second change, and the
  // one at fifteen takes the third.
  expect([await pushedAfter(1999), await pushedAfter(1), await pushedAfter(13_000)]).toEqual([0, 2, 3]);
  engine.stop();
  // The supplier added after the third push stays unsent, since the stopped schedule begins no
  // more cycles.
  expect(await pushedAfter(60_000)).toBe(3);
});

it('doubles the wait of a failing entry up to five minutes', () => {
  freezeClock();
  const outbox = new SyncOutboxService();
  const change = { entityType: 'MASTERS', entityId: 'm', payload: {}, version: 1, originDeviceId: 'till' };
  const id = outbox.enqueue({ ...change, operation: 'UPDATE' });
  // Every failure doubles the wait from one second. The tenth would come to 512 seconds and is
  // held at 300.
  for (const seconds of [1, 2, 4, 8, 16, 32, 64, 128, 256, 300, 300]) {
    outbox.markSyncing([id]);
    outbox.markFailed([id], 'x'.repeat(600));
    moveClock(seconds * 1000 - 1);
    expect(outbox.ready()).toEqual([]);
    moveClock(1);
    expect(outbox.ready()).toHaveLength(1);
  }
  outbox.markFailed([id], 'x'.repeat(600));
  // The retry time is now more than a day ahead, further than any wait can reach, so the entry is
  // due at once.
  moveClock(-DAY_MS);
  expect(outbox.ready()).toHaveLength(1);
  expect(queryValue('SELECT length(last_error) FROM sync_outbox')).toBe(500);
});

it('does nothing without the cloud link, a complete configuration or a credential', async () => {
  const engine = new BusinessSyncEngine(false);
  expect(await engine.syncNow()).toMatchObject({ enabled: false, cloud: 'NOT_CONFIGURED' });
  await expect(engine.testConnection()).rejects.toThrow(NOT_CONFIGURED);

  // A configuration version has to be a whole number, so 1.5 makes the configuration as unusable
  // as a missing part.
  const incomplete = { cloudConfigId: 'config', configVersion: 1.5, projectId: 'project' };
  expect(() => new HostedBusinessCloudAdapter(cloud.url, () => 'token', incomplete)).toThrow(NOT_CONFIGURED);
  await expect(new HostedBusinessCloudAdapter(cloud.url, () => null).pullChanges(null)).rejects.toMatchObject({
    message: 'The encrypted device token is unavailable.',
    retryable: false,
  });
});
