import path from 'node:path';
import { expect, it, vi } from 'vitest';
import { chooseMode, dataOf, untilSettled } from '../support/network.ts';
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
  computer.dialogAnswers.push(backupPath, backupPath);
  await database.createBackup();

  await employee.save({ ...ravi, pin: '2468' });
  const meera = await hireWithLogin(computer, 'ADMIN', { name: 'Meera' });
  expect(await offered()).toEqual(['Owner', 'Meera', 'Ravi']);
  expect(await signsIn(meera.id, EMPLOYEE_PIN)).toBe(true);

  await database.restoreBackup({ token: (await database.selectRestore())?.token ?? '' });
  await untilSettled(await computer.restart());
  expect([await offered(true), await offered()]).toEqual([['Owner'], ['Owner', 'Ravi']]);
  expect([await signsIn(meera.id, EMPLOYEE_PIN), await signsIn(ravi.id, '2468')]).toEqual([false, false]);
  expect(await signsIn(ravi.id, EMPLOYEE_PIN)).toBe(true);

  await database.factoryReset({ confirmation: 'RESET' });
  await untilSettled(await computer.restart());
  expect([await offered(true), await offered()]).toEqual([['Owner'], ['Owner']]);
  expect(await signsIn(ravi.id, EMPLOYEE_PIN)).toBe(false);
});
