/*
 * Exercises PinLoginStore together with the core's login services, on a test shop and, where
 * needed, a test cloud service. openLogin builds a window with a router that merely records
 * addresses, loads the list and returns short helpers for choosing and typing. A check starts by
 * itself with the last digit, so the tests wait with settled() before they look at the session or
 * the message.
 */
import { openWindow } from '#tests/support/screens';
import { Router } from '@angular/router';
import { beforeEach, expect, test, vi } from 'vitest';
import { LOGIN_DISABLED } from '#common/staff/shop-user';
import { CloudErpLoginService } from '#core/erp-login/cloud-erp-login-service';
import { ErpUserControlSyncService } from '#core/erp-login/erp-user-control-sync-service';
import { ShopInfrastructureManager } from '#core/shop-infrastructure/shop-infrastructure-manager';
import { EmployeeSessionStore } from '#screens/shared/session/employee-session-store';
import { useCloud } from '#tests/support/cloud';
import { chooseMode } from '#tests/support/network';
import { useShop } from '#tests/support/shop';
import { hireEmployee } from '#tests/support/staff';
import { PinLoginStore } from './pin-login-store';

const shop = useShop();
const cloud = useCloud();

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  vi.spyOn(console, 'warn').mockReturnValue();
  await chooseMode(shop, 'SINGLE');
});

/**
 * Takes another bridge when a test has to alter single calls; otherwise the running shop's own is
 * used.
 */
async function openLogin(bridge = shop.bridge) {
  const visited: string[] = [];
  const router = { navigateByUrl: async (address: string) => visited.push(address) };
  const window = openWindow(bridge, [PinLoginStore, { provide: Router, useValue: router }]);
  const store = window.get(PinLoginStore);
  await store.load();
  return {
    store,
    visited,
    session: window.get(EmployeeSessionStore).session,
    // A name that is not in the list fails the test here, instead of choosing nobody.
    choose: (name: string) => store.choose(store.people().find((person) => person.name === name) ?? expect.fail()),
    type: (digits: string) => [...digits].forEach((digit) => store.digit(digit)),
    settled: () => expect.poll(store.busy).toBe(false),
  };
}

test('the session names the person whose PIN was checked, whoever is picked meanwhile', async () => {
  const ravi = hireEmployee();
  hireEmployee({ name: 'Meera', roleId: 'ROLE_ADMIN', pin: '2468' });
  const { store, visited, session, choose, type, settled } = await openLogin();

  choose('Ravi');
  // The fourth digit sends off Ravi's PIN; back() and the choice of Meera then happen while that
  // check is still running.
  type('1357');
  store.back();
  choose('Meera');
  type('2468');
  await settled();

  // Had the session been built from the selection at the end of the check, it would name Meera.
  expect(session()).toMatchObject({ employeeId: ravi.id, name: 'Ravi', roleCode: 'CASHIER' });
  expect(visited).toEqual(['/pos']);
});

test('a refusal stays in view until the next PIN is complete, and the role decides the landing', async () => {
  // A role with PURCHASES as its only module, to show a landing other than the '/pos' of a
  // cashier.
  const role = await shop.bridge.accessControl.saveRole({ name: 'Buyer', code: 'BUYER', modules: ['PURCHASES'] });
  hireEmployee({ roleId: role.id });
  const { store, visited, session, choose, type, settled } = await openLogin();

  choose('Ravi');
  type('0000');
  await settled();
  // Three digits do not start a check, so the earlier refusal must still be in view.
  type('135');
  expect([store.message(), store.typed(), session()]).toEqual(['Incorrect PIN.', 3, null]);

  type('7');
  await settled();
  expect([store.message(), visited]).toEqual(['', ['/purchases']]);
});

test('a wrong confirmation is taken away, and erasing leads back into the first entry', async () => {
  const { store, type } = await openLogin();
  // This person is not stored in the shop, so creating the PIN passes every step on the screen and
  // is refused only at the end.
  const meera = { id: 'm', employeeCode: '', name: 'Meera', designation: '', roleId: '', roleName: '' };
  store.choose({ ...meera, roleCode: 'ADMIN', hasPin: false, pinResetRequired: false });

  // Eight digits in one go: 7305 is the first entry and 7306 the confirmation, which differs in
  // its last digit.
  type('73057306');
  expect([store.message(), store.canConfirm()]).toEqual([
    'PINs do not match. Enter the confirmation PIN again.',
    false,
  ]);
  // The wrong confirmation disappears after a short delay, and the count then belongs to the empty
  // confirmation.
  await expect.poll(store.typed).toBe(0);
  // With nothing left to erase in the confirmation, the first entry loses its last digit and 7305
  // becomes 730.
  store.erase();
  expect([store.newPin.setupStage(), store.typed(), store.message()]).toEqual(['PIN', 3, '']);

  // The 6 completes the first entry as 7306, and the remaining four digits confirm it.
  type('67306');
  await store.confirm();
  // The refusal leaves both entries in place, so confirming can be tried again.
  expect([store.message(), store.canConfirm()]).toEqual(['Employee record was not found.', true]);
});

