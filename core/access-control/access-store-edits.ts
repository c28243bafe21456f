/*
 * Applies role and user edits to an access store held in memory; reading and writing the file are
 * the caller's part. Each edit makes its checks first and changes the store only when they pass,
 * so a thrown error leaves it as it was. Saving looks up the entry by id to choose between
 * replacing and adding, and roles and users share the helpers for times and placement.
 */
import { randomUUID } from 'node:crypto';
import { trimmedText } from '#common/plain-values';
import { ADMIN_ROLE_CODE, DEFAULT_ADMIN_USER_ID, normalizedRoleCode } from '#common/staff/access-codes';
import type { AccessRole, AccessStore, AccessUser, AccessUserInput, RoleInput } from '#common/staff/access-store';
import { requiredText } from '#core/repositories/field-rules';

/** Of a role or an employee. The cloud service refuses the whole staff for one name beyond 1000. */
export const MAX_STAFF_NAME_LENGTH = 200;

/**
 * Adds or replaces a role. An id that matches no stored role is not adopted: the new role gets a
 * random one.
 */
export function putRole(store: AccessStore, input: RoleInput): AccessRole {
  const name = requiredText(input?.name, 'Role name', MAX_STAFF_NAME_LENGTH);
  const code = normalizedRoleCode(trimmedText(input?.code));
  if (!code) {
    throw new Error('Role code is required.');
  }
  // Codes are compared after normalizing, so 'cashier' clashes with CASHIER. A role may keep its
  // own code.
  if (store.roles.some((role) => role.code === code && role.id !== input.id)) {
    throw new Error('Role code already exists.');
  }
  const existing = store.roles.find((role) => role.id === input.id);
  if (existing?.system && existing.code === ADMIN_ROLE_CODE) {
    throw new Error('Administrator role cannot be edited.');
  }
  // Permissions left out are kept, whereas modules and actions left out become empty lists.
  const permissions = input.permissions ?? existing?.permissions;
  return replaceOrAppend(store.roles, {
    id: existing?.id ?? randomUUID(),
    name,
    code,
    description: trimmedText(input.description),
    system: existing?.system ?? false,
    modules: distinctCodes(input.modules),
    actions: distinctCodes(input.actions),
    ...(permissions && { permissions: { ...permissions } }),
    ...timesAfterSave(existing),
  });
}

export function removeRole(store: AccessStore, id: string): void {
  const role = store.roles.find((candidate) => candidate.id === id);
  if (!role) {
    throw new Error('Role not found.');
  }
  if (role.system) {
    throw new Error('System roles cannot be deleted.');
  }
  // Inactive holders do not block the deletion, but putUser will then refuse to save them until
  // they are given a role that exists.
  if (store.users.some((user) => user.active && user.roleId === id)) {
    throw new Error('Role is assigned to an active user. Reassign the user first.');
  }
  store.roles = store.roles.filter((other) => other !== role);
}

export function requireRole(store: AccessStore, id: string): void {
  if (!store.roles.some((role) => role.id === id)) {
    throw new Error('Selected role does not exist.');
  }
}

export function putUser(store: AccessStore, input: AccessUserInput): AccessUser {
  const name = trimmedText(input?.name);
  const username = trimmedText(input?.username);
  if (!name || !username) {
    throw new Error('Name and username are required.');
  }
  requireRole(store, input.roleId);
  const holder = userWithUsername(store, username);
  if (holder && holder.id !== input.id) {
    throw new Error('Username already exists.');
  }
  const existing = store.users.find((user) => user.id === input.id);
  return replaceOrAppend(store.users, {
    id: existing?.id ?? randomUUID(),
    name,
    username,
    roleId: input.roleId,
    active: input.active !== false,
    ...timesAfterSave(existing),
  });
}

/**
 * An unknown id is passed over without an error, unlike in removeRole.
 */
export function removeUser(store: AccessStore, id: string): void {
  if (id === DEFAULT_ADMIN_USER_ID) {
    throw new Error('Default Admin user cannot be deleted.');
  }
  store.users = store.users.filter((user) => user.id !== id);
  // The active user must not point at a removed entry, so the default Admin, who cannot be removed
  // here, takes over.
  if (store.activeUserId === id) {
    store.activeUserId = DEFAULT_ADMIN_USER_ID;
  }
}

export function userWithUsername(store: AccessStore, username: string): AccessUser | undefined {
  return store.users.find((user) => user.username.toLowerCase() === username.toLowerCase());
}

function distinctCodes<Code>(codes: Code[] | undefined): Code[] {
  // Without this check a string such as 'POS' would be split into the codes P, O and S.
  if (!Array.isArray(codes ?? [])) {
    throw new Error('The modules and actions of a role must be lists.');
  }
  return [...new Set(codes)];
}

function timesAfterSave(existing: { createdAt: number } | undefined) {
  const now = Date.now();
  return { createdAt: existing?.createdAt ?? now, updatedAt: now };
}

function replaceOrAppend<Item extends { id: string }>(items: Item[], item: Item): Item {
  const index = items.findIndex(({ id }) => id === item.id);
  // Writing at the index equal to the length appends; otherwise the entry keeps its position.
  items[index === -1 ? items.length : index] = item;
  return item;
}
