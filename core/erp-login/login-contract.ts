/*
 * Turns untyped service answers into users and permissions, or throws. Both parsers compare the
 * answer's shop with the expected one before they read a user, then build new objects field by
 * field, so fields not named here are left behind. One entry without a required field rejects the
 * whole answer.
 */
import { isOneOf, isRecord, optionalText } from '#common/plain-values';
import { PERMISSION_MODES } from '#common/staff/access-codes';
import type { PermissionEntry, ShopUser } from '#common/staff/shop-user';

// Nothing that the cloud service answers about users is used before it has passed these checks.

export interface AcceptedLogin {
  user: ShopUser;
  permissions: PermissionEntry[];
}

export function record(value: unknown): Record<string, unknown> {
  if (!isRecord(value)) {
    throw new Error('Invalid ERP users API response.');
  }
  return value;
}

function required(value: unknown): string {
  if (typeof value !== 'string' || !value.trim()) {
    throw new Error('ERP users API response is missing required identity fields.');
  }
  // The text is returned untrimmed: ' 7 ' passes and keeps its spaces, so it would not equal '7'
  // in a later comparison.
  return value;
}

export function parseUsers(value: unknown, shopId: string): ShopUser[] {
  const answer = record(value);
  const listed = answer['users'];
  // The shop is read after success has proved true, so a refusal that carries no shop gets this
  // message and not the one about missing fields.
  if (answer['success'] !== true || shopIdOf(answer) !== shopId || !Array.isArray(listed)) {
    throw new Error('ERP users API response does not match the activated shop.');
  }
  const users = listed.map(record).map((user) => ({
    ...whoIs(user),
    accessStatus: required(user['accessStatus']),
    pinStatus: required(user['pinStatus']),
  }));
  // Compared before the filter below, so an ACTIVE and a DISABLED entry with the same id are also
  // refused.
  if (new Set(users.map((user) => user.id)).size !== users.length) {
    throw new Error('Duplicate ERP login identities in API response.');
  }
  return users.filter((user) => user.accessStatus === 'ACTIVE');
}

export function parseLogin(answer: Record<string, unknown>, shopId: string, askedUserId?: string): AcceptedLogin {
  if (shopIdOf(answer) !== shopId) {
    throw new Error('Login shop identity mismatch.');
  }
  const answered = record(answer['user']);
  // The answer's own accessStatus and pinStatus are not read, because an accepted login implies
  // both values.
  const user = { ...whoIs(answered), accessStatus: 'ACTIVE', pinStatus: 'CONFIGURED' };
  // Without an asked id, whichever user of the shop the service names is accepted.
  if (askedUserId !== undefined && user.id !== askedUserId) {
    throw new Error('Login user identity mismatch.');
  }
  return { user, permissions: parsePermissions(answered['permissions']) };
}

function parsePermissions(value: unknown): PermissionEntry[] {
  if (!Array.isArray(value)) {
    throw new Error('ERP login permissions are missing.');
  }
  return value.map(record).map(({ moduleCode, screenCode, featureCode, access }) => {
    const mode = required(access);
    if (!isOneOf(PERMISSION_MODES, mode)) {
      throw new Error('Invalid ERP permission.');
    }
    return {
      moduleCode: required(moduleCode),
      ...(typeof screenCode === 'string' && { screenCode }),
      ...(typeof featureCode === 'string' && { featureCode }),
      access: mode,
    };
  });
}

function shopIdOf(answer: Record<string, unknown>): string {
  return required(record(answer['shop'])['shopId']);
}

function whoIs(user: Record<string, unknown>) {
  return {
    id: required(user['employeeId']),
    name: required(user['name']),
    roleCode: required(user['roleCode']),
    roleName: required(user['roleName']),
    pinSalt: optionalText(user['pinSalt']) ?? undefined,
  };
}
