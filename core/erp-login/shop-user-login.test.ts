/*
 * Tests login, employee exchange and offline cache together, on a running shop and a cloud service
 * that can be stopped, changed or created anew. Before each test Asha becomes the first
 * administrator through the service, and Ravi is hired on this computer and exchanged, so the
 * service knows both. A test then changes one side and checks who can still sign in, and whom the
 * service lists.
 */
import { once } from 'node:events';
import fs from 'node:fs';
import net from 'node:net';
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import type { Employee, EmployeeInput } from '#common/staff/employee';
import { PIN_RESET_REQUIRED } from '#common/staff/pin';
import { LOGIN_DISABLED } from '#common/staff/shop-user';
import { AccessControlRepository } from '#core/access-control/access-control-repository';
import { getDatabase } from '#core/database/connection';
import { EmployeeRepository } from '#core/employees/employee-repository';
import { MachineConfigurationStore } from '#core/installation/machine-configuration-store';
import { log } from '#core/logging/log';
import { userDataPath } from '#core/platform/platform';
import { useCloud } from '#tests/support/cloud';
import { zeroPagesOf } from '#tests/support/damage';
import { chooseMode } from '#tests/support/network';
import { useShop } from '#tests/support/shop';
import { activeRole, hireEmployee } from '#tests/support/staff';
import { CloudErpLoginService } from './cloud-erp-login-service.ts';
import { ErpUserControlSyncService } from './erp-user-control-sync-service.ts';
import { LocalErpSessionStore } from './local-erp-session-store.ts';
import { RecoveryOtpService } from './recovery-otp-service.ts';

const shop = useShop();
const cloud = useCloud();
let ashaId: string;
let ravi: Employee;

/**
 * Looked up at each call, so no test holds on to an instance across a restart of the shop.
 */
const logins = () => CloudErpLoginService.getInstance();
const access = () => AccessControlRepository.getInstance();
const exchange = () => ErpUserControlSyncService.getInstance().sync('EMPLOYEE_CHANGE');
const logInRavi = (pin = '1357', offline = false) => logins().login({ userId: ravi.id, pin, offline });
const namesOf = (users: { name: string }[]) => users.map(({ name }) => name);
/**
 * Reads the service's database directly, so what is expected of the service does not pass through
 * the login code under test.
 */
const namesAtService = () =>
  cloud.database.prepare(`SELECT name FROM users WHERE access_status = 'ACTIVE' ORDER BY name`).pluck().all();

/**
 * This does not throw while the service is unreachable, because a failed exchange is only logged.
 * Tests with a stopped service use it to leave an exchange owed.
 */
async function saveAndExchange(changes: Partial<EmployeeInput>): Promise<Employee> {
  const employee = hireEmployee(changes);
  await exchange();
  return employee;
}

beforeEach(async () => {
  // Enrolment comes first, since a login needs the shop and device ids. The administrator must
  // exist before Ravi's exchange can reach the service.
  cloud.enrolRunningShop();
  ashaId = (await logins().createAdmin({ name: 'Asha', pin: '4821' })).userId;
  ravi = await saveAndExchange({});
});

test('an employee saved after the first run signs in online without any further step', async () => {
  expect(namesOf(await logins().users())).toEqual(['Asha', 'Ravi']);
  expect(await logInRavi()).toEqual({
    userId: ravi.id,
    roleCode: 'CASHIER',
    roleName: 'Cashier',
    landing: 'DASHBOARD',
  });
  expect(activeRole()?.modules).toEqual(['DASHBOARD', 'POS', 'SALES_HISTORY']);
  await expect(logInRavi('0000')).rejects.toThrow('Incorrect PIN.');
  await expect(logins().createAdmin({ name: 'Eve', pin: '1111' })).rejects.toThrow('ERP users already exist.');
});

