import { rmSync } from 'node:fs';
import { z } from 'zod';
import {
  isHubPort,
  type MultiSystemConfiguration,
  OPERATION_MODES,
  TERMINAL_ROLES,
} from '#common/network/configuration';
import { parseJson } from '#common/plain-values';
import { log } from '#core/logging/log';
import { readTextIfPresent, writeJsonAtomically } from '#core/platform/atomic-file';
import { userDataPath } from '#core/platform/platform';
import { SecretStore } from '#core/platform/secret-store';

const UNREADABLE = '[MultiSystem] Unable to read local configuration.';

/** Marks an encrypted key. A key without it was written as plain text. */
const ENCRYPTED_PREFIX = 'encrypted:';

const textOrNull = z.string().nullable().catch(null);

const fileShape = z.object({
  operationMode: z.enum(OPERATION_MODES),
  terminalRole: z.preprocess((role) => (role === 'INVENTORY' ? 'GENERAL' : role), z.enum(TERMINAL_ROLES)),
  hubHost: z.string(),
  hubPort: z.number().refine(isHubPort),
  hubAuthSecret: textOrNull,
  hubDeviceId: textOrNull,
});

const filePath = () => userDataPath('configuration', 'multi-system.json');

/** This computer's network setting. Callers see the connection key as text; the file holds it encrypted. */
export class LocalInfrastructureStore {
  get(): MultiSystemConfiguration | null {
    try {
      const stored = fileShape.safeParse(readFile()).data;
      return stored ? { ...stored, hubAuthSecret: decryptKey(stored.hubAuthSecret) } : null;
    } catch (failure) {
      log.error(UNREADABLE, failure);
      return null;
    }
  }

  /** Fails when the key cannot be encrypted: it is never written in the clear. */
  save(configuration: MultiSystemConfiguration): void {
    const { operationMode, terminalRole, hubHost, hubPort, hubDeviceId } = configuration;
    const hubAuthSecret = encryptKey(configuration.hubAuthSecret);
    writeJsonAtomically(filePath(), { operationMode, terminalRole, hubHost, hubPort, hubAuthSecret, hubDeviceId });
  }

  clear(): void {
    rmSync(filePath(), { force: true });
  }
}

function readFile(): unknown {
  const content = parseJson(readTextIfPresent(filePath()) ?? 'null');
  if (content === undefined) {
    // The parser's own failure quotes the file, which may hold a plain key.
    throw new Error('The file is not valid JSON.');
  }
  return content;
}

function encryptKey(key: string | null): string | null {
  return key ? ENCRYPTED_PREFIX + SecretStore.getInstance().encrypt(key).toString('base64') : null;
}

/** Only the key is lost when it cannot be decrypted. Dropping the whole setting would make a Main / Host replace it. */
function decryptKey(stored: string | null): string | null {
  if (!stored?.startsWith(ENCRYPTED_PREFIX)) {
    return stored;
  }
  try {
    return SecretStore.getInstance().decrypt(Buffer.from(stored.slice(ENCRYPTED_PREFIX.length), 'base64'));
  } catch (failure) {
    log.error(UNREADABLE, failure);
    return null;
  }
}
