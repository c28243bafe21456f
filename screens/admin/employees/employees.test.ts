import { openWindow, overtaken } from '#tests/support/screens';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { DesktopBridge } from '#common/bridge/desktop-bridge';
import { localDate } from '#common/local-date';
import { PAY_HAS_CHANGED } from '#common/staff/payroll';
import { chooseMode } from '#tests/support/network';
import { useShop } from '#tests/support/shop';
import { hireEmployee } from '#tests/support/staff';
import { AdvanceLoanStore } from './detail/advance-loan-store';
import { AttendanceStore } from './detail/attendance-store';
import { EmployeeDetailStore } from './detail/employee-detail-store';
import { LeaveStore } from './detail/leave-store';
import { SalaryStore } from './detail/salary-store';
import { EMPLOYEES_PROVIDERS } from './employees-providers';
import { EmployeesStore } from './employees-store';

const shop = useShop();
beforeEach(() => chooseMode(shop, 'SINGLE'));
afterEach(() => void vi.useRealTimers());

async function openScreen(overrides: Partial<DesktopBridge['employee']> = {}) {
  const window = openWindow(
    { ...shop.bridge, employee: { ...shop.bridge.employee, ...overrides } },
    EMPLOYEES_PROVIDERS,
  );
  const store = window.get(EmployeesStore);
  await store.load();
  return {
    store,
    detail: window.get(EmployeeDetailStore),
    attendance: window.get(AttendanceStore),
    advances: window.get(AdvanceLoanStore),
    leave: window.get(LeaveStore),
    salary: window.get(SalaryStore),
  };
}

test('editing and deactivating keep the code, the PIN and the fields that the form does not show', async () => {
  const ravi = hireEmployee({ email: 'ravi@example.com', proofPath: 'proofs/ravi.pdf', dailyRate: 500 });
  const { store } = await openScreen();

  store.edit(ravi);
  store.draft().fields.expectedHours.set(7.5);
  store.draft().fields.monthlySalary.set(null);
  await store.save();
  expect([store.view(), store.feedback.success()]).toEqual(['DETAIL', 'Employee saved.']);
  await Promise.all(store.matches().map((employee) => store.toggleActive(employee)));

  const changes = { expectedDailyMinutes: 450, monthlySalary: 0, active: false, updatedAt: expect.any(Number) };
  expect(store.matches()).toEqual([{ ...ravi, ...changes }]);
});

test('a slow save keeps what others saved meanwhile, and brings no deleted employee back', async () => {
  const ravi = hireEmployee();
  const { employee } = shop.bridge;
  const get = vi.fn(employee.get);
  const { store } = await openScreen({ get });
  store.edit(ravi);
  store.draft().fields.mobile.set('98450');
  get.mockImplementation(overtaken(employee.get, () => employee.save({ ...ravi, active: false })));
  await store.save();
  expect(await employee.list()).toMatchObject([{ active: false, mobile: '98450' }]);

  store.edit(ravi);
  get.mockImplementation(overtaken(employee.get, () => employee.delete(ravi.id)));
  await store.save();
  expect(store.feedback.error()).toBe('This employee was deleted elsewhere.');
  expect(await employee.list()).toEqual([]);
});

test('a form that is opened from an old list shows the employee as they are now', async () => {
  const ravi = hireEmployee({ monthlySalary: 9000 });
  const { store } = await openScreen();
  hireEmployee({ ...ravi, monthlySalary: 12_000, mobile: '98450' });

  store.edit(ravi);
  const { fields } = store.draft();
  fields.mobile.set('98451');
  await expect.poll(fields.monthlySalary).toBe(12_000);
  expect(fields.mobile()).toBe('98451');
});

test('a new employee who is saved again after a lost answer keeps what others have added', async () => {
  const { employee } = shop.bridge;
  const { store } = await openScreen({
    save: vi.fn(employee.save).mockImplementationOnce(async (input) => {
      await employee.save({ ...(await employee.save(input)), mobile: '98450' });
      throw new Error('Main / Host request timed out.');
    }),
  });
  store.edit();
  store.draft().fields.name.set('Meena');
  store.draft().fields.roleId.set('ROLE_CASHIER');
  await store.save();
  store.draft().fields.name.set('Meena K');
  await store.save();
  expect(await employee.list()).toMatchObject([{ name: 'Meena K', mobile: '98450' }]);
});

