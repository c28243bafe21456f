import type { Locator, Page } from '@playwright/test';

export function menuLink(page: Page, route: string): Locator {
  return page.locator(`app-shell nav a[href="#${route}"]`).first();
}

/**
 * The time from the click or keystroke that `act` makes to the end of the first frame in which each selector finds
 * something. It is taken in the page, so the way from the benchmark to the browser does not count.
 */
export async function timePaints(page: Page, act: () => Promise<unknown>, selectors: string[]): Promise<number[]> {
  await using watch = await page.evaluateHandle(watchForPaints, selectors);
  await act();
  return await watch.evaluate(({ times }) => times);
}

export async function timePaint(page: Page, act: () => Promise<unknown>, selector = 'body'): Promise<number> {
  const [time = NaN] = await timePaints(page, act, [selector]);
  return time;
}

/** Types each text into the emptied field, and answers the time of every keystroke. */
export async function timeTyping(field: Locator, texts: readonly string[]): Promise<number[]> {
  const page = field.page();
  const samples: number[] = [];
  for (const text of texts) {
    await field.selectText();
    for (const character of text) {
      samples.push(await timePaint(page, () => page.keyboard.type(character)));
    }
  }
  return samples;
}

/** Runs in the page. */
function watchForPaints(selectors: string[]) {
  const PATIENCE_MS = 60_000;
  const first = (...types: string[]) =>
    new Promise<Event>((resolve) =>
      types.forEach((type) => addEventListener(type, resolve, { capture: true, once: true })),
    );
  const begun = first('keydown', 'click');
  const acted = first('input', 'click');

  async function timeUntilPainted(selector: string): Promise<number> {
    const [{ timeStamp }] = await Promise.all([begun, acted]);
    do {
      await new Promise(requestAnimationFrame);
      if (performance.now() - timeStamp > PATIENCE_MS) {
        throw new Error(`Nothing showed at "${selector}".`);
      }
    } while (!document.querySelector(selector));

    // A message that is posted while a frame is prepared arrives once that frame has been painted.
    const { port1, port2 } = new MessageChannel();
    port1.postMessage(null);
    await new Promise((resolve) => (port2.onmessage = resolve));
    return performance.now() - timeStamp;
  }

  return { times: Promise.all(selectors.map(timeUntilPainted)) };
}
