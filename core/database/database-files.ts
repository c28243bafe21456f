import fs from 'node:fs';

/** SQLite's write-ahead log and shared memory. They belong to their database file and travel with it. */
const SIDECAR_SUFFIXES = ['-wal', '-shm'];

export function moveSidecars(from: string, to: string): void {
  for (const suffix of SIDECAR_SUFFIXES) {
    if (fs.existsSync(from + suffix)) {
      fs.renameSync(from + suffix, to + suffix);
    }
  }
}

export function removeDatabaseFile(filePath: string): void {
  for (const suffix of ['', '-journal', ...SIDECAR_SUFFIXES]) {
    fs.rmSync(filePath + suffix, { force: true });
  }
}

export function isSameFile(firstPath: string, secondPath: string): boolean {
  const [first, second] = [firstPath, secondPath].map((filePath) =>
    fs.statSync(filePath, { bigint: true, throwIfNoEntry: false }),
  );
  return first !== undefined && first.dev === second?.dev && first.ino === second.ino;
}
