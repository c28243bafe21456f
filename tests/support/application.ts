import { test as base, expect, type Page } from '@playwright/test';
import type { DesktopBridge } from '#common/bridge/desktop-bridge';
import { Computer } from './computer.ts';
import { carryInstalledWindows, InstalledHost, installedHostOf } from './electron/installed-host.ts';

export { expect };

/** The page's global, for functions that a test runs in the page. */
export type WithBridge = typeof globalThis & { ormidaDesktop: DesktopBridge };

/** The browser reports each attempt to reach a core that is restarting. */
const RECONNECT_ATTEMPT = /^WebSocket connection to .* failed/;

interface Fixtures {
  /** Whether the computers run the installed application, and not the browser host. */
  isInstalled: boolean;
  /** Settings of `computer`: `test.use({ settings: { … } })`. */
  settings: NodeJS.ProcessEnv;
  /** A fresh, running installation. Open it with `page.goto(computer.address)`. */
  computer: Computer;
  /** A further installation, not yet started, that is cleared away after the test. */
  newComputer: (settings?: NodeJS.ProcessEnv) => Computer;
  /** Any console error or uncaught failure fails the test, unless a pattern added here matches it. */
  expectedErrors: RegExp[];
}

export const test = base.extend<Fixtures>({
  isInstalled: [false, { option: true }],
  settings: [{}, { option: true }],

  newComputer: async ({ settings: shared, isInstalled, context }, use) => {
    if (isInstalled) {
      await carryInstalledWindows(context);
    }
    const computers: Computer[] = [];
    await use((settings) => {
      const computer = new Computer(
        { ...shared, ...settings },
        undefined,
        isInstalled ? new InstalledHost() : undefined,
      );
      computers.push(computer);
      return computer;
    });
    await Promise.all(computers.map((computer) => computer.discard()));
  },

  computer: async ({ newComputer }, use) => use(await newComputer().start()),

  expectedErrors: [
    // It names `newComputer` so that it has stopped listening when the computers are cleared away.
    async ({ context, newComputer: _newComputer }, use) => {
      const expected = [RECONNECT_ATTEMPT];
      const errors: string[] = [];
      context.on('console', (message) => message.type() === 'error' && errors.push(message.text()));
      context.on('weberror', (failure) => errors.push(String(failure.error().stack)));
      await use(expected);
      expect(errors.filter((error) => !expected.some((pattern) => pattern.test(error)))).toEqual([]);
    },
    { auto: true },
  ],
});

/** Answers the host's file or folder dialog with a full path. */
export async function answerFileDialog(page: Page, title: string | RegExp, fullPath: string): Promise<void> {
  const installedHost = installedHostOf(page);
  if (installedHost) {
    return expect.poll(() => installedHost.answerDialog(title, fullPath)).toBe(true);
  }
  const nameField = page.getByRole('dialog', { name: title }).getByLabel(/^(File|Folder) name/);
  await nameField.fill(fullPath);
  await nameField.press('Enter');
}
