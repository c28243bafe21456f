import { openWindow, overtaken } from '#tests/support/screens';
import { afterEach, expect, test, vi } from 'vitest';
import { aMaster } from '#tests/support/catalogue';
import { chooseMode } from '#tests/support/network';
import { anOpenShift } from '#tests/support/sales';
import { useShop } from '#tests/support/shop';
import { ExpensesStore } from './expenses-store';

const shop = useShop();
afterEach(() => void vi.useRealTimers());

test('an expense entered just after midnight is stored once, on its local day and in its month, and found later', async () => {
  await chooseMode(shop, 'SINGLE');
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2031-04-01T01:00:00+05:30') });
  const rent = aMaster('EXPENSE_TYPE', 'Shop Rent');
  const store = openWindow(shop.bridge, [ExpensesStore]).get(ExpensesStore);
  await store.open();

  store.edit();
  store.chooseType(rent.id);
  store.draft().fields.amount.set(12_000);
  await Promise.all([store.save(), store.save()]);
  expect(store.rows()).toMatchObject([
    { expense_type_name: 'Shop Rent', expense_date: Date.parse('2031-04-01T12:00:00+05:30') },
  ]);

  store.search.set('electricity');
  await store.reload();
  expect([store.rows(), store.summary()?.total]).toEqual([[], 12_000]);

  store.edit(
    await shop.bridge.expenses.save({
      expenseTypeName: 'Tea',
      amount: 40,
      paymentMode: 'UPI',
      expenseDate: Date.now(),
    }),
  );
  expect(store.draft().fields.expenseDate()).toBe('2031-04-01');

  vi.setSystemTime(new Date('2031-05-01T10:00:00+05:30'));
  store.search.set('rent');
  await store.reload();
  expect([store.rows().length, store.summary()?.total]).toEqual([1, 0]);
});

test('a slow save keeps what others saved meanwhile, also of a new expense whose first answer was lost', async () => {
  await chooseMode(shop, 'SINGLE');
  const { expenses } = shop.bridge;
  const rent = { expenseTypeName: 'Rent', amount: 400, paymentMode: 'UPI', expenseDate: Date.now() };
  const { id } = await expenses.save(rent);
  const raise = () => expenses.save({ ...rent, id, amount: 450 });
  const save = vi.fn(expenses.save).mockImplementationOnce(async (input) => {
    const { id, notes } = await expenses.save(input);
    await expenses.save({ ...input, id, notes, referenceNumber: 'T-1' });
    throw new Error('Main / Host request timed out.');
  });
  const window = (overrides: object) =>
    openWindow({ ...shop.bridge, expenses: { ...expenses, ...overrides } }, [ExpensesStore]).get(ExpensesStore);

  const list = vi.fn(expenses.list);
  const slow = window({ list });
  const [listed] = await expenses.list();
  slow.edit(listed);
  slow.draft().fields.notes.set('For June');
  list.mockImplementation(overtaken(expenses.list, raise));
  await slow.save();
  expect(await expenses.list()).toMatchObject([{ amount: 450, notes: 'For June' }]);
  slow.edit(listed);
  await expect.poll(slow.draft().fields.amount).toBe(450);

  const cutOff = window({ save });
  cutOff.edit();
  cutOff.draft().fields.expenseTypeName.set('Tea');
  cutOff.draft().fields.paymentMode.set('UPI');
  cutOff.draft().fields.amount.set(40);
  await cutOff.save();
  cutOff.draft().fields.amount.set(45);
  await cutOff.save();
  expect(await expenses.list({ search: 'Tea' })).toMatchObject([{ amount: 45, reference_number: 'T-1' }]);
});

test('an expense that came out of the drawer offers no edit', async () => {
  await chooseMode(shop, 'SINGLE');
  anOpenShift(1000);
  const expense = { expenseTypeName: 'Tea', amount: 40, expenseDate: Date.now() };
  const paidInCash = await shop.bridge.expenses.save({ ...expense, paymentMode: 'CASH' });
  const paidByBank = await shop.bridge.expenses.save({ ...expense, paymentMode: 'BANK' });
  const store = openWindow(shop.bridge, [ExpensesStore]).get(ExpensesStore);

  expect([paidInCash, paidByBank].map((row) => store.canEdit(row))).toEqual([false, true]);
});
