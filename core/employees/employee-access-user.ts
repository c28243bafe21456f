import { DEFAULT_ADMIN_USER_ID } from '#common/staff/access-codes';
import type { AccessRole, AccessStore } from '#common/staff/access-store';
import type { Employee } from '#common/staff/employee';
import { AccessControlRepository } from '#core/access-control/access-control-repository';
import { userWithUsername } from '#core/access-control/access-store-edits';
import { readAccessStore } from '#core/access-control/access-store-file';
import { queryOne } from '#core/database/connection';
import { log } from '#core/logging/log';

type LoginOwner = Pick<Employee, 'accessUserId' | 'employeeCode' | 'name' | 'roleId'>;

/** Answers the id of the saved user, which need not be the one the employee had. */
export function saveAccessUser(employee: LoginOwner, active: boolean): string {
  const username = employee.employeeCode.toLowerCase();
  const id = abandonedUserId(username) ?? employee.accessUserId ?? undefined;
  return AccessControlRepository.getInstance().saveUser({
    id,
    name: employee.name,
    username,
    roleId: employee.roleId,
    active,
  }).id;
}

export function removeAccessUser(id: string | null): void {
  if (!id || id === DEFAULT_ADMIN_USER_ID) {
    return;
  }
  try {
    AccessControlRepository.getInstance().deleteUser(id);
  } catch (failure) {
    log.warn('[AccessControl] The access user of a deleted employee could not be removed.', failure);
  }
}

/** How a role is shown with its employee, also after the role was deleted. */
export function roleLabels(role: AccessRole | undefined): { roleCode: string; roleName: string } {
  return { roleCode: role?.code ?? '', roleName: role?.name ?? 'Employee' };
}

export function findRole(store: AccessStore, roleId: string): AccessRole | undefined {
  return store.roles.find((role) => role.id === roleId);
}

/** The access store outlives a reset or restored database, whose employee codes are then issued again. */
function abandonedUserId(username: string): string | undefined {
  const holder = userWithUsername(readAccessStore(), username);
  if (!holder || holder.id === DEFAULT_ADMIN_USER_ID) {
    return undefined;
  }
  return queryOne('SELECT 1 FROM employees WHERE access_user_id = ?', [holder.id]) ? undefined : holder.id;
}
