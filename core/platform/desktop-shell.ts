import type { PushChannel, Pushes } from '#common/bridge/channels';

/** A page that shows the screens. Pushes to one that has gone are dropped. */
export interface PageWindow {
  push<Channel extends PushChannel>(channel: Channel, value: Pushes[Channel]): void;
}

export interface MainWindowEvents {
  /** Answers false to keep the window open. */
  mayClose(): boolean;
  focused(): void;
}

/** What start-up and shutdown need from the host, besides the `Platform`. */
export interface DesktopShell {
  /** False when another process holds the lock; that process then brings its window forward. */
  requestSingleInstanceLock(): Promise<boolean>;
  /** Settles when the host can show a window and has given this computer its installation identity. */
  whenReady(): Promise<void>;
  createMainWindow(events: MainWindowEvents): Promise<void>;
  openWindows(): PageWindow[];
  /** Settles when the user has seen the box. */
  showErrorBox(title: string, text: string): Promise<void>;
  onResume(listener: () => void): void;
  onBeforeQuit(listener: () => Promise<void>): void;
}

let current: DesktopShell | undefined;

export function setDesktopShell(shell: DesktopShell): void {
  current = shell;
}

export function pushToEveryWindow<Channel extends PushChannel>(channel: Channel, value: Pushes[Channel]): void {
  current?.openWindows().forEach((window) => window.push(channel, value));
}