test("roles saved during a shop user's session show at once and hold at the next online login", async () => {
  const permissions = { 'feature.pos.payment': 'HIDE', 'feature.pos.newBill': 'READ' } as const;
  const lead = access().saveRole({ name: 'Floor Lead', code: 'FLOOR_LEAD' });
  const cashier = access().saveRole({
    id: 'ROLE_CASHIER',
    name: 'Cashier',
    code: 'CASHIER',
    modules: ['POS'],
    permissions,
  });
  // Asha's session dates from createAdmin in the setup. Saving roles must not end it or switch the
  // active user.
  expect(access().getStore()).toMatchObject({ activeUserId: `ERP_SESSION_${ashaId}` });
  expect(access().getStore().roles).toEqual(
    expect.arrayContaining([lead, expect.objectContaining({ id: cashier.id, permissions })]),
  );

  await saveAndExchange({ name: 'Meena', roleId: lead.id });
  expect(await logins().users()).toContainEqual(expect.objectContaining({ name: 'Meena', roleCode: 'FLOOR_LEAD' }));
  await logInRavi();
  expect(activeRole()?.permissions).toMatchObject(permissions);
});

test('without the service, those who signed in here before still can, until five wrong PINs', async () => {
  // Meena is known to the service but does not sign in here, so the offline cache has no entry for
  // her and her offline login is refused below.
  const meena = await saveAndExchange({ name: 'Meena' });
  await logInRavi();
  await cloud.stop();
  // After a restart the logins must come from the file on disk and not from memory.
  await shop.restart();

  await expect(logins().users()).rejects.toThrow();
  expect(namesOf(logins().cachedUsers())).toEqual(['Asha', 'Ravi']);
  await expect(logins().login({ userId: meena.id, pin: '1357', offline: true })).rejects.toThrow('Sign in online once');
  await logInRavi('1357', true);
  expect(activeRole()?.code).toBe('CASHIER');

  for (let attempt = 1; attempt <= 5; attempt++) {
    await expect(logInRavi('0000', true)).rejects.toThrow('Incorrect PIN.');
  }
  // The sixth attempt has the right PIN and is still refused, so the lock is checked ahead of the
  // PIN.
  await expect(logInRavi('1357', true)).rejects.toThrow('Too many incorrect PIN attempts. Try again later.');
  // Moves the clock on by 15 * 60,000 = 900,000 ms, which ends the lock. Faking Date alone leaves
  // real timers running for the login itself.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 15 * 60_000 });
  await logInRavi('1357', true);
});

test('the service hears of a dismissal once a power cut here would spare it', async () => {
  const file = await fs.promises.open(getDatabase().name);
  const namesBeforeDisk: unknown[] = [];
  // The file was opened just to reach the prototype that all file handles share. The spy there
  // notes whom the service lists at the moment when a flush to disk is asked for.
  vi.spyOn(Object.getPrototypeOf(file), 'datasync').mockImplementation(async () => {
    namesBeforeDisk.push(namesAtService());
  });
  await file.close();

  EmployeeRepository.getInstance().delete(ravi.id);
  await exchange();
  // At the first flush the service must still list Ravi. If it heard of the dismissal earlier, a
  // power cut could bring him back here while he is gone there.
  expect(namesBeforeDisk[0]).toEqual(['Asha', 'Ravi']);
  expect(namesAtService()).toEqual(['Asha']);
});

// The listing from a reachable service removes the cached login. While the service is unreachable,
// a changed role is instead applied to the cached login, as a later test shows.
test.each([{ roleId: 'ROLE_BILLING' }, { active: false }])(
  '%j withdraws the offline login at the next listing',
  async (change) => {
    await logInRavi();
    await saveAndExchange({ ...ravi, ...change });
    await logins().users();
    expect(namesOf(logins().cachedUsers())).toEqual(['Asha']);
  },
);

// Each case changes the service's own records without this computer's doing, so the refusal can
// come from nowhere but the service.
test.each([
  [LOGIN_DISABLED, 'dismissed', () => cloud.database.prepare('DELETE FROM users WHERE id = ?').run(ravi.id)],
  [LOGIN_DISABLED, 'disabled', () => cloud.operate('disable-login', 'Ravi')],
  [PIN_RESET_REQUIRED, 'without a PIN', () => cloud.operate('reset-pin', 'Ravi')],
])('"%s" from the service holds for the offline login of someone %s, and lasts', async (refusal, _how, shutOut) => {
  await logInRavi();
  await shutOut();
  // The offline login is tried while the service still runs. Its refusal must also drop the cached
  // entry, which is why the same attempt gets another message once the service has stopped.
  await expect(logInRavi('1357', true)).rejects.toThrow(refusal);
  await cloud.stop();
  await expect(logInRavi('1357', true)).rejects.toThrow('Sign in online once');
});

