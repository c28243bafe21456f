import { describe, expect, test } from 'vitest';
import type { AttendanceStatus } from '#common/staff/attendance';
import type { EmployeeInput } from '#common/staff/employee';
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
    const [afternoon] = employees().addSession({ attendanceId, inTime: '14:00', outTime: '18:00', breakMinutes: 15 });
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
    expect(employees().saveLeave({ ...leave, id: entry?.id, status: 'APPROVED' })).toMatchObject([
      { status: 'APPROVED' },
    ]);
    expect(employees().payrollPreview(employeeId, MONTH)).toMatchObject({ leaveDeduction: 2000, netPayable: 27000 });
  });

  test('a recovery goes to the oldest advance first, to the paisa, and is stored whole', () => {
    const id = hire();
    lend(id, '2024-01-20', 3000);
    lend(id, '2024-01-05', 0.8);
    pay(id, 0.7);
    expect(pay(id, 0.1).advancesLoans).toMatchObject([{ recovered_amount: 0 }, { status: 'CLOSED' }]);

    const { advancesLoans, salaryPayments } = pay(id, 5000, '2024-03-02');
    expect(advancesLoans[0]).toMatchObject({ recovered_amount: 3000, status: 'CLOSED' });
    expect(salaryPayments[0]).toMatchObject({ advance_loan_recovery: 5000, net_payable: 0 });
  });

  test('a refused payment recovers nothing', () => {
    const id = hire();
    lend(id, '2024-01-05', 500);
    expect(() => pay(id, 500, '')).toThrow();
    expect(() => pay('gone', 500)).toThrow('Employee not found.');
    expect(employees().finance(id)).toMatchObject({ advancesLoans: [{ recovered_amount: 0 }], salaryPayments: [] });
  });
});
