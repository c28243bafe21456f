import fs from 'node:fs';

const OTHER_ACCOUNTS = 0o077;

/**
 * Shuts the computer's other accounts out: a PIN is soon found from what the files hold. This covers the whole folder,
 * and what the process writes from now on, wherever it is. Windows protects that itself.
 */
export function keepFilesPrivate(folder: string): void {
  if (process.platform !== 'win32') {
    process.umask(OTHER_ACCOUNTS);
    makePrivate(folder);
  }
}

/** Some drives know no rights, and a file of another account cannot be changed. Neither may stop the shop. */
export function makePrivate(file: string): void {
  try {
    fs.chmodSync(file, fs.statSync(file).mode & ~OTHER_ACCOUNTS);
  } catch {
    // It stays as it is.
  }
}
