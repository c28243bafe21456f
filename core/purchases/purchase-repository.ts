import type { FinalPurchaseStatus, Purchase, PurchaseSaveInput, PurchaseSearchInput } from '#common/purchases/purchase';
import { singleInstance } from '#core/platform/single-instance';
import { readOtherStockPrices } from './other-stock-prices.ts';
import { deleteDraft, savePurchase } from './purchase-draft.ts';
import { findPurchase, requirePurchase, searchPurchases } from './purchase-reads.ts';
import { changeStatus } from './purchase-status.ts';

/** Supplier bills, from draft to received stock. They keep their own history instead of audit entries. */
export class PurchaseRepository {
  static getInstance(): PurchaseRepository {
    return singleInstance(PurchaseRepository);
  }

  search(input: PurchaseSearchInput = {}): Purchase[] {
    return searchPurchases(input);
  }

  getById(id: string): Purchase | null {
    const purchase = findPurchase(id);
    return purchase?.status === 'DRAFT' ? { ...purchase, otherStockPrices: readOtherStockPrices(id) } : purchase;
  }

  requireById(id: string): Purchase {
    return requirePurchase(id);
  }

  /** Creates a purchase or rewrites a draft. It never receives stock or touches the supplier's ledger. */
  save(input: PurchaseSaveInput): Purchase {
    return savePurchase(input);
  }

  deleteDraft(id: string, expectedVersion: number): void {
    deleteDraft(id, expectedVersion);
  }

  /** Ends a draft for good. Verifying receives its stock and posts it to the supplier's ledger. */
  changeStatus(id: string, status: FinalPurchaseStatus, expectedVersion: number): Purchase {
    return changeStatus(id, status, expectedVersion);
  }
}
