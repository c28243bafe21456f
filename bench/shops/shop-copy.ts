import fs from 'node:fs';
import path from 'node:path';

/** The copy is on the disk when this returns, or the first checkpoint of a measurement would pay for writing it. */
export function copyShop(from: string, to: string): void {
  fs.cpSync(from, to, { recursive: true, mode: fs.constants.COPYFILE_FICLONE });
  for (const file of fs.globSync('**/*.db', { cwd: to })) {
    const descriptor = fs.openSync(path.join(to, file), 'r+');
    fs.fsyncSync(descriptor);
    fs.closeSync(descriptor);
  }
}
