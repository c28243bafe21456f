import { readdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { ensureFolder } from '#core/platform/file-system';

export interface NumberedFile {
  number: number;
  path: string;
}

/** A series of files named prefix, running number, extension. It never overwrites one, whoever else writes to it. */
export class NumberedFiles {
  private readonly folder: string;
  private readonly prefix: string;
  private readonly extension: string;
  /** The folder grows for the life of the shop, so it is listed once and again only after a clash. */
  private lastNumber: number | undefined;

  constructor(folder: string, prefix: string, extension: string) {
    this.folder = folder;
    this.prefix = prefix;
    this.extension = extension;
  }

  /** The files that exist now, lowest number first. */
  list(): NumberedFile[] {
    return readdirSync(this.folder)
      .filter((name) => name.startsWith(this.prefix) && name.endsWith(this.extension))
      .map((name) => ({ digits: name.slice(this.prefix.length, -this.extension.length), name }))
      .filter(({ digits }) => /^\d+$/.test(digits))
      .map(({ digits, name }) => ({ number: Number(digits), path: join(this.folder, name) }))
      .sort((first, second) => first.number - second.number);
  }

  add(bytes: Uint8Array): NumberedFile {
    ensureFolder(this.folder);
    try {
      return this.writeNext(bytes);
    } catch (failure) {
      if (!(failure instanceof Error && 'code' in failure && failure.code === 'EEXIST')) {
        throw failure;
      }
      this.lastNumber = undefined;
      return this.writeNext(bytes);
    }
  }

  private writeNext(bytes: Uint8Array): NumberedFile {
    const number = (this.lastNumber ?? this.list().at(-1)?.number ?? 0) + 1;
    const path = join(this.folder, `${this.prefix}${String(number).padStart(3, '0')}${this.extension}`);
    writeFileSync(path, bytes, { flag: 'wx' });
    this.lastNumber = number;
    return { number, path };
  }
}
