import type { PermissionMode } from './access-codes.ts';

/** Someone who can sign in through the shop's cloud service. */
export interface ShopUser {
  id: string;
  name: string;
  roleCode: string;
  roleName: string;
  accessStatus: string;
  pinStatus: string;
  /** Another one means a new PIN. An older service leaves it out. */
  pinSalt?: string | undefined;
}

/** One permission as it travels to and from the cloud service. */
export interface PermissionEntry {
  moduleCode: string;
  screenCode?: string;
  featureCode?: string;
  access: PermissionMode;
}

export interface ShopUserLoginInput {
  userId: string;
  pin: string;
  offline?: boolean;
}

export interface ShopUserLoginResult {
  userId: string;
  roleCode: string;
  roleName: string;
  landing: 'DASHBOARD';
}

export interface RecoveryCodeRequest {
  employeeId: string;
}

export interface RecoveryCodeCheck extends RecoveryCodeRequest {
  code: string;
  newPin: string;
}

export const LOGIN_DISABLED = 'Login is disabled for this user.';

const SESSION_ID_PREFIX = 'ERP_SESSION_';

/** The id under which a signed-in shop user stands in the access store. */
export function shopUserAccessId(shopUserId: string): string {
  return SESSION_ID_PREFIX + shopUserId;
}
