import type { PermissionEntry } from './shop-user.ts';

export interface LoginCommand {
  id: string;
  employeeId: string;
  /** "RESET_PIN", "DISABLE_LOGIN", or anything else to enable the login. */
  action: string;
}

export type LoginCommandResult = { id: string; status: 'APPLIED' } | { id: string; status: 'FAILED'; error: string };

export interface PinVerifier {
  algorithm: 'SCRYPT_V1';
  /** 32 hexadecimal characters. scrypt takes this text itself, not the bytes it spells. */
  salt: string;
  /** 32 bytes in URL-safe Base64 without padding. */
  hash: string;
}

/** What the cloud service is told about one employee. */
export interface EmployeeProjection {
  employeeId: string;
  employeeCode: string;
  name: string;
  roleCode: string;
  roleName: string;
  accessStatus: 'ACTIVE' | 'DISABLED';
  pinStatus: 'RESET_REQUIRED' | 'CONFIGURED' | 'NOT_SET';
  permissions: PermissionEntry[];
  pinVerifier?: PinVerifier;
  lastLoginAt?: number;
  updatedAt: number;
}
