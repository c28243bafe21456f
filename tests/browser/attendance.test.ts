import { localDate, localMonth } from '#common/local-date';
import { expect, test } from '../support/application.ts';
import { holdAnswers } from '../support/held-answers.ts';
import { hireWithLogin, setUpComputer, signInAsAdministrator } from '../support/sign-in.ts';

test('saving the attendance unchanged keeps leave and breaks, and marks the rest present', async ({
  page,
  computer,
}) => {
  const { employee, pos } = computer.bridge;
  await setUpComputer(computer);
  await pos.openCashSession({ denominations: { total: 0 } });
  const hire = (name: string) => hireWithLogin(computer, 'CASHIER', { name, shiftStart: '10:00', shiftEnd: '19:00' });
  await signInAsAdministrator(page, computer, '/pos');
  const [asha, farhan, priya] = [await hire('Asha'), await hire('Farhan'), await hire('Priya')];
  await employee.saveAttendance({ employeeId: asha.id, date: localDate(), status: 'PAID_LEAVE' });
  const day = await employee.saveAttendance({ employeeId: farhan.id, date: localDate() });
  await employee.setPrimarySession({ attendanceId: day.id, inTime: '09:00', outTime: '18:00', breakMinutes: 60 });

  await page.getByRole('button', { name: 'Attendance' }).click();
  await expect(page.getByLabel('Check In: Farhan')).toHaveValue('09:00');
  await page.getByRole('button', { name: 'Save Attendance' }).click();
  await expect(page.getByText('Attendance saved.')).toBeVisible();

  const days = [asha, farhan, priya].map(({ id }) => employee.attendance({ employeeId: id, month: localMonth() }));
  expect((await Promise.all(days)).flat()).toMatchObject([
    { status: 'PAID_LEAVE', sessions: [] },
    { status: 'PRESENT', workedMinutes: 480 },
    { status: 'PRESENT', sessions: [{ in_time: '10:00', out_time: '19:00' }] },
  ]);
});

test('a time without its AM or PM is not saved as none, and its minutes are typed anew', async ({ page, computer }) => {
  await setUpComputer(computer);
  const { id } = await hireWithLogin(computer, 'CASHIER', { shiftStart: '10:00', shiftEnd: '19:00' });
  await signInAsAdministrator(page, computer, '/employees');
  await page.getByRole('button', { name: 'Attendance Entry' }).click();
  const checkOut = page.getByLabel('Check Out: Ravi');
  await checkOut.focus();
  await page.keyboard.press('Delete');
  await expect(page.getByRole('cell', { name: '—', exact: true })).toBeVisible();
  await page.keyboard.type('0730');
  await page.keyboard.press('Delete');
  const save = page.getByRole('button', { name: 'Save Attendance' });
  await save.click();
  await expect(checkOut).toBeFocused();
  const stored = () => computer.bridge.employee.attendance({ employeeId: id, month: localMonth() });
  expect(await stored()).toEqual([]);

  await checkOut.fill('19:00');
  await checkOut.press('Tab');
  await page.keyboard.press('Delete');
  await page.keyboard.type('30');
  await save.click();
  await expect(page.getByText('Attendance saved.')).toBeVisible();
  expect(await stored()).toMatchObject([{ workedMinutes: 570 }]);
});

test('an absence that was not saved is left only after a question', async ({ page, computer }) => {
  await setUpComputer(computer);
  await hireWithLogin(computer, 'CASHIER');
  await signInAsAdministrator(page, computer, '/employees');
  const answer = (name: string) => page.getByRole('button', { name, exact: true }).click();
  await page.getByRole('button', { name: 'Attendance Entry' }).click();
  const present = page.getByLabel('Present: Ravi');
  await present.uncheck();

  for (const leave of [
    page.getByRole('link', { name: 'Employees' }),
    page.getByRole('link', { name: 'Dashboard' }),
    page.getByRole('button', { name: '+ New Employee' }),
  ]) {
    await leave.click();
    await answer('Stay');
    await expect(present).not.toBeChecked();
  }
  const today = localDate().split('-').reverse().join('/');
  const date = page.getByLabel('Date');
  await date.fill('05/02/2026');
  await date.press('Enter');
  await answer('Stay');
  await expect(date).toHaveValue(today);
  await expect(present).not.toBeChecked();
  await page.getByRole('link', { name: 'Employees' }).click();
  await answer('Leave');
  await expect(page.getByRole('row', { name: /Ravi/ })).toBeVisible();
  await expect(present).toBeHidden();
});

test('a list that could not be read can be read again', async ({ page, computer, expectedErrors }) => {
  expectedErrors.push(/No answer/);
  await setUpComputer(computer);
  await hireWithLogin(computer, 'CASHIER');
  const answerTo = await holdAnswers(page);
  await signInAsAdministrator(page, computer, '/employees');
  await expect(page.getByRole('row', { name: /Ravi/ })).toBeVisible();
  const answered = answerTo('employee:attendance');
  await page.getByRole('button', { name: 'Attendance Entry' }).click();
  (await answered)('No answer.');
  await expect(page.getByText('No answer.')).toBeVisible();
  await expect(page.getByText('No active employees.')).toBeHidden();
  await page.getByRole('button', { name: 'Retry' }).click();
  await page.getByLabel('Present: Ravi').uncheck();
  await page.getByRole('button', { name: 'Save Attendance' }).click();
  await expect(page.getByText('Attendance saved.')).toBeVisible();
});

test("the till's attendance dialog keeps an unsaved absence until the cashier leaves it", async ({
  page,
  computer,
}) => {
  await setUpComputer(computer);
  await computer.bridge.pos.openCashSession({ denominations: { total: 0 } });
  await hireWithLogin(computer, 'CASHIER');
  await signInAsAdministrator(page, computer, '/pos');
  await page.getByRole('button', { name: 'Attendance' }).click();
  const present = page.getByLabel('Present: Ravi');
  await present.uncheck();

  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Stay' }).click();
  await expect(present).not.toBeChecked();
  await page.getByLabel('Date').click();
  await page.locator('.ant-picker-cell-in-view').first().click();
  await page.getByRole('button', { name: 'Stay' }).click();
  await page.getByRole('button', { name: 'Return to POS' }).click();
  await page.getByRole('button', { name: 'Leave', exact: true }).click();
  await expect(present).toBeHidden();
});
