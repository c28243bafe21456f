import { ShopInfrastructureManager } from '#core/shop-infrastructure/shop-infrastructure-manager';

/** For what cannot be routed, and would seem to succeed on an Additional System while the shop stayed as it was. */
export function refuseOnAdditionalSystem(remedy: string): void {
  if (ShopInfrastructureManager.getInstance().isAdditionalSystem()) {
    throw new Error(`This computer is an Additional System and holds none of the shop's data. ${remedy}`);
  }
}
