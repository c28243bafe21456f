import { spawn } from 'node:child_process';
import { once } from 'node:events';
import path from 'node:path';

const OPENERS: Partial<Record<NodeJS.Platform, string>> = { win32: 'explorer.exe', darwin: 'open' };

/** Hands a file or folder to the desktop, which opens it with its default application. */
export async function openWithDesktop(filePath: string): Promise<void> {
  // An absolute path cannot be taken for an option.
  const opener = spawn(OPENERS[process.platform] ?? 'xdg-open', [path.resolve(filePath)], {
    detached: true,
    stdio: 'ignore',
  });
  opener.unref();
  await once(opener, 'spawn').catch((failure: unknown) => {
    throw new Error('This computer has no program that opens files.', { cause: failure });
  });
}
