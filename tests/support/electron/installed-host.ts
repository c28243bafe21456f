import { type ChildProcess, fork } from 'node:child_process';
import fs from 'node:fs';
import path from 'node:path';
import type { BrowserContext, Page } from '@playwright/test';
import type { DesktopBridge } from '#common/bridge/desktop-bridge';
import type { TestedHost } from '../computer.ts';
import type { FromMain, LoadedFile, ToMain } from './main-process-protocol.ts';
import { createRenderer } from './renderer.ts';

const BUNDLE = path.resolve(import.meta.dirname, '../../../dist/electron');
const REGISTER = import.meta.resolve('./register.ts');
/** No computer has such a name. Whatever a page asks of it, the application's main process answers. */
const WINDOW_ADDRESS = /^http:\/\/window-\d+\.localhost\//;

/** What the stand-in adds to a page's window. */
type WindowWithMain = typeof globalThis & {
  askMain(message: ToMain): Promise<unknown>;
  receiveFromMain(channel: string, args: unknown[]): void;
};

const hosts = new Map<string, InstalledHost>();

function preloadScript(): string {
  return fs.readFileSync(path.join(BUNDLE, 'preload.cjs'), 'utf8');
}

export function installedHostOf(page: Page): InstalledHost | undefined {
  return hosts.get(`${new URL(page.url()).origin}/`);
}

/** The bundle of `hosts/electron` on a stand-in for Electron. Any page that opens the address is its window. */
export class InstalledHost implements TestedHost {
  readonly bridge: DesktopBridge;
  readonly dialogAnswers: string[] = [];
  private readonly address = `http://window-${hosts.size + 1}.localhost/`;
  private readonly renderer = createRenderer((message) => this.ask(message));
  private readonly answers = new Map<number, PromiseWithResolvers<unknown>>();
  private readonly openDialogs: { id: number; title: string }[] = [];
  private readonly pages = new Set<Page>();
  private opened = Promise.withResolvers<void>();
  private main: ChildProcess | undefined;
  private lastId = 0;

  constructor() {
    hosts.set(this.address, this);
    new Function('require', 'module', preloadScript())(() => this.renderer.electron, {});
    this.bridge = this.renderer.exposed['ormidaDesktop'] as DesktopBridge;
  }

  launch(env: NodeJS.ProcessEnv): ChildProcess {
    this.main = fork(path.join(BUNDLE, 'main.js'), {
      env: { ...env, STAND_IN_ADDRESS: this.address },
      execArgv: ['--import', REGISTER],
      detached: true,
      serialization: 'advanced',
      stdio: ['ignore', 'pipe', 'pipe', 'ipc'],
    });
    this.main.on('message', (message: FromMain) => this.receive(message));
    this.main.on('exit', () => void this.closeWindow());
    return this.main;
  }

  async connect(): Promise<string> {
    await this.opened.promise;
    return this.address;
  }

  ask(message: ToMain): Promise<unknown> {
    const answer = Promise.withResolvers<unknown>();
    this.answers.set(++this.lastId, answer);
    if (this.main?.connected) {
      // While the application ends, a page may still ask. That is no error of the test.
      this.main.send({ id: this.lastId, message }, () => undefined);
    }
    return answer.promise;
  }

  async load(page: Page, path: string): Promise<LoadedFile> {
    this.pages.add(page);
    return (await this.ask({ type: 'load', path })) as LoadedFile;
  }

  /** Answers false while no such dialog is open. */
  answerDialog(title: string | RegExp, path: string): boolean {
    const index = this.openDialogs.findIndex((dialog) => dialog.title.match(title));
    const [dialog] = index < 0 ? [] : this.openDialogs.splice(index, 1);
    void (dialog && this.ask({ type: 'dialog', id: dialog.id, path }));
    return dialog !== undefined;
  }

  private receive(message: FromMain): void {
    switch (message.type) {
      case 'answer': {
        const answer = this.answers.get(message.id);
        this.answers.delete(message.id);
        return message.failure ? answer?.reject(new Error(message.failure)) : answer?.resolve(message.value);
      }
      case 'push':
        this.renderer.receive(message.channel, message.args);
        return this.pages.forEach((page) => void push(page, message.channel, message.args));
      case 'dialog': {
        this.openDialogs.push(message);
        const path = this.dialogAnswers.shift();
        return void (path && this.answerDialog(message.title, path));
      }
      case 'window':
        return void this.openWindow();
    }
  }

  /** After a relaunch the page is there again, as a new window. */
  private async openWindow(): Promise<void> {
    const pages = [...this.pages].filter((page) => !page.isClosed());
    await Promise.all(pages.map((page) => page.goto(this.address)));
    this.opened.resolve();
  }

  /** A window goes with the application, and its session with it. */
  private async closeWindow(): Promise<void> {
    this.opened = Promise.withResolvers();
    this.answers.clear();
    this.pages.forEach((page) => installedHostOf(page) === this || this.pages.delete(page));
    await Promise.all([...this.pages].map(leave));
  }
}

async function leave(page: Page): Promise<void> {
  try {
    await page.evaluate(() => sessionStorage.clear());
    await page.goto('about:blank');
  } catch {
    // The test is over, and has closed the page.
  }
}

function push(page: Page, channel: string, args: unknown[]): Promise<void> {
  const receive = ([name, values]: [string, unknown[]]) => (globalThis as WindowWithMain).receiveFromMain(name, values);
  // A page on its way to another document hears nothing.
  return page.evaluate(receive, [channel, args] as [string, unknown[]]).catch(() => undefined);
}

/** Lets the context's pages be windows of installed applications. */
export async function carryInstalledWindows(context: BrowserContext): Promise<void> {
  await context.exposeBinding('askMain', ({ page }, message: ToMain) => installedHostOf(page)?.ask(message));
  await context.addInitScript(`(() => {
    const renderer = (${createRenderer})((message) => window.askMain(message));
    window.receiveFromMain = renderer.receive;
    ((require, module) => {${preloadScript()}})(() => renderer.electron, {});
    Object.assign(window, renderer.exposed);
  })()`);
  await context.route(WINDOW_ADDRESS, async (route, request) => {
    const page = request.frame().page();
    const url = new URL(request.url());
    // The application's scheme is not registered with "supportFetchAPI".
    const file =
      request.resourceType() === 'fetch' ? undefined : await hosts.get(`${url.origin}/`)?.load(page, url.pathname);
    await (file ? route.fulfill(file) : route.abort());
  });
}
