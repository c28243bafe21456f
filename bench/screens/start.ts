import type { Browser, Page } from '@playwright/test';
import { Computer } from '#tests/support/computer';
import { OWNER } from '#tests/support/sign-in';
import type { Figure } from '../figure.ts';
import { timeOnce } from '../timing.ts';

const STARTS = 5;

/** The browser runs already, but has nothing cached: how long it takes to open is not ours to change. */
export async function measureStart(browser: Browser, folder: string): Promise<Figure> {
  const samples: number[] = [];
  for (let start = 0; start < STARTS; start += 1) {
    const computer = new Computer({}, folder);
    await using page = await browser.newPage();
    try {
      samples.push(await timeOnce(() => openLogin(computer, page)));
    } finally {
      await computer.stop();
    }
  }
  return { name: 'From process start to the login screen', samples, targets: [{ under: 2000 }] };
}

async function openLogin(computer: Computer, page: Page): Promise<void> {
  await computer.start();
  await page.goto(computer.address, { waitUntil: 'commit' });
  // Asked at every frame, where a locator would wait ever longer between its looks.
  await page.waitForFunction(
    (name) => [...document.querySelectorAll('button')].some((button) => button.textContent.includes(name)),
    OWNER.name,
  );
}
