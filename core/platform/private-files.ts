import fs from 'node:fs';
import path from 'node:path';

const OTHER_ACCOUNTS = 0o077;

/**
 * Shuts the computer's other accounts out: a PIN is soon found from what the files hold. This covers what the process
 * writes from now on, wherever it is, and what an earlier version left in the folder. Windows protects that itself.
 */
export function keepFilesPrivate(folder: string): void {
  if (process.platform === 'win32') {
    return;
  }
  process.umask(OTHER_ACCOUNTS);
  const mode = fs.statSync(folder, { throwIfNoEntry: false })?.mode ?? 0;
  if (mode & OTHER_ACCOUNTS) {
    makeTreePrivate(folder);
  }
}

function makeTreePrivate(folder: string): void {
  try {
    for (const entry of fs.readdirSync(folder, { withFileTypes: true })) {
      if (entry.isDirectory()) {
        makeTreePrivate(path.join(folder, entry.name));
      } else if (entry.isFile()) {
        makePrivate(path.join(folder, entry.name));
      }
    }
  } catch {
    // It belongs to another account.
  }
  // Last, because it marks the work as done.
  makePrivate(folder);
}

/** Some drives know no rights, and a file of another account cannot be changed. Neither may stop the shop. */
export function makePrivate(file: string): void {
  try {
    fs.chmodSync(file, fs.statSync(file).mode & ~OTHER_ACCOUNTS);
  } catch {
    // It stays as it is.
  }
}
