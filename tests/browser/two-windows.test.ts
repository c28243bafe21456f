import type { Page } from '@playwright/test';
import { localDate, localMonth } from '#common/local-date';
import { expect, test } from '../support/application.ts';
import { firstSkuOf, seedMaster, seedProduct } from '../support/catalogue-over-bridge.ts';
import type { Computer } from '../support/computer.ts';
import { button, field } from '../support/controls.ts';
import { holdAnswers } from '../support/held-answers.ts';
import { enterName } from '../support/product-editor.ts';
import { hireWithLogin, openRoute, setUpComputer, signInAsAdministrator } from '../support/sign-in.ts';

type Step = (page: Page) => Promise<unknown>;

interface Editor {
  route: string;
  save: string;
  saved: string | RegExp;
  /** Opens the form of the record that is there. */
  open: Step;
  /** What the first window changes, and what the second. */
  changes: [Step, Step];
  stored(computer: Computer): Promise<unknown>;
  /** What both changes make of it. */
  both: unknown;
  /** What the first window's change is saved through, how it is taken back, and what is stored then. */
  channel: string;
  takeBack: Step;
  before: unknown;
}

interface NewRecord extends Pick<Editor, 'route' | 'save' | 'saved' | 'channel'> {
  fill: Step;
  stored(computer: Computer): Promise<unknown[]>;
}

const press = (name: string) => (page: Page) => button(page, name).click();
const type = (label: string, text: string) => (page: Page) => field(page, label).fill(text);

/** The fields that could be typed in now, but for those that search a list. */
const OPEN_FIELDS = 'main :is(input, select, textarea):enabled:not([inert] *, [type="search"], [role="combobox"])';

async function inTurn(page: Page, ...steps: Step[]): Promise<void> {
  for (const step of steps) {
    await step(page);
  }
}

