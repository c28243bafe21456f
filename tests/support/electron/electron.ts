// What the installed application's main process gets as "electron" in the tests. It is as strict as Electron about the
// order of calls, about values that cannot be copied, and about a window that is gone. The test's process takes the
// place of the page, the person at the dialogs, and the system that starts the application.
import { EventEmitter } from 'node:events';
import fs from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { RELAUNCH_EXIT_CODE } from '#hosts/browser/launcher-protocol';
import manifest from '../../../package.json' with { type: 'json' };
import type { FromMain, LoadedFile, ToMain } from './main-process-protocol.ts';

type Handler = (event: unknown, ...args: unknown[]) => unknown;
type SchemeHandler = (request: Request) => Promise<Response>;

let isReady = false;
let isQuitting = false;
let wantsRelaunch = false;

function check(holds: unknown, problem: string): asserts holds {
  if (!holds) {
    throw new Error(problem);
  }
}

/** The channel makes the same structured clone as Electron's, and refuses the same values. */
function tell(message: FromMain): void {
  process.send?.(message);
}

/** Answers whether no listener objected. */
function nobodyObjects(emitter: EventEmitter, name: string): boolean {
  let isPrevented = false;
  emitter.emit(name, { preventDefault: () => (isPrevented = true) });
  return !isPrevented;
}

const folders: Record<string, string> = { documents: path.join(os.homedir(), 'Documents') };

class Application extends EventEmitter {
  readonly isPackaged = true;
  readonly getVersion = () => manifest.version;
  readonly getAppPath = () => process.cwd();
  readonly requestSingleInstanceLock = () => true;

  getPath(name: string): string {
    check(folders[name], `Failed to get '${name}' path`);
    return folders[name];
  }

  setPath(name: string, folder: string): void {
    check(fs.existsSync(folder), `Failed to set path '${name}'`);
    folders[name] = folder;
  }

  async whenReady(): Promise<void> {
    if (!isReady) {
      await new Promise((resolve) => this.once('ready', resolve));
    }
  }

  relaunch(): void {
    wantsRelaunch = true;
  }

  exit(exitCode = 0): void {
    process.exit(wantsRelaunch ? RELAUNCH_EXIT_CODE : exitCode);
  }

  /** Whoever objects keeps the application running. Nothing waits for what "will-quit" has begun. */
  quit(): void {
    if (isQuitting) {
      return;
    }
    isQuitting = true;
    setImmediate(() => {
      const mayQuit = nobodyObjects(this, 'before-quit') && (BrowserWindow.open?.close() ?? true);
      isQuitting = mayQuit && nobodyObjects(this, 'will-quit');
      if (isQuitting) {
        this.exit(Number(process.exitCode ?? 0));
      }
    });
  }
}

export const app = new Application();
export const powerMonitor = new EventEmitter();
export const Menu = { setApplicationMenu: () => check(isReady, 'The application is not ready.') };

const schemes = new Map<string, SchemeHandler | undefined>();

export const protocol = {
  registerSchemesAsPrivileged(declared: { scheme: string }[]) {
    check(!isReady, 'protocol.registerSchemesAsPrivileged should be called before app is ready');
    declared.forEach(({ scheme }) => schemes.set(`${scheme}:`, undefined));
  },
  handle(scheme: string, handler: SchemeHandler) {
    check(isReady && schemes.has(`${scheme}:`), `The scheme ${scheme} cannot be handled yet.`);
    schemes.set(`${scheme}:`, handler);
  },
};

const handlers = new Map<string, Handler>();

class MainChannels extends EventEmitter {
  handle(channel: string, handler: Handler): void {
    check(!handlers.has(channel), `Attempted to register a second handler for '${channel}'`);
    handlers.set(channel, handler);
  }
}

export const ipcMain = new MainChannels();

const openDialogs = new Map<number, (chosen: string | null) => void>();
let lastDialogId = 0;

interface DialogOptions {
  title?: string;
  filters?: { extensions: string[] }[];
}

function askForPath(args: [BrowserWindow, DialogOptions] | [DialogOptions]): Promise<string | null> {
  const [parent, options] = args.length === 2 ? args : [undefined, ...args];
  check(!parent || parent === BrowserWindow.open, 'The parent must be an open window.');
  const id = ++lastDialogId;
  tell({ type: 'dialog', id, title: options.title ?? '' });
  return new Promise((resolve) => openDialogs.set(id, resolve));
}

