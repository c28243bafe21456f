/*
 * Checks that sealed secrets outlive a restart of the core, and that a damaged key file is left as
 * it is.
 */
import fs from 'node:fs';
import { expect, it } from 'vitest';
import { useShop } from '#tests/support/shop';
import { userDataPath } from './platform.ts';
import { SecretStore } from './secret-store.ts';

const shop = useShop();

it('reads a secret after a restart and refuses an altered one', async () => {
  const sealed = SecretStore.getInstance().encrypt('hunter2 ₹');
  expect(sealed.includes('hunter2')).toBe(false);
  await shop.restart();

  expect(SecretStore.getInstance().decrypt(sealed)).toBe('hunter2 ₹');
  // Without its last byte the ciphertext no longer matches its GCM tag, so decipher.final()
  // raises.
  expect(() => SecretStore.getInstance().decrypt(sealed.subarray(0, -1))).toThrow();
});

it('never replaces a key that it cannot read', async () => {
  SecretStore.getInstance().encrypt('anything');
  const keyPath = userDataPath('configuration', 'secret-store.key');
  // Read as base64 these seven letters give 5 bytes instead of 32, which counts as a damaged key.
  fs.writeFileSync(keyPath, 'damaged');
  await shop.restart();

  expect(SecretStore.getInstance().isAvailable()).toBe(false);
  expect(() => SecretStore.getInstance().encrypt('more')).toThrow('is damaged');
  expect(fs.readFileSync(keyPath, 'utf8')).toBe('damaged');
});
