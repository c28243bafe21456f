import { describe, expect, test, vi } from 'vitest';
import { sum } from '#common/plain-values';
import type { AttendanceStatus } from '#common/staff/attendance';
import type { EmployeeInput } from '#common/staff/employee';
import type { SalaryPaymentInput } from '#common/staff/payroll';
import { useShop } from '#tests/support/shop';
import { hireEmployee } from '#tests/support/staff';
import { EmployeeRepository } from './employee-repository.ts';

useShop();

const MONTH = '2024-02';
const employees = () => EmployeeRepository.getInstance();
const hire = (terms: Partial<EmployeeInput> = {}) => hireEmployee({ erpLoginEnabled: false, ...terms }).id;

function recordDays(employeeId: string, statuses: AttendanceStatus[]): void {
  statuses.forEach((status, index) => {
    employees().saveAttendance({ employeeId, status, date: `${MONTH}-${String(index + 1).padStart(2, '0')}` });
  });
}

function lend(employeeId: string, date: string, amount: number, installmentAmount = 0): void {
  employees().saveAdvanceLoan({ employeeId, type: 'ADVANCE', date, amount, installmentAmount });
}

function pay(employeeId: string, recovery: number, paidDate = '2024-03-01') {
  return employees().paySalary({ employeeId, month: MONTH, recovery, paidAmount: 1, paymentMode: 'CASH', paidDate });
}

/** Withholds what is proposed, up to that amount. */
function recover(employeeId: string, month: string, most: number): number {
  const recovery = Math.min(most, employees().payrollPreview(employeeId, month).suggestedRecovery);
  const paidDate = `${month}-28`;
  employees().paySalary({ employeeId, month, recovery, paidAmount: 0, paymentMode: 'CASH', paidDate });
  return recovery;
}

describe('attendance', () => {
  test.each([
    ['22:00', '06:00', 30, 450],
    ['09:00', '09:00', 0, 0],
    ['09:00', '09:30', 45, 0],
    ['09:00', null, 0, 0],
  ])('%s to %s with a break of %d counts %d minutes', (inTime, outTime, breakMinutes, minutes) => {
    const day = employees().saveAttendance({ employeeId: hire(), date: '2024-02-01' });
    expect(employees().setPrimarySession({ attendanceId: day.id, inTime, outTime, breakMinutes }).workedMinutes).toBe(
      minutes,
    );
  });

  test('a day is kept once and follows its sessions, and so does hourly pay', () => {
    const employeeId = hire({ salaryMethod: 'HOURLY', hourlyRate: 120 });
    const attendanceId = employees().saveAttendance({ employeeId, date: '2024-02-29' }).id;
    employees().saveAttendance({ employeeId, date: '2024-03-01' });
    const times = { attendanceId, inTime: '14:00', outTime: '18:00', breakMinutes: 15 };
    const [afternoon] = employees().addSession(times);
    expect(employees().addSession(times)).toHaveLength(1);
    employees().addSession({ attendanceId, inTime: '09:00' });
    employees().setPrimarySession({ attendanceId, inTime: '09:00', outTime: '13:00' });
    employees().saveAttendance({ employeeId, date: '2024-02-29', status: 'HALF_DAY', breakMinutes: 60 });
    expect(employees().attendance(employeeId, MONTH)).toMatchObject([
      {
        id: attendanceId,
        status: 'HALF_DAY',
        workedMinutes: 465,
        sessions: [{ in_time: '09:00' }, { in_time: '14:00' }],
      },
    ]);

    employees().deleteSession(afternoon?.id ?? '');
    expect(employees().payrollPreview(employeeId, MONTH)).toMatchObject({ workedMinutes: 240, netPayable: 480 });
    expect(() => employees().addSession({ attendanceId, inTime: ' ' })).toThrow('In time is required.');
  });
});

