export const PIN_LENGTH = 4;
export const INCORRECT_PIN = 'Incorrect PIN.';
export const PIN_RESET_REQUIRED = 'Set a new PIN to continue.';
export const INVALID_PIN_MESSAGE = 'PIN must contain exactly 4 digits.';

/** Wrong PINs in a row that lock a login, wherever it is checked. */
const MAX_PIN_FAILURES = 5;
export const SHOP_USER_LOCK_MS = 15 * 60_000;

/** Fixed: stored and pushed PIN hashes are only comparable under these parameters. */
export const PIN_SCRYPT = {
  keyLength: 32,
  options: { N: 16384, r: 8, p: 1 },
} as const;

export function isPin(value: unknown): value is string {
  return typeof value === 'string' && value.length === PIN_LENGTH && /^\d+$/.test(value);
}

/** The count and the lock after one more wrong PIN. The count starts again with each lock. */
export function afterWrongPin(failures: number, lockMs: number): { failures: number; lockedUntil: number | null } {
  return failures + 1 >= MAX_PIN_FAILURES
    ? { failures: 0, lockedUntil: Date.now() + lockMs }
    : { failures: failures + 1, lockedUntil: null };
}
