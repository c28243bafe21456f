/*
 * Runs a shop whose application data lies on a 48 MB memory disk and takes the room away twice
 * with a ballast file. While the disk is full, a sale, a restore and a backup must each fail with
 * a message about it, and the earlier backup must stay as it was. Once the ballast is gone,
 * selling works again. The second filling happens while the application is stopped, so that its
 * next start meets the full disk.
 */
import { spawnSync } from 'node:child_process';
import fs from 'node:fs';
import path from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import { Computer } from '../support/computer.ts';
import { chooseMode, untilSettled } from '../support/network.ts';
import { temporaryFolder } from '../support/temporary-folder.ts';
import { auditDatabase, Trader } from './trader.ts';

const DISK_FULL = /disk is full/;

/** Answers the file that took the rest of the room. */
function fillDisk(folder: string): string {
  const ballast = path.join(folder, 'ballast');
  // The 64 MB cannot fit, so the write fails partway, and what was written stays behind and holds
  // the room.
  expect(() => fs.writeFileSync(ballast, Buffer.alloc(64 * 1024 * 1024))).toThrow('ENOSPC');
  return ballast;
}

/** Starts with a stand-in for the browser, and answers what it was to show. */
async function shownAtStart(computer: Computer): Promise<string> {
  const folder = temporaryFolder();
  onTestFinished(() => fs.rmSync(folder, { recursive: true }));
  fs.writeFileSync(path.join(folder, 'chromium'), `#!/bin/sh\necho "$@" > "${folder}/shown"`, { mode: 0o755 });
  const { env } = computer;
  const before = { ...env };
  // The folder comes first in PATH, so the script is found before an installed browser.
  Object.assign(env, { ORMIDA_WINDOW: '', DISPLAY: ':0', PATH: `${folder}${path.delimiter}${process.env['PATH']}` });
  await computer.start().catch(() => undefined);
  Object.assign(env, { DISPLAY: undefined, PATH: process.env['PATH'] }, before);
  // The text arrives percent-encoded in the arguments. If nothing was shown, the file is missing
  // and this throws.
  return decodeURIComponent(fs.readFileSync(path.join(folder, 'shown'), 'utf8'));
}

it('refuses a sale and a backup on a full disk, damages nothing, and says at the next start what to do', async ({
  skip,
}) => {
  const disk = temporaryFolder();
  const computer = new Computer({}, path.join(disk, 'application-data'));
  // Registered before the mount, so that the folder also goes when the test is skipped.
  onTestFinished(async () => {
    await computer.discard();
    spawnSync('umount', ['--lazy', disk]);
    fs.rmSync(disk, { recursive: true, force: true });
  });
  const mount = spawnSync('mount', ['-t', 'tmpfs', '-o', 'size=48m', 'tmpfs', disk]);
  skip(mount.status !== 0, 'Only root on Linux can make a small disk.');

  await chooseMode(await computer.start(), 'SINGLE');
  const trader = await Trader.openShop(computer);
  await trader.buy(600);
  const backupPath = path.join(computer.folder, 'backups', 'shop.ormida-backup');
  // One answer each for the good backup, the choice of what to restore and the backup that fails.
  computer.dialogAnswers.push(backupPath, backupPath, backupPath);
  await computer.bridge.database.createBackup();
  const goodBackup = fs.readFileSync(backupPath);

  const ballast = fillDisk(computer.folder);
  // The write-ahead log may have room of its own for a few more.
  const sellOn = async () => {
    for (let sale = 0; sale < 190; sale++) {
      await trader.sell();
    }
  };
  await expect(sellOn()).rejects.toThrow(DISK_FULL);
  const selection = await computer.bridge.database.selectRestore();
  const restoring = computer.bridge.database.restoreBackup({ token: selection?.token ?? '' });
  await expect(restoring).rejects.toThrow('The disk is full. Free some space');
  const noRoom = `There is no room left in ${path.dirname(backupPath)}: the disk is full.`;
  await expect(computer.bridge.database.createBackup()).rejects.toThrow(noRoom);
  // The failed backup may leave no partial file beside the good one.
  expect(fs.readdirSync(path.dirname(backupPath))).toEqual(['shop.ormida-backup']);
  expect(fs.readFileSync(backupPath).equals(goodBackup)).toBe(true);

  fs.rmSync(ballast);
  await trader.sell();

  await computer.stop();
  fillDisk(computer.folder);
  const shown = await shownAtStart(computer);
  expect(shown).toContain('Free some space');
  expect(shown).not.toMatch(/is damaged|afresh|your latest backup/);
  fs.rmSync(ballast);
  await untilSettled(await computer.start());
  auditDatabase(computer, trader);
  expect((await computer.bridge.pos.salesHistory('')).rows).toHaveLength(trader.saleIds.length);
});