const EDITORS = {
  employee: {
    route: '/employees',
    open: press('Edit Ravi'),
    changes: [(page) => page.getByLabel('Employee Active').uncheck(), type('Mobile', '98450')],
    save: 'Save Employee',
    saved: 'Employee saved.',
    stored: async ({ bridge }) => (await bridge.employee.list()).find(({ name }) => name === 'Ravi'),
    both: { active: false, mobile: '98450' },
    channel: 'employee:save',
    takeBack: (page) => page.getByLabel('Employee Active').check(),
    before: { active: true },
  },
  role: {
    route: '/settings/users-roles',
    open: (page) => page.getByRole('button', { name: /^Clerk/ }).click(),
    changes: [press('Reset All'), type('Description', 'Helps out')],
    save: 'Save Role',
    saved: 'Role permissions saved.',
    stored: async ({ bridge }) => (await bridge.accessControl.get()).roles.find(({ code }) => code === 'CLERK'),
    both: { description: 'Helps out', modules: [] },
    channel: 'access-control:save-role',
    takeBack: (page) => page.getByLabel('Products: WRITE', { exact: true }).check(),
    before: { modules: ['PRODUCTS'] },
  },
  'attendance day': {
    route: '/employees',
    open: press('Attendance Entry'),
    changes: [(page) => page.getByLabel('Present: Meena').uncheck(), async () => undefined],
    save: 'Save Attendance',
    saved: 'Attendance saved.',
    stored: async ({ bridge }) => {
      const meena = (await bridge.employee.list()).find(({ name }) => name === 'Meena');
      return bridge.employee.attendance({ employeeId: meena?.id ?? '', month: localMonth() });
    },
    both: [{ date: localDate(), status: 'ABSENT' }],
    channel: 'employee:save-attendance',
    takeBack: (page) => page.getByLabel('Present: Meena').check(),
    before: [{ status: 'PRESENT', workedMinutes: 540 }],
  },
  expense: {
    route: '/expenses',
    open: press('Edit'),
    changes: [type('Amount', '450'), type('Notes', 'For June')],
    save: 'Save Expense',
    saved: 'Expense saved.',
    stored: ({ bridge }) => bridge.expenses.list(),
    both: [{ amount: 450, notes: 'For June' }],
    channel: 'expenses:save',
    takeBack: type('Amount', '400'),
    before: [{ amount: 400 }],
  },
  'shop profile': {
    route: '/settings/shop-profile',
    open: async () => undefined,
    changes: [type('GSTIN', '33ABCDE1234F1Z5'), type('City', 'Madurai')],
    save: 'Save Profile',
    saved: 'Shop profile saved successfully.',
    stored: ({ bridge }) => bridge.shopProfile.get(),
    both: { gstin: '33ABCDE1234F1Z5', city: 'Madurai' },
    channel: 'shop-profile:save',
    takeBack: type('GSTIN', ''),
    before: { gstin: null },
  },
  product: {
    route: '/products',
    open: press('Edit'),
    changes: [type('HSN code', '6109'), type('Description', 'Cotton')],
    save: 'Save',
    saved: 'Belt saved successfully.',
    stored: ({ bridge }) => bridge.products.search(),
    both: [{ hsnCode: '6109', description: 'Cotton' }],
    channel: 'products:update',
    takeBack: type('HSN code', ''),
    before: [{ hsnCode: null }],
  },
  supplier: {
    route: '/suppliers',
    open: (page) => inTurn(page, press('Edit Surat Weaves'), press('5 Financial')),
    changes: [type('Payment terms', 'Net 30'), type('Notes', 'By rail')],
    save: 'Save Changes',
    saved: 'Outstanding Balance',
    stored: ({ bridge }) => bridge.suppliers.search(),
    both: [{ paymentTerms: 'Net 30', notes: 'By rail' }],
    channel: 'suppliers:update',
    takeBack: type('Payment terms', ''),
    before: [{ paymentTerms: null }],
  },
  master: {
    route: '/masters',
    open: (page) =>
      inTurn(
        page,
        (shown) => shown.getByRole('region', { name: 'Brands' }).getByRole('button').click(),
        press('Edit Zari'),
      ),
    changes: [type('Brand name', 'Zari House'), type('Description', 'Sarees')],
    save: 'Save',
    saved: 'Brand saved successfully.',
    stored: ({ bridge }) => bridge.masters.search({ masterType: 'BRAND' }),
    both: [{ name: 'Zari House', description: 'Sarees' }],
    channel: 'masters:update',
    takeBack: type('Brand name', 'Zari'),
    before: [{ name: 'Zari' }],
  },
  purchase: {
    route: '/purchases',
    open: press('Edit'),
    changes: [type('Quantity', '7'), type('Supplier Invoice No.', 'INV-7')],
    save: 'Save Draft',
    saved: 'Draft saved',
    stored: ({ bridge }) => bridge.purchases.search(),
    both: [{ supplierInvoiceNumber: 'INV-7', items: [{ quantity: 7 }] }],
    channel: 'purchases:save',
    takeBack: type('Quantity', '1'),
    before: [{ items: [{ quantity: 1 }] }],
  },
} satisfies Record<string, Editor>;

