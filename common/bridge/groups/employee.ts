/*
 * Covers staff from first sign-in to salary: creating the first administrator, checking PINs,
 * keeping employees, and recording attendance, leave, loans and pay. Attendance and payroll
 * previews are both asked for with an `EmployeeMonth`, while leave and finance are read by
 * employee id. Several saving calls answer the same type as the matching read, so a screen can
 * show the new state without asking again.
 */
import type {
  AttendanceDay,
  AttendanceInput,
  AttendanceSession,
  AttendanceSessionInput,
  EmployeeMonth,
  LeaveEntry,
  LeaveInput,
} from '../../staff/attendance.ts';
import type {
  Employee,
  EmployeeInput,
  EmployeeSignIn,
  FirstAdministratorInput,
  LoginCandidate,
  LoginState,
  PinCheckAnswer,
  PinCheckInput,
} from '../../staff/employee.ts';
import type { AdvanceLoanInput, EmployeeFinance, PayrollPreview, SalaryPaymentInput } from '../../staff/payroll.ts';
import type { RecoveryCodeCheck, RecoveryCodeRequest } from '../../staff/shop-user.ts';

export interface EmployeeApi {
  loginState(): LoginState;
  bootstrapAdmin(): EmployeeSignIn;
  createBootstrapAdmin(input: FirstAdministratorInput): EmployeeSignIn;
  completeFirstRunSetup(): { ok: true };
  loginCandidates(): LoginCandidate[];
  verifyPin(input: PinCheckInput): PinCheckAnswer;
  list(): Employee[];
  get(id: string): Employee | null;
  save(input: EmployeeInput): Employee;
  delete(id: string): void;
  attendance(input: EmployeeMonth): AttendanceDay[];
  saveAttendance(input: AttendanceInput): AttendanceDay;
  addSession(input: AttendanceSessionInput): AttendanceSession[];
  /**
   * Takes the same input as `addSession` but answers the day, not the list of sessions.
   */
  setPrimarySession(input: AttendanceSessionInput): AttendanceDay;
  deleteSession(id: string): void;
  leaves(employeeId: string): LeaveEntry[];
  saveLeave(input: LeaveInput): LeaveEntry[];
  finance(employeeId: string): EmployeeFinance;
  saveAdvanceLoan(input: AdvanceLoanInput): EmployeeFinance;
  payrollPreview(input: EmployeeMonth): PayrollPreview;
  paySalary(input: SalaryPaymentInput): EmployeeFinance;
  /**
   * Typed as unknown, like the check below, so a caller must narrow the answer before reading it.
   */
  sendRecoveryOtp(input: RecoveryCodeRequest): unknown;
  verifyRecoveryOtp(input: RecoveryCodeCheck): unknown;
}
