import { createRequire } from 'node:module';
import path from 'node:path';
import type * as Keyring from '@napi-rs/keyring';
import { readTextIfPresent, writeFileAtomically } from './atomic-file.ts';
import type { KeyVault } from './platform.ts';

export function fileKeyVault(userData: string): KeyVault {
  const keyPath = path.join(userData, 'configuration', 'secret-store.key');
  return {
    read: () => readTextIfPresent(keyPath),
    write: (key) => writeFileAtomically(keyPath, key),
  };
}

function accountKeyVault(userData: string): KeyVault {
  // Loaded at first use: on Linux the library wants a desktop service that a shop's computer may not run.
  const entry = () => {
    const keyring: typeof Keyring = createRequire(import.meta.url)('@napi-rs/keyring');
    return new keyring.Entry('Ormida ERP', userData);
  };
  return {
    read: () => entry().getPassword(),
    write: (key) => entry().setPassword(key),
  };
}

/** The operating-system account's own store on Windows and macOS, an owner-only file elsewhere. */
export function systemKeyVault(userData: string): KeyVault {
  const hasAccountStore = process.platform === 'win32' || process.platform === 'darwin';
  return hasAccountStore ? accountKeyVault(userData) : fileKeyVault(userData);
}
