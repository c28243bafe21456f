import { type ChildProcess, fork } from 'node:child_process';
import { once } from 'node:events';
import { Server } from 'node:net';
import path from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { appDataFolder } from '#cloud/data-folders';
import { messageOf } from '#common/failure-text';
import { runtimeLogPath } from '#core/logging/log-files';
import { userDataFolder } from '#core/platform/platform';
import { ApplicationWindow, privateAddressOf, windowBrowser, restrictBrowser } from './application-window.ts';
import { CORE_FLAGS } from './core-flags.ts';
import { FrontDoor } from './front-door.ts';
import { type CoreMessage, type CoreSettings, type LauncherMessage, RELAUNCH_EXIT_CODE } from './launcher-protocol.ts';
import { LOOPBACK } from './page-protocol.ts';

/** It lies beside this code: as a source file beside the sources, as a bundle beside the bundle. */
const CORE_PROCESS = path.join(import.meta.dirname, `core-process${path.extname(import.meta.filename)}`);

/** Shorter than a page waits before it tries the port of a core that has ended. */
const LAST_MESSAGES_MS = 250;

function errorPage(title: string, text: string): string {
  const escape = (value: string) => value.replace(/[&<]/g, (character) => `&#${character.charCodeAt(0)};`);
  const style = 'font: 14px/1.5 system-ui; margin: 24px; white-space: pre-wrap';
  const html = `<title>${escape(title)}</title><body style="${style}"><h3>${escape(title)}</h3>${escape(text)}`;
  return `data:text/html;charset=utf-8,${encodeURIComponent(html)}`;
}

/** Outlives the core's process, so that a relaunch starts a new one behind the same window, port and token. */
export class Launcher {
  private readonly settings: CoreSettings;
  private readonly userData: string;
  private readonly door = new FrontDoor();
  private core: ChildProcess | undefined;
  private window: ApplicationWindow | undefined;
  private errorWindow: ApplicationWindow | undefined;
  private address: string | undefined;
  private lastMessage: CoreMessage | undefined;
  private isQuitting = false;

  constructor(settings: CoreSettings) {
    this.settings = settings;
    this.userData = userDataFolder(appDataFolder(), settings.environment);
  }

  /** Answers the exit code once the application has ended. */
  async run(): Promise<number> {
    let exitCode: number;
    do {
      exitCode = await this.runCore();
    } while (exitCode === RELAUNCH_EXIT_CODE && !this.isQuitting);
    // A start that fails has said why as its last message.
    if (exitCode !== 0 && !this.isQuitting && this.lastMessage?.type !== 'error-box') {
      const advice = `Start it again: nothing that it had confirmed is lost. Its log is ${runtimeLogPath(this.userData)}`;
      this.showError('Ormida ERP has stopped unexpectedly', advice);
    }
    this.isQuitting = true;
    this.door.close();
    await this.window?.close();
    await this.errorWindow?.closed;
    return exitCode === RELAUNCH_EXIT_CODE ? 0 : exitCode;
  }

  quit(): void {
    this.isQuitting = true;
    this.tellCore({ type: 'quit' });
    void this.errorWindow?.close();
  }

  private async runCore(): Promise<number> {
    const execArgv = [...process.execArgv, ...CORE_FLAGS];
    this.core = fork(CORE_PROCESS, { execArgv });
    this.core.on('message', (message: CoreMessage, server) => {
      if (message.type === 'door' && server instanceof Server) {
        this.door.keep(server);
        this.tellCore({ type: 'door-kept' });
      } else {
        this.receive(message);
      }
    });
    this.tellCore({ type: 'start', settings: this.settings });
    const [exitCode] = await once(this.core, 'exit');
    // Its last message may still be on the way, but not every system reports the end of the channel.
    if (this.core.connected) {
      await Promise.race([once(this.core, 'disconnect'), delay(LAST_MESSAGES_MS)]);
    }
    return exitCode ?? 1;
  }

  private tellCore(message: LauncherMessage): void {
    // A core that has just ended cannot be told, and need not be.
    this.core?.send(message, () => undefined);
  }

  private receive(message: CoreMessage): void {
    this.lastMessage = message;
    if (message.type === 'error-box') {
      this.showError(message.title, message.text);
      return;
    }
    if (message.type === 'ready') {
      void this.giveDoor();
      return;
    }
    if (message.type === 'listening' && !this.address) {
      this.address = `http://${LOOPBACK}:${message.port}/?token=${this.settings.token}`;
      console.log(`Ormida ERP is running at ${this.address}`);
    }
    this.showWindow();
  }

  private async giveDoor(): Promise<void> {
    try {
      await (this.core && this.door.giveTo(this.core, this.settings.port));
    } catch (failure) {
      this.tellCore({ type: 'door', problem: messageOf(failure) });
    }
  }

  private showError(title: string, text: string): void {
    console.error(`\n${title}\n\n${text}\n`);
    this.errorWindow = this.openWindow('error-profile', errorPage(title, text), '560,320');
  }

  private showWindow(): void {
    if (this.window) {
      this.window.bringForward();
    } else if (this.address && !this.isQuitting) {
      this.window = this.openWindow('browser-profile', privateAddressOf(this.address, this.userData), '1440,900');
      void this.window?.closed.then((wasClosed) => this.windowEnded(wasClosed));
    }
  }

  private windowEnded(wasClosed: boolean): void {
    this.window = undefined;
    if (wasClosed) {
      this.tellCore({ type: 'window-closed' });
    } else if (!this.isQuitting) {
      console.error('The window ended unexpectedly. Open the address above in Chromium, Chrome or Edge.');
    }
  }

  private openWindow(profile: string, address: string, size: string): ApplicationWindow | undefined {
    const program = windowBrowser();
    if (!program) {
      return undefined;
    }
    const profileFolder = path.join(this.userData, profile);
    // An error gives away nothing, and must show on a full disk too.
    if (this.settings.environment === 'LIVE' && profile !== 'error-profile') {
      restrictBrowser(profileFolder);
    }
    return new ApplicationWindow(program, profileFolder, address, size);
  }
}
