import { expect, test } from '../support/application.ts';
import { setUpComputer, signInAsAdministrator } from '../support/sign-in.ts';

test('a cash expense leaves the drawer, and comes back when it is cancelled', async ({ page, computer }) => {
  const { masters, pos } = computer.bridge;
  const expectedCash = async () => (await pos.getCashSession()).expectedCash;
  await setUpComputer(computer);
  await masters.create({ masterType: 'EXPENSE_TYPE', name: 'Tea & Snacks' });
  await pos.openCashSession({ denominations: { total: 2000 } });
  await signInAsAdministrator(page, computer, '/expenses');

  await page.getByRole('button', { name: '+ New Expense' }).click();
  await page.getByLabel('Expense Type').selectOption('Tea & Snacks');
  await page.getByLabel('Amount').fill('350');
  await page.getByRole('button', { name: 'Save Expense' }).dblclick();
  const cashCard = page.getByRole('group', { name: 'Cash expenses' });
  await expect(cashCard).toContainText('₹350.00');
  expect(await expectedCash()).toBe(1650);

  const row = page.getByRole('row', { name: /Tea & Snacks/ });
  await row.getByRole('button', { name: 'Cancel' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(row).toContainText('CANCELLED');
  await expect(cashCard).toContainText('₹0.00');
  expect(await expectedCash()).toBe(2000);

  await page.getByLabel('Status').selectOption('Active');
  await expect(page.getByText('No expenses found.')).toBeVisible();
});
