import { openWindow } from '#tests/support/screens';
import { beforeEach, expect, test, vi } from 'vitest';
import type { Employee } from '#common/staff/employee';
import { ErpUserControlSyncService } from '#core/erp-login/erp-user-control-sync-service';
import { AccessService } from '#screens/shared/access/access-service';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { EmployeeSessionStore } from '#screens/shared/session/employee-session-store';
import { useCloud } from '#tests/support/cloud';
import { chooseMode } from '#tests/support/network';
import { useShop } from '#tests/support/shop';
import { hireEmployee } from '#tests/support/staff';
import { LockStore } from './lock-store';

const PIN = '4821';

const cloud = useCloud();
const shop = useShop();

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  vi.spyOn(console, 'warn').mockReturnValue();
  cloud.enrolRunningShop();
  await chooseMode(shop, 'SINGLE');
});

async function signInFirstAdministrator(): Promise<string> {
  return (await shop.bridge.employee.createBootstrapAdmin({ name: 'Owner', pin: PIN })).employeeId;
}

async function signInEmployee(): Promise<string> {
  const { id } = hireEmployee({ pin: PIN, erpLoginEnabled: true });
  await shop.bridge.employee.verifyPin({ employeeId: id, pin: PIN });
  return id;
}

async function lockedWindow(employeeId: string, bridge = shop.bridge) {
  const window = openWindow(bridge, [LockStore]);
  const session = window.get(EmployeeSessionStore);
  const lock = window.get(LockStore);
  session.set({ employeeId, name: 'Owner', roleCode: 'ADMIN', at: Date.now() });
  await window.get(AccessService).load();
  lock.lock();
  const type = (digits: string) => Promise.all([...digits].map((digit) => lock.addLockDigit(digit)));
  return { session, lock, type, boxes: window.get(MessageBoxes) };
}

async function signInAtService(): Promise<Employee> {
  await signInFirstAdministrator();
  const ravi = hireEmployee({ pin: PIN });
  await ErpUserControlSyncService.getInstance().sync('EMPLOYEE_CHANGE');
  expect(await shop.bridge.activation.erpLogin({ userId: ravi.id, pin: PIN })).toMatchObject({ ok: true });
  return ravi;
}

test.each([
  { who: 'the first administrator, who is no local employee', signIn: signInFirstAdministrator },
  { who: 'an employee', signIn: signInEmployee },
])('only the right PIN unlocks for $who, also without the cloud service', async ({ signIn }) => {
  const employeeId = await signIn();
  await cloud.stop();
  const { session, lock, type } = await lockedWindow(employeeId);

  await type('11114821');
  expect([session.locked(), lock.lockPin(), lock.lockError()]).toEqual([true, '', 'Incorrect PIN.']);

  await type(PIN);
  expect([session.locked(), lock.lockError()]).toEqual([false, '']);
});

test.each([true, false])(
  'after a change of PIN only the new one unlocks (service reachable: %s)',
  async (reachable) => {
    const ravi = await signInAtService();
    if (!reachable) {
      await cloud.stop();
    }
    await shop.bridge.employee.save({ ...ravi, pin: '2468' });
    const { session, lock, type } = await lockedWindow(ravi.id);

    await type(PIN);
    expect([session.locked(), lock.lockError()]).toEqual([true, 'Incorrect PIN.']);
    await type('2468');
    expect([session.locked(), session.loggedIn()]).toEqual([false, true]);
  },
);

test('a service that keeps silent does not keep the window locked', async () => {
  const { activation } = shop.bridge;
  const erpLoginUsers = (cached?: boolean) =>
    cached ? activation.erpLoginUsers(true) : new Promise<never>(() => undefined);
  const bridge = { ...shop.bridge, activation: { ...activation, erpLoginUsers } };
  const { session, type } = await lockedWindow(await signInFirstAdministrator(), bridge);

  await type(PIN);
  expect([session.locked(), session.loggedIn()]).toEqual([false, true]);
});

test('someone who was deleted meanwhile is sent to the login, and their open question is declined', async () => {
  const ravi = await signInAtService();
  const { session, type, boxes } = await lockedWindow(ravi.id);
  const answer = boxes.confirm('Delete Meena?');
  await shop.bridge.employee.delete(ravi.id);

  await type(PIN);
  expect([session.loggedIn(), session.expelled(), boxes.current()]).toEqual([false, true, undefined]);
  expect(await answer).toBe(false);
});
