/*
 * Exercises backup, restore, reset and relocation through the shop's bridge, on real SQLite files.
 * A dialog takes its answer from a queue, so a path must be pushed before the call that asks for
 * it. The table test_brands tells the databases apart: Alpha is there before each test, and Beta
 * or Gamma is added after a backup or a move. The names found later therefore show which file is
 * open or was copied. Where a relaunch is due, a test waits for the request and then restarts the
 * shop itself.
 */
import fs from 'node:fs';
import path from 'node:path';
import Sqlite from 'better-sqlite3';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { RestoreProgress } from '#common/database/maintenance';
import { userDataPath } from '#core/platform/platform';
import { aShopProfile, aStockedProduct } from '#tests/support/catalogue';
import { zeroPagesOf } from '#tests/support/damage';
import { anExchange, aSale, exchanges, rowOf } from '#tests/support/sales';
import { useShop } from '#tests/support/shop';
import { moveToFreshDatabase } from '#tests/support/sync';
import { backupTo } from './backup-file.ts';
import { execute, getDatabase } from './connection.ts';
import { DatabaseManager } from './database-manager.ts';

const RECOVERED = 'Your previous Ormida database has been recovered successfully.';

const shop = useShop();
const inFolder = (...segments: string[]) => path.join(shop.folder, ...segments);
/**
 * Asked anew at each call, because a move of the database changes the answer.
 */
const livePath = () => DatabaseManager.getInstance().getDatabasePath();
const addBrand = (name: string) => execute('INSERT INTO test_brands VALUES (?)', [name]);
/**
 * The default is evaluated at each call, so after a restart the query runs on the new connection.
 * Given to `changeFile`, the same function reads another file instead.
 */
const brands = (database = getDatabase()) => database.prepare('SELECT name FROM test_brands').pluck().all();

/**
 * Works on a file through a connection of its own, for reading as well as for changing. The work
 * must be synchronous, because the database is closed as soon as it returns.
 */
function changeFile<Result>(filePath: string, work: (database: Sqlite.Database) => Result): Result {
  const database = new Sqlite(filePath);
  const result = work(database);
  database.close();
  return result;
}

async function createBackup(backupPath = inFolder('usb', 'shop.ormida-backup')): Promise<string> {
  shop.host.dialogAnswers.push(backupPath);
  await shop.bridge.database.createBackup();
  return backupPath;
}

/**
 * Selects first, because only a selection yields a token, and listens before the restore begins so
 * that no stage is missed. The caller's array is filled in place, so its events can be read even
 * when the restore rejects.
 */
async function restore(backupPath: string, events: RestoreProgress[] = []) {
  shop.host.dialogAnswers.push(backupPath);
  const selection = await shop.bridge.database.selectRestore();
  shop.bridge.database.onRestoreProgress((event) => events.push(event));
  return shop.bridge.database.restoreBackup({ token: selection?.token ?? '' });
}

/**
 * Keeps the real function before replacing it, since calling `fs.renameSync` inside the mock would
 * call the mock again. Only a move away from the present live path fails; other renames go
 * through.
 */
function failToMoveTheLiveFile(): void {
  const [rename, lockedPath] = [fs.renameSync, livePath()];
  vi.spyOn(fs, 'renameSync').mockImplementation((from, to) => {
    if (from === lockedPath) {
      throw new Error('The file is locked.');
    }
    rename(from, to);
  });
}

// The table is created by hand in the open database, so a later "no such table" shows that a new
// database has taken its place.
beforeEach(() => {
  getDatabase().exec('CREATE TABLE test_brands (name TEXT)');
  addBrand('Alpha');
});

