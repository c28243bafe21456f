import type { AccessRole } from '#common/staff/access-store';
import type { Employee, EmployeeInput } from '#common/staff/employee';
import { AccessControlRepository } from '#core/access-control/access-control-repository';
import { EmployeeRepository } from '#core/employees/employee-repository';

/** Saves Ravi, a cashier who signs in with 1357, unless told otherwise. */
export function hireEmployee(changes: Partial<EmployeeInput> = {}): Employee {
  const ravi = { name: 'Ravi', roleId: 'ROLE_CASHIER', erpLoginEnabled: true, pin: '1357' };
  return EmployeeRepository.getInstance().save({ ...ravi, ...changes });
}

/** The role that the screens would apply now. */
export function activeRole(): AccessRole | undefined {
  const { roles, users, activeUserId } = AccessControlRepository.getInstance().getStore();
  const user = users.find(({ id }) => id === activeUserId);
  return roles.find(({ id }) => id === user?.roleId);
}
