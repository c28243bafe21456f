/*
 * Checks that employees, their PINs and their access users stay in step. The tests act through the
 * two repositories and compare the answers with the users in the access store, which outlives the
 * employee rows. Covered are saving and deleting, the lock after wrong PINs, remote login
 * commands, first-run setup and the permissions projected for a role.
 */
import { describe, expect, test, vi } from 'vitest';
import { AccessControlRepository } from '#core/access-control/access-control-repository';
import { execute } from '#core/database/connection';
import { useShop } from '#tests/support/shop';
import { activeRole, hireEmployee } from '#tests/support/staff';
import { EmployeeRepository } from './employee-repository.ts';

useShop();

const employees = () => EmployeeRepository.getInstance();
const access = () => AccessControlRepository.getInstance();
/**
 * Leaves out the store's first user, so that a store without staff gives an empty list.
 */
const staffUsers = () => access().getStore().users.slice(1);

describe('saving an employee', () => {
  test('issues the next code, replaces every field but the PIN, and keeps the access user in step', () => {
    hireEmployee({ name: 'Meena', employeeCode: 'emp000007', erpLoginEnabled: false });
    // No code is given, so the next after 7 is issued. The mobile number is trimmed and 479.6
    // minutes round to 480.
    const ravi = hireEmployee({ mobile: ' 98450 ', expectedDailyMinutes: 479.6 });
    expect(ravi).toMatchObject({ employeeCode: 'EMP000008', mobile: '98450', expectedDailyMinutes: 480 });
    expect(JSON.stringify(ravi)).not.toMatch(/salt|hash/i);

    const { accessUserId, id } = ravi;
    // The fields left out here are blanked, and the code is issued anew: with 7 and 8 taken, it is
    // 9. The PIN survives, and the login goes inactive.
    const saved = employees().save({ id, name: 'Ravi K', roleId: 'ROLE_BILLING' });
    expect(saved).toMatchObject({ employeeCode: 'EMP000009', mobile: '', expectedDailyMinutes: 0, hasPin: true });
    expect(staffUsers()).toMatchObject([{ id: accessUserId, username: 'emp000009', active: false }]);
    expect(employees().loginCandidates()).toEqual([]);

    employees().delete(id);
    expect(staffUsers()).toEqual([]);
    // Codes follow the highest one still stored: with 9 gone and 7 left, 8 comes again.
    expect(hireEmployee().employeeCode).toBe('EMP000008');
  });

  test.each([
    [{ name: ' ' }, 'Employee name is required.'],
    [{ name: 'R'.repeat(201) }, 'Employee name cannot exceed 200 characters.'],
    [{ roleId: '' }, 'Role is required.'],
    [{ pin: '12a4' }, 'PIN must contain exactly 4 digits.'],
    [{ roleId: 'gone' }, 'Selected role does not exist.'],
    [{ roleId: 'gone', erpLoginEnabled: false }, 'Selected role does not exist.'],
  ])('refuses %j and stores nothing', (changes, message) => {
    expect(() => hireEmployee(changes)).toThrow(message);
    expect([...employees().list(), ...staffUsers()]).toEqual([]);
  });

  test("takes over the user left behind by a lost database, but never another employee's", () => {
    const { accessUserId } = hireEmployee({ name: 'Before the reset' });
    // Empties the table but not the access store, so the next hire gets code 1 again and meets its
    // old username there. As no employee holds that user any more, it is taken over under the same
    // id.
    execute('DELETE FROM employees');
    expect(hireEmployee()).toMatchObject({ employeeCode: 'EMP000001', accessUserId });
    // This username belongs to an employee who is still stored, and the next one to the default
    // administrator; neither counts as left behind.
    expect(() => hireEmployee({ employeeCode: 'emp000001' })).toThrow('Username already exists.');
    expect(() => hireEmployee({ employeeCode: 'ADMIN' })).toThrow('Username already exists.');
    expect(staffUsers()).toMatchObject([{ name: 'Ravi' }]);
  });
});