describe('backup and restore', () => {
  it('brings the backup back in nine stages, holds the window and leaves no working file', async () => {
    const backupPath = await createBackup();
    // The view's name is `a "view"`, quotes included, so a statement that names it must double
    // them. No view may be left after the restore.
    changeFile(backupPath, (backup) => backup.exec('CREATE VIEW "a ""view""" AS SELECT 1'));
    // Written after the backup, Beta must be missing from the restored database and present in the
    // safety copy.
    addBrand('Beta');
    const events: RestoreProgress[] = [];
    const { safetyBackupPath } = await restore(backupPath, events);

    expect(events.map((event) => event.progress)).toEqual([10, 20, 30, 50, 65, 75, 90, 100, 100]);
    // The restore has answered, but its relaunch is still waiting on a timer. The window is held
    // until that timer clears the maintenance flag, just before it asks for the relaunch.
    expect(shop.host.mainWindow?.mayClose()).toBe(false);
    await shop.host.relaunchRequested.promise;
    expect(shop.host.mainWindow?.mayClose()).toBe(true);
    await shop.restart();

    expect(brands()).toEqual(['Alpha']);
    expect(getDatabase().prepare(`SELECT name FROM sqlite_master WHERE type = 'view'`).all()).toEqual([]);
    expect(changeFile(safetyBackupPath, brands)).toEqual(['Alpha', 'Beta']);
    expect(safetyBackupPath).toMatch(/BeforeRestore-\d{14}\.\.ormida-backup$/);
    // Exact listings show that neither the backup's folder nor the live one keeps a working file,
    // a `.pre-restore` file included.
    expect(fs.readdirSync(inFolder('usb'))).toEqual(['shop.ormida-backup']);
    expect(fs.readdirSync(path.dirname(livePath()))).toEqual(['ormida.db', 'ormida.db-shm', 'ormida.db-wal']);
  });

  // Without the record of version 44, that migration counts as pending and runs again on a schema
  // that has already had it. The second case leaves the backup good and blocks the exchange of the
  // files.
  it.each<[string, (backupPath: string) => unknown]>([
    [
      'a pending migration fails',
      (backupPath) =>
        changeFile(backupPath, (backup) => backup.exec('DELETE FROM schema_migrations WHERE version = 44')),
    ],
    [
      'the live file cannot be moved aside',
      (backupPath) => {
        // A stale file with only Alpha in it. If the recovery took this for the previous database,
        // Beta would be missing below.
        fs.copyFileSync(backupPath, `${livePath()}.pre-restore`);
        failToMoveTheLiveFile();
      },
    ],
  ])('keeps the previous database when %s', async (_name, sabotage) => {
    const backupPath = await createBackup();
    addBrand('Beta');
    sabotage(backupPath);
    const events: RestoreProgress[] = [];

    await expect(restore(backupPath, events)).rejects.toThrow(RECOVERED);
    expect(events.at(-1)?.stage).toBe('RECOVERY_COMPLETE');
    expect(brands()).toEqual(['Alpha', 'Beta']);
    // A failed restore schedules no relaunch, so the run itself has to release the window.
    expect(shop.host.mainWindow?.mayClose()).toBe(true);
  });

  // The last case swaps the table for a view that yields 2, 3, 4 and so on without end. A check
  // that read all its rows, or searched them for id 1, would hang instead of refusing the file.
  it.each([
    'DROP TABLE _ormida_backup_metadata',
    `UPDATE _ormida_backup_metadata SET metadata_json = '{"backupVersion":"1"}'`,
    'DROP TABLE schema_migrations',
    `DROP TABLE _ormida_backup_metadata;
     CREATE VIEW _ormida_backup_metadata AS
     WITH RECURSIVE endless (id) AS (VALUES (2) UNION ALL SELECT id + 1 FROM endless)
     SELECT id, '' AS metadata_json FROM endless`,
  ])('refuses a backup after %s', async (damage) => {
    const backupPath = await createBackup();
    changeFile(backupPath, (backup) => backup.exec(damage));
    await expect(restore(backupPath)).rejects.toThrow('The selected file is not a valid compatible Ormida backup.');
  });

  it('issues nothing again that was printed after the backup, also on a new computer', async () => {
    const printCodes = () => {
      const { items } = aStockedProduct();
      const { invoiceId, invoiceNumber } = aSale([rowOf(items.slice(0, 1))]);
      const { creditNumber } = anExchange(invoiceId);
      expect(exchanges().lookupCredit(creditNumber.replace('EXC', ''))).toMatchObject({ creditNumber });
      return [invoiceNumber, creditNumber, ...items.map(({ barcode }) => barcode)];
    };
    // The backup is older than the first round of codes, so nothing in it tells that they were
    // printed.
    const backupPath = await createBackup();
    const printed = printCodes();
    await moveToFreshDatabase(shop);
    await restore(backupPath);
    // Each round gives seven codes: an invoice number, a credit number and five barcodes. Two
    // rounds make 14 different ones only if none is repeated.
    expect(new Set([...printed, ...printCodes()]).size).toBe(14);
  });

  it('starts on the previous database when a restore died between its two moves', async () => {
    const databasePath = livePath();
    await shop.stop();
    // This is the state between the two moves: the live file is aside and nothing has taken its
    // place. The next start must move it back before SQLite can create an empty file there.
    fs.renameSync(databasePath, `${databasePath}.pre-restore`);
    await shop.start();
    expect(brands()).toEqual(['Alpha']);
  });

  it('starts on nothing that will not open, and says how to put it aside', async () => {
    const databasePath = livePath();
    await shop.stop();
    fs.writeFileSync(databasePath, 'not a database');
    expect(await shop.start()).toBe('FAILED');
    expect(shop.host.errorBoxes.join()).toContain(`If ${databasePath} is damaged, move it`);
  });

  it("bears the shop's own name", async () => {
    aShopProfile({ shopName: 'Meera Fashions' });
    expect(await backupTo(inFolder('named.ormida-backup'))).toMatchObject({ shopName: 'Meera Fashions' });
  });

  it('replaces any file with a backup, except the open database', async () => {
    fs.writeFileSync(inFolder('old.ormida-backup'), 'not a database');
    expect(changeFile(await createBackup(inFolder('old.ormida-backup')), brands)).toEqual(['Alpha']);
    await expect(createBackup(livePath())).rejects.toThrow('cannot replace the database that is in use');
  });

  it('says why a backup failed also when its working file cannot be removed', async () => {
    // A folder with the backup's name makes the backup fail, and the mock then makes the clean-up
    // of its `.tmp` file fail too. The error must name the folder, not say EBUSY.
    fs.mkdirSync(inFolder('taken.ormida-backup'));
    const remove = fs.rmSync;
    vi.spyOn(fs, 'rmSync').mockImplementation((filePath, options) => {
      if (String(filePath).endsWith('.tmp')) {
        throw new Error('EBUSY');
      }
      remove(filePath, options);
    });
    await expect(createBackup(inFolder('taken.ormida-backup'))).rejects.toThrow('taken.ormida-backup');
  });

  it('sends no event for a token that it never issued', async () => {
    const listener = vi.fn();
    shop.bridge.database.onRestoreProgress(listener);
    // The pattern is anchored at both ends, so the bridge may add nothing to the message. The
    // token is looked up before the run is created, hence no event.
    await expect(shop.bridge.database.restoreBackup({ token: 'made-up' })).rejects.toThrow(
      /^Restore selection has expired\. Select the backup again\.$/,
    );
    expect(listener).not.toHaveBeenCalled();
  });
});

