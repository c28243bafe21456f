/*
 * Sends a purchase with very long notes through the bridge and compares what was stored, then asks
 * the registry directly with a text id that nothing was sent for.
 */
import { expect, it } from 'vitest';
import { LONG_REQUEST_CHANNEL } from '#common/bridge/long-texts';
import { useSingleSystem } from '#tests/bridge/single-system';
import { aPurchaseInput } from '#tests/support/catalogue';
import { HandlerRegistry } from './handler-registry.ts';

const shop = useSingleSystem();

it('puts a long text back as it was, and refuses a request whose text is not there', async () => {
  // Every cut falls between the two halves of a character.
  const notes = `₹${'🧵'.repeat(100_000)}`;
  const { id } = await shop.bridge.purchases.save(aPurchaseInput({ notes }));
  expect((await shop.bridge.purchases.getById(id))?.notes === notes).toBe(true);

  const [page = expect.unreachable()] = shop.host.openWindows();
  // No part was ever added under the id 'lost', so taking the texts fails before the save handler
  // is called.
  const args = [['lost'], 'purchases:save', aPurchaseInput({ notes: 'lost' })];
  expect(await HandlerRegistry.getInstance().answer(LONG_REQUEST_CHANNEL, args, page)).toEqual({
    ok: false,
    failure: expect.stringContaining('The request did not arrive whole. Try again.'),
  });
});
