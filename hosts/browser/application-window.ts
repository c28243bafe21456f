import { type ChildProcess, spawn } from 'node:child_process';
import { rmSync } from 'node:fs';
import path from 'node:path';
import { Readable, Writable } from 'node:stream';
import { pathToFileURL } from 'node:url';
import { z } from 'zod';
import { isRecord, parseJson } from '#common/plain-values';
import { readTextIfPresent, writeFileAtomically, writeJsonAtomically } from '#core/platform/atomic-file';
import { findBrowser } from './find-browser.ts';

const BROWSER_FLAGS = [
  '--no-first-run',
  '--no-default-browser-check',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-sync',
  '--disable-features=Translate',
  '--hide-crash-restore-bubble',
  '--remote-debugging-pipe',
];

/** The file that leads to the screens, or the screens themselves. Beside the text of an error, any page may stay. */
const OUR_ADDRESS = /^(file|http):/;
const DEVELOPER_TOOLS = /^devtools:/;

/** A value of the browser's own. */
const NO_DEVELOPER_TOOLS = 2;

/** Tells that the browser has a page, or what it shows now. */
const pageNewsSchema = z.object({
  params: z.object({ targetInfo: z.object({ targetId: z.string(), type: z.literal('page'), url: z.string() }) }),
});
const pageEndSchema = z.object({
  method: z.literal('Target.targetDestroyed'),
  params: z.object({ targetId: z.string() }),
});

/** A browser may replace a page that it puts to sleep. The new one then comes before the old one goes. */
const REPLACEMENT_MS = 500;

/** The browser that may show a window here; none without a display or with ORMIDA_WINDOW=none. */
export function windowBrowser(): string | undefined {
  const { env, platform } = process;
  const hasDisplay = platform !== 'linux' || Boolean(env['DISPLAY'] || env['WAYLAND_DISPLAY']);
  return hasDisplay && env['ORMIDA_WINDOW'] !== 'none' ? findBrowser() : undefined;
}

/**
 * An address that leads to another. Every account of the computer can read a command line, so one that holds a secret
 * goes through a file that only its owner can read.
 */
export function privateAddressOf(address: string, folder: string): string {
  const filePath = path.join(folder, 'start.html');
  writeFileAtomically(filePath, `<title>Ormida ERP</title><meta http-equiv="refresh" content="0; url=${address}">`);
  return pathToFileURL(filePath).href;
}

/**
 * In the developer tools, whoever is at the keyboard could do anything without signing in. What one person has typed
 * into a form, the browser would offer to the next, and in other fields.
 */
export function restrictBrowser(profileFolder: string): void {
  const filePath = path.join(profileFolder, 'Default', 'Preferences');
  const preferences = parseJson(readTextIfPresent(filePath));
  writeJsonAtomically(filePath, {
    ...(isRecord(preferences) && preferences),
    devtools: { availability: NO_DEVELOPER_TOOLS },
    autofill: { profile_enabled: false },
  });
}

/** Earlier versions let the browser offer to save the administrator's PIN, which it then offers to everyone. */
function forgetPasswords(profileFolder: string): void {
  try {
    rmSync(path.join(profileFolder, 'Default', 'Login Data'), { force: true });
  } catch {
    // A window that has outlived its launcher may hold it. The next start has another chance.
  }
}

/**
 * A browser's application window: it has no tabs and no address bar, and hands every key to the page first.
 * It is steered through the browser's private pipe, which no other program can reach. A dropped file, a press of the
 * mouse wheel on a link and the browser's menu would each open an ordinary window beside it, which is closed again:
 * its address bar reaches past the sign-in, and the browser would run on in it after the shop's own window has gone.
 */
export class ApplicationWindow {
  /** Settles with false when the browser failed instead of being closed. */
  readonly closed: Promise<boolean>;
  private readonly browser: ChildProcess;
  /** What each page shows, the oldest first. */
  private readonly pages = new Map<string, string>();

  constructor(program: string, profileFolder: string, address: string, size: string) {
    forgetPasswords(profileFolder);
    // Chromium refuses to run as root inside its sandbox.
    const rootFlags = process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : [];
    const windowFlags = [`--app=${address}`, `--user-data-dir=${profileFolder}`, `--window-size=${size}`];
    this.browser = spawn(program, [...windowFlags, ...BROWSER_FLAGS, ...rootFlags], {
      stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
    });
    this.closed = new Promise((resolve) => {
      this.browser.on('exit', (code) => resolve(code === 0));
      this.browser.on('error', () => resolve(false));
    });
    const [, , , commands, answers] = this.browser.stdio;
    commands?.on('error', () => undefined);
    answers?.on('error', () => undefined);
    if (answers instanceof Readable) {
      let unread = '';
      answers.setEncoding('utf8').on('data', (piece: string) => {
        const messages = (unread + piece).split('\0');
        unread = messages.pop() ?? '';
        messages.forEach((message) => this.hear(message));
      });
    }
    this.command('Target.setDiscoverTargets', { discover: true });
  }

  bringForward(): void {
    this.command('Target.activateTarget', { targetId: this.ownPage() });
  }

  /** An orderly close, in which the browser saves the page's local storage. */
  async close(): Promise<void> {
    this.command('Browser.close');
    const impatience = setTimeout(() => this.browser.kill(), 3000);
    await this.closed;
    clearTimeout(impatience);
  }

  private hear(message: string): void {
    const content = parseJson(message);
    const page = pageNewsSchema.safeParse(content).data?.params.targetInfo;
    this.pages.delete(pageEndSchema.safeParse(content).data?.params.targetId ?? '');
    if (page) {
      this.pages.set(page.targetId, page.url);
      setTimeout(() => this.closeUnlessOwn(page.targetId), REPLACEMENT_MS);
    }
  }

  private ownPage(): string | undefined {
    return [...this.pages].find(([, address]) => OUR_ADDRESS.test(address))?.[0];
  }

  private closeUnlessOwn(targetId: string): void {
    const own = this.ownPage();
    if (own && own !== targetId && !DEVELOPER_TOOLS.test(this.pages.get(targetId) ?? '')) {
      this.command('Target.closeTarget', { targetId });
    }
  }

  private command(method: string, params = {}): void {
    const commands = this.browser.stdio[3];
    if (commands instanceof Writable) {
      commands.write(`${JSON.stringify({ id: 1, method, params })}\0`);
    }
  }
}
