import { openWindow } from '#tests/support/screens';
import { runInInjectionContext } from '@angular/core';
import { beforeEach, expect, test } from 'vitest';
import type { Master } from '#common/catalogue/master';
import { aMaster } from '#tests/support/catalogue';
import { chooseMode } from '#tests/support/network';
import { useShop } from '#tests/support/shop';
import { MasterPickerStore } from './master-picker-store';

const shop = useShop();

beforeEach(() => chooseMode(shop, 'SINGLE'));

/** Answers a function that opens one more size picker in the same window. */
function sizePickers() {
  const window = openWindow(shop.bridge);
  return async () => {
    const chosen: Master[] = [];
    const picker = runInInjectionContext(
      window,
      () =>
        new MasterPickerStore({
          masterType: () => 'SIZE',
          chosenId: () => undefined,
          chosen: (master) => chosen.push(master),
        }),
    );
    await picker.refresh();
    return { picker, chosen };
  };
}

test('a typed name is created once, and the next picker offers it as recent', async () => {
  const openPicker = sizePickers();
  const { picker, chosen } = await openPicker();

  picker.type(' Jumbo, ');
  await Promise.all([picker.commitText(), picker.commitText()]);

  expect(chosen).toMatchObject([{ name: 'Jumbo', shortName: 'Jumbo' }]);
  expect(picker.status()?.text).toBe('Size “Jumbo” created');
  expect((await openPicker()).picker.recentItems()).toEqual(chosen);
});

test.each([
  { isActive: true, status: 'Jumbo selected' },
  { isActive: false, status: 'Unable to create size' },
])('a name that was taken since the list was loaded: $status', async ({ isActive, status }) => {
  const { picker, chosen } = await sizePickers()();
  const taken = aMaster('SIZE', 'Jumbo', { isActive });

  picker.type('jumbo');
  await picker.commitText();

  expect(picker.status()?.text).toBe(status);
  expect(chosen).toEqual(isActive ? [taken] : []);
});

test('the exact name comes first, then names that begin with the text', async () => {
  ['A Kid', 'Kids', 'Kid'].forEach((name) => aMaster('SIZE', name));
  const { picker } = await sizePickers()();

  picker.type('kid');

  expect(picker.suggestions().map(({ name }) => name)).toEqual(['Kid', 'Kids', 'A Kid']);
  expect(picker.offersCreation()).toBe(false);
});
