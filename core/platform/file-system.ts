import fs from 'node:fs';

/** What Windows answers while a virus scanner, an indexer or a backup program has the file open. */
const HELD_FILE_CODES = ['EPERM', 'EACCES', 'EBUSY'];
const ATTEMPTS = 20;
const PAUSE_BETWEEN_ATTEMPTS_MS = 50;

/** The system's name for a failure, such as ENOENT. */
export function systemCodeOf(failure: unknown): string {
  return failure instanceof Error && 'code' in failure ? String(failure.code) : '';
}

/** It looks first, because Windows refuses to "create" the top of a drive even when asked recursively. */
export function ensureFolder(folder: string): void {
  if (!fs.statSync(folder, { throwIfNoEntry: false })?.isDirectory()) {
    fs.mkdirSync(folder, { recursive: true });
  }
}

/** Replaces the destination. */
export function renameFile(from: string, to: string): void {
  onceReleased(
    () => fs.renameSync(from, to),
    () => (fs.existsSync(to) ? to : from),
  );
}

export function readText(filePath: string): string {
  return onceReleased(
    () => fs.readFileSync(filePath, 'utf8'),
    () => filePath,
  );
}

/** Windows can refuse a file that another program has open, so there the action is tried for a second. */
function onceReleased<Result>(action: () => Result, heldFile: () => string): Result {
  for (let attempt = 1; ; attempt++) {
    try {
      return action();
    } catch (failure) {
      if (process.platform !== 'win32' || !HELD_FILE_CODES.includes(systemCodeOf(failure))) {
        throw failure;
      }
      if (attempt === ATTEMPTS) {
        throw new Error(`${heldFile()} is in use by another program, or is write-protected. Try again in a moment.`, {
          cause: failure,
        });
      }
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, PAUSE_BETWEEN_ATTEMPTS_MS);
    }
  }
}