describe('payroll', () => {
  test('a daily rate pays for half days, and three instalments close an advance', () => {
    const id = hire({ salaryMethod: 'DAILY', dailyRate: 900 });
    recordDays(id, [...Array<AttendanceStatus>(22).fill('PRESENT'), 'HALF_DAY', 'WEEK_OFF']);
    lend(id, '2024-01-05', 3000, 1000);
    expect(employees().payrollPreview(id, MONTH)).toMatchObject({ attendanceEarning: 20250, netPayable: 19250 });
    expect([1, 2, 3].map(() => pay(id, 1000).advancesLoans[0]?.status)).toEqual(['OPEN', 'OPEN', 'CLOSED']);
  });

  test('a monthly salary loses a calendar day for each absence, and nothing for half days or leave entries', () => {
    const employeeId = hire({ monthlySalary: 29000 });
    recordDays(employeeId, ['ABSENT', 'UNPAID_LEAVE', 'HALF_DAY', 'PAID_LEAVE']);
    const leave = { employeeId, fromDate: '2024-02-10', toDate: '2024-02-12', leaveType: 'UNPAID' } as const;
    const [entry] = employees().saveLeave({ ...leave, status: 'PENDING' });
    expect(() => employees().saveLeave({ ...leave, status: 'PENDING' })).toThrow('This leave is listed already.');
    expect(employees().saveLeave({ ...leave, id: entry?.id, status: 'APPROVED' })).toMatchObject([
      { status: 'APPROVED' },
    ]);
    expect(employees().payrollPreview(employeeId, MONTH)).toMatchObject({ leaveDeduction: 2000, netPayable: 27000 });
  });

  test('a recovery goes to the oldest advance first, to the paisa, and is no more than is owed', () => {
    const id = hire({ monthlySalary: 9000 });
    lend(id, '2024-01-20', 3000);
    lend(id, '2024-01-05', 0.8);
    pay(id, 0.7);
    expect(pay(id, 0.1).advancesLoans).toMatchObject([{ recovered_amount: 0 }, { status: 'CLOSED' }]);

    const { advancesLoans, salaryPayments } = pay(id, 5000, '2024-03-02');
    expect(advancesLoans[0]).toMatchObject({ recovered_amount: 3000, status: 'CLOSED' });
    expect(salaryPayments[0]).toMatchObject({ advance_loan_recovery: 3000, net_payable: 5997.2 });
  });

  test.each([0, 700])('an advance beside an older loan in instalments is withheld once (%d a month)', (instalment) => {
    const id = hire({ monthlySalary: 9000 });
    lend(id, '2024-01-05', 12_000, 1500);
    lend(id, '2024-02-10', 700, instalment);
    expect(employees().payrollPreview(id, MONTH)).toMatchObject({ suggestedRecovery: 2200 });
    expect(pay(id, 2200).advancesLoans).toMatchObject([{ status: 'CLOSED' }, { recovered_amount: 1500 }]);
    expect(employees().payrollPreview(id, MONTH)).toMatchObject({ suggestedRecovery: 0 });
    expect(employees().payrollPreview(id, '2024-03')).toMatchObject({ suggestedRecovery: 1500 });
  });

  test("a loan's instalment is withheld also when an advance takes the first weeks' pay", () => {
    const id = hire({ monthlySalary: 20_000 });
    let now = Date.now();
    vi.spyOn(Date, 'now').mockImplementation(() => ++now);
    lend(id, '2023-10-01', 10_000, 1000);
    ['2023-11', '2023-12', '2024-01'].forEach((month) => recover(id, month, 1000));
    lend(id, `${MONTH}-02`, 4000);
    const weeks = [2000, 2000, 2000].map((most) => recover(id, MONTH, most));
    expect([weeks, employees().payrollPreview(id, MONTH).suggestedRecovery]).toEqual([[2000, 2000, 1000], 0]);
    expect(employees().payrollPreview(id, '2024-01').suggestedRecovery, 'the rest of an older month').toBe(0);
  });

  test('a refused payment recovers nothing', () => {
    const id = hire({ monthlySalary: 9000 });
    lend(id, '2024-01-05', 500);
    expect(() => pay(id, 500, '')).toThrow();
    expect(() => pay('gone', 500)).toThrow('Employee not found.');
    expect(employees().finance(id)).toMatchObject({ advancesLoans: [{ recovered_amount: 0 }], salaryPayments: [] });
  });
});

test.each([0, -3000, 0.001])('an advance of %d is refused', (amount) => {
  const id = hire();
  expect(() => lend(id, '2024-01-05', amount)).toThrow('Amount must be greater than zero.');
  expect(employees().finance(id).advancesLoans).toEqual([]);
});