test('a refused save keeps everything that was typed', async () => {
  const { store } = await openScreen();
  store.edit();
  const draft = store.draft();
  draft.fields.name.set('Meena');
  draft.fields.roleId.set('a role of another computer');
  draft.setLoginEnabled(true);
  draft.pinChange.pin.set('2468');
  draft.pinChange.confirmPin.set('2468');
  await store.save();

  expect([store.view(), store.feedback.error()]).toEqual(['FORM', 'Selected role does not exist.']);
  expect(store.draft().toInput()).toMatchObject({ name: 'Meena', pin: '2468' });
});

test('a slow save leaves the form that was opened after it, and neither a lost answer nor another press adds an advance twice', async () => {
  const [ravi, meena] = [hireEmployee(), hireEmployee({ name: 'Meena' })];
  const { store, detail, advances } = await openScreen({
    saveAdvanceLoan: vi.fn(shop.bridge.employee.saveAdvanceLoan).mockImplementationOnce(async (entry) => {
      await shop.bridge.employee.saveAdvanceLoan(entry);
      throw new Error('Main / Host request timed out.');
    }),
  });
  store.edit(ravi);
  const saving = store.save();
  store.edit(meena);
  await saving;
  expect([store.view(), store.draft().saved?.name]).toEqual(['FORM', 'Meena']);

  store.open(ravi);
  await detail.setTab('FINANCE');
  advances.financeDraft.amount.set(500);
  await advances.add();
  await advances.add();
  await advances.add();
  expect(store.feedback.error()).toBe('Amount must be greater than zero.');
  expect((await shop.bridge.employee.finance(ravi.id)).advancesLoans).toHaveLength(1);
});

test('an advance or a leave whose answer was lost leaves the form once it is listed, and the next one is another entry', async () => {
  const { employee } = shop.bridge;
  const ravi = hireEmployee();
  const noAnswer = () => Promise.reject(new Error('Main / Host request timed out.'));
  const { store, detail, advances, leave } = await openScreen({
    saveAdvanceLoan: vi
      .fn(employee.saveAdvanceLoan)
      .mockImplementationOnce((entry) => employee.saveAdvanceLoan(entry).then(noAnswer)),
    saveLeave: vi.fn(employee.saveLeave).mockImplementationOnce((entry) => employee.saveLeave(entry).then(noAnswer)),
  });
  store.open(ravi);
  await detail.setTab('FINANCE');
  advances.financeDraft.amount.set(1000);
  await advances.add();
  advances.financeDraft.amount.set(5000);
  await advances.add();
  expect(store.feedback.error()).toContain('was saved already');
  expect((await employee.finance(ravi.id)).advancesLoans).toMatchObject([{ amount: 1000 }]);
  await detail.setTab('FINANCE');
  expect(advances.financeDraft.amount()).toBe(0);
  advances.financeDraft.amount.set(5000);
  await advances.add();
  expect(advances.entries().map(({ amount }) => amount)).toEqual(expect.arrayContaining([1000, 5000]));

  await leave.addLeave();
  await detail.setTab('LEAVE');
  await leave.addLeave();
  expect(leave.leaves()).toHaveLength(1);
  leave.leaveDraft.leaveType.set('UNPAID');
  await leave.addLeave();
  expect(leave.leaves().map(({ leave_type }) => leave_type)).toEqual(expect.arrayContaining(['PAID', 'UNPAID']));
});

