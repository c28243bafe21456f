import { readFileSync, rmSync } from 'node:fs';
import { writeFileAtomically } from '#core/platform/atomic-file';
import { userDataPath } from '#core/platform/platform';
import { SecretStore } from '#core/platform/secret-store';

const SHORTEST_KEY_SHOWN_IN_PART = 12;

function keyFilePath(): string {
  return userDataPath('openai-purchase-api-key.bin');
}

export function writeKey(key: string): void {
  const secrets = SecretStore.getInstance();
  if (!secrets.isAvailable()) {
    throw new Error('Secure local storage is unavailable on this computer.');
  }
  writeFileAtomically(keyFilePath(), secrets.encrypt(key).toString('base64'));
}

/** A file that is missing or cannot be decrypted counts as no key. */
export function readKey(): string | null {
  try {
    const encrypted = Buffer.from(readFileSync(keyFilePath(), 'utf8'), 'base64');
    return SecretStore.getInstance().decrypt(encrypted).trim() || null;
  } catch {
    return null;
  }
}

export function removeKey(): void {
  try {
    rmSync(keyFilePath());
  } catch {
    // The status that is answered next tells whether a key is still there.
  }
}

export function maskKey(key: string): string {
  return key.length < SHORTEST_KEY_SHOWN_IN_PART ? '…' : `${key.slice(0, 7)}…${key.slice(-4)}`;
}
