import { firstSkuOf, seedProduct } from '../support/catalogue-over-bridge.ts';
import { expect, test } from '../support/application.ts';
import { button, field } from '../support/controls.ts';
import { holdAnswers } from '../support/held-answers.ts';
import { enterByHand } from '../support/keyboard.ts';
import { addLine, enterHeader } from '../support/purchase-entry.ts';
import { hireWithLogin, openRoute, setUpComputer, signInAsAdministrator } from '../support/sign-in.ts';
import { openTill, stockUnits } from '../support/till.ts';

test('a cashier whose other work is answered late stays at the till', async ({ page, computer }) => {
  await setUpComputer(computer);
  const shirts = await stockUnits(computer, 'Shirt', 400, 4);
  const tie = await seedProduct(computer, 'Tie', [{}]);
  const { id: supplierId } = await computer.bridge.suppliers.create({ supplierName: 'Surat Weaves' });
  const items = [
    { productName: 'Tie', productSkuId: firstSkuOf(tie).id, quantity: 1, purchasePrice: 10, sellingPrice: 20 },
  ];
  const draft = await computer.bridge.purchases.save({ supplierId, purchaseDate: '2026-03-31', items });
  const cap = await seedProduct(computer, 'Cap', [{}]);
  const answerTo = await holdAnswers(page);
  const till = await openTill(page, computer);

  const works = [
    ['purchases:change-status', `/purchases/${draft.id}/review`, 'Confirm Purchase'],
    ['products:delete-unused', `/products/${cap.id}`, 'Delete Product', 'Yes'],
  ] as const;
  for (const [position, [channel, route, ...presses]] of works.entries()) {
    await openRoute(page, route);
    const answered = answerTo(channel);
    for (const name of presses) {
      await button(page, name).first().click();
    }
    const deliver = await answered;
    await openRoute(page, '/pos');
    await till.scanField.waitFor();
    deliver();
    await till.add(shirts[2 * position]);
    await till.add(shirts[2 * position + 1]);
  }
});

test('a brand that is created late leaves the focus in the field that is being typed in', async ({
  page,
  computer,
}) => {
  await setUpComputer(computer);
  const answerTo = await holdAnswers(page);
  await signInAsAdministrator(page, computer, '/products/new');
  const created = answerTo('masters:create');
  await enterByHand(field(page, 'Brand'), 'Novak');
  const deliver = await created;
  await field(page, 'Product name').click();
  await page.keyboard.type('Cotton ');
  deliver();
  await expect(button(page, 'Remove Novak')).toBeVisible();
  await page.keyboard.type('kurta');
  await expect(field(page, 'Product name')).toHaveValue('Cotton kurta');
});

test('a salary that is typed while its form learns of a raise replaces the old one', async ({ page, computer }) => {
  await setUpComputer(computer);
  const ravi = await hireWithLogin(computer, 'CASHIER', { monthlySalary: 9000 });
  const answerTo = await holdAnswers(page);
  await signInAsAdministrator(page, computer, '/employees');
  const edit = button(page, 'Edit Ravi');
  await edit.waitFor();
  await computer.bridge.employee.save({ ...ravi, monthlySalary: 11_000 });
  const read = answerTo('employee:get');
  await edit.click();
  const deliver = await read;
  const salary = field(page, 'Monthly Salary');
  await salary.click();
  deliver();
  await expect(salary).toHaveValue('11000');
  await page.keyboard.type('12000');
  await expect(salary).toHaveValue('12000');
});

test('nothing is entered for an employee over figures that are still on their way', async ({ page, computer }) => {
  await setUpComputer(computer);
  await hireWithLogin(computer, 'CASHIER', { monthlySalary: 9000 });
  const answerTo = await holdAnswers(page);
  await signInAsAdministrator(page, computer, '/employees');
  await page.getByRole('row', { name: 'Ravi' }).press('Enter');

  for (const [tab, channel, label, value] of [
    ['Attendance', 'employee:attendance', 'Status', 'PRESENT'],
    ['Salary', 'employee:payroll-preview', 'Paid', '9000'],
  ] as const) {
    const read = answerTo(channel);
    await page.getByRole('tab', { name: tab }).click();
    const deliver = await read;
    const locked = page.locator('[inert]').getByLabel(label, { exact: true });
    await expect(locked).toBeVisible();
    deliver();
    await expect(locked).toHaveCount(0);
    await expect(field(page, label)).toHaveValue(value);
  }
});

test('a purchase line waits for the color that is still being created', async ({ page, computer }) => {
  await setUpComputer(computer);
  await seedProduct(computer, 'Polo Tee', [{ color: 'Red' }, { color: 'Blue' }]);
  const answerTo = await holdAnswers(page);
  await signInAsAdministrator(page, computer, '/purchases/new');
  const line = await addLine(page, 'Polo Tee');
  await button(page, 'Select Variants').click();
  const color = page.getByRole('dialog').getByRole('textbox', { name: 'Color' });
  await enterByHand(color, 'Red');
  await field(page, 'Qty for Red / General').fill('4');
  await expect(button(page, 'Apply')).toBeEnabled();

  const created = answerTo('masters:create');
  await enterByHand(color, 'Teal');
  const deliver = await created;
  await expect(button(page, 'Apply')).toBeDisabled();
  deliver();
  await button(page, 'Apply').click();
  await expect(line).toContainText('2 Variants');
});

test('a charge is saved with its new type, never with the one before it', async ({ page, computer }) => {
  await setUpComputer(computer);
  await computer.bridge.suppliers.create({ supplierName: 'Surat Weaves' });
  const answerTo = await holdAnswers(page);
  await signInAsAdministrator(page, computer, '/purchases/new');
  await enterHeader(page, 'Surat Weaves', 'INV-1');
  const created = answerTo('masters:create');
  await page.locator('app-expense-type-picker').getByRole('button').click();
  await enterByHand(field(page, 'Search expense types'), 'Octroi');
  const deliver = await created;
  await field(page, 'Value').fill('50');
  await button(page, 'Save Draft').click();
  deliver();
  await expect(button(page, 'Octroi')).toBeVisible();
  await button(page, 'Save Draft').click();
  await expect(page).toHaveURL(/edit$/);
  const charges = [{ expenseTypeName: 'Octroi', value: 50 }];
  expect(await computer.bridge.purchases.search()).toMatchObject([{ version: 1, expenses: charges }]);
});
