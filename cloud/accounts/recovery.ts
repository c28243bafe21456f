/*
 * Lets a user set a new PIN with a short-lived code. A request leaves a row without a code, the
 * operator's issue fills it with a salted hash, and redeeming spends an attempt, compares the code
 * and then stores the PIN.
 */
import { randomInt } from 'node:crypto';
import { atomically, type CloudDatabase } from '../database.ts';
import { Refusal } from '../refusal.ts';
import { requireUser, setPin } from './users.ts';
import { createVerifier, matchesVerifier, type Verifier } from './verifier.ts';

export const RECOVERY_CODE_MINUTES = 15;
const CODE_DIGITS = 8;
const ATTEMPTS = 3;

/** Notes the wish and voids an earlier code. The new one is made for the operator, so it is never stored in the clear. */
export function requestRecoveryCode(database: CloudDatabase, userId: string): void {
  requireUser(database, userId);
  database
    .prepare(
      `INSERT INTO recovery_codes (user_id) VALUES (?)
       ON CONFLICT DO UPDATE SET code_salt = NULL, code_hash = NULL, attempts_left = 0`,
    )
    .run(userId);
}

/**
 * A row without a hash is a request that the operator has not answered yet.
 */
export function usersAwaitingRecoveryCode(database: CloudDatabase): string[] {
  return database.prepare<[], string>('SELECT user_id FROM recovery_codes WHERE code_hash IS NULL').pluck().all();
}

/** Replaces any earlier code of the user. */
export function issueRecoveryCode(database: CloudDatabase, userId: string): string {
  // Padding keeps the leading zeros: 42 becomes 00000042.
  const code = String(randomInt(10 ** CODE_DIGITS)).padStart(CODE_DIGITS, '0');
  const { salt, hash } = createVerifier(code);
  database
    .prepare(
      'REPLACE INTO recovery_codes (user_id, code_salt, code_hash, attempts_left, expires_at) VALUES (?, ?, ?, ?, ?)',
    )
    .run(userId, salt, hash, ATTEMPTS, Date.now() + RECOVERY_CODE_MINUTES * 60_000);
  return code;
}

export function redeemRecoveryCode(database: CloudDatabase, userId: string, code: string, newPin: string): void {
  // Spent before the comparison and outside the transaction below, so the refusal cannot roll the
  // attempt back.
  const verifier = spendAttempt(database, userId);
  if (!verifier || !matchesVerifier(code, verifier)) {
    throw new Refusal(403, 'The recovery code is incorrect or has expired.');
  }
  // Both or neither: a code must not survive the PIN it has set.
  atomically(database, () => {
    database.prepare('DELETE FROM recovery_codes WHERE user_id = ?').run(userId);
    setPin(database, userId, newPin);
  });
}

/**
 * Counts and reads in one statement. Three attempts go to 2, 1 and 0; after that, or past the
 * expiry, no row matches and the result is undefined.
 */
function spendAttempt(database: CloudDatabase, userId: string): Verifier | undefined {
  return database
    .prepare<[string, number], Verifier>(
      `UPDATE recovery_codes SET attempts_left = attempts_left - 1
       WHERE user_id = ? AND attempts_left > 0 AND expires_at > ?
       RETURNING code_salt AS salt, code_hash AS hash`,
    )
    .get(userId, Date.now());
}
