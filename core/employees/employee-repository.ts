import type {
  AttendanceDay,
  AttendanceInput,
  AttendanceSession,
  AttendanceSessionInput,
  LeaveEntry,
  LeaveInput,
} from '#common/staff/attendance';
import type {
  Employee,
  EmployeeInput,
  EmployeeSignIn,
  FirstAdministratorInput,
  LoginCandidate,
  LoginState,
  PinCheckAnswer,
  RoutedPinCheckAnswer,
} from '#common/staff/employee';
import type { EmployeeProjection, LoginCommand } from '#common/staff/login-exchange';
import type { AdvanceLoanInput, EmployeeFinance, PayrollPreview, SalaryPaymentInput } from '#common/staff/payroll';
import { singleInstance } from '#core/platform/single-instance';
import { appendSession, listAttendance, removeSession, saveAttendanceDay, writePrimarySession } from './attendance.ts';
import { projectEmployees } from './employee-projection.ts';
import { findEmployee, listEmployeeRows, toEmployee } from './employee-rows.ts';
import { deleteEmployee, saveEmployee } from './employee-writes.ts';
import {
  completeSetup,
  createAdministratorEmployee,
  hasValidAdminLogin,
  readLoginState,
  signInSetupAdministrator,
} from './first-run-setup.ts';
import { listLeaves, saveLeaveEntry } from './leaves.ts';
import { applyLoginCommand } from './login-commands.ts';
import { previewPay, readFinance, recordSalaryPayment, saveAdvance } from './payroll.ts';
import { checkPin, checkPinForOtherComputer, listLoginCandidates } from './pin-login.ts';

/** The shop's staff: their records, PIN logins, attendance and pay. */
export class EmployeeRepository {
  static getInstance(): EmployeeRepository {
    return singleInstance(EmployeeRepository);
  }

  list(): Employee[] {
    return listEmployeeRows().map(toEmployee);
  }

  get(id: string): Employee | null {
    return findEmployee(id);
  }

  save(input: EmployeeInput): Employee {
    return saveEmployee(input);
  }

  delete(id: string): void {
    deleteEmployee(id);
  }

  loginCandidates(): LoginCandidate[] {
    return listLoginCandidates();
  }

  verifyPin(employeeId: string, pin: string): PinCheckAnswer {
    return checkPin(employeeId, pin);
  }

  verifyPinForOtherComputer(employeeId: string, pin: string): RoutedPinCheckAnswer {
    return checkPinForOtherComputer(employeeId, pin);
  }

  loginState(): LoginState {
    return readLoginState();
  }

  hasValidAdminLogin(): boolean {
    return hasValidAdminLogin();
  }

  bootstrapAdmin(): EmployeeSignIn {
    return signInSetupAdministrator();
  }

  createBootstrapAdmin(input: FirstAdministratorInput): EmployeeSignIn {
    return createAdministratorEmployee(input);
  }

  completeFirstRunSetup(): { ok: true } {
    return completeSetup();
  }

  adminSyncProjection(): EmployeeProjection[] {
    return projectEmployees();
  }

  applyAdminLoginCommand(command: Omit<LoginCommand, 'id'>): Employee {
    return applyLoginCommand(command);
  }

  attendance(employeeId: string, month: string): AttendanceDay[] {
    return listAttendance(employeeId, month);
  }

  saveAttendance(input: AttendanceInput): AttendanceDay {
    return saveAttendanceDay(input);
  }

  setPrimarySession(input: AttendanceSessionInput): AttendanceDay {
    return writePrimarySession(input);
  }

  addSession(input: AttendanceSessionInput): AttendanceSession[] {
    return appendSession(input);
  }

  deleteSession(id: string): void {
    removeSession(id);
  }

  leaves(employeeId: string): LeaveEntry[] {
    return listLeaves(employeeId);
  }

  saveLeave(input: LeaveInput): LeaveEntry[] {
    return saveLeaveEntry(input);
  }

  finance(employeeId: string): EmployeeFinance {
    return readFinance(employeeId);
  }

  saveAdvanceLoan(input: AdvanceLoanInput): EmployeeFinance {
    return saveAdvance(input);
  }

  payrollPreview(employeeId: string, month: string): PayrollPreview {
    return previewPay(employeeId, month);
  }

  paySalary(input: SalaryPaymentInput): EmployeeFinance {
    return recordSalaryPayment(input);
  }
}
