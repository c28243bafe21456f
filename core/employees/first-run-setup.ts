import { trimmedText } from '#common/plain-values';
import { ADMIN_ROLE_CODE, DEFAULT_ADMIN_USER_ID } from '#common/staff/access-codes';
import type { EmployeeSignIn, FirstAdministratorInput, LoginState } from '#common/staff/employee';
import { INVALID_PIN_MESSAGE, isPin } from '#common/staff/pin';
import { AccessControlRepository } from '#core/access-control/access-control-repository';
import { readAccessStore } from '#core/access-control/access-store-file';
import { findRole } from './employee-access-user.ts';
import { listEmployeeRows, mayLogIn, type EmployeeRow } from './employee-rows.ts';
import { saveEmployee } from './employee-writes.ts';
import { hasMarker, setMarker } from './login-markers.ts';

export function readLoginState(): LoginState {
  const configuredLoginCount = configuredLogins().length;
  const validAdmin = hasValidAdminLogin();
  const setupRequired = !validAdmin && !hasMarker('first_run_setup_completed');
  return {
    initialized: configuredLoginCount > 0 || hasMarker('employee_login_initialized'),
    configuredLoginCount,
    bootstrapAllowed: setupRequired,
    setupRequired,
    validAdmin,
  };
}

export function hasValidAdminLogin(): boolean {
  const store = readAccessStore();
  const isAdminRole = (roleId: string) => findRole(store, roleId)?.code === ADMIN_ROLE_CODE;
  return configuredLogins().some(
    (row) =>
      isAdminRole(row.role_id) &&
      store.users.some((user) => user.id === row.access_user_id && user.active && isAdminRole(user.roleId)),
  );
}

export function signInSetupAdministrator(): EmployeeSignIn {
  if (!readLoginState().setupRequired) {
    throw new Error('Administrator setup is no longer available.');
  }
  return { ...signInAdministrator(DEFAULT_ADMIN_USER_ID, 'SYSTEM_SETUP', 'Setup Administrator'), bootstrap: true };
}

export function createAdministratorEmployee(input: FirstAdministratorInput): EmployeeSignIn {
  if (!readLoginState().setupRequired) {
    throw new Error('Administrator setup is already complete.');
  }
  const name = trimmedText(input.name);
  const pin = trimmedText(input.pin);
  if (name.length < 2) {
    throw new Error('Administrator name is required.');
  }
  if (!isPin(pin)) {
    throw new Error(INVALID_PIN_MESSAGE);
  }
  const role = readAccessStore().roles.find(({ code }) => code === ADMIN_ROLE_CODE);
  if (!role) {
    throw new Error('Administrator role is unavailable.');
  }
  const employee = saveEmployee({ name, pin, roleId: role.id, erpLoginEnabled: true });
  if (!employee.accessUserId) {
    throw new Error('Unable to create administrator.');
  }
  return signInAdministrator(employee.accessUserId, employee.id, employee.name);
}

export function completeSetup(): { ok: true } {
  if (!hasValidAdminLogin()) {
    throw new Error('Create a valid Administrator login before completing setup.');
  }
  setMarker('first_run_setup_completed');
  return { ok: true };
}

function configuredLogins(): EmployeeRow[] {
  return listEmployeeRows().filter((row) => mayLogIn(row) && row.pin_hash);
}

function signInAdministrator(accessUserId: string, employeeId: string, name: string): EmployeeSignIn {
  AccessControlRepository.getInstance().setActiveUser(accessUserId);
  return { ok: true, employeeId, name, roleCode: ADMIN_ROLE_CODE, landing: 'DASHBOARD' };
}
