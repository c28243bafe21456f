import { localDate } from '#common/local-date';
import { expect, test } from '../support/application.ts';
import { hireWithLogin, openRoute, signInAsAdministrator, signInAsEmployee } from '../support/sign-in.ts';

test('a new role decides what its employee may do', async ({ page, computer, expectedErrors }) => {
  expectedErrors.push(/Role is assigned to an active user/);
  const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
  const box = (name: string) => page.getByRole('checkbox', { name, exact: true });
  await signInAsAdministrator(page, computer, '/settings/users-roles');

  await expect(button(/^Administrator/)).toHaveCount(1);
  await button('+ New Role').click();
  await page.getByLabel('Role Name').fill('Stock Clerk');
  await button(/^Administrator/).click();
  await button('Stay').click();
  await box('Products: WRITE').click();
  await box('Expenses: READ').click();
  await button('Products').click();
  await box('Product List: HIDE').click();
  await box('Products: WRITE').click();
  await expect(box('Products: WRITE')).toBeChecked();
  await expect(box('Product List: WRITE')).toBeChecked();
  await button('Save Role').click();
  await expect(page.getByText('Role permissions saved.')).toBeVisible();

  await openRoute(page, '/employees');
  await button('+ New Employee').click();
  const roleChoice = page.getByLabel('Role Assignment');
  await expect(roleChoice.getByRole('option', { name: 'Administrator' })).toHaveCount(1);
  await page.getByLabel('Name').fill('Meena');
  await roleChoice.selectOption('Stock Clerk');
  await page.getByLabel('ERP Login Enabled').check();
  await page.getByLabel('Login PIN').fill('2468');
  await expect(button('Save Employee')).toBeDisabled();
  await page.getByLabel('Confirm PIN').fill('2468');
  await button('Save Employee').click();
  await expect(page.getByText('EMP000001 · Stock Clerk · FULL TIME')).toBeVisible();
  await page.getByRole('link', { name: 'Employees' }).click();
  await expect(page.getByRole('row', { name: /Meena/ })).toContainText('Enabled');

  await openRoute(page, '/settings/users-roles');
  await button(/^Stock Clerk/).click();
  await expect(box('Expenses: READ')).toBeChecked();
  await button('Delete').click();
  await button('Yes').click();
  await expect(page.getByText('Role is assigned to an active user. Reassign the user first.')).toBeVisible();

  await page.evaluate(() => sessionStorage.removeItem('ormidaEmployeeSession'));
  await page.reload();
  await button(/Meena/).click();
  await page.keyboard.type('2468');
  await page.keyboard.press('Enter');
  await expect(page.locator('app-shell')).toBeAttached();
  await openRoute(page, '/products/new');
  await expect(page).toHaveTitle(/^(New|Add) Product/);
  await openRoute(page, '/expenses');
  await expect(page.getByText('No expenses found.')).toBeVisible();
  await expect(button('+ New Expense')).toBeDisabled();
  await openRoute(page, '/employees');
  await expect(page.getByRole('heading', { name: 'Access restricted' })).toBeVisible();
});

test('absences and an advance lower the salary, which a double click pays once and a minus takes back', async ({
  page,
  computer,
}) => {
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  const openTab = (name: string) => page.getByRole('tab', { name }).click();
  await signInAsEmployee(page, computer, 'ADMIN', '/dashboard', 'Asha');
  const { id: employeeId } = await hireWithLogin(computer, 'CASHIER', { monthlySalary: 30_000 });
  for (const date of ['2026-06-08', '2026-06-09']) {
    await computer.bridge.employee.saveAttendance({ employeeId, date, status: 'ABSENT' });
  }
  await openRoute(page, '/employees');
  await page.getByRole('row', { name: /Ravi/ }).press('Enter');

  await openTab('Attendance');
  await button('Add / Update Day').click();
  await button('+ In/Out').first().click();
  await page.getByLabel('In time').click({ position: { x: 16, y: 16 } });
  await page.keyboard.type('1000P');
  await page.keyboard.press('Tab');
  await page.keyboard.type('0200A');
  await page.getByLabel('Break min').fill('30');
  await button('Save Session').click();
  await expect(page.getByRole('row', { name: /22:00 → 02:00/ })).toContainText('3h 30m');
  await expect(button('+ In/Out').first(), 'not beside the session of another day').toBeFocused();

  await openTab('Advance / Loan');
  await page.getByLabel('Amount').fill('5000');
  await page.getByLabel('Monthly recovery').fill('1000');
  await button('Add').click();
  await expect(page.getByRole('row', { name: /OPEN/ })).toBeVisible();

  await openTab('Salary');
  await page.getByLabel('Salary Month').fill('2026-06');
  await expect(page.getByRole('group', { name: 'Net' })).toContainText('₹27,000.00');
  await button('Record Payment').press('Enter');
  await expect(page.getByRole('row', { name: /June 2026/ })).toBeVisible();
  await page.waitForTimeout(600);
  await page.keyboard.press('Enter');
  await button('Record Payment').hover();
  // The second half of a double click, landing after the core has answered the first.
  await expect(button('Record Payment')).toBeEnabled();
  await page.mouse.down({ clickCount: 2 });
  await page.mouse.up({ clickCount: 2 });
  // An Enter that is still held when the button is enabled again.
  await page.getByLabel('Reference').focus();
  await page.keyboard.down('Enter');
  await button('Record Payment').focus();
  await page.keyboard.down('Enter');
  await page.keyboard.up('Enter');

  await openTab('Advance / Loan');
  await expect(page.getByRole('row', { name: /OPEN/ })).toContainText('₹4,000.00');
  const { salaryPayments } = await computer.bridge.employee.finance(employeeId);
  expect(salaryPayments).toMatchObject([{ paid_amount: 27_000, paid_date: localDate() }]);

  await page.getByLabel('Amount').focus();
  await page.keyboard.type('-4000');
  await button('Add').click();
  await expect(page.getByLabel('Amount')).toBeFocused();
  await expect(page.getByRole('row', { name: /OPEN/ })).toHaveCount(1);
  await openTab('Salary');
  await page.getByLabel('Paid', { exact: true }).focus();
  await page.keyboard.type('-27000');
  await button('Record Payment').click();
  await expect(page.getByRole('group', { name: 'Net' })).toContainText('₹27,000.00');
  await openTab('Leave');
  await expect(page.getByRole('group', { name: 'Remaining' })).toContainText('June 2026');
});