export const dialog = {
  async showOpenDialog(...args: [BrowserWindow, DialogOptions] | [DialogOptions]) {
    const chosen = await askForPath(args);
    return { canceled: !chosen, filePaths: chosen ? [chosen] : [] };
  },
  async showSaveDialog(...args: [BrowserWindow, DialogOptions] | [DialogOptions]) {
    const chosen = await askForPath(args);
    return { canceled: !chosen, filePath: chosen ?? '' };
  },
  showErrorBox(title: string, content: string) {
    process.exitCode = 1;
    console.error(`${title}\n${content}`);
  },
};

export const shell = {
  openPath: async (file: string) => (fs.existsSync(file) ? '' : 'Failed to open path'),
  showItemInFolder: () => undefined,
};

class WebContents extends EventEmitter {
  readonly session = { setPermissionRequestHandler: () => undefined };
  private isGone = false;

  readonly setWindowOpenHandler = () => undefined;
  readonly isDestroyed = () => this.isGone;

  focus(): void {
    check(!this.isGone, 'Object has been destroyed');
  }

  send(channel: string, ...args: unknown[]): void {
    check(!this.isGone, 'Object has been destroyed');
    tell({ type: 'push', channel, args });
  }

  destroy(): void {
    this.isGone = true;
    this.emit('destroyed');
  }
}

export class BaseWindow extends EventEmitter {
  static readonly getFocusedWindow = () => BrowserWindow.open ?? null;
}

export class BrowserWindow extends BaseWindow {
  static open: BrowserWindow | undefined;
  readonly webContents = new WebContents();
  private address = '';

  constructor({ webPreferences, icon }: { webPreferences: { preload: string }; icon?: string }) {
    super();
    check(isReady, 'Cannot create BrowserWindow before app is ready');
    check(fs.existsSync(webPreferences.preload) && (!icon || fs.existsSync(icon)), 'A file of the window is missing.');
    BrowserWindow.open = this;
  }

  readonly isDestroyed = () => this.webContents.isDestroyed();
  readonly isMinimized = () => false;
  readonly removeMenu = () => undefined;

  show(): void {
    check(!this.isDestroyed(), 'Object has been destroyed');
    this.emit('show');
    this.emit('focus');
  }

  async loadURL(address: string): Promise<void> {
    check(schemes.get(new URL(address).protocol), `Nothing answers ${address}`);
    this.address = address;
    console.log(`Ormida ERP is running at ${process.env['STAND_IN_ADDRESS']}`);
    tell({ type: 'window' });
    this.emit('ready-to-show');
  }

  /** Answers whether nobody objected. */
  close(): boolean {
    if (!nobodyObjects(this, 'close')) {
      return false;
    }
    BrowserWindow.open = undefined;
    this.webContents.destroy();
    this.emit('closed');
    if (!isQuitting) {
      app.emit('window-all-closed');
    }
    return true;
  }

  private async load(urlPath: string): Promise<LoadedFile> {
    if (urlPath === '/') {
      this.webContents.emit('did-navigate');
    }
    const url = new URL(urlPath, this.address);
    const response = await schemes.get(url.protocol)?.(new Request(url));
    check(response, `Nothing answers ${url}`);
    const { status, headers } = response;
    return { status, headers: Object.fromEntries(headers), body: Buffer.from(await response.arrayBuffer()) };
  }

  async answer(message: ToMain): Promise<unknown> {
    const event = { sender: this.webContents, senderFrame: { parent: null, url: this.address } };
    switch (message.type) {
      case 'invoke': {
        const handler = handlers.get(message.channel);
        check(handler, `No handler registered for '${message.channel}'`);
        return handler(event, ...message.args);
      }
      case 'send':
        return check(ipcMain.emit(message.channel, event, ...message.args), `Nobody hears '${message.channel}'`);
      case 'load':
        return this.load(message.path);
      case 'dialog':
        return openDialogs.get(message.id)?.(message.path);
    }
  }
}

process.on('message', async ({ id, message }: { id: number; message: ToMain }) => {
  // Nobody waits for an answer in a window that is gone.
  const window = BrowserWindow.open;
  if (window) {
    try {
      tell({ type: 'answer', id, value: await window.answer(message) });
    } catch (failure) {
      tell({ type: 'answer', id, failure: String(failure) });
    }
  }
});
process.on('SIGTERM', () => app.quit());
// The test run was interrupted.
process.on('disconnect', () => app.quit());
// Electron becomes ready only after the main module has run.
setTimeout(() => {
  isReady = true;
  app.emit('ready');
}, 30);
