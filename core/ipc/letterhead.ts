import type { ShopProfile } from '#common/shop-profile';
import { ShopInfrastructureManager } from '#core/shop-infrastructure/shop-infrastructure-manager';

/** The Main / Host's profile, for what an Additional System prints. Without `shop` this computer's own is taken. */
export async function letterhead(): Promise<{ shop?: ShopProfile | null }> {
  const infrastructure = ShopInfrastructureManager.getInstance();
  if (!infrastructure.isAdditionalSystem()) {
    return {};
  }
  return { shop: await infrastructure.shopProfileRoute('get', {}).catch(() => undefined) };
}