describe('a damaged database', () => {
  let backupPath = '';

  // The good backup holds Alpha alone, and Beta is added before the damage. The shop is stopped
  // first so that no open connection works on the file while its pages are zeroed, and it must
  // start again in spite of them.
  beforeEach(async () => {
    backupPath = await createBackup();
    addBrand('Beta');
    const databasePath = livePath();
    await shop.stop();
    zeroPagesOf(databasePath, 'sales_invoice_items', 'identity_counters');
    await shop.start();
  });

  it('is kept as it is and replaced by a good backup, although its counters are lost', async () => {
    // The refused backup aims at the good one's own path. The restore below works only if the
    // refusal left that file intact.
    await expect(createBackup(backupPath)).rejects.toThrow('The database in use is damaged');

    const { safetyBackupPath } = await restore(backupPath);
    expect([brands(), changeFile(safetyBackupPath, brands)]).toEqual([['Alpha'], ['Alpha', 'Beta']]);
  });

  it('can be reset', async () => {
    const { safetyBackupPath } = await shop.bridge.database.factoryReset({ confirmation: 'RESET' });
    expect(changeFile(safetyBackupPath, brands)).toEqual(['Alpha', 'Beta']);
  });
});

describe('moving and resetting the database', () => {
  const moveTo = (folder: string) => {
    shop.host.dialogAnswers.push(folder);
    return shop.bridge.database.changeLocation();
  };

  it('keeps what is written between a move and the restart, and resets in the new folder', async () => {
    const defaultFolder = path.dirname(livePath());
    await moveTo(inFolder('elsewhere'));
    // Written after the move but before the restart, Gamma survives only if the open connection
    // already uses the new file.
    addBrand('Gamma');
    await shop.restart();
    expect(brands()).toEqual(['Alpha', 'Gamma']);
    // The move left the old file in the default folder, so going back there would meet an existing
    // database.
    await expect(moveTo(defaultFolder)).rejects.toThrow('already contains ormida.db');

    await expect(shop.bridge.database.factoryReset({ confirmation: 'reset' })).rejects.toThrow('Type RESET');
    const reset = await shop.bridge.database.factoryReset({ confirmation: 'RESET' });
    await shop.host.relaunchRequested.promise;
    await shop.restart();
    expect(brands).toThrow('no such table');
    // The archive must lie beside the live file in the chosen folder, not in the default one.
    expect([livePath(), reset.archivedDatabasePath].map(path.dirname)).toEqual(Array(2).fill(inFolder('elsewhere')));

    await restore(reset.safetyBackupPath);
    expect(brands()).toEqual(['Alpha', 'Gamma']);
  });

  // Ten bytes are too few for the whole JSON, so parsing fails. Each case's name is also the text
  // that the error box must contain.
  it.each<[string, (locationFile: string) => void]>([
    ['elsewhere', () => fs.rmSync(inFolder('elsewhere'), { recursive: true })],
    ['database-locations.json', (locationFile) => fs.truncateSync(locationFile, 10)],
  ])('opens no other database when "%s" is lost, until a folder is named', async (lost, lose) => {
    const locationFile = userDataPath('configuration', 'database-locations.json');
    await moveTo(inFolder('elsewhere'));
    await shop.stop();
    lose(locationFile);
    expect(await shop.start()).toBe('FAILED');
    // `[^]*` also matches line breaks, which is needed because the message's parts are joined by
    // blank lines.
    expect(shop.host.errorBoxes).toEqual([expect.stringMatching(`${lost}[^]*make an empty folder`)]);

    fs.mkdirSync(inFolder('new'));
    // JSON.parse refuses a leading byte order mark, so this passes only because the text is
    // trimmed first.
    fs.writeFileSync(locationFile, `\uFEFF${JSON.stringify({ liveDirectory: inFolder('new') })}`);
    expect(await shop.restart()).toBe('RUNNING');
    expect(brands).toThrow('no such table');
  });

  // Windows lets only privileged accounts link to a file.
  it.skipIf(process.platform === 'win32')('says plainly that a folder cannot be written to', async () => {
    // The link placed here leads into a folder that does not exist, so no file can be created
    // through it, whoever runs the test.
    fs.mkdirSync(inFolder('locked'));
    // No permission would stop the superuser.
    fs.symlinkSync(inFolder('missing', 'ormida.db'), inFolder('locked', 'ormida.db'));
    await expect(moveTo(inFolder('locked'))).rejects.toThrow(`Ormida cannot write to ${inFolder('locked')}.`);
  });

  it('stays on the old file when the copy cannot be opened', async () => {
    const before = await shop.bridge.database.getStatus();
    // The step fails only at a path other than the first, so the copy is rejected while the return
    // to the old file succeeds.
    DatabaseManager.getInstance().afterOpening(() => {
      if (livePath() !== before.databasePath) {
        throw new Error('The copy is unusable.');
      }
    });
    await expect(moveTo(inFolder('elsewhere'))).rejects.toThrow('The copy is unusable.');
    // Comparing the whole status also covers the configured location, which must not point to the
    // rejected folder.
    expect(await shop.bridge.database.getStatus()).toEqual(before);
  });

  it('goes on trading when a reset cannot archive the file', async () => {
    failToMoveTheLiveFile();
    await expect(shop.bridge.database.factoryReset({ confirmation: 'RESET' })).rejects.toThrow('The file is locked.');
    // The reset closes the database before it moves the file, so this query works only if the old
    // file was opened again.
    expect(brands()).toEqual(['Alpha']);
  });

  // JSON null is not a record, a blank folder name counts as none, and the development key is not
  // read in a live environment. Each therefore leaves no custom folder.
  it.each(['null', '{"liveDirectory": " "}', '{"developmentDirectory": "other"}'])(
    'uses the default folder when the location file holds %s',
    async (content) => {
      fs.mkdirSync(userDataPath('configuration'), { recursive: true });
      fs.writeFileSync(userDataPath('configuration', 'database-locations.json'), content);
      await shop.restart();
      expect(brands()).toEqual(['Alpha']);
    },
  );
});
