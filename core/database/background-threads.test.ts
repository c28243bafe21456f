import { expect, it } from 'vitest';
import { useSingleSystem } from '#tests/bridge/single-system';
import { aStockedProduct } from '#tests/support/catalogue';
import { aSale, rowOf } from '#tests/support/sales';
import { backgroundThreads } from './background-threads.ts';

const shop = useSingleSystem();

const onHand = async () => (await shop.bridge.inventory.getStockSummary()).map((row) => row.quantityOnHand);

it('reads what was written just before, with more reads at once than there are threads', async () => {
  const { items } = aStockedProduct({ quantity: 3 });
  for (const [sold, item] of items.entries()) {
    aSale([rowOf([item])]);
    expect(await Promise.all([onHand(), onHand(), onHand()])).toEqual(Array(3).fill([2 - sold]));
  }
});

it('fails the one request whose thread is killed', async () => {
  aStockedProduct({ quantity: 3 });
  // A thread that has yet to start cannot have answered already.
  await Promise.all([...backgroundThreads.threads].map(({ worker }) => worker.terminate()));
  const doomed = onHand();
  backgroundThreads.threads.forEach(({ worker }) => void worker.terminate());

  await expect(doomed).rejects.toThrow('The work stopped before it was finished. Try again.');
  expect(await onHand()).toEqual([3]);
});
