/*
 * Turns a PIN or recovery code into a random salt and a scrypt hash, and checks a later entry by
 * deriving the hash again with that salt.
 */
import { randomBytes, scryptSync, timingSafeEqual } from 'node:crypto';
import type { PinVerifier } from '#common/staff/login-exchange';
import { PIN_SCRYPT } from '#common/staff/pin';

export type Verifier = Pick<PinVerifier, 'salt' | 'hash'>;

export function createVerifier(secret: string): Verifier {
  const salt = randomBytes(16).toString('hex');
  return { salt, hash: derive(secret, salt).toString('base64url') };
}

/** Synchronous on purpose: guesses sent side by side are still checked and counted one after another. */
export function matchesVerifier(secret: string, { salt, hash }: Verifier): boolean {
  const expected = Buffer.from(hash, 'base64url');
  // The length comes first because timingSafeEqual throws on buffers of different lengths.
  return expected.length === PIN_SCRYPT.keyLength && timingSafeEqual(derive(secret, salt), expected);
}

function derive(secret: string, salt: string): Buffer {
  return scryptSync(secret, salt, PIN_SCRYPT.keyLength, PIN_SCRYPT.options);
}
