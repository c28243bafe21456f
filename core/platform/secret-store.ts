import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { getPlatform } from './platform.ts';
import { singleInstance } from './single-instance.ts';

const CIPHER = 'aes-256-gcm';
const KEY_BYTES = 32;
const NONCE_BYTES = 12;
const TAG_BYTES = 16;

class DamagedKeyError extends Error {}

/** Encrypts texts with a key that only this operating-system account holds. */
export class SecretStore {
  private key: Buffer | undefined;

  static getInstance(): SecretStore {
    return singleInstance(SecretStore);
  }

  isAvailable(): boolean {
    try {
      this.storedOrNewKey();
      return true;
    } catch {
      return false;
    }
  }

  /** True when a key was read that is none. One that cannot be read just now may well be sound. */
  hasDamagedKey(): boolean {
    try {
      this.storedKey();
      return false;
    } catch (failure) {
      return failure instanceof DamagedKeyError;
    }
  }

  encrypt(text: string): Buffer {
    const nonce = randomBytes(NONCE_BYTES);
    const cipher = createCipheriv(CIPHER, this.storedOrNewKey(), nonce);
    const encrypted = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
    return Buffer.concat([nonce, cipher.getAuthTag(), encrypted]);
  }

  /** Raises when the bytes were altered or were encrypted with another key. */
  decrypt(sealed: Uint8Array): string {
    const key = this.storedKey();
    if (!key) {
      throw new Error('This computer has no key for its stored secrets.');
    }
    const decipher = createDecipheriv(CIPHER, key, sealed.subarray(0, NONCE_BYTES), { authTagLength: TAG_BYTES });
    decipher.setAuthTag(sealed.subarray(NONCE_BYTES, NONCE_BYTES + TAG_BYTES));
    const encrypted = sealed.subarray(NONCE_BYTES + TAG_BYTES);
    return Buffer.concat([decipher.update(encrypted), decipher.final()]).toString('utf8');
  }

  /** A key that is there but unreadable raises: replacing it would lose every secret for good. */
  private storedKey(): Buffer | undefined {
    if (this.key) {
      return this.key;
    }
    const stored = getPlatform().keyVault.read();
    if (stored === null) {
      return undefined;
    }
    const key = Buffer.from(stored, 'base64');
    if (key.length !== KEY_BYTES) {
      throw new DamagedKeyError('The key for the stored secrets of this computer is damaged.');
    }
    this.key = key;
    return key;
  }

  private storedOrNewKey(): Buffer {
    const stored = this.storedKey();
    if (stored) {
      return stored;
    }
    const key = randomBytes(KEY_BYTES);
    getPlatform().keyVault.write(key.toString('base64'));
    this.key = key;
    return key;
  }
}
