import { moduleOfSlug, type PermissionMode } from '#common/staff/access-codes';
import type { AccessRole, PermissionMap } from '#common/staff/access-store';
import type { EmployeeProjection, PinVerifier } from '#common/staff/login-exchange';
import {
  descendantsOf,
  parentScreenId,
  PERMISSION_CATALOGUE,
  type PermissionNode,
} from '#common/staff/permission-catalogue';
import type { PermissionEntry } from '#common/staff/shop-user';
import { readAccessStore } from '#core/access-control/access-store-file';
import { findRole, roleLabels } from './employee-access-user.ts';
import { listEmployeeRows, mayLogIn, type EmployeeRow } from './employee-rows.ts';

/** What the cloud service needs to sign this computer's employees in. */
export function projectEmployees(): EmployeeProjection[] {
  const store = readAccessStore();
  return listEmployeeRows().map((row) => project(row, findRole(store, row.role_id)));
}

function project(row: EmployeeRow, role: AccessRole | undefined): EmployeeProjection {
  const pinVerifier = verifierOf(row);
  return {
    employeeId: row.id,
    employeeCode: row.employee_code,
    name: row.name,
    ...roleLabels(role),
    accessStatus: mayLogIn(row) ? 'ACTIVE' : 'DISABLED',
    pinStatus: pinStatusOf(row),
    permissions: role ? mobilePermissions(role) : [],
    ...(pinVerifier && { pinVerifier }),
    ...(row.last_login_at !== null && { lastLoginAt: row.last_login_at }),
    updatedAt: Math.max(row.updated_at, role?.updatedAt ?? 0) || Date.now(),
  };
}

function pinStatusOf(row: EmployeeRow): EmployeeProjection['pinStatus'] {
  if (row.pin_reset_required) {
    return 'RESET_REQUIRED';
  }
  return row.pin_hash ? 'CONFIGURED' : 'NOT_SET';
}

function verifierOf(row: EmployeeRow): PinVerifier | undefined {
  if (row.pin_reset_required || !row.pin_salt || !row.pin_hash) {
    return undefined;
  }
  return { algorithm: 'SCRYPT_V1', salt: row.pin_salt, hash: Buffer.from(row.pin_hash, 'hex').toString('base64url') };
}

/**
 * A sign-in opens the module of every right, and what has no entry would be open with it. So where a role has rights in
 * a module that it does not list, the rest of that module is closed by name.
 */
function closedRest({ modules, permissions = {} }: AccessRole): PermissionMap {
  const modes = new Map(Object.entries(permissions).map(([id, mode]) => [id.toLowerCase(), mode]));
  const modeOf = (id = '') => modes.get(id.toLowerCase());
  const holdsRight = (node: PermissionNode) =>
    descendantsOf(node).some(({ id }) => modeOf(id) === 'READ' || modeOf(id) === 'WRITE');
  const rest = PERMISSION_CATALOGUE.filter(
    (node) => !modules.includes(node.module) && !modeOf(node.id) && holdsRight(node),
  )
    .flatMap((node) => [node, ...descendantsOf(node)])
    .filter(({ id }) => !modeOf(id) && !modeOf(parentScreenId(id)));
  return Object.fromEntries(rest.map((node) => [node.id, holdsRight(node) ? 'READ' : 'HIDE']));
}

function mobilePermissions(role: AccessRole): PermissionEntry[] {
  const permissions = { ...role.permissions, ...closedRest(role) };
  const mapped = Object.entries(permissions).flatMap(([id, access]) => entryOf(id, access) ?? []);
  const modulesWithEntry = mapped
    .filter((entry) => !entry.screenCode && !entry.featureCode)
    .map((entry) => entry.moduleCode);
  const listedOnly = role.modules.filter((module) => !modulesWithEntry.includes(module));
  return [...mapped, ...listedOnly.map((moduleCode): PermissionEntry => ({ moduleCode, access: 'WRITE' }))];
}

function entryOf(permissionId: string, access: PermissionMode): PermissionEntry | undefined {
  const [kind, ...path] = permissionId.split('.');
  const moduleCode = moduleOfSlug(path[0]);
  if (!moduleCode) {
    return undefined;
  }
  const code = path.join('.').toUpperCase();
  switch (kind) {
    case 'module':
      return { moduleCode, access };
    case 'screen':
      return { moduleCode, screenCode: code, access };
    case 'feature':
      return { moduleCode, featureCode: code, access };
    default:
      return undefined;
  }
}
