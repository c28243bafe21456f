import path from 'node:path';
import type { RuntimeEnvironment } from '#common/runtime-log';

export interface FileFilter {
  name: string;
  /** Without the full stop; "*" stands for every file. */
  extensions: string[];
}

export interface FileDialogOptions {
  title: string;
  /** The folder to start in; for a save dialog a suggested file name or full path. */
  defaultPath?: string;
  buttonLabel?: string;
  filters?: FileFilter[];
}

/** Each answers the chosen path, or null when the user cancelled. */
export interface Dialogs {
  chooseFile(options: FileDialogOptions): Promise<string | null>;
  chooseSaveFile(options: FileDialogOptions): Promise<string | null>;
  chooseFolder(options: FileDialogOptions): Promise<string | null>;
}

/** Where the one key that encrypts this computer's secrets is kept. */
export interface KeyVault {
  /** Where the user finds the key, as part of a sentence. */
  place: string;
  /** Null only when no key was ever stored. A key that cannot be read raises. */
  read(): string | null;
  write(key: string): void;
}

/** What the business areas need from the host that runs them. */
export interface Platform {
  environment: RuntimeEnvironment;
  appVersion: string;
  shell: { name: string; version: string; pageEngineVersion: string };
  folders: {
    appData: string;
    documents: string;
    /** Holds the files that ship beside the code. */
    application: string;
  };
  dialogs: Dialogs;
  keyVault: KeyVault;
  /** Opens a file with its default application, and raises when that fails. */
  openPath(filePath: string): Promise<void>;
  showInFolder(filePath: string): void;
  /** Ends this process at once, without the quit steps, and starts a new one. */
  relaunch(): void;
  quit(): void;
}

let current: Platform | undefined;

export function setPlatform(platform: Platform): void {
  current = platform;
}

export function getPlatform(): Platform {
  if (!current) {
    throw new Error('The desktop core has no host.');
  }
  return current;
}

export function userDataFolder(appData: string, environment: RuntimeEnvironment): string {
  return path.join(appData, environment === 'LIVE' ? 'ormida-erp' : 'ormida-erp-dev');
}

export function userDataPath(...segments: string[]): string {
  const { folders, environment } = getPlatform();
  return path.join(userDataFolder(folders.appData, environment), ...segments);
}

/** A file that is not code but ships with it, named by its path in the repository. */
export function shippedFile(repositoryPath: string): string {
  return path.join(getPlatform().folders.application, repositoryPath);
}
