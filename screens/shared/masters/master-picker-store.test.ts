import { openWindow } from '#tests/support/screens';
import { runInInjectionContext } from '@angular/core';
import { expect, test } from 'vitest';
import type { DesktopBridge } from '#common/bridge/desktop-bridge';
import type { Master } from '#common/catalogue/master';
import { MasterRepository } from '#core/masters/master-repository';
import { aMaster } from '#tests/support/catalogue';
import { useShop } from '#tests/support/shop';
import { MasterPickerStore } from './master-picker-store';

const shop = useShop();

/** Answers a function that opens one more size picker in the same window. */
function sizePickers() {
  const masters: DesktopBridge['masters'] = {
    ...shop.bridge.masters,
    search: async (input) => MasterRepository.getInstance().search(input),
    create: async (input) => MasterRepository.getInstance().create(input),
  };
  const window = openWindow({ ...shop.bridge, masters });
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
