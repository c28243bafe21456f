import type { Employee } from '#common/staff/employee';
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

  readonly get = findEmployee;
  readonly save = saveEmployee;
  readonly delete = deleteEmployee;

  readonly loginCandidates = listLoginCandidates;
  readonly verifyPin = checkPin;
  readonly verifyPinForOtherComputer = checkPinForOtherComputer;
  readonly loginState = readLoginState;
  readonly hasValidAdminLogin = hasValidAdminLogin;
  readonly bootstrapAdmin = signInSetupAdministrator;
  readonly createBootstrapAdmin = createAdministratorEmployee;
  readonly completeFirstRunSetup = completeSetup;
  readonly adminSyncProjection = projectEmployees;
  readonly applyAdminLoginCommand = applyLoginCommand;

  readonly attendance = listAttendance;
  readonly saveAttendance = saveAttendanceDay;
  readonly setPrimarySession = writePrimarySession;
  readonly addSession = appendSession;
  readonly deleteSession = removeSession;
  readonly leaves = listLeaves;
  readonly saveLeave = saveLeaveEntry;

  readonly finance = readFinance;
  readonly saveAdvanceLoan = saveAdvance;
  readonly payrollPreview = previewPay;
  readonly paySalary = recordSalaryPayment;
}
