/*
 * Registers reading and saving of the shop profile; the read is shared with the letterhead code,
 * which also keeps a copy on an Additional System.
 */
import { requiredText } from '#core/repositories/field-rules';
import { ShopInfrastructureManager } from '#core/shop-infrastructure/shop-infrastructure-manager';
import { requireRecord } from '../argument-checks.ts';
import { HandlerRegistry } from '../handler-registry.ts';
import { readShopProfile } from '../letterhead.ts';

export function registerShopProfileIpcHandlers(): void {
  const shop = ShopInfrastructureManager.getInstance();

  HandlerRegistry.getInstance().handleGroup('shopProfile', {
    get: readShopProfile,
    save(input) {
      // Must come first, since the next line reads a member of input.
      requireRecord(input, 'Invalid shop profile input.');
      requiredText(input.shopName, 'Shop name');
      return shop.shopProfileRoute('save', { input });
    },
  });
}
