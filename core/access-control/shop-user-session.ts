/*
 * Turns a shop user's sign-in into a role and a user that can be laid over the stored access
 * store. Building happens once at sign-in, from the stored role with the same code and the
 * permission entries; laying it over happens on each read and leaves the given store unchanged.
 * Later edits of the stored role therefore do not reach a session already built.
 */
import { isOneOf } from '#common/plain-values';
import {
  ACTION_CODES,
  ADMIN_ROLE_CODE,
  MODULE_CODES,
  moduleOfAction,
  moduleSlug,
  type ModuleCode,
} from '#common/staff/access-codes';
import type { AccessRole, AccessStore, AccessUser, PermissionMap } from '#common/staff/access-store';
import { type PermissionEntry, type ShopUser, shopUserAccessId } from '#common/staff/shop-user';

export type SessionHolder = Pick<ShopUser, 'id' | 'name' | 'roleCode' | 'roleName'>;

/** The role and user that stand for a signed-in shop user. They are never written to the file. */
export interface ShopUserSession {
  role: AccessRole;
  user: AccessUser;
}

export function buildShopUserSession(
  store: AccessStore,
  holder: SessionHolder,
  entries: PermissionEntry[],
): ShopUserSession {
  const baseRole = store.roles.find((role) => role.code === holder.roleCode);
  const id = shopUserAccessId(holder.id);
  const role: AccessRole = {
    id: `${id}_ROLE`,
    name: baseRole?.name ?? holder.roleName,
    code: holder.roleCode,
    description: 'Authenticated ERP session',
    system: false,
    ...grantsOf(holder.roleCode, baseRole, entries),
    createdAt: 0,
    updatedAt: 0,
  };
  return {
    role,
    user: { id, name: holder.name, username: id, roleId: role.id, active: true, createdAt: 0, updatedAt: 0 },
  };
}

export function withShopUserSession(store: AccessStore, session: ShopUserSession): AccessStore {
  // Cloned so that changes to the answered store cannot reach the session that is kept.
  const { role, user } = structuredClone(session);
  return { ...store, roles: [...store.roles, role], users: [...store.users, user], activeUserId: user.id };
}

function grantsOf(
  roleCode: string,
  baseRole: AccessRole | undefined,
  entries: PermissionEntry[],
): Pick<AccessRole, 'modules' | 'actions' | 'permissions'> {
  const { modules, permissions } = readEntries(entries, Object.keys(baseRole?.permissions ?? {}));
  // Entries are read before this, so an unsupported module is refused for ADMIN too, whose modules
  // and actions do not depend on them.
  if (roleCode === ADMIN_ROLE_CODE) {
    return { modules: [...MODULE_CODES], actions: [...ACTION_CODES], ...(entries.length > 0 && { permissions }) };
  }
  // No stored role means no actions, whatever modules are open.
  const actions = (baseRole?.actions ?? []).filter((action) => modules.includes(moduleOfAction(action)));
  return { modules, actions, permissions };
}

/** Codes arrive in upper case, so an id takes the spelling under which this computer knows it. */
function readEntries(entries: PermissionEntry[], knownIds: string[]) {
  const modules = new Set<ModuleCode>();
  const permissions: PermissionMap = {};
  for (const entry of entries) {
    if (!isOneOf(MODULE_CODES, entry.moduleCode)) {
      throw new Error('Unsupported ERP permission module.');
    }
    const id = permissionId(entry, entry.moduleCode);
    // If the stored role has 'screen.stockList', the code STOCKLIST is filed under that spelling.
    // A later entry for the same id replaces the earlier.
    permissions[knownIds.find((known) => known.toLowerCase() === id) ?? id] = entry.access;
    // DISABLE does not close a module that another entry opened: with POS disabled but one of its
    // screens at READ, POS is still listed.
    if (entry.access === 'READ' || entry.access === 'WRITE') {
      modules.add(entry.moduleCode);
    }
  }
  return { modules: [...modules], permissions };
}

/**
 * The narrowest code given decides: feature, then screen, then module.
 */
function permissionId({ featureCode, screenCode }: PermissionEntry, module: ModuleCode): string {
  if (featureCode) {
    return `feature.${featureCode.toLowerCase()}`;
  }
  return screenCode ? `screen.${screenCode.toLowerCase()}` : `module.${moduleSlug(module)}`;
}
