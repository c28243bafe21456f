import type { AccessRole, AccessStore, AccessUser, AccessUserInput, RoleInput } from '../../staff/access-store.ts';

export interface AccessControlApi {
  get(): AccessStore;
  /** The roles that an employee can be given: on an Additional System, those of the Main / Host. */
  shopRoles(): AccessRole[];
  saveRole(input: RoleInput): AccessRole;
  deleteRole(id: string): void;
  saveUser(input: AccessUserInput): AccessUser;
  deleteUser(id: string): void;
  setActiveUser(id: string): AccessStore;
}