const NEW_RECORDS = {
  employee: {
    ...EDITORS.employee,
    fill: (page) =>
      inTurn(page, press('+ New Employee'), type('Name', 'Asha'), (form) =>
        form.getByLabel('Role Assignment').selectOption('Billing'),
      ),
    channel: 'employee:save',
    // The third employee, under the code of the first save.
    stored: async ({ bridge }) => (await bridge.employee.list()).filter((asha) => asha.employeeCode === 'EMP000003'),
  },
  role: {
    ...EDITORS.role,
    fill: (page) => inTurn(page, press('+ New Role'), type('Role Name', 'Driver')),
    channel: 'access-control:save-role',
    stored: async ({ bridge }) => (await bridge.accessControl.get()).roles.filter(({ name }) => name === 'Driver'),
  },
  expense: {
    ...EDITORS.expense,
    fill: (page) =>
      inTurn(
        page,
        press('+ New Expense'),
        (form) => form.getByLabel('Expense Type').selectOption('Tea'),
        type('Amount', '80'),
      ),
    channel: 'expenses:save',
    stored: ({ bridge }) => bridge.expenses.list({ search: 'Tea' }),
  },
  product: {
    ...EDITORS.product,
    saved: 'Scarf saved successfully.',
    fill: (page) =>
      inTurn(
        page,
        press('New Product'),
        type('Product name', 'Scarf'),
        (form) => enterName(form, 'Category', 'Apparel'),
        (form) => enterName(form, 'Unit', 'Piece'),
        (form) => form.getByLabel('Include initial stock').check(),
        type('Opening quantity', '3'),
      ),
    channel: 'products:create',
    stored: async ({ bridge }) => bridge.products.search({ query: 'Scarf' }),
  },
  supplier: {
    ...EDITORS.supplier,
    save: 'Create Supplier',
    saved: 'Loom Mills saved successfully.',
    fill: (page) => inTurn(page, press('New Supplier'), type('Supplier name', 'Loom Mills'), press('5 Financial')),
    channel: 'suppliers:create',
    stored: ({ bridge }) => bridge.suppliers.search({ query: 'Loom' }),
  },
  purchase: {
    ...EDITORS.purchase,
    route: '/purchases/new',
    fill: type('Supplier Invoice No.', 'INV-8'),
    channel: 'purchases:save',
    stored: ({ bridge }) => bridge.purchases.search({ query: 'INV-8' }),
  },
  salary: {
    route: '/employees',
    save: 'Record Payment',
    saved: /is settled already/,
    fill: (page) =>
      inTurn(
        page,
        (list) => list.getByRole('row', { name: /Meena/ }).press('Enter'),
        (detail) => detail.getByRole('tab', { name: 'Salary' }).click(),
      ),
    channel: 'employee:pay-salary',
    stored: async ({ bridge }) => {
      const meena = (await bridge.employee.list()).find(({ name }) => name === 'Meena');
      return (await bridge.employee.finance(meena?.id ?? '')).salaryPayments;
    },
  },
} satisfies Record<string, NewRecord>;

/** Saves again if the first attempt is refused because the record was changed elsewhere. */
async function saveOverOthers(page: Page, save: string, saved: string | RegExp): Promise<void> {
  await button(page, save).click();
  const refusal = page.getByText(/changed (elsewhere|in another window)/).first();
  await expect(page.getByText(saved).or(refusal).first()).toBeVisible();
  if (await refusal.isVisible()) {
    await button(page, save).click();
  }
  await expect(page.getByText(saved).first()).toBeVisible();
}

type AnswerTo = Awaited<ReturnType<typeof holdAnswers>>;

/** Saves, and loses the answer after a look at the page that waits for it. */
async function loseAnswer(
  page: Page,
  answerTo: AnswerTo,
  { save, channel }: Pick<Editor, 'save' | 'channel'>,
  look: Step = async () => undefined,
): Promise<void> {
  const answer = answerTo(channel);
  await button(page, save).click();
  const deliver = await answer;
  await look(page);
  deliver('Main / Host request timed out.');
  await expect(page.getByText(/request timed out|could not be reached/).first()).toBeVisible();
}

