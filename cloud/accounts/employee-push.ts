import { z } from 'zod';
import { PERMISSION_MODES } from '#common/staff/access-codes';
import type { EmployeeProjection } from '#common/staff/login-exchange';
import { atomically } from '../database.ts';
import type { Caller } from '../http/route.ts';
import { reapplyPendingCommands } from './login-commands.ts';
import { findUser, markShopHasUser, storePin } from './users.ts';

const text = z.string().trim().max(1000);
const filledText = text.min(1);

/** The shape drops every field that it does not name, so each one must be named in it or here. */
type StoredField = Exclude<keyof EmployeeProjection, 'lastLoginAt' | 'updatedAt'>;

export const pushedEmployeeShape = z.object({
  employeeId: filledText,
  employeeCode: text,
  name: filledText,
  roleCode: text,
  roleName: filledText,
  accessStatus: z.enum(['ACTIVE', 'DISABLED']),
  pinStatus: z.enum(['RESET_REQUIRED', 'CONFIGURED', 'NOT_SET']),
  permissions: z
    .array(
      z.object({
        moduleCode: filledText,
        screenCode: text.optional(),
        featureCode: text.optional(),
        access: z.enum(PERMISSION_MODES),
      }),
    )
    .max(1000),
  pinVerifier: z
    .object({ algorithm: z.literal('SCRYPT_V1'), salt: z.hex().length(32), hash: z.base64url().length(43) })
    .optional(),
} satisfies Record<StoredField, z.ZodType>);

type PushedEmployee = z.infer<typeof pushedEmployeeShape>;

/**
 * Makes `employees` the caller's whole list. The first administrator and other computers' employees stay as they are;
 * the answer says how many of the list were skipped for that.
 */
export function replaceEmployees(caller: Caller, employees: PushedEmployee[]): number {
  const { database, device } = caller;
  return atomically(database, () => {
    database
      .prepare('DELETE FROM users WHERE device_id = ? AND id NOT IN (SELECT value FROM json_each(?))')
      .run(device.id, JSON.stringify(employees.map((employee) => employee.employeeId)));
    const own = employees.filter(({ employeeId }) => {
      const stored = findUser(database, employeeId);
      return !stored || stored.device_id === device.id;
    });
    for (const employee of own) {
      storeEmployee(caller, employee);
    }
    if (employees.length > 0) {
      markShopHasUser(database);
    }
    reapplyPendingCommands(caller);
    return employees.length - own.length;
  });
}

function storeEmployee({ database, device }: Caller, employee: PushedEmployee): void {
  const stored = findUser(database, employee.employeeId);
  const { permissions, pinVerifier, ...fields } = employee;
  const verifier = employee.pinStatus === 'CONFIGURED' ? pinVerifier : undefined;
  const pushedHash = verifier?.hash ?? null;
  database
    .prepare(
      `INSERT INTO users (id, device_id, employee_code, name, role_code, role_name, access_status, pin_status,
                          permissions_json, pushed_pin_hash)
       VALUES (@employeeId, @deviceId, @employeeCode, @name, @roleCode, @roleName, @accessStatus, @pinStatus,
               @permissionsJson, @pushedHash)
       ON CONFLICT (id) DO UPDATE SET
         employee_code = excluded.employee_code,
         name = excluded.name,
         role_code = excluded.role_code,
         role_name = excluded.role_name,
         access_status = excluded.access_status,
         permissions_json = excluded.permissions_json,
         pushed_pin_hash = excluded.pushed_pin_hash`,
    )
    .run({ ...fields, deviceId: device.id, permissionsJson: JSON.stringify(permissions), pushedHash });

  // Pushing the same PIN again neither lifts a lock nor replaces a PIN that was set with a recovery code.
  if (!stored?.pin_hash || stored.pushed_pin_hash !== pushedHash) {
    storePin(database, employee.employeeId, employee.pinStatus, verifier);
  }
}
