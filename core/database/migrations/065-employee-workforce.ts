/*
 * Creates the tables for staff records, attendance, leave, advances and loans, and salary
 * payments. Everything hangs off `employees`: attendance, leave, finance and salary rows refer to
 * it directly, while work sessions refer to an attendance day. Deleting an employee therefore
 * cascades to all of these rows when foreign keys are enforced, and removes the pay history too.
 * Clearing the `active` flag keeps that history.
 */
import type { Migration } from './migration.ts';

export const migration065EmployeeWorkforce: Migration = {
  version: 65,
  name: 'employee_workforce',
  // Parent tables are created before the tables that refer to them. IF NOT EXISTS leaves a table
  // that is already there exactly as it is, so a change to a column below does not reach databases
  // that have the table; it needs a later migration, as version 66 does for attendance.
  up(database) {
    // An employee has at most one attendance row per date, and any number of sessions may belong
    // to it, so leaving and returning on one day makes two sessions under one row. A session
    // without `out_time` has no recorded end. Salary months are not unique, so one month can be
    // paid in several parts. `role_id` and `access_user_id` have no foreign key, so the database
    // does not check them. Worked minutes and net pay are plain columns that the writer must
    // calculate. The default of 480 expected minutes is an eight-hour day.
    database.exec(`
      CREATE TABLE IF NOT EXISTS employees (
        id TEXT PRIMARY KEY,
        employee_code TEXT NOT NULL UNIQUE,
        access_user_id TEXT,
        name TEXT NOT NULL,
        mobile TEXT,
        address TEXT,
        proof_type TEXT,
        proof_number TEXT,
        proof_path TEXT,
        joining_date TEXT,
        designation TEXT,
        role_id TEXT NOT NULL,
        employment_type TEXT NOT NULL DEFAULT 'FULL_TIME'
          CHECK (employment_type IN ('FULL_TIME', 'PART_TIME', 'HOURLY')),
        salary_method TEXT NOT NULL DEFAULT 'MONTHLY' CHECK (salary_method IN ('MONTHLY', 'DAILY', 'HOURLY')),
        monthly_salary REAL NOT NULL DEFAULT 0,
        daily_rate REAL NOT NULL DEFAULT 0,
        hourly_rate REAL NOT NULL DEFAULT 0,
        overtime_rate REAL NOT NULL DEFAULT 0,
        expected_daily_minutes INTEGER NOT NULL DEFAULT 480,
        shift_start TEXT,
        shift_end TEXT,
        allowed_leaves_per_month REAL NOT NULL DEFAULT 0,
        erp_login_enabled INTEGER NOT NULL DEFAULT 0,
        active INTEGER NOT NULL DEFAULT 1,
        created_at INTEGER NOT NULL,
        updated_at INTEGER NOT NULL
      );

      CREATE TABLE IF NOT EXISTS employee_attendance (
        id TEXT PRIMARY KEY,
        employee_id TEXT NOT NULL REFERENCES employees (id) ON DELETE CASCADE,
        attendance_date TEXT NOT NULL,
        status TEXT NOT NULL DEFAULT 'PRESENT'
          CHECK (status IN ('PRESENT', 'ABSENT', 'HALF_DAY', 'PAID_LEAVE', 'UNPAID_LEAVE', 'WEEK_OFF', 'HOLIDAY')),
        break_minutes INTEGER NOT NULL DEFAULT 0,
        worked_minutes INTEGER NOT NULL DEFAULT 0,
        remarks TEXT,
        created_at INTEGER NOT NULL,
        updated_at INTEGER NOT NULL,
        UNIQUE (employee_id, attendance_date)
      );
      CREATE INDEX IF NOT EXISTS idx_employee_attendance_employee_date
        ON employee_attendance (employee_id, attendance_date);

      CREATE TABLE IF NOT EXISTS employee_attendance_sessions (
        id TEXT PRIMARY KEY,
        attendance_id TEXT NOT NULL REFERENCES employee_attendance (id) ON DELETE CASCADE,
        in_time TEXT NOT NULL,
        out_time TEXT,
        break_minutes INTEGER NOT NULL DEFAULT 0,
        created_at INTEGER NOT NULL,
        updated_at INTEGER NOT NULL
      );
      CREATE INDEX IF NOT EXISTS idx_employee_sessions_attendance ON employee_attendance_sessions (attendance_id);

      CREATE TABLE IF NOT EXISTS employee_leaves (
        id TEXT PRIMARY KEY,
        employee_id TEXT NOT NULL REFERENCES employees (id) ON DELETE CASCADE,
        from_date TEXT NOT NULL,
        to_date TEXT NOT NULL,
        leave_type TEXT NOT NULL DEFAULT 'PAID' CHECK (leave_type IN ('PAID', 'UNPAID')),
        reason TEXT,
        status TEXT NOT NULL DEFAULT 'PENDING' CHECK (status IN ('PENDING', 'APPROVED', 'REJECTED')),
        approved_by TEXT,
        created_at INTEGER NOT NULL,
        updated_at INTEGER NOT NULL
      );
      CREATE INDEX IF NOT EXISTS idx_employee_leave_employee ON employee_leaves (employee_id);

      CREATE TABLE IF NOT EXISTS employee_advances_loans (
        id TEXT PRIMARY KEY,
        employee_id TEXT NOT NULL REFERENCES employees (id) ON DELETE CASCADE,
        entry_type TEXT NOT NULL CHECK (entry_type IN ('ADVANCE', 'LOAN')),
        entry_date TEXT NOT NULL,
        amount REAL NOT NULL DEFAULT 0,
        recovered_amount REAL NOT NULL DEFAULT 0,
        installment_amount REAL NOT NULL DEFAULT 0,
        reason TEXT,
        status TEXT NOT NULL DEFAULT 'OPEN' CHECK (status IN ('OPEN', 'CLOSED')),
        created_at INTEGER NOT NULL,
        updated_at INTEGER NOT NULL
      );
      CREATE INDEX IF NOT EXISTS idx_employee_finance_employee ON employee_advances_loans (employee_id);

      CREATE TABLE IF NOT EXISTS employee_salary_payments (
        id TEXT PRIMARY KEY,
        employee_id TEXT NOT NULL REFERENCES employees (id) ON DELETE CASCADE,
        salary_month TEXT NOT NULL,
        base_amount REAL NOT NULL DEFAULT 0,
        attendance_earning REAL NOT NULL DEFAULT 0,
        leave_deduction REAL NOT NULL DEFAULT 0,
        advance_loan_recovery REAL NOT NULL DEFAULT 0,
        other_deduction REAL NOT NULL DEFAULT 0,
        net_payable REAL NOT NULL DEFAULT 0,
        paid_amount REAL NOT NULL DEFAULT 0,
        payment_mode TEXT NOT NULL DEFAULT 'CASH' CHECK (payment_mode IN ('CASH', 'UPI', 'BANK', 'OTHER')),
        reference TEXT,
        paid_date TEXT NOT NULL,
        notes TEXT,
        created_at INTEGER NOT NULL,
        updated_at INTEGER NOT NULL
      );
      CREATE INDEX IF NOT EXISTS idx_employee_salary_employee_month
        ON employee_salary_payments (employee_id, salary_month);
    `);
  },
};