test('with nobody to offer it hands over to the first-run setup', async () => {
  // Nobody was hired in this test, so the list is empty.
  expect((await openLogin()).visited).toEqual(['/setup']);
});

test('a list that cannot be loaded is not passed off as a first-time setup, and can be asked for again', async () => {
  hireEmployee();
  const route = vi.spyOn(ShopInfrastructureManager.getInstance(), 'dataRoute');
  // Fails a single time, so that the second load can succeed.
  route.mockRejectedValueOnce(new Error('Cannot reach Main / Host.'));
  const { store } = await openLogin();
  expect([store.listState(), store.message()]).toEqual(['FAILED', 'Cannot reach Main / Host.']);

  await store.load();
  expect([store.listState(), store.message(), store.people().length]).toEqual(['LOADED', '', 1]);
});

test('the list follows the connection, so that whoever may sign in can', async () => {
  // Only these two timer functions are faked, so the test can skip the store's waiting time.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  cloud.enrolRunningShop();
  await CloudErpLoginService.getInstance().createAdmin({ name: 'Asha', pin: '4821' });
  hireEmployee();
  await ErpUserControlSyncService.getInstance().sync('EMPLOYEE_CHANGE');
  const { store, session, choose, type, settled } = await openLogin();
  const names = () => store.people().map(({ name }) => name);
  expect(names()).toEqual(['Asha', 'Ravi']);

  // From here the service is out of reach, though the list on screen was loaded while it still
  // answered.
  await cloud.stop();
  choose('Asha');
  type('4821');
  await settled();
  expect(store.message()).toMatch(/^The cloud service cannot be reached\./);
  // The failed attempt makes the store replace the list by itself; the test does not call load()
  // again.
  await expect.poll(names).toEqual(['Asha']);
  // The same PIN is now accepted without the service.
  type('4821');
  await settled();
  expect(session()?.name).toBe('Asha');

  await cloud.start();
  // Once the service is back, five seconds are enough for the full list to return, again without a
  // call to load().
  await vi.advanceTimersByTimeAsync(5000);
  await expect.poll(names).toEqual(['Asha', 'Ravi']);
});

test('while the list is late, a dismissed person is refused at every try, and a new one may mistype the PIN', async () => {
  cloud.enrolRunningShop();
  await CloudErpLoginService.getInstance().createAdmin({ name: 'Asha', pin: '4821' });
  const { id: userId } = hireEmployee();
  hireEmployee({ name: 'Meena', pin: '2468' });
  await ErpUserControlSyncService.getInstance().sync('EMPLOYEE_CHANGE');
  await CloudErpLoginService.getInstance().login({ userId, pin: '1357', offline: false });

  const { activation } = shop.bridge;
  // Wraps the real call, so that the first list loads normally and the behaviour can be swapped
  // afterwards.
  const erpLoginUsers = vi.fn(activation.erpLoginUsers);
  const { store, session, choose, type, settled } = await openLogin({
    ...shop.bridge,
    activation: { ...activation, erpLoginUsers },
  });
  // Disabled after the list was loaded, which is why Ravi can still be chosen below.
  await cloud.operate('disable-login', 'Ravi');
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // A request for the live list never settles from now on, while the cached list still answers.
  erpLoginUsers.mockImplementation((cached) =>
    cached ? activation.erpLoginUsers(true) : new Promise<never>(() => undefined),
  );
  // Gives each try two seconds of faked time after the check, so that a late change to the message
  // would be seen.
  const attempt = async (pin: string) => {
    type(pin);
    await settled();
    await vi.advanceTimersByTimeAsync(2000);
    return store.message();
  };
  choose('Meena');
  // The entries are evaluated from left to right: first the wrong PIN, then the right one, then
  // the session.
  expect([await attempt('0000'), await attempt('2468'), session()?.name]).toEqual(['Incorrect PIN.', '', 'Meena']);

  choose('Ravi');
  // Ravi's second try must not get through where the first was refused; the session still names
  // Meena from before.
  expect([await attempt('1357'), await attempt('1357'), session()?.name]).toEqual([
    LOGIN_DISABLED,
    LOGIN_DISABLED,
    'Meena',
  ]);
});
