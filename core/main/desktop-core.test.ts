/*
 * Starts, stops and restarts a whole test shop to check the start-up order, the migrations, the
 * file permissions and the way failed requests reach the page. The migration tests add their own
 * to the catalogue and recognise the resulting tables by the test_ prefix. Host answers and error
 * boxes are queued or collected on the shop's host.
 */
import fs from 'node:fs';
import path from 'node:path';
import { describe, expect, it } from 'vitest';
import { isDatabaseOpen, queryAll } from '#core/database/connection';
import { DatabaseManager } from '#core/database/database-manager';
import { MIGRATIONS } from '#core/database/migrations/catalogue';
import type { Migration } from '#core/database/migrations/migration';
import { useShop } from '#tests/support/shop';

const shop = useShop();

const migration = (version: number, sql: string): Migration => ({
  version,
  name: `test_${version}`,
  up: (database) => void database.exec(sql),
});

async function restartWith(...extra: Migration[]) {
  await shop.stop();
  // Set while the shop is stopped, because the next start opens the database and applies the list.
  DatabaseManager.getInstance().migrations = [...MIGRATIONS, ...extra];
  return shop.start();
}

/**
 * The rowid order shows the order in which the tables were created.
 */
const testTables = () => queryAll(`SELECT name FROM sqlite_master WHERE name LIKE 'test_%' ORDER BY rowid`);

describe('start-up', () => {
  it('opens a migrated database before the window', async () => {
    expect(shop.host.mainWindow).toBeDefined();
    expect(await shop.bridge.database.getStatus()).toMatchObject({
      initialized: true,
      journalMode: 'wal',
      foreignKeysEnabled: true,
      databaseVersion: MIGRATIONS.length,
    });
  });

  it('shows the error box for a failing migration and keeps the ones before it', async () => {
    // The list names 102 before 101, yet 101 has to run first and stay. In 102 the table is
    // created before the failing call, so it must be undone with it.
    const outcome = await restartWith(
      migration(102, 'CREATE TABLE test_half (id); SELECT no_such_function()'),
      migration(101, 'CREATE TABLE test_whole (id)'),
    );
    expect([outcome, shop.host.mainWindow, isDatabaseOpen()]).toEqual(['FAILED', undefined, false]);
    expect(shop.host.errorBoxes).toEqual([
      expect.stringMatching(/could not start.*no_such_function.*No data was deleted/s),
    ]);

    // The usual catalogue no longer contains 101, which is already recorded; the start must
    // succeed all the same.
    await restartWith();
    expect(testTables()).toEqual([{ name: 'test_whole' }]);
  });

  it('runs a migration that is missing below the highest recorded one', async () => {
    const later = migration(102, 'CREATE TABLE test_later (id)');
    await restartWith(later);
    await restartWith(migration(101, 'CREATE TABLE test_earlier (id)'), later);
    // 101 runs although 102 is already recorded, and its table therefore comes second.
    expect(testTables()).toEqual([{ name: 'test_later' }, { name: 'test_earlier' }]);
  });
});

// Windows has no such permission bits to check. The mask 0o077 selects the rights of the group and
// of everyone else, so an empty list means that only the owner has access.
it.skipIf(process.platform === 'win32')("keeps the computer's other accounts out of its files", async () => {
  const openToOthers = () =>
    fs
      .readdirSync(shop.folder, { recursive: true, encoding: 'utf8' })
      .filter((name) => fs.statSync(path.join(shop.folder, name)).mode & 0o077);
  // The backup is saved inside the shop folder so that the scan covers it too.
  shop.host.dialogAnswers.push(path.join(shop.folder, 'evening.db'));
  await shop.bridge.database.createBackup();
  expect(openToOthers()).toEqual([]);

  // As an earlier version left them.
  await shop.stop();
  fs.chmodSync(path.join(shop.folder, 'ormida-erp'), 0o755);
  fs.chmodSync(path.join(shop.folder, 'ormida-erp', 'database', 'ormida.db'), 0o644);
  // Exactly the folder and the database file opened above, which proves that the scan sees them
  // before the restart has to close them.
  expect(openToOthers()).toHaveLength(2);
  await shop.start();
  expect(openToOthers()).toEqual([]);
});

describe('a failed request', () => {
  it('reaches the page in its group’s form and is logged', async () => {
    // Every plain object inherits a property named constructor, so a bare lookup by key would take
    // it for a known type.
    const raw = `Error invoking remote method 'identity:generate': Error: Invalid identity entity type: constructor`;
    await expect(Reflect.apply(shop.bridge.identity.generate, undefined, ['constructor'])).rejects.toThrow(raw);
    // The anchors show that this group's message arrives without the prefix that the identity
    // group keeps.
    await expect(shop.bridge.database.rebuildFromCloud()).rejects.toThrow(/^Available after Cloud Sync is enabled\.$/);

    const logged = await shop.bridge.logs.list({ search: 'Desktop IPC' });
    // Sorted, because the list itself comes newest first.
    expect(logged.map((entry) => entry.message).sort()).toEqual([
      'database:rebuildFromCloud: Available after Cloud Sync is enabled.',
      `identity:generate: ${raw}`,
    ]);
  });
});
