import type { Page } from '@playwright/test';
import { MODULE_CODES } from '#common/staff/access-codes';
import type { RoleInput } from '#common/staff/access-store';
import type { EmployeeInput } from '#common/staff/employee';
import { RUN_KEY } from '#hosts/browser/page-protocol';
import type { Computer } from './computer.ts';
import { chooseMode, untilSettled } from './network.ts';

export const OWNER = { name: 'Owner', pin: '4821' };
export const EMPLOYEE_PIN = '1357';

const EMPTY_DOCUMENT = { contentType: 'text/html', body: '<link rel="icon" href="data:," />' };

/** The code of a supplied role, or a role of its own. Without `modules` that lists every module. */
export type Role = 'ADMIN' | 'BILLING' | 'CASHIER' | 'CASHIER_BILLING' | 'INVENTORY' | Partial<RoleInput>;

interface SignedIn {
  employeeId: string;
  name: string;
  roleCode: string;
}

/** Makes the computer ready for business calls: a single system, unless it has a mode already. */
export async function setUpComputer(computer: Computer): Promise<void> {
  if (await computer.bridge.activation.getInstallationMode()) {
    await untilSettled(computer);
  } else {
    await chooseMode(computer, 'SINGLE');
  }
}

/** Opens a route as the shop's first administrator, who is created on the first call. */
export async function signInAsAdministrator(page: Page, computer: Computer, route = '/dashboard'): Promise<void> {
  await setUpComputer(computer);
  await openSignedIn(page, computer, await administratorSignIn(computer), route);
}

/** Opens a route as an employee, who is hired on the first call with that name. */
export async function signInAsEmployee(
  page: Page,
  computer: Computer,
  role: Role,
  route = '/dashboard',
  name = 'Ravi',
): Promise<void> {
  await setUpComputer(computer);
  const { employee } = computer.bridge;
  const hired = (await employee.list()).find((other) => other.name === name);
  const { id } = await hireWithLogin(computer, role, { ...hired, name });
  const answer = await employee.verifyPin({ employeeId: id, pin: EMPLOYEE_PIN });
  if (!answer.ok) {
    throw new Error(answer.message);
  }
  await openSignedIn(page, computer, answer, route);
}

/** Saves an employee who signs in with `EMPLOYEE_PIN`. */
export async function hireWithLogin(computer: Computer, role: Role, details: Partial<EmployeeInput> = {}) {
  const roleId = await roleIdOf(computer, role);
  return computer.bridge.employee.save({ name: 'Ravi', pin: EMPLOYEE_PIN, erpLoginEnabled: true, ...details, roleId });
}

/** Goes to another route of an open window, without loading the page again. */
export async function openRoute(page: Page, route: string): Promise<void> {
  await page.evaluate((hash) => (location.hash = hash), route);
}

export async function logOut(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Open user menu' }).click();
  await page.getByRole('button', { name: 'Logout' }).click();
}

async function administratorSignIn({ bridge }: Computer): Promise<SignedIn> {
  const users = await bridge.activation.erpLoginUsers();
  const owner = users.ok ? users.data.find(({ name }) => name === OWNER.name) : undefined;
  if (!owner) {
    return bridge.employee.createBootstrapAdmin(OWNER);
  }
  const answer = await bridge.activation.erpLogin({ userId: owner.id, pin: OWNER.pin });
  if (!answer.ok) {
    throw new Error(answer.error.message);
  }
  return { employeeId: owner.id, name: owner.name, roleCode: answer.data.roleCode };
}

async function roleIdOf({ bridge }: Computer, role: Role): Promise<string> {
  const { roles } = await bridge.accessControl.get();
  if (typeof role === 'string') {
    return roles.find(({ code }) => code === role)?.id ?? '';
  }
  const own = { name: `Floor Staff ${roles.length}`, code: `FLOOR_${roles.length}`, modules: [...MODULE_CODES] };
  return (await bridge.accessControl.saveRole({ ...own, ...role })).id;
}

async function openSignedIn(page: Page, computer: Computer, person: SignedIn, route: string): Promise<void> {
  const { employeeId, name, roleCode } = person;
  const entries = {
    [RUN_KEY]: computer.runId,
    ormidaEmployeeSession: JSON.stringify({ employeeId, name, roleCode, at: Date.now() }),
  };
  // Any document of the origin gives access to its storage, and an empty one starts no screens.
  const emptyPage = new URL('/empty', computer.address).href;
  await page.route(emptyPage, (request) => request.fulfill(EMPTY_DOCUMENT), { times: 1 });
  await page.goto(emptyPage);
  await page.evaluate((stored) => {
    sessionStorage.clear();
    Object.entries(stored).forEach(([key, value]) => sessionStorage.setItem(key, value));
  }, entries);
  await page.goto(`${computer.address}#${route}`);
  await page.locator('app-shell').waitFor({ state: 'attached' });
}
