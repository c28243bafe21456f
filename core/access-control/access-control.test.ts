/*
 * Checks the access-control repository against the store file it reads and writes, and the
 * terminal and role rules of the policy service. Cases save or sign in through the repository,
 * then look at its answer, at the text on disk, or at both. They show that refused edits change
 * nothing, that a damaged file is repaired or set aside, and that sessions stay out of the file.
 */
import fs from 'node:fs';
import path from 'node:path';
import { describe, expect, test } from 'vitest';
import type { PermissionEntry } from '#common/staff/shop-user';
import { userDataPath } from '#core/platform/platform';
import { useShop } from '#tests/support/shop';
import { activeRole } from '#tests/support/staff';
import { AccessControlRepository } from './access-control-repository.ts';
import { AccessPolicyService } from './access-policy-service.ts';

useShop();

const access = () => AccessControlRepository.getInstance();
const storeFile = () => userDataPath('configuration', 'access-control.json');
const storedText = () => fs.readFileSync(storeFile(), 'utf8');

describe('roles and users', () => {
  // The code is trimmed before it is tidied, so its outer spaces vanish, the double space becomes
  // one underscore and the exclamation mark another: SHIFT_LEAD_.
  test('a role gets a tidy code and keeps its permissions unless others are given', () => {
    const permissions = { 'module.pos': 'READ' } as const;
    const role = access().saveRole({ name: ' Lead ', code: ' shift  lead! ', modules: ['POS', 'POS'], permissions });
    expect(role).toMatchObject({ name: 'Lead', code: 'SHIFT_LEAD_', modules: ['POS'], system: false });
    expect(access().saveRole({ ...role, permissions: undefined }).permissions).toEqual(permissions);
    // An empty map is a value of its own and replaces the stored permissions; only undefined or
    // null keeps them.
    expect(access().saveRole({ ...role, permissions: {} }).permissions).toEqual({});
  });

  test('roles named in an Indian script have codes of their own', () => {
    const codes = ['गोदाम', 'खजांची'].map((name) => access().saveRole({ name, code: name }).code);
    expect(codes).toEqual(['गोदाम', 'खजांची']);
  });

  test.each<[string, () => unknown]>([
    ['Role name is required.', () => access().saveRole({ name: ' ', code: 'X' })],
    ['Role code already exists.', () => access().saveRole({ name: 'X', code: 'cashier' })],
    ['Administrator role cannot be edited.', () => access().saveRole({ id: 'ROLE_ADMIN', name: 'X', code: 'X' })],
    ['System roles cannot be deleted.', () => access().deleteRole('ROLE_BILLING')],
    ['Username already exists.', () => access().saveUser({ name: 'X', username: 'Admin', roleId: 'ROLE_ADMIN' })],
    ['Selected role does not exist.', () => access().saveUser({ name: 'X', username: 'x', roleId: 'gone' })],
    ['Default Admin user cannot be deleted.', () => access().deleteUser('USER_ADMIN')],
    ['Active user not found.', () => access().setActiveUser('gone')],
  ])('%s', (message, attempt) => {
    // The first read creates the file; without it there would be no text to compare after the
    // refusal.
    access().getStore();
    const before = storedText();
    expect(attempt).toThrow(message);
    expect(storedText()).toBe(before);
  });

  test('a role can be deleted once no active user holds it', () => {
    const roleId = access().saveRole({ name: 'Lead', code: 'LEAD' }).id;
    const user = access().saveUser({ name: 'Ravi', username: 'ravi', roleId });
    expect(() => access().deleteRole(roleId)).toThrow('Role is assigned to an active user.');
    access().saveUser({ ...user, active: false });
    access().deleteRole(roleId);
    expect(access().getStore().roles).toHaveLength(5);
  });
});

