import fs from 'node:fs';
import path from 'node:path';
import { expect, it, onTestFinished, vi } from 'vitest';
import { Computer } from '#tests/support/computer';
import { chooseMode } from '#tests/support/network';
import { hireWithLogin, OWNER } from '#tests/support/sign-in';

it('takes a new shop from its first administrator to a cashier who signs in', async () => {
  const computer = new Computer();
  onTestFinished(() => computer.discard());
  const { employee, activation, accessControl } = (await computer.start()).bridge;
  expect(await employee.loginState()).toMatchObject({ setupRequired: true });

  const asha = await employee.createBootstrapAdmin({ name: 'Asha', pin: '4821' });
  expect(asha).toMatchObject({ ok: true, name: 'Asha', roleCode: 'ADMIN' });
  expect(await activation.saveInstallationMode('SINGLE')).toMatchObject({ ok: true });
  expect(await employee.completeFirstRunSetup()).toEqual({ ok: true });
  expect(await employee.loginState()).toEqual({
    initialized: true,
    configuredLoginCount: 1,
    bootstrapAllowed: false,
    setupRequired: false,
    validAdmin: true,
  });
  await expect(employee.bootstrapAdmin()).rejects.toThrow(/^Administrator setup is no longer available\.$/);

  await employee.save({ name: 'Ravi', roleId: 'ROLE_CASHIER', erpLoginEnabled: true, pin: '1357' });
  const ravi = await vi.waitUntil(async () => {
    const users = await activation.erpLoginUsers();
    return users.ok && users.data.find(({ name }) => name === 'Ravi');
  }, 20_000);
  expect(await activation.erpLogin({ userId: ravi.id, pin: '1357' })).toMatchObject({ ok: true });

  const { roles, users, activeUserId } = await accessControl.get();
  const roleId = users.find(({ id }) => id === activeUserId)?.roleId;
  expect(roles.find(({ id }) => id === roleId)?.modules).toEqual(['DASHBOARD', 'POS', 'SALES_HISTORY']);
});

it('asks for an administrator again once the cloud service was started afresh, whoever is on the staff', async () => {
  const computer = new Computer();
  onTestFinished(() => computer.discard());
  const { employee, activation } = (await computer.start()).bridge;
  await employee.createBootstrapAdmin(OWNER);
  await chooseMode(computer, 'SINGLE');
  await hireWithLogin(computer, 'ADMIN', { name: 'Meena' });

  await computer.stop();
  fs.rmSync(path.join(computer.userData, 'cloud'), { recursive: true });
  fs.rmSync(path.join(computer.userData, 'configuration', 'installation-identity.json'));
  await computer.start();
  expect(await activation.erpLoginUsers()).toEqual({ ok: true, data: [] });
  expect(await employee.loginCandidates()).toEqual([]);
  expect(await employee.loginState()).toMatchObject({ setupRequired: true });

  await employee.createBootstrapAdmin(OWNER);
  expect(await employee.loginCandidates()).toMatchObject([{ name: 'Meena' }]);
  expect(await employee.loginState()).toMatchObject({ setupRequired: false });
});
