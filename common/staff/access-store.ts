/*
 * Shapes of the stored roles and users and of the input that saves them. A user refers to a role
 * by `roleId`, while the role carries the modules, actions and permission modes.
 */
import type { ActionCode, ModuleCode, PermissionMode } from './access-codes.ts';

/** Modes by permission id: "module.<slug>", "screen.<slug>.<screen>" or "feature.<slug>.<feature>". */
export type PermissionMap = Record<string, PermissionMode>;

export interface AccessRole {
  id: string;
  name: string;
  code: string;
  description: string;
  system: boolean;
  modules: ModuleCode[];
  actions: ActionCode[];
  /**
   * Can be absent, so a reader has to cope with a role that has just `modules` and `actions`.
   */
  permissions?: PermissionMap;
  createdAt: number;
  updatedAt: number;
}

export interface AccessUser {
  id: string;
  name: string;
  username: string;
  roleId: string;
  active: boolean;
  createdAt: number;
  updatedAt: number;
}

export interface AccessStore {
  formatVersion: 1;
  activeUserId: string;
  roles: AccessRole[];
  users: AccessUser[];
  updatedAt: number;
  cloudSync: {
    status: 'LOCAL' | 'PENDING';
    lastAttemptAt: number | null;
    message: string | null;
  };
}

/**
 * Has no `system` flag and no timestamps, so a caller can't set them through it.
 */
export interface RoleInput {
  id?: string;
  name: string;
  code: string;
  description?: string;
  modules?: ModuleCode[];
  actions?: ActionCode[];
  permissions?: PermissionMap;
}

export interface AccessUserInput {
  id?: string;
  name: string;
  username: string;
  roleId: string;
  active?: boolean;
}
