import fs from 'node:fs';
import { afterEach, beforeEach, vi } from 'vitest';
import { isDatabaseOpen } from '#core/database/connection';
import { checkInvariants } from './invariants.ts';
import { temporaryFolder } from './temporary-folder.ts';
import { TestShop } from './test-shop.ts';

interface ShopOptions {
  /** Off only for tests whose fixtures are partial or broken on purpose. */
  invariants?: boolean;
}

/** Gives each test of a file a fresh, running shop, and checks its money and stock afterwards. */
export function useShop({ invariants = true }: ShopOptions = {}): TestShop {
  const shop = new TestShop();
  let folder = '';

  beforeEach(async () => {
    folder = temporaryFolder();
    if ((await shop.start(folder)) !== 'RUNNING') {
      throw new Error(shop.host.errorBoxes.join('\n'));
    }
  });

  afterEach(async () => {
    vi.useRealTimers();
    try {
      if (invariants && isDatabaseOpen()) {
        checkInvariants();
      }
    } finally {
      await shop.stop();
      fs.rmSync(folder, { recursive: true, force: true });
    }
  });

  return shop;
}