test('a failed load or payment is shown in place of the success banner, until the next action', async () => {
  const unavailable = () => Promise.reject(new Error('Main / Host System is unavailable.'));
  const offline = await openScreen({ list: unavailable });
  expect([offline.store.loaded(), offline.store.feedback.error()]).toEqual([
    false,
    'Main / Host System is unavailable.',
  ]);

  const { store, detail, salary } = await openScreen({ paySalary: unavailable });
  store.edit(hireEmployee({ monthlySalary: 9000 }));
  await store.save();
  await detail.setTab('SALARY');
  salary.payDraft.paidAmount.set(4000);
  await salary.recordPayment();
  expect([store.feedback.success(), store.feedback.error()]).toEqual(['', 'Main / Host System is unavailable.']);
  expect(salary.payDraft.paidAmount()).toBe(4000);

  await detail.reload();
  expect([store.feedback.error(), salary.payDraft.paidAmount()]).toEqual(['', 9000]);
});

test('a part of a salary whose answer was lost is recorded once, and the same amount again as another part', async () => {
  const { employee } = shop.bridge;
  const ravi = hireEmployee({ monthlySalary: 9000 });
  const { store, detail, salary } = await openScreen({
    paySalary: vi.fn(employee.paySalary).mockImplementationOnce(async (payment) => {
      await employee.paySalary(payment);
      throw new Error('Main / Host request timed out.');
    }),
  });
  store.open(ravi);
  await detail.setTab('SALARY');
  const recorded = async () => (await employee.finance(ravi.id)).salaryPayments.map((payment) => payment.paid_amount);

  salary.payDraft.paidAmount.set(500);
  await salary.recordPayment();
  await salary.recordPayment();
  expect([store.feedback.error(), salary.payDraft.paidAmount(), await recorded()]).toEqual(['', 8500, [500]]);

  salary.payDraft.paidAmount.set(500);
  await salary.recordPayment();
  expect(await recorded()).toEqual([500, 500]);
});

test('a salary that was paid in another window is not paid again, while its parts are', async () => {
  const ravi = hireEmployee({ monthlySalary: 9000 });
  const first = await openScreen();
  const second = await openScreen();
  for (const { store, detail } of [first, second]) {
    store.open(ravi);
    await detail.setTab('SALARY');
  }

  first.salary.payDraft.paidAmount.set(4000);
  await first.salary.recordPayment();
  await second.salary.recordPayment();
  expect([second.store.feedback.error(), second.salary.payDraft.paidAmount()]).toEqual([PAY_HAS_CHANGED, 5000]);

  await second.salary.recordPayment();
  const { salaryPayments } = await shop.bridge.employee.finance(ravi.id);
  expect(salaryPayments.map((payment) => payment.paid_amount).toSorted()).toEqual([4000, 5000]);

  second.salary.payDraft.paidAmount.set(9000);
  await second.salary.recordPayment();
  expect(second.salary.settled()).toBe(18_000);
});

test('a salary is not paid past an advance that was given elsewhere since it was shown', async () => {
  const ravi = hireEmployee({ monthlySalary: 9000 });
  const { store, detail, salary } = await openScreen();
  store.open(ravi);
  await detail.setTab('SALARY');
  const giveAdvance = (amount: number) =>
    shop.bridge.employee.saveAdvanceLoan({ employeeId: ravi.id, type: 'ADVANCE', date: '2026-03-02', amount });
  await giveAdvance(2000);

  await salary.recordPayment();
  const { paidAmount, recovery } = salary.payDraft;
  expect([store.feedback.error(), recovery(), paidAmount()]).toEqual([PAY_HAS_CHANGED, 2000, 7000]);

  paidAmount.set(500);
  await giveAdvance(1000);
  await salary.recordPayment();
  expect([store.feedback.error(), recovery(), paidAmount()]).toEqual([PAY_HAS_CHANGED, 3000, 500]);
});

test('the figures of one employee never reach the next, even when they arrive late', async () => {
  const [ravi, meena] = [hireEmployee({ monthlySalary: 9000 }), hireEmployee({ name: 'Meena' })];
  const { store, detail, salary } = await openScreen();
  store.open(ravi);
  await detail.setTab('SALARY');

  const late = detail.reload();
  store.open(meena);
  await late;
  expect([salary.payroll(), salary.payDraft.paidAmount()]).toEqual([undefined, 0]);
});