test('a service that has not heard of a new PIN or keeps silent holds up no offline login', async () => {
  await logInRavi();
  // Saved without an exchange, so the service still holds the old PIN when the login with the new
  // one is tried.
  hireEmployee({ ...ravi, pin: '2468' });
  await logInRavi('2468', true);

  await cloud.stop();
  // A stopped service refuses a connection at once. This listener takes its port, accepts the
  // connection and does not answer, so that only a time limit can end the wait.
  const silent = net.createServer().listen(Number(new URL(cloud.url).port), '127.0.0.1');
  onTestFinished(() => void silent.close());
  await once(silent, 'listening');
  // Must come before the login starts, or its time limit would run on a real timer that the 2100
  // ms advance below cannot reach.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  const login = logInRavi('2468', true);
  await vi.advanceTimersByTimeAsync(2100);
  expect(await login).toMatchObject({ userId: ravi.id });
});

test('a new PIN that only the service knows ends the offline login with the old one', async () => {
  const logInAsha = (pin: string, offline: boolean) => logins().login({ userId: ashaId, pin, offline });
  await cloud.operate('reset-pin', 'Asha', '--pin', '2468');
  // The listing shows that Asha's PIN has changed. The cached entry can then no longer vouch for
  // the old PIN.
  await logins().users();
  await expect(logInAsha('4821', true)).rejects.toThrow('Sign in online once');
  // The service is still running and confirms the new PIN, which renews the cached entry. The last
  // login relies on that entry after the service has stopped.
  await logInAsha('2468', true);
  await cloud.stop();
  await logInAsha('2468', true);
});

test('a PIN reset by the operator reaches the computer, and a new PIN ends it', async () => {
  await cloud.operate('reset-pin', 'Ravi');
  // Ravi's reset is a command that waits at the service. The exchange after Meena's save brings it
  // here.
  await saveAndExchange({ name: 'Meena' });

  expect(cloud.database.prepare('SELECT status FROM login_commands').pluck().all()).toEqual(['APPLIED']);
  expect(EmployeeRepository.getInstance().verifyPin(ravi.id, '1357')).toMatchObject({
    message: 'Set a new PIN to continue.',
  });
  expect(cloud.database.prepare('SELECT pushed_pin_hash FROM users WHERE id = ?').pluck().get(ravi.id)).toBeNull();
  await expect(logInRavi()).rejects.toThrow('Set a new PIN to continue.');

  await saveAndExchange({ ...ravi, pin: '2468' });
  await logInRavi('2468');
});

test('a command that cannot be applied does not hold up the next one', async () => {
  const meena = await saveAndExchange({ name: 'Meena' });
  await cloud.operate('reset-pin', 'Meena');
  await cloud.operate('disable-login', 'Ravi');
  // Meena's command was given first and now has no employee to apply to. Ravi's command after it
  // must still take effect.
  EmployeeRepository.getInstance().delete(meena.id);
  await exchange();
  expect(EmployeeRepository.getInstance().get(ravi.id)?.erpLoginEnabled).toBe(false);
  expect(namesOf(await logins().users())).toEqual(['Asha']);
});

test('nothing is sent while nothing is owed, and a failure is only logged', async () => {
  const warn = vi.spyOn(log, 'warn');
  await cloud.stop();
  // Nothing has changed since the setup's exchange. A request to the stopped service would have
  // logged a warning, so an empty log shows that none was sent.
  await ErpUserControlSyncService.getInstance().sync('SYNC');
  expect(warn.mock.calls).toEqual([]);
  // With EMPLOYEE_CHANGE a request is tried although the staff is unchanged. It fails, yet the
  // promise resolves.
  await exchange();
  expect(warn.mock.calls).toEqual([['[ERPUsers] Control sync deferred', expect.anything()]]);
});

