import { openWindow, reloadWindow } from '#tests/support/screens';
import { expect, test } from 'vitest';
import { EmployeeSessionStore, SESSION_KEY } from './employee-session-store';

const SESSION = { employeeId: 'e1', name: 'Counter Staff One', roleCode: 'CASHIER', at: 1 };

test('a window that was locked comes back locked, until it is unlocked or signed out', () => {
  const store = openWindow(undefined).get(EmployeeSessionStore);
  store.set(SESSION);
  store.lock();

  const reloaded = reloadWindow().get(EmployeeSessionStore);
  expect([reloaded.locked(), reloaded.initials()]).toEqual([true, 'CS']);
  expect(sessionStorage.getItem(SESSION_KEY)).toBe(JSON.stringify(SESSION));

  reloaded.clear();
  reloaded.set(SESSION);
  expect(reloadWindow().get(EmployeeSessionStore).locked()).toBe(false);
});

test.each(['not json', JSON.stringify({ ...SESSION, roleCode: '' }), JSON.stringify({ ...SESSION, bootstrap: 1 })])(
  'nobody could unlock %s, so it does not lock',
  (stored) => {
    const window = openWindow(undefined);
    sessionStorage.setItem(SESSION_KEY, stored);
    const store = window.get(EmployeeSessionStore);
    store.lock();
    expect(store.locked()).toBe(false);
  },
);
