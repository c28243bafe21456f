/*
 * Stores log entries as one JSON object per line, in a current file and numbered older copies. An
 * append makes sure of the folder, rotates a full file and then writes; reading goes through the
 * same list of paths and treats an unreachable file as empty. Only the stamps are cached, per
 * path, since whole entries are read afresh at every call.
 */
import fs from 'node:fs';
import path from 'node:path';
import { isRecord, parseJson } from '#common/plain-values';
import type { RuntimeLogEntry } from '#common/runtime-log';
import { ensureFolder } from '#core/platform/file-system';

const ROTATION_SIZE = 2 * 1024 * 1024;
/**
 * With the current file this makes five, so about 10 MB in all.
 */
const ROTATED_FILES = 4;

type EntryStamp = Pick<RuntimeLogEntry, 'timestamp' | 'level'>;

/** The log is a best effort: a file that cannot be reached must never fail the caller. */
function attempt<Result>(step: () => Result): Result | undefined {
  try {
    return step();
  } catch {
    return undefined;
  }
}

function isEntry(value: unknown): value is RuntimeLogEntry {
  return isRecord(value) && Boolean(value['id'] && value['timestamp'] && value['level']);
}

/**
 * Lines that do not yield an entry, such as blank ones, are dropped, so one bad line does not hide
 * the rest of its file.
 */
function readEntries(filePath: string): RuntimeLogEntry[] {
  const text = attempt(() => fs.readFileSync(filePath, 'utf8')) ?? '';
  return text.split(/\r?\n/).map(parseJson).filter(isEntry);
}

export function runtimeLogPath(userData: string): string {
  return path.join(userData, 'logs', 'ormida-runtime.log');
}

/** The log file and its rotated copies, newest first. */
export class LogFiles {
  private readonly currentPath: string;
  private readonly stampsByFile = new Map<string, { signature: string; stamps: EntryStamp[] }>();

  constructor(userData: string) {
    this.currentPath = runtimeLogPath(userData);
    this.createFolder();
  }

  append(entry: RuntimeLogEntry): void {
    this.createFolder();
    // The size is checked before the write, so a file may pass the limit by its last entry. The
    // write itself is not wrapped in attempt: its failure reaches the caller.
    this.rotateWhenFull();
    fs.appendFileSync(this.currentPath, `${JSON.stringify(entry)}\n`);
  }

  entries(): RuntimeLogEntry[] {
    // Files come newest first but the lines within each run oldest first, so a caller that needs
    // one order must sort.
    return this.paths().flatMap(readEntries);
  }

  /** Times and levels alone. The status bar polls these, so a file is parsed again only when it has changed. */
  stamps(): EntryStamp[] {
    return this.paths().flatMap((filePath) => this.stampsOf(filePath));
  }

  clear(): void {
    for (const filePath of this.paths()) {
      attempt(() => fs.rmSync(filePath));
    }
  }

  private stampsOf(filePath: string): EntryStamp[] {
    const stats = attempt(() => fs.statSync(filePath));
    if (!stats) {
      return [];
    }
    // Rotation puts other content under the same path, so the path alone cannot tell whether the
    // cached stamps still hold.
    const signature = `${stats.size}:${stats.ctimeMs}`;
    let known = this.stampsByFile.get(filePath);
    if (known?.signature !== signature) {
      known = { signature, stamps: readEntries(filePath).map(({ timestamp, level }) => ({ timestamp, level })) };
      this.stampsByFile.set(filePath, known);
    }
    return known.stamps;
  }

  private rotateWhenFull(): void {
    const size = attempt(() => fs.statSync(this.currentPath).size) ?? 0;
    if (size < ROTATION_SIZE) {
      return;
    }
    // The oldest copy moves first: .3 replaces .4, then .2 becomes .3, and at last the current
    // file becomes .1. In the other direction each move would overwrite a copy not yet moved. A
    // missing copy is skipped.
    for (let age = ROTATED_FILES; age >= 1; age--) {
      attempt(() => fs.renameSync(this.pathOfAge(age - 1), this.pathOfAge(age)));
    }
  }

  private paths(): string[] {
    return Array.from({ length: ROTATED_FILES + 1 }, (_, age) => this.pathOfAge(age));
  }

  private pathOfAge(age: number): string {
    return age === 0 ? this.currentPath : `${this.currentPath}.${age}`;
  }

  private createFolder(): void {
    attempt(() => ensureFolder(path.dirname(this.currentPath)));
  }
}