test('what is typed for one payment or employee is not kept for the next', async () => {
  const [ravi, meena] = [hireEmployee({ monthlySalary: 9000 }), hireEmployee({ name: 'Meena', monthlySalary: 7000 })];
  const { store, detail, salary, advances } = await openScreen();
  const { payDraft } = salary;
  const shown = () => [payDraft.recovery(), payDraft.otherDeduction(), payDraft.paidAmount(), payDraft.reference()];
  store.open(ravi);
  advances.financeDraft.amount.set(1000);
  await advances.add();
  await detail.setTab('SALARY');

  payDraft.otherDeduction.set(500);
  payDraft.reference.set('UTR-1');
  expect(shown()).toEqual([1000, 500, 7500, 'UTR-1']);
  payDraft.paidAmount.set(8000);
  expect(salary.reducedRecovery()).toBe(500);
  payDraft.paidAmount.set(3000);
  payDraft.recovery.set(600);
  await salary.recordPayment();
  expect(shown()).toEqual([400, 0, 4500, '']);

  payDraft.otherDeduction.set(250);
  payDraft.reference.set('UTR-2');
  store.open(meena);
  await detail.setTab('SALARY');
  expect([...shown(), advances.financeDraft.amount()]).toEqual([0, 0, 7000, '', 0]);
});

test('the pay of one month is not offered for another whose preview fails', async () => {
  const payrollPreview = vi.fn(shop.bridge.employee.payrollPreview);
  const { store, detail, salary } = await openScreen({ payrollPreview });
  store.open(hireEmployee({ monthlySalary: 9000 }));
  await detail.setTab('SALARY');
  await detail.setTab('ATTENDANCE');
  await detail.changeMonth('2031-02');

  payrollPreview.mockRejectedValue(new Error('Main / Host System is unavailable.'));
  await detail.setTab('SALARY');
  expect([salary.payroll(), salary.payDraft.paidAmount()]).toEqual([undefined, 0]);
});

test('dates are local, and a payment carries the day on which it is recorded', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2031-04-01T01:00:00+05:30') });
  const { store, detail, attendance, salary } = await openScreen();
  store.open(hireEmployee());
  await detail.setTab('ATTENDANCE');
  await attendance.saveDay();
  expect(attendance.attendance()).toMatchObject([{ date: '2031-04-01' }]);

  await detail.setTab('SALARY');
  vi.setSystemTime(new Date('2031-04-03T02:00:00+05:30'));
  await Promise.all([salary.recordPayment(), salary.recordPayment()]);
  expect(salary.payments()).toMatchObject([{ salary_month: '2031-04', paid_date: '2031-04-03' }]);
});

test('a new status leaves the remark that someone else gave the day', async () => {
  const { id: employeeId } = hireEmployee();
  const { store, detail, attendance } = await openScreen();
  store.open(store.matches()[0] ?? expect.unreachable());
  await detail.setTab('ATTENDANCE');
  const date = attendance.attendanceDraft.date();
  await shop.bridge.employee.saveAttendance({ employeeId, date, remarks: 'Left early, doctor' });

  attendance.attendanceDraft.status.set('HALF_DAY');
  await attendance.saveDay();
  expect(attendance.attendance()).toMatchObject([{ status: 'HALF_DAY', remarks: 'Left early, doctor' }]);

  attendance.attendanceDraft.remarks.set('Doctor');
  await attendance.saveDay();
  expect(attendance.attendance()).toMatchObject([{ status: 'HALF_DAY', remarks: 'Doctor' }]);

  await shop.bridge.employee.saveAttendance({ employeeId, date, status: 'ABSENT' });
  attendance.attendanceDraft.remarks.set('Called');
  await attendance.saveDay();
  expect(attendance.attendance()).toMatchObject([{ status: 'ABSENT', remarks: 'Called' }]);
  expect(attendance.attendanceDraft.remarks(), 'for the next day').toBe('');
});