test('a change during an exchange gets an exchange of its own', async () => {
  const employees = EmployeeRepository.getInstance();
  // Bound before the spy is set, so the mock below reaches the real method and does not call
  // itself.
  const project = employees.adminSyncProjection.bind(employees);
  let projections = 0;
  // The second projection of a run is the one that is pushed.
  vi.spyOn(employees, 'adminSyncProjection').mockImplementation(() => {
    const list = project();
    // The list was taken before the deletion, so this run still pushes Ravi. His removal reaches
    // the service only if the exchange asked for in the middle of the run is carried out
    // afterwards.
    if (++projections === 2) {
      employees.delete(ravi.id);
      void exchange();
    }
    return list;
  });
  await exchange();
  expect(namesAtService()).toEqual(['Asha']);
});

test('the first administrator signs in although the employees are damaged, and the service keeps them', async () => {
  const { databasePath } = await shop.bridge.database.getStatus();
  // The path is asked for while the shop runs, and the pages are zeroed while it is stopped, so
  // the damage is met at the next start.
  await shop.stop();
  zeroPagesOf(databasePath, 'employees');
  await shop.start();

  expect(namesOf(await logins().users())).toEqual(['Asha']);
  for (const offline of [false, true]) {
    expect(await logins().login({ userId: ashaId, pin: '4821', offline })).toMatchObject({ userId: ashaId });
  }
  // Reading the damaged employees must fail the exchange. If it gave an empty list instead, the
  // service would dismiss Ravi.
  await exchange();
  expect(namesAtService()).toEqual(['Asha', 'Ravi']);
});

describe('while the service is unreachable', () => {
  beforeEach(async () => {
    MachineConfigurationStore.getInstance().save('SINGLE');
    // Signing in before the service stops puts Ravi in the offline cache, which the tests below
    // depend on.
    await logInRavi();
    await cloud.stop();
  });

  // A deleted employee leaves no row here and is barred because the exchange record still names
  // him. The other two keep a row whose access status bars them.
  test.each([
    ['deleted', () => EmployeeRepository.getInstance().delete(ravi.id)],
    ['deactivated', () => hireEmployee({ ...ravi, active: false })],
    ['without a login', () => hireEmployee({ ...ravi, erpLoginEnabled: false })],
  ])('an employee who is %s is refused at once, and stays so', async (_how, remove) => {
    remove();
    await exchange();
    expect(namesOf(logins().offlineUsers())).toEqual(['Asha']);
    await expect(logInRavi('1357', true)).rejects.toThrow('Login is disabled for this user.');

    await cloud.start();
    await expect(logInRavi()).rejects.toThrow('Login is disabled for this user.');
    // The exchange that failed above is still owed, so a plain SYNC sends it now.
    await ErpUserControlSyncService.getInstance().sync('SYNC');
    await expect(logInRavi('1357', true)).rejects.toThrow();
    expect(namesAtService()).toEqual(['Asha']);
  });

  test.each([
    ['at the start', () => shop.restart()],
    ['before the login list', async () => expect(namesOf(await logins().users())).toContain('Meena')],
    ['with a sync', () => chooseMode(shop, 'SINGLE').then(() => shop.bridge.cloudSync.syncNow())],
  ])('a new employee reaches it later, %s', async (_when, occasion) => {
    await saveAndExchange({ name: 'Meena' });
    await cloud.start();
    await occasion();
    // Polled, because an occasion may return before its exchange has reached the service.
    await expect.poll(namesAtService).toEqual(['Asha', 'Meena', 'Ravi']);
  });

  test('the log tells of it once, however often the login screen looks again', async () => {
    await saveAndExchange({ name: 'Meena' });
    // The spies are set after the save, so the failure of its own exchange is not counted. Three
    // looks must then give one line across both log levels.
    const lines = [vi.spyOn(log, 'warn'), vi.spyOn(log, 'error')];
    for (let look = 1; look <= 3; look++) {
      await shop.bridge.activation.erpLoginUsers();
    }
    expect(lines.flatMap(({ mock }) => mock.calls)).toHaveLength(1);
  });

  test('a new PIN holds for the offline login', async () => {
    // The cached entry was made with 1357. The PIN saved on this computer must overrule it
    // although the service has not heard of the change.
    await saveAndExchange({ ...ravi, pin: '2468' });
    await expect(logInRavi('1357', true)).rejects.toThrow('Incorrect PIN.');
    await logInRavi('2468', true);
  });

  test('a new role holds for the offline login', async () => {
    // The exchange fails, so the new role can come only from this computer's own employees. The
    // unchanged PIN stays valid.
    await saveAndExchange({ ...ravi, roleId: 'ROLE_INVENTORY' });
    expect(await logInRavi('1357', true)).toMatchObject({ roleCode: 'INVENTORY' });
    expect(activeRole()?.modules).toEqual(['DASHBOARD', 'PRODUCTS', 'BARCODE_CENTER', 'INVENTORY']);
  });
});

