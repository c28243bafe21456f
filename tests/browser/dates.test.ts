import { expect, test } from '../support/application.ts';
import { seedMaster } from '../support/catalogue-over-bridge.ts';
import { button, field } from '../support/controls.ts';
import { setUpComputer, signInAsAdministrator } from '../support/sign-in.ts';

test('a typed date is stored, and nothing is saved while it is none', async ({ page, computer }) => {
  await setUpComputer(computer);
  await seedMaster(computer, 'EXPENSE_TYPE', 'Tea');
  await signInAsAdministrator(page, computer, '/expenses');
  const typeDate = async (text: string) => {
    await field(page, 'Date').press('Control+a');
    await page.keyboard.type(text);
  };

  await button(page, '+ New Expense').click();
  await field(page, 'Expense Type').selectOption({ label: 'Tea' });
  await field(page, 'Amount').fill('5');
  await typeDate('31/2/2026');
  await button(page, 'Save Expense').click();
  await expect(field(page, 'Date')).toBeFocused();
  await expect(page.getByRole('alert')).toHaveText('Enter a date as DD/MM/YYYY.');
  await typeDate('5/3/26');
  await button(page, 'Save Expense').click();
  await expect(page.getByText('Expense saved.')).toBeVisible();

  const expenses = await computer.bridge.expenses.list();
  expect(expenses.map(({ expense_date }) => new Date(expense_date).toDateString())).toEqual(['Thu Mar 05 2026']);
});
