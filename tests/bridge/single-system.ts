import { beforeEach } from 'vitest';
import { chooseMode } from '#tests/support/network';
import { useShop } from '#tests/support/shop';
import type { TestShop } from '#tests/support/test-shop';

/** A running shop that is set up as a single system, so that its routes answer. */
export function useSingleSystem(): TestShop {
  const shop = useShop();
  beforeEach(async () => {
    await chooseMode(shop, 'SINGLE');
  });
  return shop;
}
