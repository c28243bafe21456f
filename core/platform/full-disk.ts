// To SQLite, a full disk is one of several errors, and some of them look like damage.
import { statfsSync } from 'node:fs';
import { messageOf } from '#common/failure-text';

const LEAST_ROOM_BYTES = 1_000_000;

export const FULL_DISK_ADVICE =
  'The disk is full. Free some space on it, then start Ormida ERP again. Its data is in place: move none of its files, ' +
  'and restore no backup.';

export function isDiskFull(failure: unknown, folder: string): boolean {
  return /disk is full|ENOSPC/.test(messageOf(failure)) || lacksRoom(folder);
}

function lacksRoom(folder: string): boolean {
  try {
    const { bavail, bsize } = statfsSync(folder);
    return bavail * bsize < LEAST_ROOM_BYTES;
  } catch {
    return false;
  }
}
