import { randomUUID } from 'node:crypto';
import { finiteNumber, optionalText } from '#common/plain-values';
import { type Employee, type EmployeeInput, EMPLOYMENT_TYPES, SALARY_METHODS } from '#common/staff/employee';
import { INVALID_PIN_MESSAGE, isPin } from '#common/staff/pin';
import { MAX_STAFF_NAME_LENGTH, requireRole } from '#core/access-control/access-store-edits';
import { readAccessStore } from '#core/access-control/access-store-file';
import { execute, insertRow, queryValue, transaction, updateRow } from '#core/database/connection';
import { requiredText } from '#core/repositories/field-rules';
import { requireUnchanged } from '#core/repositories/unchanged-record';
import { removeAccessUser, saveAccessUser } from './employee-access-user.ts';
import { type EmployeeColumns, findEmployeeRow, requireEmployee } from './employee-rows.ts';
import { requiredChoice } from './entry-checks.ts';
import { setMarker } from './login-markers.ts';
import { hashPin } from './pin-hash.ts';
import { wholeMinutes } from './worked-minutes.ts';

export function saveEmployee(input: EmployeeInput): Employee {
  const columns = columnsOf(input);
  const id = optionalText(input.id) ?? randomUUID();
  const existing = findEmployeeRow(id);
  requireUnchanged('employee', input.expectedUpdatedAt, existing?.updated_at);
  if (columns.role_id !== existing?.role_id) {
    requireRole(readAccessStore(), columns.role_id);
  }
  const employeeCode = optionalText(input.employeeCode) ?? nextEmployeeCode();
  const pin = newPinOf(input);

  let accessUserId = existing?.access_user_id ?? null;
  if (columns.erp_login_enabled || accessUserId) {
    const owner = { accessUserId, employeeCode, name: columns.name, roleId: columns.role_id };
    accessUserId = saveAccessUser(owner, Boolean(columns.erp_login_enabled && columns.active));
  }

  const row = { ...columns, employee_code: employeeCode, access_user_id: accessUserId, updated_at: Date.now() };
  transaction(() => {
    if (existing) {
      updateRow('employees', id, row);
    } else {
      insertRow('employees', { ...row, id, created_at: row.updated_at });
    }
    if (pin) {
      storePin(id, pin);
    }
  });
  return requireEmployee(id);
}

export function deleteEmployee(id: string): void {
  removeAccessUser(findEmployeeRow(id)?.access_user_id ?? null);
  execute('DELETE FROM employees WHERE id = ?', [id]);
}

function columnsOf(input: EmployeeInput): EmployeeColumns {
  return {
    name: requiredText(input?.name, 'Employee name', MAX_STAFF_NAME_LENGTH),
    role_id: requiredText(input.roleId, 'Role'),
    mobile: optionalText(input.mobile),
    email: optionalText(input.email),
    mobile_verified: input.mobileVerified ? 1 : 0,
    email_verified: input.emailVerified ? 1 : 0,
    address: optionalText(input.address),
    proof_type: optionalText(input.proofType),
    proof_number: optionalText(input.proofNumber),
    proof_path: optionalText(input.proofPath),
    joining_date: optionalText(input.joiningDate),
    designation: optionalText(input.designation),
    employment_type: requiredChoice(
      EMPLOYMENT_TYPES,
      optionalText(input.employmentType) ?? 'FULL_TIME',
      'Employment type',
    ),
    salary_method: requiredChoice(SALARY_METHODS, optionalText(input.salaryMethod) ?? 'MONTHLY', 'Salary method'),
    monthly_salary: finiteNumber(input.monthlySalary),
    daily_rate: finiteNumber(input.dailyRate),
    hourly_rate: finiteNumber(input.hourlyRate),
    overtime_rate: finiteNumber(input.overtimeRate),
    expected_daily_minutes: wholeMinutes(input.expectedDailyMinutes),
    shift_start: optionalText(input.shiftStart),
    shift_end: optionalText(input.shiftEnd),
    allowed_leaves_per_month: finiteNumber(input.allowedLeavesPerMonth),
    erp_login_enabled: input.erpLoginEnabled ? 1 : 0,
    active: input.active === false ? 0 : 1,
  };
}

function newPinOf(input: EmployeeInput): string | null {
  const pin = input.erpLoginEnabled ? optionalText(input.pin) : null;
  if (pin !== null && !isPin(pin)) {
    throw new Error(INVALID_PIN_MESSAGE);
  }
  return pin;
}

function nextEmployeeCode(): string {
  const highest = queryValue<number | null>(
    `SELECT MAX(CAST(substr(employee_code, 4) AS INTEGER)) FROM employees WHERE employee_code LIKE 'EMP%'`,
  );
  return `EMP${String(Math.max(0, highest ?? 0) + 1).padStart(6, '0')}`;
}

function storePin(id: string, pin: string): void {
  const { salt, hash } = hashPin(pin);
  updateRow('employees', id, {
    pin_salt: salt,
    pin_hash: hash,
    pin_failed_attempts: 0,
    pin_locked_until: null,
    pin_reset_required: 0,
  });
  setMarker('employee_login_initialized');
}
