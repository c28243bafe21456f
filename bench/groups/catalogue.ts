/*
 * Times two catalogue operations inside one core: product searches for each kind of search text,
 * and the verification of large draft purchases. Both call the repositories directly, with no
 * bridge or screen between.
 */
import { ProductRepository } from '#core/products/product-repository';
import { PurchaseRepository } from '#core/purchases/purchase-repository';
import { aDraftPurchase, aProduct } from '#tests/support/catalogue';
import { inTurn } from '../dice.ts';
import type { Figure, Measure } from '../figure.ts';
import { withCore } from '../running-core.ts';
import { SEARCH_TEXTS } from '../shops/vocabulary.ts';
import { timeEach } from '../timing.ts';

export const measure: Measure = (folder) =>
  withCore(folder, async () => [...(await searches()), await purchaseVerification()]);

async function searches(): Promise<Figure[]> {
  const figures: Figure[] = [];
  for (const [kind, texts] of Object.entries(SEARCH_TEXTS)) {
    // With 60 runs and a shorter list, the texts come round again from the start.
    const samples = await timeEach(
      60,
      (run) => inTurn(texts, run),
      (query) => ProductRepository.getInstance().search({ query, limit: 500 }),
    );
    figures.push({ name: `Product search, ${kind} text`, samples, bare: 'read', targets: [{ under: 50 }] });
  }
  return figures;
}

async function purchaseVerification(): Promise<Figure> {
  // Each run verifies a new draft, whose id and version the first callback hands on. 50 lines of
  // 20 pieces make the 1,000 units in the figure's name.
  const samples = await timeEach(
    10,
    () => aDraftPurchase({ lines: Array.from({ length: 50 }, () => ({ sku: aProduct().sku, quantity: 20 })) }),
    ({ id, version }) => PurchaseRepository.getInstance().changeStatus(id, 'VERIFIED', version),
  );
  return { name: 'Verifying a purchase of 1,000 units', samples, bare: 'transaction', targets: [{ under: 400 }] };
}
