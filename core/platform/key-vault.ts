import { createRequire } from 'node:module';
import path from 'node:path';
import type * as Keyring from '@napi-rs/keyring';
import { readTextIfPresent, writeFileAtomically } from './atomic-file.ts';
import type { KeyVault } from './platform.ts';

const RUNTIME_MISSING =
  'Install the "Microsoft Visual C++ Redistributable" (2015 or later) and start Ormida ERP again: without it the ' +
  'Windows Credential Manager cannot be reached.';

export const HAS_ACCOUNT_STORE = process.platform === 'win32' || process.platform === 'darwin';

export function fileKeyVault(userData: string): KeyVault {
  const keyPath = path.join(userData, 'configuration', 'secret-store.key');
  return {
    place: keyPath,
    read: () => readTextIfPresent(keyPath),
    write: (key) => writeFileAtomically(keyPath, key),
  };
}

/** Loaded at first use: on Linux the library wants a desktop service that a shop's computer may not run. */
function loadKeyring(): typeof Keyring {
  try {
    return createRequire(import.meta.url)('@napi-rs/keyring');
  } catch (failure) {
    throw process.platform === 'win32' ? new Error(RUNTIME_MISSING, { cause: failure }) : failure;
  }
}

export function accountEntry(userData: string): Keyring.Entry {
  const { Entry } = loadKeyring();
  // The folder serves as the user name of the entry, so the folders of LIVE and of another
  // environment have separate keys under one service name.
  return new Entry('Ormida ERP', userData);
}

function accountKeyVault(userData: string): KeyVault {
  return {
    place: 'the entry "Ormida ERP" among the stored passwords of this account',
    read: () => accountEntry(userData).getPassword(),
    write: (key) => accountEntry(userData).setPassword(key),
  };
}

/** The operating-system account's own store on Windows and macOS, an owner-only file elsewhere. */
export function systemKeyVault(userData: string): KeyVault {
  return HAS_ACCOUNT_STORE ? accountKeyVault(userData) : fileKeyVault(userData);
}
