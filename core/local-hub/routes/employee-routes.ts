/*
 * Offers login, staff records, attendance, leave and payroll as named actions on the employee
 * repository; the roles alone come from the access store. Reads take their members through shared
 * sets of text readers, and most writes pass one `value` straight to the repository. Saving or
 * deleting an employee over a route also starts a login exchange. The PIN check is the one action
 * that runs differently for another computer.
 */
import type { AttendanceInput, AttendanceSessionInput, EmployeeMonth, LeaveInput } from '#common/staff/attendance';
import type { EmployeeInput, PinCheckInput, RoutedPinCheckAnswer } from '#common/staff/employee';
import type { AdvanceLoanInput, SalaryPaymentInput } from '#common/staff/payroll';
import { readAccessStore } from '#core/access-control/access-store-file';
import { EmployeeRepository } from '#core/employees/employee-repository';
import { text } from './member-readers.ts';
import { action, type ById, valueAction } from './route-action.ts';

interface ByEmployee {
  employeeId: string;
}

const employees = () => EmployeeRepository.getInstance();

/**
 * `delete` spreads this object to add its own follow-up, which leaves the shared rules unchanged
 * for the other actions.
 */
const BY_ID = { reads: { id: text } };
const BY_EMPLOYEE = { reads: { employeeId: text } };
const BY_MONTH = { reads: { employeeId: text, month: text } };

/**
 * `save` unwraps `value` itself because `valueAction` takes no rules and could not carry
 * `afterRouted`.
 */
export const EMPLOYEE_ROUTES = {
  'login-candidates': action(() => employees().loginCandidates()),
  'verify-pin': action(
    ({ employeeId, pin }: PinCheckInput): RoutedPinCheckAnswer => employees().verifyPin(employeeId, pin),
    {
      reads: { employeeId: text, pin: text },
      // Another computer gets the answer of this call in place of the one from `run`. `action`
      // infers the answer type from `run` alone, so the return type written there has to cover
      // both answers.
      runRouted: ({ employeeId, pin }) => employees().verifyPinForOtherComputer(employeeId, pin),
    },
  ),

  roles: action(() => readAccessStore().roles),
  list: action(() => employees().list()),
  get: action(({ id }: ById) => employees().get(id), BY_ID),
  save: action(({ value }: { value: EmployeeInput }) => employees().save(value), { afterRouted: 'LOGIN_EXCHANGE' }),
  delete: action(({ id }: ById) => employees().delete(id), { ...BY_ID, afterRouted: 'LOGIN_EXCHANGE' }),

  attendance: action(({ employeeId, month }: EmployeeMonth) => employees().attendance(employeeId, month), BY_MONTH),
  'save-attendance': valueAction((value: AttendanceInput) => employees().saveAttendance(value)),
  'add-session': valueAction((value: AttendanceSessionInput) => employees().addSession(value)),
  'set-primary-session': valueAction((value: AttendanceSessionInput) => employees().setPrimarySession(value)),
  'delete-session': action(({ id }: ById) => employees().deleteSession(id), BY_ID),
  leaves: action(({ employeeId }: ByEmployee) => employees().leaves(employeeId), BY_EMPLOYEE),
  'save-leave': valueAction((value: LeaveInput) => employees().saveLeave(value)),

  finance: action(({ employeeId }: ByEmployee) => employees().finance(employeeId), BY_EMPLOYEE),
  'save-advance-loan': valueAction((value: AdvanceLoanInput) => employees().saveAdvanceLoan(value)),
  'payroll-preview': action(
    ({ employeeId, month }: EmployeeMonth) => employees().payrollPreview(employeeId, month),
    BY_MONTH,
  ),
  'pay-salary': valueAction((value: SalaryPaymentInput) => employees().paySalary(value)),
};
