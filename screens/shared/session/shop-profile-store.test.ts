import { openWindow } from '#tests/support/screens';
import { expect, test, vi } from 'vitest';
import type { LocalEvent } from '#common/network/local-event';
import { aShopProfile } from '#tests/support/catalogue';
import { chooseMode } from '#tests/support/network';
import { useShop } from '#tests/support/shop';
import { ShopProfileStore } from './shop-profile-store';

const shop = useShop();

test('a counter that was opened before the Main / Host reads the profile when that answers', async () => {
  await chooseMode(shop, 'SINGLE');
  const { shopProfile, pos } = shop.bridge;
  aShopProfile({ shopName: 'Meera Textiles' });
  const get = vi.fn(shopProfile.get).mockRejectedValueOnce(new Error('Cannot reach Main / Host.'));
  const listeners = new Set<(event: LocalEvent) => void>();
  const onSalesEvent: typeof pos.onSalesEvent = (listener) => {
    listeners.add(listener);
    return () => listeners.delete(listener);
  };
  const bridge = { ...shop.bridge, shopProfile: { ...shopProfile, get }, pos: { ...pos, onSalesEvent } };
  const profile = openWindow(bridge).get(ShopProfileStore);
  await expect(profile.initialize()).rejects.toThrow('Cannot reach');

  const origin = { eventId: '', shopId: '', sourceDeviceId: '', entityType: '', entityId: '*', payload: {} };
  const event = { ...origin, eventType: 'HUB_RECONNECTED', version: 0, sequence: 0, occurredAt: 0 };
  listeners.forEach((hear) => hear(event));
  await expect.poll(profile.shopName).toBe('Meera Textiles');
});
