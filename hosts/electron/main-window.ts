import path from 'node:path';
import { app, BrowserWindow, dialog } from 'electron';
import { log } from '#core/logging/log';
import type { MainWindowEvents } from '#core/platform/desktop-shell';
import { shippedFile } from '#core/platform/platform';
import { isScreensAddress, screensAddress } from './screens-address.ts';

export function focusRendererAfterWindowLifecycle(window: BrowserWindow): void {
  if (!window.isDestroyed() && !window.webContents.isDestroyed()) {
    window.webContents.focus();
  }
}

export function openMainWindow(events: MainWindowEvents): BrowserWindow {
  const window = new BrowserWindow({
    width: 1440,
    height: 900,
    minWidth: 1100,
    minHeight: 700,
    title: 'Ormida ERP',
    show: false,
    backgroundColor: '#f8fafc',
    autoHideMenuBar: true,
    ...(process.platform === 'win32' && { icon: shippedFile('build/icon.ico') }),
    webPreferences: {
      preload: path.join(import.meta.dirname, 'preload.cjs'),
      sandbox: true,
      contextIsolation: true,
      nodeIntegration: false,
      // Its dictionaries are downloads, and product names are no words.
      spellcheck: false,
      devTools: !app.isPackaged,
    },
  });
  window.removeMenu();
  followLifecycle(window, events);
  keepToTheScreens(window);
  logPageFailures(window);

  const target = app.isPackaged ? 'production build' : 'development target';
  log.info(`[Startup] Loading Ormida ERP ${target}: ${screensAddress()}`);
  void window.loadURL(screensAddress());
  return window;
}

function mayLoseUnsavedWork(window: BrowserWindow): boolean {
  const buttons = ['Keep Open', 'Close Without Saving'];
  const message = 'This window has work that is not saved.';
  return dialog.showMessageBoxSync(window, { type: 'warning', message, buttons, defaultId: 0, cancelId: 0 }) === 1;
}

function followLifecycle(window: BrowserWindow, events: MainWindowEvents): void {
  const focusPage = () => focusRendererAfterWindowLifecycle(window);
  window.once('ready-to-show', () => {
    window.show();
    if (!app.isPackaged) {
      window.webContents.openDevTools({ mode: 'detach' });
    }
  });
  window.on('close', (event) => {
    if (!events.mayClose()) {
      event.preventDefault();
    }
  });
  // Electron itself would keep the window open without a word.
  window.webContents.on('will-prevent-unload', (event) => {
    if (mayLoseUnsavedWork(window)) {
      event.preventDefault();
    }
  });
  window.on('focus', () => {
    events.focused();
    focusPage();
  });
  window.on('show', focusPage);
  window.on('restore', focusPage);
}

function keepToTheScreens({ webContents }: BrowserWindow): void {
  webContents.setWindowOpenHandler(() => ({ action: 'deny' }));
  webContents.on('will-navigate', (event) => {
    // Only the development server's live reload has a reason to load the page again.
    if (app.isPackaged || !isScreensAddress(event.url)) {
      event.preventDefault();
    }
  });
  webContents.session.setPermissionRequestHandler((_page, permission, allow) =>
    allow(permission === 'clipboard-sanitized-write'),
  );
}

/** The page cannot report these itself: it is gone, or has no bridge. */
function logPageFailures({ webContents }: BrowserWindow): void {
  webContents.on('preload-error', (_event, _path, failure) => log.error('[Host] The bridge did not load.', failure));
  webContents.on('render-process-gone', (_event, details) => log.error('[Host] The page has stopped.', details));
}