describe('a month adds up', () => {
  type Shift = [inTime: string, outTime: string, breakMinutes?: number];

  interface PayCase {
    name: string;
    terms?: Partial<EmployeeInput>;
    days?: [date: string, status: AttendanceStatus, ...shifts: Shift[]][];
    loans?: [amount: number, instalment: number][];
    /** What is typed over the prefilled figures, for each payment. */
    payments: Partial<SalaryPaymentInput>[];
    /** Paid, recovered and deducted, for each payment. */
    stored: number[][];
    earning: number;
  }

  const SALARIED = { monthlySalary: 9000 };
  const HOURLY = { salaryMethod: 'HOURLY', hourlyRate: 100 } as const;

  // prettier-ignore
  const CASES: PayCase[] = [
    { name: 'a loan above the salary', loans: [[20_000, 0]], payments: [{}], stored: [[0, 9000, 0]], earning: 9000 },
    { name: 'a recovery typed above the salary', loans: [[20_000, 0]],
      payments: [{ recovery: 20_000, otherDeduction: 500 }], stored: [[0, 8500, 500]], earning: 9000 },
    { name: 'a recovery that was paid out all the same', loans: [[5000, 1000]],
      payments: [{ paidAmount: 8600 }], stored: [[8600, 400, 0]], earning: 9000 },
    { name: 'two parts, and a third that finds nothing left', loans: [[5000, 1000]],
      payments: [{ paidAmount: 3000, otherDeduction: 200 }, {}, { recovery: 1000 }],
      stored: [[3000, 1000, 200], [4800, 0, 0], [0, 0, 0]], earning: 9000 },
    { name: 'an advance recovered over two parts', loans: [[3000, 0]],
      payments: [{ paidAmount: 2000, recovery: 1000 }, {}], stored: [[2000, 1000, 0], [4000, 2000, 0]], earning: 9000 },
    { name: 'an instalment left for the second part', loans: [[2000, 0], [5000, 1000]],
      payments: [{ paidAmount: 0, recovery: 2000 }, {}], stored: [[0, 2000, 0], [6000, 1000, 0]], earning: 9000 },
    { name: 'two absences in 29 days', days: [['02-05', 'ABSENT'], ['02-06', 'UNPAID_LEAVE'], ['02-07', 'WEEK_OFF']],
      loans: [[1000, 333.33]], payments: [{}], stored: [[8045.98, 333.33, 0]], earning: 8379.31 },
    { name: 'hours left on unpaid days', terms: HOURLY,
      days: [['02-05', 'ABSENT', ['09:00', '18:00']], ['02-06', 'UNPAID_LEAVE', ['09:00', '18:00']],
             ['02-07', 'HOLIDAY', ['09:00', '11:00']]],
      payments: [{}], stored: [[200, 0, 0]], earning: 200 },
    { name: 'overlapping sessions', terms: HOURLY,
      days: [['02-05', 'PRESENT', ['09:00', '13:00'], ['12:00', '18:00', 30], ['14:00', '15:00']],
             ['02-06', 'PRESENT', ['09:00', '18:00'], ['09:00', '18:00', 60]]],
      payments: [{}], stored: [[1650, 0, 0]], earning: 1650 },
    { name: 'a night that runs into the next day', terms: HOURLY,
      days: [['01-31', 'PRESENT', ['22:00', '06:00']], ['02-01', 'PRESENT', ['05:00', '09:00']]],
      payments: [{}], stored: [[300, 0, 0]], earning: 300 },
  ];

  test.each(CASES)('$name', ({ terms = SALARIED, days = [], loans = [], payments, stored, earning }) => {
    const employeeId = hire(terms);
    for (const [date, status, ...shifts] of days) {
      const attendanceId = employees().saveAttendance({ employeeId, date: `2024-${date}`, status }).id;
      shifts.forEach(([inTime, outTime, breakMinutes]) =>
        employees().addSession({ attendanceId, inTime, outTime, breakMinutes }),
      );
    }
    loans.forEach(([amount, instalment], index) => lend(employeeId, `2024-01-0${index + 1}`, amount, instalment));

    payments.forEach((typed, index) => {
      const { suggestedRecovery: recovery, netPayable: paidAmount } = employees().payrollPreview(employeeId, MONTH);
      const paidDate = `2024-03-0${index + 1}`;
      employees().paySalary({
        employeeId,
        month: MONTH,
        paymentMode: 'CASH',
        paidDate,
        recovery,
        paidAmount,
        ...typed,
      });
    });

    const { salaryPayments, advancesLoans } = employees().finance(employeeId);
    const figures = salaryPayments.map((row) => [row.paid_amount, row.advance_loan_recovery, row.other_deduction]);
    expect(figures.toReversed()).toEqual(stored);
    expect(employees().payrollPreview(employeeId, MONTH)).toMatchObject({ attendanceEarning: earning, netPayable: 0 });
    expect(sum(figures.flat(), (amount) => amount)).toBeCloseTo(earning);
    expect(sum(advancesLoans, (loan) => loan.recovered_amount)).toBe(
      sum(salaryPayments, (row) => row.advance_loan_recovery),
    );
  });
});
