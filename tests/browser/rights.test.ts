import { DEFAULT_POS_SHORTCUTS } from '#common/sales/pos-shortcuts';
import { expect, test } from '../support/application.ts';
import { button, field } from '../support/controls.ts';
import { EMPLOYEE_PIN, hireWithLogin, openRoute, setUpComputer, signInAsEmployee } from '../support/sign-in.ts';
import { StockRoom } from '../support/stock-room.ts';

test("without the right to assign roles, a clerk changes their own PIN but nobody else's", async ({
  page,
  computer,
}) => {
  const { employee } = computer.bridge;
  await signInAsEmployee(page, computer, { permissions: { 'feature.employees.role': 'READ' } });
  const meera = await hireWithLogin(computer, 'ADMIN', { name: 'Meera' });
  await openRoute(page, '/employees');

  await button(page, 'Edit Ravi').click();
  await expect(page.getByLabel('Login PIN')).toBeEditable();
  await button(page, 'Cancel').click();

  await button(page, 'Edit Meera').click();
  await expect(page.getByLabel('ERP Login Enabled')).toBeDisabled();
  await expect(page.getByLabel('Login PIN')).toBeHidden();
  await field(page, 'Mobile').fill('9000000001');
  await button(page, 'Save Employee').click();
  await expect(page.getByText('Employee saved.')).toBeVisible();

  expect(await employee.get(meera.id)).toMatchObject({
    mobile: '9000000001',
    erpLoginEnabled: true,
    roleId: meera.roleId,
  });
  expect(await employee.verifyPin({ employeeId: meera.id, pin: EMPLOYEE_PIN })).toMatchObject({ ok: true });
});

test('whoever lost a role meanwhile has only the new one after unlocking the window', async ({ page, computer }) => {
  await signInAsEmployee(page, computer, 'ADMIN', '/employees');
  await expect(button(page, 'Edit Ravi')).toBeVisible();
  const [ravi] = await computer.bridge.employee.list();
  await hireWithLogin(computer, 'CASHIER', ravi);

  await page.keyboard.press('Control+L');
  await page.keyboard.type(EMPLOYEE_PIN);
  await expect(page.getByText('Your role does not allow this screen or action.')).toBeVisible();
  await expect(page.getByRole('link', { name: 'Settings' })).toBeHidden();
});

test('pay is shown and changed only with the salary rights', async ({ page, computer }) => {
  const { employee } = computer.bridge;
  await setUpComputer(computer);
  const meera = await hireWithLogin(computer, 'CASHIER', { name: 'Meera', monthlySalary: 18_500 });

  await signInAsEmployee(page, computer, { permissions: { 'screen.employees.salary': 'READ' } }, '/employees');
  await expect(page.getByRole('row', { name: /Meera/ })).toContainText('18,500');
  await button(page, 'Edit Ravi').click();
  await expect(page.getByLabel('Monthly Salary')).toBeDisabled();

  await signInAsEmployee(page, computer, { permissions: { 'screen.employees.salary': 'HIDE' } }, '/employees');
  await expect(page.getByRole('row', { name: /Meera/ })).not.toContainText('18,500');
  await button(page, 'Edit Meera').click();
  await expect(page.getByLabel('Designation')).toBeVisible();
  await expect(page.getByLabel('Monthly Salary')).toBeHidden();
  // A raise that is given while the clerk's form is open.
  await employee.save({ ...meera, monthlySalary: 20_000 });
  await button(page, 'Save Employee').click();
  await expect(page.getByText('Employee saved.')).toBeVisible();
  expect(await employee.get(meera.id)).toMatchObject({ monthlySalary: 20_000 });
});

test('a cashier marks attendance for today only', async ({ page, computer }) => {
  await setUpComputer(computer);
  await computer.bridge.pos.openCashSession({ denominations: { total: 0 } });
  const { id: employeeId } = await hireWithLogin(computer, 'CASHIER_BILLING');
  const absence = await computer.bridge.employee.saveAttendance({ employeeId, date: '2024-02-05', status: 'ABSENT' });
  await signInAsEmployee(page, computer, 'CASHIER_BILLING', '/pos');

  await page.getByRole('button', { name: 'Attendance' }).click();
  await expect(page.getByRole('dialog').getByLabel('Date')).toBeDisabled();
  await button(page, 'Save Attendance').click();
  await expect(page.getByText('Attendance saved.')).toBeVisible();
  expect(await computer.bridge.employee.attendance({ employeeId, month: '2024-02' })).toEqual([absence]);
});

test('a role that only reads the settings saves neither the AI key nor the shortcuts', async ({ page, computer }) => {
  const { aiPurchase, pos } = computer.bridge;
  const stored = await aiPurchase.saveApiKey('sk-test-0123456789abcdefghij');
  await signInAsEmployee(page, computer, { permissions: { 'module.settings': 'READ' } }, '/settings/ai');
  await expect(page.getByLabel('Replace API key')).toBeDisabled();
  await expect(button(page, 'Save API key')).toBeDisabled();
  await expect(button(page, 'Clear key')).toBeDisabled();

  await openRoute(page, '/settings/pos/shortcuts');
  await expect(page.getByRole('button', { name: /^Change shortcut/ }).first()).toBeDisabled();
  await expect(button(page, 'Save Changes')).toBeDisabled();
  expect(await aiPurchase.getStatus()).toEqual(stored);
  expect((await pos.getSettings()).shortcuts).toEqual(DEFAULT_POS_SHORTCUTS);
});

test('the inventory reprints only with the right to print, and the history says who did', async ({
  page,
  computer,
}) => {
  const room = await StockRoom.open(computer);
  await room.openingStock(await room.product('Kurta'), 1);
  await room.printPendingLabels();
  const openBatch = () => page.getByRole('table', { name: 'Stock batches' }).locator('tr[tabindex]').press('Enter');

  await signInAsEmployee(page, computer, { permissions: { 'feature.barcode.print': 'READ' } }, '/inventory');
  await openBatch();
  await expect(button(page, 'Reprint Label')).toBeDisabled();
  await expect(button(page, 'Replace Lost Label')).toBeDisabled();
  expect(room.printedBarcodes()).toHaveLength(1);

  await signInAsEmployee(page, computer, 'INVENTORY', '/inventory');
  await openBatch();
  await button(page, 'Reprint Label').click();
  await page.getByLabel('Reason').selectOption('DAMAGED_LABEL');
  await button(page, 'Print Duplicate').click();
  await expect(page.getByText('1 duplicate label printed successfully.').first()).toBeVisible();
  await button(page, 'Replace Lost Label').click();
  await page.getByRole('button', { name: 'Original Barcode Unknown' }).click();
  await button(page, 'Print Shared Replacement').click();
  await expect(page.getByText('Shared Barcode:').first()).toBeVisible();

  const [ravi] = await computer.bridge.employee.list();
  const history = await computer.bridge.barcodeCenter.getHistory();
  expect(history.data?.map((print) => print.printed_by)).toEqual([ravi?.id, ravi?.id, null]);
});
