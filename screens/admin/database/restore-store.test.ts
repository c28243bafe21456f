import { openWindow } from '#tests/support/screens';
import fs from 'node:fs';
import path from 'node:path';
import { expect, test } from 'vitest';
import type { DesktopBridge } from '#common/bridge/desktop-bridge';
import type { RestoreProgress } from '#common/database/maintenance';
import { useShop } from '#tests/support/shop';
import { LocalDatabaseStore } from './local-database-store';
import { RestoreStore } from './restore-store';

const shop = useShop();

async function chooseBackup(overrides: Partial<DesktopBridge['database']> = {}) {
  const file = path.join(shop.folder, 'shop.ormida-backup');
  shop.host.dialogAnswers.push(file, file);
  await shop.bridge.database.createBackup();
  const bridge = { ...shop.bridge, database: { ...shop.bridge.database, ...overrides } };
  const store = openWindow(bridge, [LocalDatabaseStore, RestoreStore]).get(RestoreStore);
  await store.restore();
  return { store, file };
}

test('a backup that was spoiled after it was chosen fails, and the user can return', async () => {
  const { store, file } = await chooseBackup();
  fs.writeFileSync(file, 'not a database');
  await store.beginRestore();
  expect([store.outcome(), store.restoreProgress()?.stage]).toEqual(['FAILED', 'FAILED']);

  await store.returnToOrmida();
  expect(store.restoreProgress()).toBeNull();
});

test('a failed recovery wins over the failure text', async () => {
  const listeners: ((progress: RestoreProgress) => void)[] = [];
  const { store } = await chooseBackup({
    onRestoreProgress: (listener) => {
      listeners.push(listener);
      return () => void listeners.pop();
    },
    restoreBackup: () => {
      listeners[0]?.({ stage: 'RECOVERY_FAILED', progress: 100, message: '', safetyBackupPath: 'safety' });
      return Promise.reject(new Error('The disk is full.'));
    },
  });
  await store.beginRestore();
  expect([store.outcome(), listeners]).toEqual(['RECOVERY_FAILED', []]);
});
