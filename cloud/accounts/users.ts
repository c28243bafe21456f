/*
 * Reads and writes the shop's users and guards the creation of its first administrator. Setup
 * stays open until the shop is marked as having had a user, which happens with the first
 * administrator or the first pushed employee. PIN changes go through storePin, so status, salt,
 * hash, failures and lock change together.
 */
import { randomUUID } from 'node:crypto';
import { ADMIN_ROLE_CODE } from '#common/staff/access-codes';
import { atomically, type CloudDatabase } from '../database.ts';
import { listDevices } from '../devices.ts';
import type { Caller } from '../http/route.ts';
import { Refusal } from '../refusal.ts';
import { createVerifier, type Verifier } from './verifier.ts';

export interface UserRow {
  id: string;
  /**
   * Names the computer that keeps the employee; null for the first administrator, whom no pushed
   * list can replace.
   */
  device_id: string | null;
  employee_code: string | null;
  name: string;
  role_code: string;
  role_name: string;
  access_status: string;
  pin_status: string;
  permissions_json: string;
  pin_salt: string | null;
  pin_hash: string | null;
  /**
   * The hash last pushed by the computer, which differs from pin_hash after a PIN was set at the
   * service. Comparing it with the next push shows whether the PIN changed at the computer.
   */
  pushed_pin_hash: string | null;
  failures: number;
  locked_until: number;
}

/**
 * Users without a computer sort first, since the condition gives 0 for them and 1 for the others;
 * the id settles equal names.
 */
export function listUsers(database: CloudDatabase): UserRow[] {
  return database
    .prepare<[], UserRow>('SELECT * FROM users ORDER BY device_id IS NOT NULL, name COLLATE NOCASE, id')
    .all();
}

export function findUser(database: CloudDatabase, id: string): UserRow | undefined {
  return database.prepare<[string], UserRow>('SELECT * FROM users WHERE id = ?').get(id);
}

export function requireUser(database: CloudDatabase, id: string): UserRow {
  const user = findUser(database, id);
  if (!user) {
    throw new Refusal(404, 'This user is not known to the shop.');
  }
  return user;
}

/** An employee whose role was deleted is pushed without a role code. Computers reject a list that holds one. */
export function hasRole(user: UserRow): boolean {
  return user.role_code !== '';
}

/** Fails for every computer but the shop's first: whoever sits at a new counter must not get to own the shop. */
export function awaitsAdministratorFrom({ database, device }: Caller): boolean {
  // Reads a lasting flag instead of counting users, so emptying the list does not reopen setup.
  if (database.prepare('SELECT 1 FROM shop WHERE has_had_user = 1').get()) {
    return false;
  }
  const [first] = listDevices(database);
  if (first && first.id !== device.id) {
    throw new Refusal(409, `This shop has no administrator yet. Create one at the computer "${first.name}" first.`);
  }
  return true;
}

export function createFirstAdministrator(caller: Caller, name: string, pin: string): UserRow {
  const { database } = caller;
  return atomically(database, () => {
    // Checked inside the transaction, so two requests cannot both find setup open.
    if (!awaitsAdministratorFrom(caller)) {
      throw new Refusal(409, 'The first administrator of this shop has already been created.');
    }
    markShopHasUser(database);
    const id = randomUUID();
    database
      .prepare(
        `INSERT INTO users (id, name, role_code, role_name, access_status, pin_status, permissions_json)
         VALUES (?, ?, ?, 'Administrator', 'ACTIVE', 'NOT_SET', '[]')`,
      )
      .run(id, name, ADMIN_ROLE_CODE);
    // Replaces the NOT_SET of the insert before the transaction ends, so no other request sees an
    // administrator without a PIN.
    setPin(database, id, pin);
    return requireUser(database, id);
  });
}

/** Closes first-run setup for good. */
export function markShopHasUser(database: CloudDatabase): void {
  database.prepare('UPDATE shop SET has_had_user = 1').run();
}

export function setPin(database: CloudDatabase, userId: string, pin: string): void {
  storePin(database, userId, 'CONFIGURED', createVerifier(pin));
}

/** A changed PIN starts with a clean slate: no failures and no lock. */
export function storePin(database: CloudDatabase, userId: string, status: string, verifier?: Verifier): void {
  database
    .prepare('UPDATE users SET pin_status = ?, pin_salt = ?, pin_hash = ?, failures = 0, locked_until = 0 WHERE id = ?')
    .run(status, verifier?.salt ?? null, verifier?.hash ?? null, userId);
}
