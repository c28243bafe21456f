/*
 * Connects a page's bridge to the core's handler registry inside one process. Requests and
 * messages leave the bridge through `overTheWire` and enter the registry; pushes come back from
 * the single page object over an event emitter to the bridge's subscribers. The core reaches the
 * host through `platform` and the shell methods, and what it shows or opens lands in arrays for a
 * test to read.
 */
import { EventEmitter } from 'node:events';
import path from 'node:path';
import { AnswerInParts } from '#common/bridge/answer-in-parts';
import { createDesktopBridge, type DesktopBridge } from '#common/bridge/desktop-bridge';
import { overTheWire } from '#common/bridge/transport';
import { HandlerRegistry } from '#core/ipc/handler-registry';
import type { DesktopShell, MainWindowEvents, PageWindow } from '#core/platform/desktop-shell';
import { fileKeyVault } from '#core/platform/key-vault';
import { type FileDialogOptions, type Platform, userDataFolder } from '#core/platform/platform';

/** A host without a screen: it runs a real core in this process and writes down what a user would have seen. */
export class TestHost implements DesktopShell {
  readonly platform: Platform;
  /** The page's own object, connected to the core's handlers. */
  readonly bridge: DesktopBridge;

  /** What the user picks in the next dialogs, in order. With none left, the user cancels. */
  readonly dialogAnswers: string[] = [];
  readonly dialogsShown: FileDialogOptions[] = [];
  readonly errorBoxes: string[] = [];
  /**
   * Holds the paths of both `openPath` and `showInFolder`, in the order of the calls.
   */
  readonly openedPaths: string[] = [];
  /**
   * Resolves on the first relaunch request. Nothing is restarted here, so a test that awaits it
   * does the next start itself.
   */
  readonly relaunchRequested = Promise.withResolvers<void>();
  mainWindow: MainWindowEvents | undefined;

  private readonly pushes = new EventEmitter();
  private readonly page: PageWindow = { push: (channel, value) => this.pushes.emit(channel, overTheWire(value)) };
  private beforeQuit: (() => Promise<void>) | undefined;
  private quitting: Promise<void> | undefined;

  constructor(appData: string) {
    this.platform = this.createPlatform(appData);
    this.bridge = createDesktopBridge({
      request: async (channel, args) => {
        const reply = await HandlerRegistry.getInstance().answer(channel, args.map(overTheWire), this.page);
        // An answer in parts is read to its end before the request resolves, so the bridge sees
        // one whole value in a successful reply.
        return reply instanceof AnswerInParts ? { ok: true, value: await reply.read() } : overTheWire(reply);
      },
      send: (channel, message) => HandlerRegistry.getInstance().receive(channel, overTheWire(message)),
      subscribe: (channel, receiver) => {
        this.pushes.on(channel, receiver);
        return () => this.pushes.off(channel, receiver);
      },
    });
  }

  async requestSingleInstanceLock(): Promise<boolean> {
    return true;
  }

  async whenReady(): Promise<void> {}

  async createMainWindow(events: MainWindowEvents): Promise<void> {
    this.mainWindow = events;
  }

  openWindows(): PageWindow[] {
    return [this.page];
  }

  async showErrorBox(title: string, text: string): Promise<void> {
    this.errorBoxes.push(`${title}\n${text}`);
  }

  onResume(): void {}

  onBeforeQuit(listener: () => Promise<void>): void {
    this.beforeQuit = listener;
  }

  async quit(): Promise<void> {
    // The first call's promise is kept, so a second `quit`, such as one through `platform.quit`,
    // waits for the same shutdown instead of running the listener twice. Without a listener
    // nothing is kept, and a later call looks again.
    await (this.quitting ??= this.beforeQuit?.());
  }

  private createPlatform(appData: string): Platform {
    // The three choosers take from one queue: with `['a', 'b']`, an open dialog gets 'a' and a
    // save dialog after it gets 'b'. The options are recorded first, so a cancelled dialog counts
    // as shown too.
    const choose = async (options: FileDialogOptions) => {
      this.dialogsShown.push(options);
      return this.dialogAnswers.shift() ?? null;
    };
    return {
      environment: 'LIVE',
      appVersion: '1.0.0',
      shell: { name: 'Test host', version: '1', pageEngineVersion: 'none' },
      folders: {
        appData,
        documents: path.join(appData, 'documents'),
        application: path.resolve(import.meta.dirname, '../..'),
      },
      dialogs: { chooseFile: choose, chooseSaveFile: choose, chooseFolder: choose },
      keyVault: fileKeyVault(userDataFolder(appData, 'LIVE')),
      openPath: async (filePath) => void this.openedPaths.push(filePath),
      showInFolder: (filePath) => void this.openedPaths.push(filePath),
      relaunch: () => this.relaunchRequested.resolve(),
      quit: () => void this.quit(),
    };
  }
}
