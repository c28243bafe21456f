/*
 * Loads a purchase by its id or throws, so callers never handle a null.
 */
import type { Purchase } from '#common/purchases/purchase';
import type { PurchaseClient } from '#screens/shared/clients/purchase-client';

/** The purchase that a route names. */
export async function requirePurchase(client: PurchaseClient, id: string | null): Promise<Purchase> {
  // An empty string counts as missing too, and nothing is fetched.
  if (!id) {
    throw new Error('Purchase ID is missing.');
  }
  const purchase = await client.getById(id);
  if (!purchase) {
    throw new Error('Purchase not found.');
  }
  return purchase;
}
