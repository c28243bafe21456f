import fs from 'node:fs';
import path from 'node:path';
import { ensureFolder, readText, renameFile, systemCodeOf } from './file-system.ts';

/** Replaces a file whole or not at all, and leaves an unchanged one alone. Only its owner can read it. */
export function writeFileAtomically(filePath: string, content: string | Uint8Array): void {
  if (holdsAlready(filePath, content)) {
    return;
  }
  const temporaryPath = `${filePath}.tmp`;
  ensureFolder(path.dirname(filePath));
  // In a shared folder, another account may have put a link there that leads to a file of the shop.
  fs.rmSync(temporaryPath, { force: true });
  fs.writeFileSync(temporaryPath, content, { flag: 'wx', mode: 0o600, flush: true });
  renameFile(temporaryPath, filePath);
}

export function writeJsonAtomically(filePath: string, value: unknown): void {
  writeFileAtomically(filePath, JSON.stringify(value, null, 2));
}

/** Null when the file does not exist. Every other failure is raised. */
export function readTextIfPresent(filePath: string): string | null {
  try {
    return readText(filePath);
  } catch (failure) {
    if (systemCodeOf(failure) === 'ENOENT') {
      return null;
    }
    throw failure;
  }
}

function holdsAlready(filePath: string, content: string | Uint8Array): boolean {
  try {
    return fs.readFileSync(filePath).equals(Buffer.from(content));
  } catch {
    return false;
  }
}
