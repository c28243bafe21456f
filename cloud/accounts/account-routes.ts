/*
 * Ties each account path to the shape of its body and to a handler that passes the parsed body on
 * to the user, login, command and recovery functions. Handlers hold no rules of their own: a
 * refusal is thrown by the function they call, and what they return is the answer. Database rows
 * leave through the answer functions at the end, which pick the fields a computer may see.
 */
import { z } from 'zod';
import { INVALID_PIN_MESSAGE, isPin } from '#common/staff/pin';
import type { CloudDatabase } from '../database.ts';
import { route, type Route } from '../http/route.ts';
import { readShop } from '../shop.ts';
import { pushedEmployeeShape, replaceEmployees } from './employee-push.ts';
import { acknowledgeCommands, pendingCommands } from './login-commands.ts';
import { logIn } from './login.ts';
import { redeemRecoveryCode, requestRecoveryCode } from './recovery.ts';
import { awaitsAdministratorFrom, createFirstAdministrator, hasRole, listUsers, type UserRow } from './users.ts';

/**
 * Serves as default and as ceiling: a pull without a limit gets up to 100 commands, and one that
 * asks for 500 is cut to 100 instead of refused.
 */
const MAX_COMMANDS = 100;
/**
 * Given to the sync route alone, because a whole employee list travels in one body.
 */
const MAX_EMPLOYEE_LIST_BYTES = 8 * 1024 * 1024;

const id = z.string().min(1).max(1000);
const pin = z.custom<string>(isPin, INVALID_PIN_MESSAGE);
/**
 * Trimming comes before the length checks, so " A " counts as one character and is refused.
 */
const administratorName = z
  .string()
  .trim()
  .max(200)
  .refine((name) => name.length >= 2, 'Administrator name is required.');
/**
 * PENDING is not accepted, so a computer can settle a command but not put it back in the queue.
 */
const commandResult = z.object({ id, status: z.enum(['APPLIED', 'FAILED']), error: z.string().optional() });

export const ACCOUNT_ROUTES: Record<string, Route> = {
  '/v1/mobile-auth/users': route(z.object({}), (caller) => ({
    shop: shopAnswer(caller.database),
    users: listUsers(caller.database).filter(hasRole).map(userAnswer),
    awaitsAdministrator: awaitsAdministratorFrom(caller),
  })),

  '/v1/mobile-auth/login': route(z.object({ employeeId: id, pin }), ({ database }, body) =>
    loginAnswer(database, logIn(database, body.employeeId, body.pin)),
  ),

  '/v1/erp-users/bootstrap-admin': route(z.object({ name: administratorName, pin }), (caller, body) =>
    loginAnswer(caller.database, createFirstAdministrator(caller, body.name, body.pin)),
  ),

  '/v1/erp-users/commands/pull': route(z.object({ limit: z.int().min(1).default(MAX_COMMANDS) }), (caller, body) => ({
    commands: pendingCommands(caller, Math.min(body.limit, MAX_COMMANDS)),
  })),

  '/v1/erp-users/commands/acknowledge': route(z.object({ results: z.array(commandResult) }), (caller, body) => {
    // Ids that are unknown, already settled or another computer's change nothing and raise no
    // error, so a computer may repeat an acknowledgement whose answer was lost.
    acknowledgeCommands(caller, body.results);
    return {};
  }),

  '/v1/erp-users/sync': route(
    z.object({ users: z.array(pushedEmployeeShape) }),
    (caller, body) => ({ skipped: replaceEmployees(caller, body.users) }),
    MAX_EMPLOYEE_LIST_BYTES,
  ),

  '/v1/auth/recovery/send-otp': route(z.object({ employeeId: id }), ({ database }, body) => {
    // This makes no code, and the answer carries none; the operator has to issue one.
    requestRecoveryCode(database, body.employeeId);
    return { message: "Ask the operator of the shop's cloud service for your recovery code." };
  }),

  '/v1/auth/recovery/verify-otp': route(
    z.object({ employeeId: id, code: z.string().trim().max(100), newPin: pin }),
    ({ database }, body) => {
      redeemRecoveryCode(database, body.employeeId, body.code, body.newPin);
      return { message: 'Your new PIN is set.' };
    },
  ),
};

function shopAnswer(database: CloudDatabase) {
  const shop = readShop(database);
  return { shopId: shop.id, shopCode: shop.code, shopName: shop.name };
}

/**
 * The hash, the failure count and the lock stay out of the answer. A null salt becomes undefined,
 * which JSON leaves out.
 */
function userAnswer(user: UserRow) {
  return {
    employeeId: user.id,
    name: user.name,
    roleCode: user.role_code,
    roleName: user.role_name,
    accessStatus: user.access_status,
    pinStatus: user.pin_status,
    pinSalt: user.pin_salt ?? undefined,
  };
}

function loginAnswer(database: CloudDatabase, user: UserRow) {
  // Permissions are stored as JSON text; without parsing, the computer would receive a string in
  // place of a list.
  const permissions: unknown = JSON.parse(user.permissions_json);
  return { shop: shopAnswer(database), user: { ...userAnswer(user), permissions } };
}
