/*
 * Checks a PIN against the stored user and returns the row, or throws a refusal. Nothing is
 * awaited between reading the failure count and writing it, so simultaneous guesses cannot share
 * one count.
 */
import { afterWrongPin, PIN_RESET_REQUIRED, SHOP_USER_LOCK_MS } from '#common/staff/pin';
import { LOGIN_DISABLED } from '#common/staff/shop-user';
import { isWaiting } from '#common/timed-wait';
import type { CloudDatabase } from '../database.ts';
import { Refusal } from '../refusal.ts';
import { findUser, hasRole, type UserRow } from './users.ts';
import { matchesVerifier } from './verifier.ts';

export function logIn(database: CloudDatabase, userId: string, pin: string): UserRow {
  const user = findUser(database, userId);
  // An unknown id gets the same answer as a disabled or roleless user.
  if (user?.access_status !== 'ACTIVE' || !hasRole(user)) {
    throw new Refusal(403, LOGIN_DISABLED);
  }
  // Comes before the PIN check, so during a lock even the right PIN is refused and no guess is
  // counted.
  if (isWaiting(user.locked_until, SHOP_USER_LOCK_MS)) {
    throw new Refusal(429, 'Too many incorrect PIN attempts. Try again later.');
  }
  if (user.pin_status === 'RESET_REQUIRED') {
    throw new Refusal(403, PIN_RESET_REQUIRED);
  }
  if (user.pin_salt === null || user.pin_hash === null) {
    throw new Refusal(403, 'PIN has not been configured for this employee.');
  }
  if (!matchesVerifier(pin, { salt: user.pin_salt, hash: user.pin_hash })) {
    const { failures, lockedUntil } = afterWrongPin(user.failures, SHOP_USER_LOCK_MS);
    // Zero stands for no lock.
    storeAttempts(database, user, failures, lockedUntil ?? 0);
    throw new Refusal(403, 'Incorrect PIN.');
  }
  storeAttempts(database, user, 0, 0);
  return user;
}

function storeAttempts(database: CloudDatabase, user: UserRow, failures: number, lockedUntil: number): void {
  database.prepare('UPDATE users SET failures = ?, locked_until = ? WHERE id = ?').run(failures, lockedUntil, user.id);
}
