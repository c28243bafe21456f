import { openWindow } from '#tests/support/screens';
import { expect, test, vi } from 'vitest';
import type { SyncStatus } from '#common/sync/sync-status';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { aMaster } from '#tests/support/catalogue';
import { useCloud } from '#tests/support/cloud';
import { chooseMode, connectionTo } from '#tests/support/network';
import { useShop } from '#tests/support/shop';
import { CloudSyncStore } from './cloud-sync-store';
import { ConnectionForm, type SystemMode } from './connection-form';
import { modeQuestion } from './mode-question';
import { syncOutcome } from './sync-outcome';

const cloud = useCloud();
const shop = useShop();

async function openScreen(): Promise<CloudSyncStore> {
  cloud.enrolRunningShop();
  await chooseMode(shop, 'SINGLE');
  await vi.waitUntil(async () => !(await shop.bridge.cloudSync.getStatus()).running, { timeout: 20_000 });
  const store = openWindow(shop.bridge, [CloudSyncStore]).get(CloudSyncStore);
  await store.load();
  return store;
}

test('a sync reports only what it did', async () => {
  const progress = { phase: 'COMPLETE', uploaded: 0, downloaded: 0, applied: 0 } as const;
  const before: SyncStatus = {
    ...(await shop.bridge.cloudSync.getStatus()),
    cloud: 'ONLINE',
    pendingChanges: 5,
    progress,
  };
  const outcomes: [changes: Partial<SyncStatus>, message: string, isWarning?: true][] = [
    [
      { pendingChanges: 2, progress: { ...progress, downloaded: 4 } },
      'Cloud sync completed. 3 queued change(s) uploaded. 4 cloud change(s) downloaded.',
    ],
    [{ pendingChanges: 0, failedChanges: 5 }, 'Cloud sync completed. 5 change(s) could not be uploaded.', true],
    [
      { unappliedChanges: { count: 2, problems: [] } },
      'Cloud sync completed. 2 cloud change(s) could not be applied.',
      true,
    ],
    [{ pendingChanges: 7 }, 'Cloud sync completed.'],
    [{ running: true }, 'A cloud sync is already running.'],
    [
      { cloud: 'OFFLINE', unreachable: true, lastPushAt: 1000 },
      'Cloud unavailable. Your local data is safe. Upload completed, but download did not finish.',
      true,
    ],
  ];
  for (const [changes, message, isWarning = false] of outcomes) {
    expect(syncOutcome(before, { ...before, ...changes }, 1000)).toEqual({ message, isWarning });
  }
});

test('with the cloud down, an earlier upload is not passed off as a new one', async () => {
  const store = await openScreen();
  aMaster('COLOR', 'Navy');
  await store.syncNow();
  expect(store.sync()).toMatchObject({ cloud: 'ONLINE', pendingChanges: 0, lastPushAt: expect.any(Number) });

  await cloud.stop();
  aMaster('COLOR', 'Maroon');
  await store.syncNow();
  expect([store.feedback.warning(), store.feedback.success()]).toEqual([
    'Cloud unavailable. Your local data is safe.',
    '',
  ]);
  expect(store.sync()?.pendingChanges).toBe(1);
});

test('a service that answers with a refusal is not called unavailable', async () => {
  const store = await openScreen();
  cloud.database.exec(`UPDATE devices SET token_hash = 'replaced'`);
  await store.syncNow();
  expect(store.feedback.warning()).toMatch(/^Cloud sync did not finish\. .* This computer is not enrolled/);
});

test('a refused mode change keeps the form, the generated key and the running mode', async () => {
  const store = await openScreen();
  store.computerModeChanged('HOST');
  store.form.hubPort.set(null);
  await store.saveMultiSystem();

  expect(store.feedback.error()).toContain('1024');
  expect(store.modeFeedback.error()).toBe(store.feedback.error());
  expect(store.form.connectionKey()).toMatch(/^[0-9a-f]{32}$/);
  expect([store.form.hasPendingModeChanges(), store.sync()?.operationMode]).toEqual([true, 'SINGLE_TERMINAL']);
});

test.each<[SystemMode, SystemMode, string, RegExp]>([
  ['SINGLE_TERMINAL', 'HOST', 'new', /^$/],
  ['HOST', 'HOST', ' key ', /^$/],
  ['CLIENT', 'CLIENT', 'key', /^$/],
  ['CLIENT', 'SINGLE_TERMINAL', 'key', /clash with the real ones and be lost.*key will be discarded/],
  ['CLIENT', 'HOST', 'key', /clash with the real ones and be lost\..*a factory reset first.* Apply/],
  ['CLIENT', 'CLIENT', 'new', /^The connection key will be replaced\. Apply/],
  ['HOST', 'HOST', 'new', /key will be replaced\. Every Additional System stops/],
  ['HOST', 'SINGLE_TERMINAL', 'key', /key will be discarded\. Every Additional System stops/],
])('going from %s to %s with the key "%s" asks %s', (from, to, key, question) => {
  const settingOf = (mode: SystemMode, connectionKey: string) => {
    const form = new ConnectionForm();
    form.chooseMode(mode);
    form.connectionKey.set(connectionKey);
    return form.toRequest();
  };
  expect(modeQuestion(settingOf(from, 'key'), settingOf(to, key))).toMatch(question);
});

test('a declined question leaves the mode and the key as they are', async () => {
  await chooseMode(shop, 'HOST');
  const before = await connectionTo(shop);
  const window = openWindow(shop.bridge, [CloudSyncStore]);
  const store = window.get(CloudSyncStore);
  await store.load();
  store.computerModeChanged('SINGLE_TERMINAL');

  const saving = store.saveMultiSystem();
  (await vi.waitUntil(window.get(MessageBoxes).current)).answer(null);
  await saving;

  expect(await connectionTo(shop)).toEqual(before);
  expect([store.form.systemMode(), store.form.connectionKey()]).toEqual(['HOST', before.connectionKey]);
});
