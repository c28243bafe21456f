/*
 * Searches, saves and settles purchases. Deleting a draft or changing a status takes the expected
 * version, while `save` takes everything in its input.
 */
import type { FinalPurchaseStatus, Purchase, PurchaseSaveInput, PurchaseSearchInput } from '#common/purchases/purchase';

export interface PurchasesApi {
  search(input?: PurchaseSearchInput): Purchase[];
  getById(id: string): Purchase | null;
  save(input: PurchaseSaveInput): Purchase;
  deleteDraft(id: string, expectedVersion: number): void;
  changeStatus(id: string, status: FinalPurchaseStatus, expectedVersion: number): Purchase;
}
