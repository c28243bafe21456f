import fs from 'node:fs';
import path from 'node:path';

/** Replaces a file whole or not at all. Only its owner can read it. */
export function writeFileAtomically(filePath: string, content: string | Uint8Array): void {
  const temporaryPath = `${filePath}.tmp`;
  fs.mkdirSync(path.dirname(filePath), { recursive: true });
  fs.writeFileSync(temporaryPath, content, { mode: 0o600, flush: true });
  fs.renameSync(temporaryPath, filePath);
}

export function writeJsonAtomically(filePath: string, value: unknown): void {
  writeFileAtomically(filePath, JSON.stringify(value, null, 2));
}

/** Null when the file does not exist. Every other failure is raised. */
export function readTextIfPresent(filePath: string): string | null {
  try {
    return fs.readFileSync(filePath, 'utf8');
  } catch (failure) {
    if (failure instanceof Error && 'code' in failure && failure.code === 'ENOENT') {
      return null;
    }
    throw failure;
  }
}
