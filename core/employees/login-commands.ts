import type { Employee } from '#common/staff/employee';
import type { LoginCommand } from '#common/staff/login-exchange';
import { updateRow } from '#core/database/connection';
import { log } from '#core/logging/log';
import { saveAccessUser } from './employee-access-user.ts';
import { findEmployee, requireEmployee } from './employee-rows.ts';

export function applyLoginCommand({ employeeId, action }: Omit<LoginCommand, 'id'>): Employee {
  const employee = findEmployee(employeeId);
  if (!employee) {
    throw new Error('Employee was not found in this ERP.');
  }
  const changes = action === 'RESET_PIN' ? pinReset() : switchLogin(employee, action !== 'DISABLE_LOGIN');
  updateRow('employees', employee.id, { ...changes, updated_at: Date.now() });
  return requireEmployee(employee.id);
}

function pinReset() {
  return { pin_salt: null, pin_hash: null, pin_failed_attempts: 0, pin_locked_until: null, pin_reset_required: 1 };
}

function switchLogin(employee: Employee, enabled: boolean) {
  return {
    erp_login_enabled: enabled ? 1 : 0,
    access_user_id: keepAccessUserInStep(employee, enabled && employee.active),
    ...(enabled && !employee.hasPin && { pin_reset_required: 1 }),
  };
}

/** The command holds even when the access store refuses. */
function keepAccessUserInStep(employee: Employee, active: boolean): string | null {
  try {
    return employee.accessUserId && saveAccessUser(employee, active);
  } catch (failure) {
    log.warn('[AccessControl] An access user could not follow a login command.', failure);
    return employee.accessUserId;
  }
}