describe('the stored file', () => {
  test('regains a counter role under a fresh id when its own is taken, and the actions of a cashier', () => {
    // Saving under the id of a system role replaces it in place, so the code BILLING is gone and
    // ROLE_BILLING now belongs to DESK. The next save reads the file first and thereby brings
    // BILLING back as a sixth role.
    access().saveRole({ id: 'ROLE_BILLING', name: 'Desk', code: 'DESK' });
    access().saveRole({ id: 'ROLE_CASHIER', name: 'Cashier', code: 'CASHIER', actions: ['POS_HOLD'] });
    const { roles } = access().getStore();
    expect(roles.map((role) => role.code)).toContain('BILLING');
    expect(new Set(roles.map((role) => role.id)).size).toBe(6);
    // Index 2 is still the cashier, for a saved role keeps its position.
    expect(roles[2]?.actions).toEqual(expect.arrayContaining(['POS_HOLD', 'POS_PAYMENT']));
    expect(JSON.parse(storedText()).roles).toEqual(roles);
  });

  // The first text is cut off and fails to parse; the second parses but has a format version that
  // is not 1.
  test.each(['{"roles": [', '{"formatVersion":2,"roles":[],"users":[]}'])('is set aside when it reads %s', (text) => {
    access().getStore();
    fs.writeFileSync(storeFile(), text);
    expect(access().getStore().activeUserId).toBe('USER_ADMIN');
    const setAside = fs.globSync('access-control.json.unreadable-*', { cwd: path.dirname(storeFile()) });
    expect(setAside.map((name) => fs.readFileSync(userDataPath('configuration', name), 'utf8'))).toEqual([text]);
  });

  test('is left alone when its repair cannot be written', () => {
    access().saveRole({ id: 'ROLE_BILLING', name: 'Desk', code: 'DESK' });
    const before = storedText();
    // A directory in the place of the temporary file makes the write of the repair fail.
    fs.mkdirSync(`${storeFile()}.tmp`);
    expect(() => access().getStore()).toThrow();
    expect(storedText()).toBe(before);
  });
});

describe('sessions', () => {
  const signIn = (roleCode: string, ...entries: PermissionEntry[]) =>
    access().setErpSession({ id: '7', name: 'Ravi', roleCode, roleName: 'Floor Lead' }, entries);

  test('a shop user gets the modules they may open, with the actions of those modules', () => {
    signIn('CASHIER', { moduleCode: 'SALES_HISTORY', access: 'READ' }, { moduleCode: 'POS', access: 'DISABLE' });
    // None of the cashier's actions belongs to SALES_HISTORY, the one module left open, so the
    // list is empty.
    expect(activeRole()).toMatchObject({
      modules: ['SALES_HISTORY'],
      actions: [],
      permissions: { 'module.sales': 'READ', 'module.pos': 'DISABLE' },
    });
    signIn('ADMIN');
    expect(activeRole()?.modules).toHaveLength(14);
    expect(activeRole()).not.toHaveProperty('permissions');
    expect(storedText()).not.toContain('ERP_SESSION');
  });

  test('a role that was made at another computer goes by its name', () => {
    // No stored role has this code, so the name sent with the user is used.
    signIn('FLOOR_LEAD');
    expect(activeRole()?.name).toBe('Floor Lead');
  });

  test('a refused change of user leaves the signed-in one in place', () => {
    signIn('CASHIER');
    // The entries are read before the session is assigned, so the throw leaves the cashier's in
    // place.
    expect(() => signIn('ADMIN', { moduleCode: 'CRM', access: 'READ' })).toThrow('Unsupported ERP permission module.');
    expect(() => access().setActiveUser('gone')).toThrow();
    expect(activeRole()?.code).toBe('CASHIER');
    access().setActiveUser('USER_ADMIN');
    expect(activeRole()?.id).toBe('ROLE_ADMIN');
  });

  test("the Main / Host's store is checked, then answered as a snapshot", () => {
    const hostStore = access().getStore();
    expect(() => access().setRemoteSession({ ...hostStore, roles: null })).toThrow('Invalid Main / Host');
    expect(() => access().setRemoteSession({ ...hostStore, activeUserId: 'gone' })).toThrow('user is unavailable');
    access().setRemoteSession(hostStore);
    // This changes the local file only; the answer still comes from the copy taken at sign-in.
    access().saveRole({ name: 'Local', code: 'LOCAL' });
    expect(access().getStore()).toEqual(hostStore);
  });
});

// The rows take both conditions in turn: a cashier may not create a bill where the terminal
// cannot, nor cancel one even where the terminal can, and an ADMIN passes whatever the terminal.
test.each([
  ['BILLING', 'CASHIER', 'BILL_CREATE', true],
  ['DELIVERY', 'CASHIER', 'BILL_CREATE', false],
  ['BILLING', 'CASHIER', 'BILL_CANCEL', false],
  ['DELIVERY', 'ADMIN', 'ERP_MANAGE', true],
] as const)('at a %s terminal, %s may %s: %s', (terminalRole, userRole, capability, allowed) => {
  expect(AccessPolicyService.getInstance().canPerformAction({ terminalRole, userRole }, capability)).toBe(allowed);
});
