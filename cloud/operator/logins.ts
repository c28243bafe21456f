/*
 * Shows the shop to the operator and carries out the commands on one user's login, each of which
 * first resolves the operator's words to exactly one user. For a PIN, device_id decides what
 * follows: a user with one gets an order that their computer follows later, and the first
 * administrator, who has none, gets a new PIN stored at once. Switching a login is an order for
 * both.
 */
import { randomInt } from 'node:crypto';
import { INVALID_PIN_MESSAGE, isPin, PIN_LENGTH } from '#common/staff/pin';
import { orderLoginCommand, type LoginAction } from '../accounts/login-commands.ts';
import { issueRecoveryCode, RECOVERY_CODE_MINUTES, usersAwaitingRecoveryCode } from '../accounts/recovery.ts';
import { listUsers, setPin, type UserRow } from '../accounts/users.ts';
import type { CloudDatabase } from '../database.ts';
import { listDevices } from '../devices.ts';
import { readShop } from '../shop.ts';

const DELIVERY_NOTE = 'Their computer follows when an employee or a role is next saved there.';

/** A lost counter can add a user whose name would delete its own line from the screen. */
const TERMINAL_COMMANDS = /\p{Cc}/gu;

export function describeShop(database: CloudDatabase): string {
  const shop = readShop(database);
  const awaitingCode = usersAwaitingRecoveryCode(database);
  const describeUser = (user: UserRow) => {
    const facts = [
      user.employee_code ?? 'first administrator',
      user.role_name,
      user.access_status,
      `PIN ${user.pin_status}`,
    ];
    const notes = awaitingCode.includes(user.id) ? ['asked for a recovery code'] : [];
    return `  ${user.id}  ${user.name} (${[...facts, ...notes].join(', ')})`;
  };
  // Each line is cleaned before the joining, so a line break inside a name turns into a space
  // while those between the lines stay.
  return [
    `${shop.name} (${shop.code})`,
    'Computers:',
    ...listDevices(database).map((device) => `  ${device.id}  ${device.name}`),
    'Users:',
    ...listUsers(database).map(describeUser),
  ]
    .map((line) => line.replaceAll(TERMINAL_COMMANDS, ' '))
    .join('\n');
}

/** An employee's PIN belongs to their computer. The first administrator has none, so theirs is set here. */
export function resetPin(database: CloudDatabase, who: string, chosenPin: string | undefined): string {
  const user = userCalled(database, who);
  if (user.device_id !== null) {
    // Refused before the order is placed, so the employee's PIN is left as it was.
    if (chosenPin !== undefined) {
      throw new Error("An employee's new PIN is set on the Employees screen, not with --pin.");
    }
    orderLoginCommand(database, user.id, 'RESET_PIN');
    return `The PIN of ${user.name} is void. ${DELIVERY_NOTE}\nAfter that, set the new PIN on the Employees screen.`;
  }
  // randomInt excludes its upper bound, so four digits give 0 to 9999, and padding turns 42 into
  // "0042".
  const pin = chosenPin ?? String(randomInt(10 ** PIN_LENGTH)).padStart(PIN_LENGTH, '0');
  if (!isPin(pin)) {
    throw new Error(INVALID_PIN_MESSAGE);
  }
  setPin(database, user.id, pin);
  // Only a random PIN is shown, as the operator already knows a chosen one.
  return chosenPin ? `The new PIN of ${user.name} is set.` : `The new PIN of ${user.name} is ${pin}.`;
}

export function switchLogin(database: CloudDatabase, who: string, action: Exclude<LoginAction, 'RESET_PIN'>): string {
  const user = userCalled(database, who);
  orderLoginCommand(database, user.id, action);
  const outcome = `The login of ${user.name} is ${action === 'DISABLE_LOGIN' ? 'disabled' : 'enabled'}.`;
  // A user without a computer has no delivery to wait for, so the note is left out.
  return user.device_id === null ? outcome : `${outcome} ${DELIVERY_NOTE}`;
}

export function recoveryCode(database: CloudDatabase, who: string): string {
  const user = userCalled(database, who);
  const code = issueRecoveryCode(database, user.id);
  return `The recovery code of ${user.name} is ${code}. It works once, for ${RECOVERY_CODE_MINUTES} minutes.`;
}

function userCalled(database: CloudDatabase, who: string): UserRow {
  if (!who) {
    throw new Error('Name the user by name, employee code or id. See "list".');
  }
  // Two matches are enough to tell none, one and several apart. If one user's name equals
  // another's employee code, both match and the id is needed; a user who matches by two labels
  // counts once.
  const [user, another] = listUsers(database).filter(({ id, name, employee_code }) =>
    [id, name, employee_code].some((label) => label?.toLowerCase() === who.toLowerCase()),
  );
  if (!user) {
    throw new Error(`There is no user "${who}". See "list".`);
  }
  if (another) {
    throw new Error(`"${who}" fits more than one user. Use the id that "list" shows.`);
  }
  return user;
}
