/*
 * Checks who can sign in after a shop's database has been replaced under a computer. The first
 * test takes one computer through a backup, a restore and a factory reset, comparing the offered
 * names and the accepted PINs at each stage. The second carries a shop to a new host by way of a
 * backup file and expects both computers to agree on the staff afterwards. In both, a restore
 * takes effect through a restart, so logins are looked at only once the restarted computer has
 * settled.
 */
import path from 'node:path';
import { expect, it, vi } from 'vitest';
import type { Computer } from '../support/computer.ts';
import { chooseMode, connectionTo, dataOf, enrolAt, provision, untilSettled } from '../support/network.ts';
import { EMPLOYEE_PIN, hireWithLogin, OWNER } from '../support/sign-in.ts';
import { newComputer } from './crash-rounds.ts';

vi.setConfig({ testTimeout: 120_000 });

it('the logins follow a restore and a factory reset', async () => {
  const computer = await newComputer().start();
  const { activation, database, employee } = computer.bridge;
  const offered = async (offline = false) => dataOf(await activation.erpLoginUsers(offline)).map(({ name }) => name);
  const signsIn = async (userId: string, pin: string) => (await activation.erpLogin({ userId, pin })).ok;
  await employee.createBootstrapAdmin(OWNER);
  await chooseMode(computer, 'SINGLE');
  const ravi = await hireWithLogin(computer, 'CASHIER');
  const backupPath = path.join(computer.folder, 'shop.ormida-backup');
  // Two file dialogs follow, one for createBackup and one for selectRestore. Both get the same
  // path, so the backup restored later is the one written here.
  computer.dialogAnswers.push(backupPath, backupPath);
  await database.createBackup();

  // Both changes come after the backup: Ravi's PIN becomes 2468 and Meera is hired. The restore
  // has to undo both.
  await employee.save({ ...ravi, pin: '2468' });
  const meera = await hireWithLogin(computer, 'ADMIN', { name: 'Meera' });
  expect(await offered()).toEqual(['Owner', 'Meera', 'Ravi']);
  expect(await signsIn(meera.id, EMPLOYEE_PIN)).toBe(true);

  await database.restoreBackup({ token: (await database.selectRestore())?.token ?? '' });
  await untilSettled(await computer.restart());
  expect([await offered(true), await offered()]).toEqual([['Owner'], ['Owner', 'Ravi']]);
  // Meera is in no list now, and Ravi's later PIN went with the restore, so the PIN he had at
  // backup time is the one that works.
  expect([await signsIn(meera.id, EMPLOYEE_PIN), await signsIn(ravi.id, '2468')]).toEqual([false, false]);
  expect(await signsIn(ravi.id, EMPLOYEE_PIN)).toBe(true);

  await database.factoryReset({ confirmation: 'RESET' });
  await untilSettled(await computer.restart());
  expect([await offered(true), await offered()]).toEqual([['Owner'], ['Owner']]);
  expect(await signsIn(ravi.id, EMPLOYEE_PIN)).toBe(false);
});

it.each(['before', 'after'])(
  'the staff move to a new Main / Host whose backup is restored %s the switch',
  async (when) => {
    const first = await newComputer().start();
    await first.bridge.employee.createBootstrapAdmin(OWNER);
    await chooseMode(first, 'HOST');
    const ravi = await hireWithLogin(first, 'CASHIER');
    const backupPath = path.join(first.folder, 'shop.ormida-backup');
    first.dialogAnswers.push(backupPath);
    await first.bridge.database.createBackup();

    const second = await provision(newComputer(), enrolAt(first, 'New main')).start();
    const offeredBy = async ({ bridge }: Computer) =>
      dataOf(await bridge.activation.erpLoginUsers()).map(({ name }) => name);
    const [owner] = dataOf(await second.bridge.activation.erpLoginUsers());
    dataOf(await second.bridge.activation.erpLogin({ userId: owner?.id ?? '', pin: OWNER.pin }));
    await chooseMode(second, 'HOST');
    const restore = async () => {
      second.dialogAnswers.push(backupPath);
      const { database } = second.bridge;
      await database.restoreBackup({ token: (await database.selectRestore())?.token ?? '' });
      await untilSettled(await second.restart());
      await offeredBy(second);
    };
    // The connection details are read when the step runs, not here. In the 'before' case they are
    // therefore those that the second computer has after its restore.
    const makeFirstACounter = async () => chooseMode(first, 'ADDITIONAL', await connectionTo(second));
    for (const step of when === 'before' ? [restore, makeFirstACounter] : [makeFirstACounter, restore]) {
      await step();
    }

    // The spread carries Ravi's existing id, so this renames him and does not add a second
    // employee. That is why one name is expected below and why ravi.id still signs in.
    await hireWithLogin(second, 'CASHIER', { ...ravi, name: 'Ravi Kumar' });
    for (const computer of [second, first]) {
      await expect.poll(() => offeredBy(computer), { timeout: 45_000 }).toEqual(['Owner', 'Ravi Kumar']);
      const login = await computer.bridge.activation.erpLogin({ userId: ravi.id, pin: EMPLOYEE_PIN });
      expect(login).toMatchObject({ ok: true });
    }
  },
);
