import fs from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { compareText } from '#common/plain-values';
import type { FileDialogOptions } from '#core/platform/platform';
import type { ChooserAction, ChooserKind, ChooserView } from './page-protocol.ts';

function kindOf(filePath: string): 'folder' | 'file' | 'nothing' {
  try {
    return fs.statSync(filePath).isDirectory() ? 'folder' : 'file';
  } catch {
    return 'nothing';
  }
}

function nearestFolder(filePath: string): string {
  const parent = path.dirname(filePath);
  return kindOf(filePath) === 'folder' || parent === filePath ? filePath : nearestFolder(parent);
}

/** Stands for the place above the drives of Windows. */
const ALL_DRIVES = '';
const TOP_FOLDER = process.platform === 'win32' ? ALL_DRIVES : null;

function folderAbove(folder: string): string | null {
  const parent = path.dirname(folder);
  if (folder === ALL_DRIVES) {
    return null;
  }
  return parent === folder ? TOP_FOLDER : parent;
}

/** Not at once: a network drive that is not connected takes its time to say so, and every till would wait for it. */
async function findDrives(): Promise<ChooserView['entries']> {
  const candidates = Array.from('ABCDEFGHIJKLMNOPQRSTUVWXYZ', (letter) => `${letter}:\\`);
  const answers = await Promise.allSettled(candidates.map((drive) => fs.promises.access(drive)));
  const drives = candidates.filter((_drive, index) => answers[index]?.status === 'fulfilled');
  return drives.map((drive) => ({ name: drive, path: drive, isFolder: true }));
}

/** One file or folder dialog. A page has no native one, so the host browses and the page draws. */
export class FileChooser {
  private readonly outcome = Promise.withResolvers<string | null>();
  private readonly kind: ChooserKind;
  private readonly options: FileDialogOptions;
  private readonly draw: (view: ChooserView | null) => void;
  private folder: string;
  private drives: ChooserView['entries'] = [];
  private isOpen = true;
  private fileToReplace: string | null = null;

  constructor(kind: ChooserKind, options: FileDialogOptions, draw: (view: ChooserView | null) => void) {
    this.kind = kind;
    this.options = options;
    this.draw = draw;
    this.folder = nearestFolder(path.resolve(os.homedir(), options.defaultPath ?? ''));
  }

  choose(): Promise<string | null> {
    this.show(this.kind === 'save' ? path.basename(this.options.defaultPath ?? '') : '');
    return this.outcome.promise;
  }

  act(step: ChooserAction): void {
    if (step.action === 'cancel') {
      this.finish(null);
    } else if (step.action === 'open') {
      this.open(step.folder, step.name);
    } else {
      this.tryName(step.name.trim());
    }
  }

  private open(folder: string, name: string): void {
    if (folder === ALL_DRIVES) {
      void this.openAllDrives(name);
    } else {
      this.enter(nearestFolder(path.resolve(folder)), name);
    }
  }

  private async openAllDrives(name: string): Promise<void> {
    const folderBefore = this.folder;
    this.drives = await findDrives();
    if (this.isOpen && this.folder === folderBefore) {
      this.enter(ALL_DRIVES, name);
    }
  }

  private enter(folder: string, name: string): void {
    this.folder = folder;
    this.fileToReplace = null;
    this.show(this.kind === 'save' ? name : '');
  }

  /** The name may be a whole path. */
  private tryName(name: string): void {
    if (this.folder === ALL_DRIVES && !path.isAbsolute(name)) {
      return this.show(name, 'Choose a drive first.');
    }
    const chosen = path.resolve(this.folder, name);
    const found = kindOf(chosen);
    if (this.kind === 'folder') {
      return found === 'file' ? this.show(name, 'That is a file, not a folder.') : this.finish(chosen);
    }
    if (found === 'folder') {
      return this.open(chosen, '');
    }
    if (this.kind === 'file') {
      return found === 'file' ? this.finish(chosen) : this.show(name, 'There is no such file.');
    }
    this.trySaveAs(this.withExtension(chosen), name);
  }

  private trySaveAs(chosen: string, name: string): void {
    if (kindOf(chosen) === 'nothing' || this.fileToReplace === chosen) {
      return this.finish(chosen);
    }
    this.fileToReplace = chosen;
    this.show(name, `${path.basename(chosen)} already exists. Replace it?`);
  }

  private extensions(): string[] {
    const extensions = this.options.filters?.flatMap((filter) => filter.extensions) ?? [];
    return extensions.includes('*') ? [] : extensions;
  }

  private fitsFilter(name: string): boolean {
    const extensions = this.extensions();
    return extensions.length === 0 || extensions.some((extension) => name.toLowerCase().endsWith(`.${extension}`));
  }

  private withExtension(filePath: string): string {
    return this.fitsFilter(filePath) ? filePath : `${filePath}.${this.extensions()[0]}`;
  }

  private listFolder(): ChooserView['entries'] {
    return fs
      .readdirSync(this.folder)
      .filter((name) => !name.startsWith('.'))
      .map((name) => ({ name, path: path.join(this.folder, name) }))
      .map((entry) => ({ ...entry, isFolder: kindOf(entry.path) === 'folder' }))
      .filter((entry) => entry.isFolder || (this.kind !== 'folder' && this.fitsFilter(entry.name)))
      .sort(
        (first, second) => Number(second.isFolder) - Number(first.isFolder) || compareText(first.name, second.name),
      );
  }

  private show(name: string, problem: string | null = null): void {
    const { kind, options, folder } = this;
    const parentFolder = folderAbove(folder);
    const view = { kind, options, folder, parentFolder, name, asksToReplace: this.fileToReplace !== null };
    try {
      const entries = folder === ALL_DRIVES ? this.drives : this.listFolder();
      this.draw({ ...view, entries, problem });
    } catch {
      this.draw({ ...view, entries: [], problem: 'This folder cannot be read.' });
    }
  }

  private finish(chosen: string | null): void {
    this.isOpen = false;
    this.draw(null);
    this.outcome.resolve(chosen);
  }
}