test("the staff left in a counter's own database never become the shop's", async () => {
  hireEmployee({ name: 'Trial', roleId: 'ROLE_ADMIN' });
  // Ravi is inactive in this database but active at the service, so pushing these leftovers would
  // dismiss him as well as add Trial.
  hireEmployee({ ...ravi, active: false });
  cloud.enrolRunningShop();
  // Without the record, this computer counts as one that has told the service of nobody.
  fs.rmSync(userDataPath('configuration', 'login-exchange.json'));
  await logins().login({ userId: ashaId, pin: '4821' });
  expect(namesOf(await logins().users()), 'before its mode is chosen').not.toContain('Trial');

  MachineConfigurationStore.getInstance().save('ADDITIONAL');
  // As an Additional System it has no employees of its own. Its empty list must not dismiss Ravi
  // either.
  await exchange();
  expect(namesOf(await logins().users())).toEqual(['Asha', 'Ravi']);
});

test('a service that was started afresh hears of the staff, once it has its first administrator', async () => {
  await saveAndExchange({ name: 'Meena', roleId: 'ROLE_ADMIN' });
  await cloud.remove();
  await cloud.create();
  cloud.enrolRunningShop();
  MachineConfigurationStore.getInstance().save('SINGLE');

  // No exchange is asked for by name after this. Creating the administrator and listing the users
  // must be enough to bring Meena and Ravi to the new service.
  await logins().createAdmin({ name: 'Asha', pin: '4821' });
  expect(namesOf(await logins().users())).toEqual(['Asha', 'Meena', 'Ravi']);
});

test("another computer's cache reads as empty, and nothing is pushed before setup", async () => {
  LocalErpSessionStore.getInstance().save({ id: ashaId, name: 'Asha', roleCode: 'ADMIN', roleName: 'Administrator' });
  expect(LocalErpSessionStore.getInstance().get()?.userId).toBe(ashaId);
  // Enrolling again changes the installation. Both files are still on disk, but their stamps no
  // longer match.
  cloud.enrolRunningShop();
  expect(LocalErpSessionStore.getInstance().get()).toBeNull();
  expect(logins().cachedUsers()).toEqual([]);
  await saveAndExchange({ name: 'Meena' });
  // Asha and Ravi are known from the earlier enrolment. Meena is absent because nobody has signed
  // in since the new one.
  expect(namesOf(await logins().users())).toEqual(['Asha', 'Ravi']);
});

test('an unreadable cache is ignored and replaced by the next login', async () => {
  fs.writeFileSync(userDataPath('configuration', 'erp-login-cache.enc'), 'damaged');
  expect(logins().cachedUsers()).toEqual([]);
  await logInRavi();
  // Asha was cached in the setup and is gone too: the login starts from an empty list and replaces
  // the damaged file.
  expect(namesOf(logins().cachedUsers())).toEqual(['Ravi']);
});

test("recovery requests pass on the service's answers and refusals", async () => {
  const recovery = new RecoveryOtpService();
  expect(await recovery.send({ employeeId: ashaId })).toMatchObject({ success: true });
  // The expected words are the service's own refusal, not the fallback text with a status.
  await expect(recovery.verify({ employeeId: ashaId, code: '1', newPin: '1111' })).rejects.toThrow(
    'incorrect or has expired',
  );
});
