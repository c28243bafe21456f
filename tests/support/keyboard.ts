// The application tells a scanner from fingers by its pace, so a test says which of the two it plays.
import type { Locator, Page } from '@playwright/test';

/** From one key to the next. What comes faster is a scanner's. */
export const FINGER_MS = 60;

export async function pressKeys({ keyboard }: Page, ...keys: string[]): Promise<void> {
  for (const key of keys) {
    await keyboard.press(key, { delay: FINGER_MS });
  }
}

/** Types a name over what the field holds, and presses Enter. */
export async function enterByHand(field: Locator, name: string): Promise<void> {
  await field.selectText();
  await field.pressSequentially(name, { delay: FINGER_MS });
  await pressKeys(field.page(), 'Enter');
}

/**
 * Sends the keys without waiting for the page and with a scanner's times on them, however loaded the machine is. The
 * scanner may halt for a moment after its second character.
 */
export async function scan(page: Page, text: string, { autoRepeat = false, halt = 0 } = {}): Promise<void> {
  const browser = await page.context().newCDPSession(page);
  const start = Date.now();
  const presses = [...text].flatMap((character, position) => {
    const key =
      character === '\n'
        ? { key: 'Enter', windowsVirtualKeyCode: 13, text: '\r' }
        : { key: character, text: character };
    const event = {
      ...key,
      timestamp: (start + position + (position < 2 ? 0 : halt)) / 1000,
      autoRepeat: autoRepeat && position > 0 && character !== '\n',
    };
    return (['keyDown', 'keyUp'] as const).map((type) => browser.send('Input.dispatchKeyEvent', { ...event, type }));
  });
  await Promise.all(presses);
  await browser.detach();
  await page.waitForTimeout(FINGER_MS);
}
