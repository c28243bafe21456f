import { randomBytes, scryptSync, timingSafeEqual } from 'node:crypto';
import { PIN_SCRYPT } from '#common/staff/pin';

/** Both in hexadecimal. */
interface PinHash {
  salt: string;
  hash: string;
}

export function hashPin(pin: string): PinHash {
  const salt = randomBytes(16).toString('hex');
  return { salt, hash: derive(pin, salt).toString('hex') };
}

export function pinMatches(pin: string, { salt, hash }: PinHash): boolean {
  const expected = Buffer.from(hash, 'hex');
  return expected.length === PIN_SCRYPT.keyLength && timingSafeEqual(derive(pin, salt), expected);
}

/** scrypt takes the salt's text, not the bytes it spells. */
function derive(pin: string, salt: string): Buffer {
  return scryptSync(pin, salt, PIN_SCRYPT.keyLength, PIN_SCRYPT.options);
}
