import { OperationFeedback } from '../parts/operation-feedback';
import { AdvanceLoanStore } from './detail/advance-loan-store';
import { AttendanceStore } from './detail/attendance-store';
import { EmployeeDetailStore } from './detail/employee-detail-store';
import { LeaveStore } from './detail/leave-store';
import { SalaryStore } from './detail/salary-store';
import { EmployeesStore } from './employees-store';

/** All live as long as the page, so that the forms of the tabs keep what was typed from one employee to the next. */
export const EMPLOYEES_PROVIDERS = [
  OperationFeedback,
  EmployeesStore,
  EmployeeDetailStore,
  AttendanceStore,
  LeaveStore,
  SalaryStore,
  AdvanceLoanStore,
];
