import {
  app,
  type BrowserWindow,
  dialog,
  ipcMain,
  type IpcMainEvent,
  type IpcMainInvokeEvent,
  Menu,
  powerMonitor,
  type WebContents,
} from 'electron';
import { AnswerInParts } from '#common/bridge/answer-in-parts';
import { overTheWire, type Reply } from '#common/bridge/transport';
import { HandlerRegistry } from '#core/ipc/handler-registry';
import type { DesktopShell, MainWindowEvents, PageWindow } from '#core/platform/desktop-shell';
import { shippedFile } from '#core/platform/platform';
import { takeInstanceLock } from '../instance-lock.ts';
import { provisionInstallation } from '../provisioning/provision.ts';
import { AnswersUnderWay } from './answers-under-way.ts';
import { MESSAGE_CHANNEL, PART_CHANNEL, type PartsFollow, REQUEST_CHANNEL } from './bridge-channels.ts';
import { focusRendererAfterWindowLifecycle, openMainWindow } from './main-window.ts';
import { isScreensAddress, serveScreens } from './screens-address.ts';

const IS_MAC = process.platform === 'darwin';

function toPageWindow(page: WebContents): PageWindow {
  return {
    push(channel, value) {
      if (!page.isDestroyed()) {
        page.send(channel, overTheWire(value));
      }
    },
  };
}

export class ElectronShell implements DesktopShell {
  private readonly answersUnderWay = new AnswersUnderWay();
  private mainWindow: BrowserWindow | undefined;

  /** Electron's lock lets a second start hand over the foreground; ours also keeps the browser host out. */
  async requestSingleInstanceLock(): Promise<boolean> {
    const bringForward = () => this.bringForward();
    app.on('second-instance', bringForward);
    return app.requestSingleInstanceLock() && takeInstanceLock(app.getPath('userData'), bringForward);
  }

  async whenReady(): Promise<void> {
    app.on('window-all-closed', () => IS_MAC || app.quit());
    await app.whenReady();
    if (!app.isPackaged) {
      app.dock?.setIcon(shippedFile('build/icon.png'));
    }
    Menu.setApplicationMenu(null);
    serveScreens();
    const provisioning = await provisionInstallation(this);
    this.onBeforeQuit(() => provisioning.stop());
  }

  async createMainWindow(events: MainWindowEvents): Promise<void> {
    this.carryBridge();
    this.open(events);
    app.on('activate', () => this.mainWindow || this.open(events));
  }

  openWindows(): PageWindow[] {
    return this.mainWindow ? [toPageWindow(this.mainWindow.webContents)] : [];
  }

  async showErrorBox(title: string, text: string): Promise<void> {
    dialog.showErrorBox(title, text);
  }

  onResume(listener: () => void): void {
    powerMonitor.on('resume', listener);
  }

  /** On "will-quit", which comes only once the window has agreed to close. */
  onBeforeQuit(listener: () => Promise<void>): void {
    app.on('will-quit', () => void listener());
  }

  private open(events: MainWindowEvents): void {
    this.mainWindow = openMainWindow(events);
    this.mainWindow.on('closed', () => (this.mainWindow = undefined));
    const dropAnswers = () => this.answersUnderWay.dropAll();
    this.mainWindow.webContents.on('did-navigate', dropAnswers).on('destroyed', dropAnswers);
  }

  private bringForward(): void {
    if (this.mainWindow) {
      if (this.mainWindow.isMinimized()) {
        this.mainWindow.restore();
      }
      this.mainWindow.show();
      focusRendererAfterWindowLifecycle(this.mainWindow);
    }
  }

  private carryBridge(): void {
    const registry = HandlerRegistry.getInstance();
    ipcMain.handle(REQUEST_CHANNEL, async (event, channel: unknown, args: unknown): Promise<Reply | PartsFollow> => {
      if (!this.isFromTheScreens(event) || typeof channel !== 'string' || !Array.isArray(args)) {
        throw new Error('The request was refused.');
      }
      const reply = await registry.answer(channel, args, toPageWindow(event.sender));
      return reply instanceof AnswerInParts
        ? { answerId: this.answersUnderWay.add(channel, reply) }
        : overTheWire(reply);
    });
    ipcMain.handle(PART_CHANNEL, (event, answerId: unknown) => {
      if (!this.isFromTheScreens(event) || typeof answerId !== 'number') {
        throw new Error('The request was refused.');
      }
      return this.answersUnderWay.nextPart(answerId);
    });
    ipcMain.on(MESSAGE_CHANNEL, (event, channel: unknown, message: unknown) => {
      if (this.isFromTheScreens(event) && typeof channel === 'string') {
        registry.receive(channel, message);
      }
    });
  }

  private isFromTheScreens({ sender, senderFrame }: IpcMainEvent | IpcMainInvokeEvent): boolean {
    return sender === this.mainWindow?.webContents && senderFrame?.parent === null && isScreensAddress(senderFrame.url);
  }
}
