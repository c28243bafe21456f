/*
 * Reads and saves the shop's profile, which may be null when read.
 */
import type { ShopProfile, ShopProfileInput } from '#common/shop-profile';

export interface ShopProfileApi {
  get(): ShopProfile | null;
  save(input: ShopProfileInput): ShopProfile;
}
