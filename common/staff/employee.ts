import type { AccessStore } from './access-store.ts';

export const EMPLOYMENT_TYPES = ['FULL_TIME', 'PART_TIME', 'HOURLY'] as const;
export type EmploymentType = (typeof EMPLOYMENT_TYPES)[number];
export const SALARY_METHODS = ['MONTHLY', 'DAILY', 'HOURLY'] as const;
export type SalaryMethod = (typeof SALARY_METHODS)[number];

export interface Employee {
  id: string;
  employeeCode: string;
  accessUserId: string | null;
  name: string;
  mobile: string;
  email: string;
  mobileVerified: boolean;
  emailVerified: boolean;
  address: string;
  proofType: string;
  proofNumber: string;
  proofPath: string;
  joiningDate: string;
  designation: string;
  roleId: string;
  employmentType: EmploymentType;
  salaryMethod: SalaryMethod;
  monthlySalary: number;
  dailyRate: number;
  hourlyRate: number;
  overtimeRate: number;
  expectedDailyMinutes: number;
  shiftStart: string;
  shiftEnd: string;
  allowedLeavesPerMonth: number;
  erpLoginEnabled: boolean;
  active: boolean;
  hasPin: boolean;
  pinResetRequired: boolean;
  createdAt: number;
  updatedAt: number;
}

/** A save replaces every field, so one that is left out is cleared. Only the PIN is kept when absent. */
export interface EmployeeInput extends Partial<Employee> {
  name: string;
  roleId: string;
  pin?: string;
  /** Of the stored employee that this was entered over. Absent, it replaces whatever is stored. */
  expectedUpdatedAt?: number;
}

export interface LoginCandidate {
  id: string;
  employeeCode: string;
  name: string;
  designation: string;
  roleId: string;
  roleName: string;
  roleCode: string;
  hasPin: boolean;
  pinResetRequired: boolean;
}

export interface LoginState {
  initialized: boolean;
  configuredLoginCount: number;
  bootstrapAllowed: boolean;
  setupRequired: boolean;
  validAdmin: boolean;
}

export interface EmployeeSignIn {
  ok: true;
  employeeId: string;
  name: string;
  roleCode: string;
  landing: 'POS' | 'DASHBOARD';
  /** True only for the temporary setup administrator. */
  bootstrap?: true;
}

export interface PinRefusal {
  ok: false;
  message: string;
  lockedUntil?: number | null;
  pinResetRequired?: true;
}

export type PinCheckAnswer = EmployeeSignIn | PinRefusal;

/** The Main / Host sends its access store along with a successful check. */
export type RoutedPinCheckAnswer = (EmployeeSignIn & { accessStore?: AccessStore }) | PinRefusal;

export interface PinCheckInput {
  employeeId: string;
  pin: string;
}

export interface FirstAdministratorInput {
  name: string;
  pin: string;
}