/** One record for each editor. */
async function seedShop(computer: Computer): Promise<void> {
  const { bridge } = computer;
  await setUpComputer(computer);
  const clerk = { name: 'Clerk', code: 'CLERK', modules: ['PRODUCTS' as const] };
  await bridge.accessControl.saveRole({ ...clerk, permissions: { 'module.products': 'WRITE' } });
  await hireWithLogin(computer, 'CASHIER');
  await hireWithLogin(computer, 'CASHIER', {
    name: 'Meena',
    monthlySalary: 9000,
    shiftStart: '09:00',
    shiftEnd: '18:00',
  });
  const expenseDate = Date.now();
  await bridge.expenses.save({ expenseTypeName: 'Rent', amount: 400, paymentMode: 'UPI', expenseDate });
  await bridge.masters.create({ masterType: 'EXPENSE_TYPE', name: 'Tea' });
  await bridge.shopProfile.save({ shopName: 'Corner Store' });
  await seedMaster(computer, 'BRAND', 'Zari');
  const sku = firstSkuOf(await seedProduct(computer, 'Belt', [{}]));
  const supplier = await bridge.suppliers.create({ supplierName: 'Surat Weaves' });
  const line = { productName: 'Belt', productSkuId: sku.id, quantity: 1, purchasePrice: 100, sellingPrice: 200 };
  await bridge.purchases.save({ supplierId: supplier.id, purchaseDate: localDate(), items: [line] });
}

test('two windows change the same record, and both changes stand', async ({
  page,
  context,
  computer,
  expectedErrors,
}) => {
  expectedErrors.push(/modified by another operation/);
  await seedShop(computer);
  const windows = [page, await context.newPage()];
  for (const window of windows) {
    await signInAsAdministrator(window, computer);
  }

  for (const [name, { route, open, changes, save, saved, stored, both }] of Object.entries(EDITORS)) {
    await test.step(name, async () => {
      for (const window of windows) {
        await openRoute(window, route);
        await open(window);
      }
      for (const [position, window] of windows.entries()) {
        await changes[position]?.(window);
        await saveOverOthers(window, save, saved);
      }
      expect(await stored(computer)).toMatchObject(Object(both));
    });
  }
});

test('a save whose first answer was lost is repeated, and makes one record', async ({
  page,
  computer,
  expectedErrors,
}) => {
  expectedErrors.push(/request timed out/);
  await seedShop(computer);
  const answerTo = await holdAnswers(page);
  await signInAsAdministrator(page, computer);

  for (const [name, record] of Object.entries(NEW_RECORDS)) {
    await test.step(name, async () => {
      await openRoute(page, record.route);
      await record.fill(page);
      await loseAnswer(page, answerTo, record);
      await button(page, record.save).click();
      await expect(page.getByText(record.saved).first()).toBeVisible();
      expect(await record.stored(computer)).toHaveLength(1);
    });
  }
});

test('a new record whose answer was lost is listed once its form is cancelled', async ({
  page,
  computer,
  expectedErrors,
}) => {
  expectedErrors.push(/request timed out/);
  await seedShop(computer);
  const answerTo = await holdAnswers(page);
  await signInAsAdministrator(page, computer);

  for (const [record, listed] of [
    [NEW_RECORDS.employee, 'Asha'],
    [NEW_RECORDS.expense, 'Tea'],
  ] as const) {
    await openRoute(page, record.route);
    await record.fill(page);
    await loseAnswer(page, answerTo, record);
    await button(page, 'Cancel').click();
    await button(page, 'Leave').click();
    await expect(page.getByRole('row', { name: listed })).toBeVisible();
  }
});

test('a change whose answer was lost can be taken back, and nothing is typed before the answer', async ({
  page,
  computer,
  expectedErrors,
}) => {
  expectedErrors.push(/request timed out/, /modified by another operation/);
  await seedShop(computer);
  const answerTo = await holdAnswers(page);
  await signInAsAdministrator(page, computer);

  for (const [name, editor] of Object.entries(EDITORS)) {
    await test.step(name, async () => {
      await openRoute(page, editor.route);
      await editor.open(page);
      await editor.changes[0](page);
      await loseAnswer(page, answerTo, editor, async () => {
        // The shop profile alone keeps what is typed meanwhile.
        if (editor !== EDITORS['shop profile']) {
          await expect(page.locator(OPEN_FIELDS)).toHaveCount(0);
        }
      });
      await editor.takeBack(page);
      await saveOverOthers(page, editor.save, editor.saved);
      expect(await editor.stored(computer)).toMatchObject(Object(editor.before));
    });
  }
});
