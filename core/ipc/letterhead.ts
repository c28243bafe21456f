import { z } from 'zod';
import { parseJson } from '#common/plain-values';
import type { ShopProfile } from '#common/shop-profile';
import { log } from '#core/logging/log';
import { readTextIfPresent, writeJsonAtomically } from '#core/platform/atomic-file';
import { userDataPath } from '#core/platform/platform';
import { thisComputer } from '#core/pos/this-computer';
import { ShopInfrastructureManager } from '#core/shop-infrastructure/shop-infrastructure-manager';

const keptShape = z.object({ shopId: z.nullable(z.string()), profile: z.custom<ShopProfile>() });

/**
 * The Main / Host's profile, for what an Additional System prints. While that gives no answer, it is the one that was
 * read last. Without `shop` this computer's own is taken.
 */
export async function letterhead(): Promise<{ shop?: ShopProfile | null }> {
  if (!ShopInfrastructureManager.getInstance().isAdditionalSystem()) {
    return {};
  }
  return { shop: await readShopProfile().catch(keptProfile) };
}

export async function readShopProfile(): Promise<ShopProfile | null> {
  const infrastructure = ShopInfrastructureManager.getInstance();
  const profile = await infrastructure.shopProfileRoute('get', {});
  if (profile && infrastructure.isAdditionalSystem()) {
    keep(profile);
  }
  return profile;
}

/** Never fails: a receipt is worth more than its next one's letterhead. */
function keep(profile: ShopProfile): void {
  try {
    writeJsonAtomically(keptPath(), { shopId: thisComputer().shopId, profile });
  } catch (failure) {
    log.warn('[POS] The shop profile of the Main / Host could not be kept.', failure);
  }
}

function keptProfile(): ShopProfile | undefined {
  const kept = keptShape.safeParse(parseJson(readTextIfPresent(keptPath()))).data;
  return kept?.shopId === thisComputer().shopId ? kept?.profile : undefined;
}

function keptPath(): string {
  return userDataPath('configuration', 'host-shop-profile.json');
}
