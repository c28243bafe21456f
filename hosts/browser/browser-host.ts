/*
 * Runs the core in a process of its own and stands in for the desktop: it serves the screens to a
 * browser and sends the launcher messages about the window. The launcher passes in the listening
 * server through doorGiven, and createMainWindow waits for it before it reports a port. Quitting
 * and relaunching share one flag, so whichever starts first shuts out the other. Both have a time
 * limit after which the process ends regardless.
 */
import fs from 'node:fs';
import type { Server } from 'node:net';
import os from 'node:os';
import path from 'node:path';
import { appDataFolder } from '#cloud/data-folders';
import { log } from '#core/logging/log';
import type { DesktopShell, MainWindowEvents, PageWindow } from '#core/platform/desktop-shell';
import { systemKeyVault } from '#core/platform/key-vault';
import { type Platform, userDataFolder } from '#core/platform/platform';
import manifest from '../../package.json' with { type: 'json' };
import { takeInstanceLock } from '../instance-lock.ts';
import { provisionInstallation } from '../provisioning/provision.ts';
import { pageDialogs } from './connected-page.ts';
import { type CoreMessage, type CoreSettings, RELAUNCH_EXIT_CODE } from './launcher-protocol.ts';
import { PageServer } from './page-server.ts';
import { openWithDesktop } from './system-opener.ts';

const WAKE_CHECK_MS = 10_000;
const LONGEST_QUIT_MS = 3000;

function tellLauncher(message: CoreMessage): Promise<void> {
  // Needs the message channel of a parent process. The promise resolves once sending has finished,
  // and also when it failed, as the error is not passed on.
  return new Promise((resolve) => process.send?.(message, undefined, undefined, () => resolve()));
}

function showInFolder(filePath: string): void {
  const folder = path.dirname(path.resolve(filePath));
  // Only ever a folder: handed a file, the desktop would run it.
  if (fs.statSync(folder, { throwIfNoEntry: false })?.isDirectory()) {
    openWithDesktop(folder).catch((failure: unknown) => log.warn('[Host] The folder could not be shown.', failure));
  }
}

/** The desktop shell of the core's process. The launcher beside it owns the window. */
export class BrowserHost implements DesktopShell {
  readonly platform: Platform;
  private readonly userData: string;
  private readonly server: PageServer;
  private readonly quitSteps: (() => Promise<void>)[] = [];
  /**
   * Settled by doorGiven, which may come before or after createMainWindow starts to wait; relaunch
   * takes the same server from it.
   */
  private readonly door = Promise.withResolvers<Server>();
  /**
   * Undefined until createMainWindow has run, so its users must allow for its absence.
   */
  private windowEvents: MainWindowEvents | undefined;
  private isQuitting = false;

  constructor(settings: CoreSettings) {
    const appData = appDataFolder();
    this.userData = userDataFolder(appData, settings.environment);
    // Looks up the events at the time of the call, because they do not exist yet while the
    // constructor runs.
    this.server = new PageServer(settings.token, () => this.windowEvents?.focused());
    this.platform = {
      environment: settings.environment,
      appVersion: manifest.version,
      shell: { name: 'Browser host', version: manifest.version, pageEngineVersion: 'system browser' },
      folders: {
        appData,
        documents: path.join(os.homedir(), 'Documents'),
        application: path.resolve(import.meta.dirname, '../..'),
      },
      dialogs: pageDialogs,
      keyVault: systemKeyVault(this.userData),
      openPath: openWithDesktop,
      showInFolder,
      relaunch: () => this.relaunch(),
      quit: () => void this.quit(),
    };
  }

  async requestSingleInstanceLock(): Promise<boolean> {
    const isFirst = await takeInstanceLock(this.userData, () => void tellLauncher({ type: 'show-window' }));
    if (!isFirst) {
      console.log('Ormida ERP is already running.');
    }
    return isFirst;
  }

  async whenReady(): Promise<void> {
    const provisioning = await provisionInstallation(this);
    // Registered as a quit step, so that quit also stops the provisioning.
    this.onBeforeQuit(() => provisioning.stop());
    // A warning that provisioning has shown is not a failed start.
    process.exitCode = 0;
  }

  async createMainWindow(events: MainWindowEvents): Promise<void> {
    this.windowEvents = events;
    // The launcher hears ready before the wait for the server begins, and listening only when the
    // pages are being served and the port is known.
    await tellLauncher({ type: 'ready' });
    const port = this.server.serveAt(await this.door.promise);
    await tellLauncher({ type: 'listening', port });
  }

  doorGiven(server: Server | undefined, problem = 'The port was not opened.'): void {
    if (server) {
      this.door.resolve(server);
    } else {
      this.door.reject(new Error(problem));
    }
  }

  openWindows(): PageWindow[] {
    return [...this.server.pages];
  }

  async showErrorBox(title: string, text: string): Promise<void> {
    // Marks the start as failed; whenReady sets the code back to 0 once provisioning is through.
    process.exitCode = 1;
    await tellLauncher({ type: 'error-box', title, text });
  }

  /** Node has no notice of sleep, but a timer that is far overdue has slept. */
  onResume(listener: () => void): void {
    let lastCheck = Date.now();
    const check = () => {
      // A check is due every 10 seconds, and a gap of more than 30 counts as sleep. After an hour
      // asleep, the first check sees about 3,600,000 ms and calls the listener once; a delay of 12
      // seconds is ignored.
      if (Date.now() - lastCheck > 3 * WAKE_CHECK_MS) {
        listener();
      }
      lastCheck = Date.now();
    };
    // Without unref, this timer alone would keep the process alive.
    setInterval(check, WAKE_CHECK_MS).unref();
  }

  onBeforeQuit(listener: () => Promise<void>): void {
    this.quitSteps.push(listener);
  }

  /** A browser's window cannot be held open from outside, so one that may not close is opened again. */
  windowClosed(): void {
    // Only an explicit false brings the window back. Before there are any events the comparison is
    // with undefined, and the host quits.
    void (this.windowEvents?.mayClose() === false ? tellLauncher({ type: 'show-window' }) : this.quit());
  }

  async quit(): Promise<void> {
    if (this.isQuitting) {
      return;
    }
    this.isQuitting = true;
    // Set before the steps run, so a step that never settles delays the exit by 3 seconds at most.
    setTimeout(() => process.exit(), LONGEST_QUIT_MS);
    // The steps run side by side, and one that rejects does not keep the others from finishing.
    await Promise.allSettled(this.quitSteps.map((step) => step()));
    process.exit();
  }

  private relaunch(): void {
    if (!this.isQuitting) {
      this.isQuitting = true;
      // The pages are told first, while their connections to this process still exist.
      this.server.pages.forEach((page) => page.post({ type: 'relaunching' }));
      // The launcher's answer ends this process.
      void this.door.promise.then((server) => process.send?.({ type: 'door' }, server));
      // Ends the process if the launcher has not done so in time, or if no server was ever given
      // to hand over. The exit code sets this apart from an ordinary quit.
      setTimeout(() => process.exit(RELAUNCH_EXIT_CODE), LONGEST_QUIT_MS);
    }
  }
}