describe('the PIN check', () => {
  test('locks for a minute at the fifth wrong PIN in a row', () => {
    // The clock stands still until it is set, so the end of the lock can be compared exactly.
    vi.useFakeTimers({ toFake: ['Date'] });
    const { id } = hireEmployee();
    const tryWrong = (times: number) => Array.from({ length: times }, () => employees().verifyPin(id, '0000')).at(-1);

    expect(tryWrong(4)).toEqual({ ok: false, lockedUntil: null, message: 'Incorrect PIN.' });
    // A PIN of three digits is turned away without counting as the fifth miss, as the correct PIN
    // after it still works.
    expect(employees().verifyPin(id, '135')).toEqual({ ok: false, message: 'Enter your 4 digit PIN.' });
    expect(employees().verifyPin(id, '1357')).toMatchObject({ ok: true, roleCode: 'CASHIER', landing: 'POS' });
    expect(activeRole()?.code).toBe('CASHIER');

    expect(tryWrong(5)).toMatchObject({
      lockedUntil: Date.now() + 60_000,
      message: expect.stringContaining('1 minute'),
    });
    expect(employees().verifyPin(id, '1357')).toMatchObject({ message: expect.stringContaining('Try again shortly') });
    // At exactly 60 seconds the lock is over, and the count starts afresh: four more misses do not
    // lock.
    vi.setSystemTime(Date.now() + 60_000);
    expect(tryWrong(4)).toMatchObject({ lockedUntil: null });
  });

  test('follows the commands of the cloud service', () => {
    const { id } = hireEmployee({ pin: undefined });
    expect(employees().verifyPin(id, '1357')).toMatchObject({
      message: expect.stringContaining('not been configured'),
    });

    employees().applyAdminLoginCommand({ employeeId: id, action: 'DISABLE_LOGIN' });
    expect(() => employees().verifyPin(id, '1357')).toThrow('Employee login is unavailable.');
    expect(staffUsers()).toMatchObject([{ active: false }]);

    // Enabling the login supplies no PIN, so the check asks for a reset.
    employees().applyAdminLoginCommand({ employeeId: id, action: 'ENABLE_LOGIN' });
    expect(employees().verifyPin(id, '1357')).toMatchObject({ ok: false, pinResetRequired: true });
    expect(staffUsers()).toMatchObject([{ active: true }]);
  });
});

test('first-run setup needs a valid administrator login, and stays complete without one', () => {
  expect(employees().bootstrapAdmin()).toMatchObject({ employeeId: 'SYSTEM_SETUP', bootstrap: true });
  const demoted = hireEmployee({ roleId: 'ROLE_ADMIN' });
  // Changes the access user alone: the employee was hired as an administrator, yet no longer
  // counts as a valid one.
  access().saveUser({ id: demoted.accessUserId ?? '', name: 'Ravi', username: 'ravi', roleId: 'ROLE_CASHIER' });
  expect(employees().loginState()).toMatchObject({ initialized: true, setupRequired: true, validAdmin: false });
  expect(() => employees().completeFirstRunSetup()).toThrow('Create a valid Administrator login');

  const { employeeId } = employees().createBootstrapAdmin({ name: 'Asha', pin: '4821' });
  employees().completeFirstRunSetup();
  // Deletes the one valid administrator. Setup was completed before, so this must not open the
  // bootstrap login again.
  employees().delete(employeeId);
  expect(employees().loginState()).toMatchObject({ setupRequired: false, validAdmin: false });
  expect(() => employees().bootstrapAdmin()).toThrow('Administrator setup is no longer available.');
});

test("a role's permissions are projected entry by entry, then its other modules", () => {
  const role = access().saveRole({
    name: 'Lead',
    code: 'LEAD',
    modules: ['DASHBOARD', 'POS'],
    permissions: {
      'module.pos': 'READ',
      'feature.pos.newBill': 'WRITE',
      'screen.sales.history': 'HIDE',
      'module.crm': 'READ',
    },
  });
  hireEmployee({ roleId: role.id });
  // POS has an entry of its own and is not repeated; DASHBOARD has none and follows with WRITE.
  // The order is part of the check.
  expect(employees().adminSyncProjection()[0]?.permissions).toEqual([
    { moduleCode: 'POS', access: 'READ' },
    { moduleCode: 'POS', featureCode: 'POS.NEWBILL', access: 'WRITE' },
    { moduleCode: 'SALES_HISTORY', screenCode: 'SALES.HISTORY', access: 'HIDE' },
    { moduleCode: 'DASHBOARD', access: 'WRITE' },
  ]);
});
