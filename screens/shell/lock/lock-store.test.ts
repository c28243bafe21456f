import { openWindow } from '#tests/support/screens';
import { beforeEach, expect, test } from 'vitest';
import { AccessService } from '#screens/shared/access/access-service';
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

test.each([
  { who: 'the first administrator, who is no local employee', signIn: signInFirstAdministrator },
  { who: 'an employee', signIn: signInEmployee },
])('only the right PIN unlocks for $who, also without the cloud service', async ({ signIn }) => {
  const employeeId = await signIn();
  await cloud.stop();
  const window = openWindow(shop.bridge, [LockStore]);
  const session = window.get(EmployeeSessionStore);
  const lock = window.get(LockStore);
  const type = (digits: string) => Promise.all([...digits].map((digit) => lock.addLockDigit(digit)));
  session.set({ employeeId, name: 'Owner', roleCode: 'ADMIN', at: Date.now() });
  await window.get(AccessService).load();
  lock.lock();

  await type('11114821');
  expect([session.locked(), lock.lockPin(), lock.lockError()]).toEqual([true, '', 'Incorrect PIN.']);

  await type(PIN);
  expect([session.locked(), lock.lockError()]).toEqual([false, '']);
});