test('a status that was chosen before the date holds for that date', async () => {
  const { id: employeeId } = hireEmployee();
  const month = localDate().slice(0, 7);
  await shop.bridge.employee.saveAttendance({ employeeId, date: `${month}-02`, status: 'ABSENT' });
  const { store, detail, attendance } = await openScreen();
  store.open(store.matches()[0] ?? expect.unreachable());
  await detail.setTab('ATTENDANCE');

  attendance.attendanceDraft.date.set(`${month}-01`);
  attendance.attendanceDraft.status.set('WEEK_OFF');
  attendance.attendanceDraft.date.set(`${month}-02`);
  await attendance.saveDay();
  expect(attendance.attendance()).toMatchObject([{ date: `${month}-02`, status: 'WEEK_OFF' }]);
});

test('an absence of a month that is not shown stays until another status is chosen', async () => {
  const { id: employeeId } = hireEmployee();
  const date = '2031-03-31';
  await shop.bridge.employee.saveAttendance({ employeeId, date, status: 'ABSENT' });
  const { store, detail, attendance } = await openScreen();
  store.open(store.matches()[0] ?? expect.unreachable());
  await detail.setTab('ATTENDANCE');

  const { status } = attendance.attendanceDraft;
  const stored = () => shop.bridge.employee.attendance({ employeeId, month: '2031-03' });

  attendance.attendanceDraft.date.set(date);
  expect(status()).toBe('');
  await attendance.saveDay();
  expect(await stored()).toMatchObject([{ status: 'ABSENT' }]);

  status.set('PRESENT');
  await attendance.saveDay();
  expect(await stored()).toMatchObject([{ status: 'PRESENT' }]);
  expect(attendance.isUnsaved()).toBe(false);

  attendance.attendanceDraft.date.set('2031-03-30');
  await attendance.saveDay();
  expect(store.feedback.error()).toContain('Choose its status');
  expect(await stored()).toHaveLength(1);
});

test('approved paid leave counts wholly in the month in which it starts', async () => {
  const ravi = hireEmployee({ allowedLeavesPerMonth: 4.5 });
  const leaves = [
    ['2031-01-30', '2031-02-02', 'PAID', 'APPROVED'],
    ['2031-01-20', '2031-01-10', 'PAID', 'APPROVED'],
    ['2031-01-05', '2031-01-06', 'UNPAID', 'APPROVED'],
    ['2031-02-05', '2031-02-06', 'PAID', 'PENDING'],
  ] as const;
  for (const [fromDate, toDate, leaveType, status] of leaves) {
    await shop.bridge.employee.saveLeave({ employeeId: ravi.id, fromDate, toDate, leaveType, status });
  }
  const { store, detail, leave } = await openScreen();
  store.open(ravi);
  await detail.setTab('LEAVE');

  await detail.changeMonth('2031-01');
  expect(leave.summary()).toEqual({ allowed: 4.5, used: 5, remaining: 0 });
  await detail.changeMonth('2031-02');
  expect(leave.summary()).toEqual({ allowed: 4.5, used: 0, remaining: 4.5 });
});

test("an employee's tabs count as unsaved from the first typed value until it is stored", async () => {
  const { store, detail, attendance, leave, salary, advances } = await openScreen();
  detail.open(hireEmployee({ monthlySalary: 9000 }));
  const tabs = [attendance, leave, salary, advances];
  const unsaved = () => tabs.map((tab) => tab.isUnsaved());
  const enter = [
    () => {
      attendance.attendanceDraft.remarks.set('Called in');
      return () => attendance.saveDay();
    },
    () => {
      leave.leaveDraft.reason.set('Wedding');
      return () => leave.addLeave();
    },
    () => {
      salary.payDraft.paidAmount.set(5000);
      return () => salary.recordPayment();
    },
    () => {
      salary.payDraft.reference.set('CHQ 12');
      return () => salary.recordPayment();
    },
  ];
  for (const [position, type] of enter.entries()) {
    await detail.setTab((['ATTENDANCE', 'LEAVE', 'SALARY', 'SALARY'] as const)[position]!);
    expect(unsaved()).toEqual([false, false, false, false]);
    const save = type();
    expect(unsaved()).toContain(true);
    await save();
    expect([store.feedback.error(), unsaved()]).toEqual(['', [false, false, false, false]]);
  }
});
