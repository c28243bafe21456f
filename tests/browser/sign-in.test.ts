import type { Page } from '@playwright/test';
import { test as base, expect } from '../support/application.ts';
import { FINGER_MS } from '../support/keyboard.ts';
import { chooseMode, connectionTo, enrolAt, provision } from '../support/network.ts';
import {
  EMPLOYEE_PIN,
  hireWithLogin,
  logOut,
  openRoute,
  OWNER,
  setUpComputer,
  signInAsAdministrator,
  signInAsEmployee,
} from '../support/sign-in.ts';
import { TestCloud } from '../support/test-cloud.ts';

/** A cloud service apart from the computer, so that it can be stopped alone. */
const test = base.extend<{ cloud: TestCloud }>({
  cloud: async ({ settings: _settings }, use) => {
    const cloud = new TestCloud();
    await cloud.create();
    await use(cloud);
    await cloud.remove();
  },
});

/** Types a wrong PIN and waits until it has been refused. */
async function typeRefusedPin(page: Page, pin: string, refusal: string): Promise<void> {
  await page.keyboard.type(pin.slice(0, 3));
  await expect(page.getByRole('img', { name: 'PIN length: 3 of 4' })).toBeVisible();
  await page.keyboard.type(pin.slice(3));
  await expect(page.getByRole('img', { name: 'PIN length: 0 of 4' })).toBeVisible();
  await expect(page.getByText(refusal)).toBeVisible();
}

