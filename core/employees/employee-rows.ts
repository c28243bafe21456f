import type { Employee, EmploymentType, SalaryMethod } from '#common/staff/employee';
import { queryAll, queryOne } from '#core/database/connection';

/** What a save writes of the form. */
export interface EmployeeColumns {
  name: string;
  mobile: string | null;
  email: string | null;
  mobile_verified: number;
  email_verified: number;
  address: string | null;
  proof_type: string | null;
  proof_number: string | null;
  proof_path: string | null;
  joining_date: string | null;
  designation: string | null;
  role_id: string;
  employment_type: EmploymentType;
  salary_method: SalaryMethod;
  monthly_salary: number;
  daily_rate: number;
  hourly_rate: number;
  overtime_rate: number;
  expected_daily_minutes: number;
  shift_start: string | null;
  shift_end: string | null;
  allowed_leaves_per_month: number;
  erp_login_enabled: number;
  active: number;
}

/** Holds the PIN columns, so it never leaves this area. */
export interface EmployeeRow extends EmployeeColumns {
  id: string;
  employee_code: string;
  access_user_id: string | null;
  pin_salt: string | null;
  pin_hash: string | null;
  pin_failed_attempts: number;
  pin_locked_until: number | null;
  pin_reset_required: number;
  last_login_at: number | null;
  created_at: number;
  updated_at: number;
}

export function listEmployeeRows(): EmployeeRow[] {
  return queryAll<EmployeeRow>('SELECT * FROM employees ORDER BY active DESC, name COLLATE NOCASE');
}

export function findEmployeeRow(id: string): EmployeeRow | undefined {
  return queryOne<EmployeeRow>('SELECT * FROM employees WHERE id = ?', [id]);
}

export function findEmployee(id: string): Employee | null {
  const row = findEmployeeRow(id);
  return row ? toEmployee(row) : null;
}

export function requireEmployee(id: string): Employee {
  const employee = findEmployee(id);
  if (!employee) {
    throw new Error('Employee not found.');
  }
  return employee;
}

export function mayLogIn(row: EmployeeRow): boolean {
  return Boolean(row.active && row.erp_login_enabled);
}

export function toEmployee(row: EmployeeRow): Employee {
  return {
    id: row.id,
    employeeCode: row.employee_code,
    accessUserId: row.access_user_id,
    name: row.name,
    mobile: row.mobile ?? '',
    email: row.email ?? '',
    mobileVerified: Boolean(row.mobile_verified),
    emailVerified: Boolean(row.email_verified),
    address: row.address ?? '',
    proofType: row.proof_type ?? '',
    proofNumber: row.proof_number ?? '',
    proofPath: row.proof_path ?? '',
    joiningDate: row.joining_date ?? '',
    designation: row.designation ?? '',
    roleId: row.role_id,
    employmentType: row.employment_type,
    salaryMethod: row.salary_method,
    monthlySalary: row.monthly_salary,
    dailyRate: row.daily_rate,
    hourlyRate: row.hourly_rate,
    overtimeRate: row.overtime_rate,
    expectedDailyMinutes: row.expected_daily_minutes,
    shiftStart: row.shift_start ?? '',
    shiftEnd: row.shift_end ?? '',
    allowedLeavesPerMonth: row.allowed_leaves_per_month,
    erpLoginEnabled: Boolean(row.erp_login_enabled),
    active: Boolean(row.active),
    hasPin: Boolean(row.pin_hash),
    pinResetRequired: Boolean(row.pin_reset_required),
    createdAt: row.created_at,
    updatedAt: row.updated_at,
  };
}
