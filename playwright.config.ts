import os from 'node:os';
import { defineConfig } from '@playwright/test';
import { findBrowser } from '#hosts/browser/find-browser';
import { FINGER_MS } from '#tests/support/keyboard';

// The core's processes inherit it, and the pages are given the same.
process.env['TZ'] = 'Asia/Kolkata';
// The workers get a FORCE_COLOR; with both, Node prints a warning into the output that tests read.
delete process.env['NO_COLOR'];

export default defineConfig<{ isInstalled: boolean }>({
  testDir: 'tests/browser',
  fullyParallel: true,
  forbidOnly: true,
  // A test that passes only the second time is reported as flaky.
  retries: process.env['CI'] ? 1 : 0,
  workers: Math.max(1, Math.floor(os.availableParallelism() * 0.6)),
  timeout: 120_000,
  expect: { timeout: 15_000 },
  reporter: 'dot',
  projects: [
    { name: 'browser host' },
    { name: 'installed application', testMatch: ['shop-day.test.ts', 'settings.test.ts'], use: { isInstalled: true } },
  ],
  use: {
    viewport: { width: 1440, height: 900 },
    timezoneId: process.env['TZ'],
    locale: 'en-IN',
    actionTimeout: 15_000,
    screenshot: 'only-on-failure',
    // Each action waits as long as a hand does: the application takes faster keys for a scanner's.
    launchOptions: { executablePath: findBrowser(), slowMo: FINGER_MS },
  },
});