test('the first administrator sets up, and signs in and unlocks with and without the cloud', async ({
  page,
  cloud,
  newComputer,
}) => {
  const computer = await provision(newComputer(), cloud.enrol()).start();
  const owner = page.getByRole('button', { name: 'Owner' });
  const lock = page.getByRole('dialog', { name: 'Ormida locked' });

  await test.step('first run', async () => {
    await page.goto(computer.address);
    await expect(page.getByRole('heading', { name: 'Create Administrator' })).toBeVisible();
    await expect(page).toHaveURL(/#\/setup$/);
    await page.getByLabel('Name').fill('Owner');
    await page.getByLabel('4-digit PIN').fill('4821');
    await page.getByLabel('Confirm PIN').fill('4812');
    await page.keyboard.press('Enter');
    await expect(page.getByRole('alert')).toHaveText('PIN and Confirm PIN do not match.');
    await page.getByLabel('Confirm PIN').fill('4821');
    await page.getByRole('button', { name: 'Create Admin & Continue' }).click();

    await expect(page).toHaveTitle('Installation Mode · Ormida ERP');
    await expect(page.getByRole('button', { name: 'Continue' })).toBeDisabled();
    await page.getByRole('radio', { name: /^Single System/ }).check();
    await page.getByRole('button', { name: 'Continue' }).click();
    await expect(page).toHaveTitle('Dashboard · Ormida ERP');
  });

  await test.step('after a restart', async () => {
    await page.goto('about:blank');
    await computer.restart();
    await page.goto(computer.address);
    await owner.dblclick({ delay: FINGER_MS });
    await page.keyboard.type('4821');
    await expect(page).toHaveTitle('Dashboard · Ormida ERP');
  });

  await cloud.stop();

  await test.step('the lock, which a reload does not lift', async () => {
    await page.keyboard.press('Control+L');
    await expect(lock).toBeVisible();
    await page.reload();
    await expect(lock).toBeVisible();
    await typeRefusedPin(page, '1111', 'Incorrect PIN.');
    await page.keyboard.type('4821');
    await expect(lock).toBeHidden();
  });

  await test.step('the offline login and its lockout', async () => {
    await logOut(page);
    await owner.click();
    await page.keyboard.type('4821');
    await expect(page).toHaveTitle('Dashboard · Ormida ERP');

    await logOut(page);
    await owner.click();
    for (let attempt = 1; attempt <= 5; attempt++) {
      await typeRefusedPin(page, '1111', 'Incorrect PIN.');
    }
    await typeRefusedPin(page, '4821', 'Too many incorrect PIN attempts. Try again later.');
  });
});

test('a cashier whose PIN was reset creates a new one and lands at the till', async ({ page, cloud, newComputer }) => {
  const computer = await provision(newComputer(), cloud.enrol()).start();
  const { employee } = computer.bridge;
  await setUpComputer(computer);
  const manager = await hireWithLogin(computer, 'ADMIN', { name: 'Meera' });
  const cashier = await hireWithLogin(computer, 'CASHIER', { name: 'Ravi', monthlySalary: 18_500 });
  // Logins are exchanged with the service after a save: first the names go there, then the reset comes back.
  await expect(async () => {
    await employee.save(manager);
    await cloud.operate('reset-pin', 'Ravi');
  }).toPass();
  await expect(async () => {
    await employee.save(manager);
    expect(await employee.get(cashier.id)).toMatchObject({ pinResetRequired: true });
  }).toPass();
  await cloud.stop();

  await page.goto(computer.address);
  await page.getByRole('button', { name: 'Ravi' }).click();
  await expect(page.getByRole('heading', { name: 'Create a new PIN' })).toBeVisible();
  await page.keyboard.type('73057305', { delay: FINGER_MS });
  await page.getByRole('button', { name: 'Save PIN' }).click();
  await expect(page.getByText('PIN created successfully. Enter your PIN to continue.')).toBeVisible();

  await page.getByRole('button', { name: '7', exact: true }).click();
  // The 7 still has the focus, and Enter must not press it again.
  await page.keyboard.press('Enter');
  await page.keyboard.type('305');
  await expect(page).toHaveURL(/#\/pos$/);

  expect(await employee.get(cashier.id)).toEqual({ ...cashier, updatedAt: expect.any(Number) });
  const storage = await page.evaluate(() => JSON.stringify([{ ...sessionStorage }, { ...localStorage }]));
  expect(storage).not.toMatch(/\W7305\W/);
});

test('an employee deleted while the service was away stays out', async ({ page, cloud, newComputer }) => {
  const computer = await provision(newComputer(), cloud.enrol()).start();
  await signInAsAdministrator(page, computer);
  await computer.bridge.shopProfile.save({ shopName: 'Asha Textiles' });
  const { id: userId } = await hireWithLogin(computer, 'ADMIN');
  await logOut(page);
  await page.getByRole('button', { name: 'Ravi' }).click();
  await page.keyboard.type(EMPLOYEE_PIN);
  await expect(page).toHaveTitle('Dashboard · Ormida ERP');
  await page.goto('about:blank');

  await cloud.stop();
  await computer.bridge.employee.delete(userId);
  await cloud.start();
  await computer.restart();

  await page.goto(computer.address);
  await expect(page.getByRole('button', { name: 'Owner' })).toBeVisible();
  await expect(page.getByRole('heading', { name: 'Asha Textiles' })).toBeVisible();
  await expect(page.getByRole('button', { name: 'Ravi' })).toBeHidden();
  for (const offline of [false, true]) {
    expect(await computer.bridge.activation.erpLogin({ userId, pin: EMPLOYEE_PIN, offline })).toMatchObject({
      ok: false,
    });
  }
  await expect.poll(() => cloud.database.prepare('SELECT name FROM users').pluck().all()).toEqual(['Owner']);
});

test('a window goes to the login once someone else has signed in at another', async ({ page, context, computer }) => {
  await signInAsEmployee(page, computer, 'CASHIER');
  await page.reload();
  await expect(page.getByRole('banner')).toContainText('Cashier');
  const second = await context.newPage();
  await signInAsEmployee(second, computer, 'ADMIN', '/dashboard', 'Meera');

  await page.reload();
  await expect(page).toHaveURL(/#\/login$/);

  await page.getByRole('button', { name: 'Ravi' }).click();
  await page.keyboard.type(EMPLOYEE_PIN);
  await expect(page).toHaveURL(/#\/pos$/);
  // This screen reads the rights again without a reload.
  await openRoute(second, '/employees');
  await expect(second).toHaveURL(/#\/login$/);
});

test('a second computer signs in a shop user and joins the Main / Host', async ({ page, computer, newComputer }) => {
  await computer.bridge.employee.createBootstrapAdmin(OWNER);
  await chooseMode(computer, 'HOST');
  const { hubPort, connectionKey } = await connectionTo(computer);
  const counter = await provision(newComputer(), enrolAt(computer)).start();

  await page.goto(counter.address);
  await page.getByRole('button', { name: 'Owner' }).click();
  await page.keyboard.type('1111');
  await page.getByRole('button', { name: 'Continue to Ormida' }).click();
  await expect(page.getByRole('alert')).toHaveText('Incorrect PIN.');
  await expect(page.getByLabel('4-digit PIN')).toBeFocused();
  await page.keyboard.type(OWNER.pin);
  await page.getByRole('button', { name: 'Continue to Ormida' }).click();

  await page.getByRole('radio', { name: /^Single System/ }).check();
  await page.getByRole('button', { name: 'Continue' }).click();
  await page
    .getByRole('alertdialog', { name: 'Installation mode' })
    .getByRole('button', { name: 'Choose again' })
    .click();
  await page.getByRole('radio', { name: /^Additional System/ }).check();
  await page.getByRole('button', { name: 'Continue' }).click();
  await expect(page.getByRole('alert')).toHaveText('Enter the Main / Host connection key.');
  await page.getByLabel('Main / Host address (optional)').fill('127.0.0.1');
  await page.getByLabel('Port', { exact: true }).fill(String(hubPort));
  await page.getByLabel('Connection key').fill(connectionKey);
  await page.keyboard.press('Enter');
  await expect(page).toHaveTitle('Dashboard · Ormida ERP');
  expect(await counter.bridge.activation.getInstallationMode()).toMatchObject({ mode: 'ADDITIONAL' });

  await openRoute(page, '/installation-mode');
  await expect(page).toHaveURL(/#\/dashboard$/);
});
