import { openWindow } from '#tests/support/screens';
import { expect, test, vi } from 'vitest';
import { DEFAULT_POS_SETTINGS } from '#common/sales/pos-settings';
import { DEFAULT_POS_SHORTCUTS } from '#common/sales/pos-shortcuts';
import { useShop } from '#tests/support/shop';
import { PosShortcutsStore } from './pos-shortcuts-store';

const shop = useShop();
const STORED = { ...DEFAULT_POS_SETTINGS, showExpectedCash: true };

async function openShortcuts(): Promise<PosShortcutsStore> {
  await shop.bridge.pos.saveSettings(STORED);
  const store = openWindow(shop.bridge, [PosShortcutsStore]).get(PosShortcutsStore);
  await store.load();
  return store;
}

test('a taken key changes places with the old one, and the other settings are saved as they were', async () => {
  const store = await openShortcuts();
  store.beginRecording('PAYMENT');
  store.captureShortcut('Enter');
  expect([store.recording(), store.feedback.error()]).toEqual(['PAYMENT', 'Use a function key from F1 to F12.']);
  store.captureShortcut('f2');
  await store.save();

  const shortcuts = { ...DEFAULT_POS_SHORTCUTS, PAYMENT: 'F2', NEW_BILL: 'F8' };
  expect(await shop.bridge.pos.getSettings()).toEqual({ ...STORED, shortcuts });

  store.resetDefaults();
  await store.save();
  expect(await shop.bridge.pos.getSettings()).toEqual(STORED);
});

test('two windows that change different keys both keep them', async () => {
  const [first, second] = [await openShortcuts(), await openShortcuts()];
  for (const [store, action, key] of [
    [first, 'REPRINT', 'F1'],
    [second, 'CUSTOMER', 'F1'],
  ] as const) {
    store.beginRecording(action);
    store.captureShortcut(key);
    expect(store.isUnsaved()).toBe(true);
    await store.save();
    expect(store.isUnsaved()).toBe(false);
  }
  const { shortcuts } = await shop.bridge.pos.getSettings();
  expect(shortcuts).toEqual({ ...DEFAULT_POS_SHORTCUTS, CUSTOMER: 'F1', REPRINT: 'F3', SCAN: 'F10' });
});

test('after a failed load the defaults cannot be saved over the stored settings', async () => {
  vi.spyOn(shop.bridge.pos, 'getSettings').mockRejectedValueOnce(new Error(''));
  const store = await openShortcuts();
  await store.save();

  expect(store.feedback.error()).toBe('Unable to load shortcut settings.');
  expect(await shop.bridge.pos.getSettings()).toEqual(STORED);
});
