import { createHash } from 'node:crypto';
import { once } from 'node:events';
import fs from 'node:fs';
import net from 'node:net';
import os from 'node:os';
import path from 'node:path';

/** Windows and Linux drop such an address with its process. Elsewhere it is a file, which can be left behind. */
function lockAddress(userData: string): { address: string; isFile: boolean } {
  const name = `ormida-${createHash('sha256').update(userData).digest('hex').slice(0, 24)}`;
  switch (process.platform) {
    case 'win32':
      return { address: `\\\\.\\pipe\\${name}`, isFile: false };
    case 'linux':
      return { address: `\0${name}`, isFile: false };
    default:
      return { address: path.join(os.tmpdir(), name), isFile: true };
  }
}

function succeeds(event: Promise<unknown>): Promise<boolean> {
  return event.then(
    () => true,
    () => false,
  );
}

/**
 * One process per user-data folder, whichever host it is. The holder listens on a local address; a second start
 * knocks there, which is the holder's cue to bring its window forward.
 */
export async function takeInstanceLock(userData: string, onSecondStart: () => void): Promise<boolean> {
  const { address, isFile } = lockAddress(userData);
  const knock = net.connect(address);
  const isHeld = await succeeds(once(knock, 'connect'));
  knock.destroy();
  if (isHeld) {
    return false;
  }
  if (isFile) {
    fs.rmSync(address, { force: true });
  }
  const lock = net.createServer((socket) => {
    socket.destroy();
    onSecondStart();
  });
  return succeeds(once(lock.listen(address).unref(), 'listening'));
}
