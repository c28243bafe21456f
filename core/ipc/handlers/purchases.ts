/*
 * Registers the 'purchases' requests, which go out through dataRoute of the shared
 * ShopInfrastructureManager. Reads return the route's result directly, while the three writes pass
 * through thenSync, which adds the sync follow-up when this computer holds the data.
 */
import { requiredText } from '#core/repositories/field-rules';
import { ShopInfrastructureManager } from '#core/shop-infrastructure/shop-infrastructure-manager';
import { requireVersion } from '../argument-checks.ts';
import { afterLocalChange } from '../follow-ups.ts';
import { HandlerRegistry } from '../handler-registry.ts';

const purchaseId = (id: string) => requiredText(id, 'Purchase ID');

/**
 * Both arguments are checked while the request is being built, so a bad id or version throws
 * before any write starts.
 */
function versioned(id: string, version: number): { id: string; expectedVersion: number } {
  return { id: purchaseId(id), expectedVersion: requireVersion(version, 'Valid purchase version is required.') };
}

export function registerPurchaseIpcHandlers(): void {
  const shop = ShopInfrastructureManager.getInstance();

  /** After a routed write the Main / Host requests the sync itself. */
  function thenSync<Result>(write: Promise<Result>): Promise<Result> {
    // The write is already under way when it arrives here; only what follows it depends on the
    // computer's mode.
    return shop.isAdditionalSystem() ? write : afterLocalChange(write, '[Purchase] Sync deferred.');
  }

  HandlerRegistry.getInstance().handleGroup('purchases', {
    search: (input) => shop.dataRoute('purchases', 'search', { input: input ?? {} }),
    getById: (id) => shop.dataRoute('purchases', 'get-by-id', { id: purchaseId(id) }),
    save: (input) => thenSync(shop.dataRoute('purchases', 'save', { input })),
    deleteDraft: (id, version) => thenSync(shop.dataRoute('purchases', 'delete-draft', versioned(id, version))),
    changeStatus(id, status, version) {
      // Any status but these two, such as 'DRAFT', is refused before the id and version are looked
      // at.
      if (status !== 'VERIFIED' && status !== 'CANCELLED') {
        throw new Error('Invalid purchase status.');
      }
      return thenSync(shop.dataRoute('purchases', 'change-status', { ...versioned(id, version), status }));
    },
  });
}
