/*
 * Checks the store of the template lists through a window on the shop's bridge. The cases cover
 * how a notice gives way to the next one, how a deletion waits for its confirmation, and where the
 * standard bill appears in its scenario. The lists are loaded first in each case, since the store
 * does not load them by itself.
 */
import { openWindow } from '#tests/support/screens';
import { expect, it, vi } from 'vitest';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { configureReceipts } from '#tests/support/receipts';
import { useShop } from '#tests/support/shop';
import { TemplatesStore } from './templates-store';

const shop = useShop();

it('replaces an earlier notice by a failure, and brings the bills back on a retry', async () => {
  // Only the first call fails. Later ones reach the real list, which makes the second loadAll a
  // successful retry.
  const list = vi.fn(shop.bridge.templates.list).mockRejectedValueOnce(new Error('The template file is busy.'));
  // A copy, so that the failing list does not get into the bridge that the other cases use.
  const bridge = { ...shop.bridge, templates: { ...shop.bridge.templates, list } };
  const store = openWindow(bridge, [TemplatesStore]).get(TemplatesStore);
  await store.loadAll();
  expect(store.feedback.error()).toBe('The template file is busy.');

  await store.loadAll();
  expect(store.feedback.error()).toBe('');
  expect(store.scenarios().filter(({ bills }) => bills.length === 0)).toEqual([]);

  for (const label of store.labelTemplates()) {
    await store.default(label);
    expect(store.feedback.success()).toBe('Default template updated.');
    // The unknown id fails right after a success, so the old success notice has to be gone when
    // the error appears.
    await store.default({ ...label, id: 'gone' });
    expect([store.feedback.success(), store.feedback.error()]).toEqual(['', 'Active template not found.']);
  }
});

it('asks before it deletes a label template', async () => {
  const copy = await shop.bridge.templates.duplicate({ id: 'template-apparel', name: 'Sale Tag' });
  // Only a default template gets the second sentence of the question, which is matched below.
  await shop.bridge.templates.setDefault({ type: 'LABEL', id: copy.id });
  const window = openWindow(shop.bridge, [TemplatesStore]);
  const store = window.get(TemplatesStore);
  await store.loadAll();
  // Looks the label up anew each time, because a deletion replaces the list.
  const saleTag = () => store.labelTemplates().find(({ id }) => id === copy.id);
  // The refusal must come first: it leaves the template in place for the round that deletes it.
  for (const [answer, isLeft] of [
    [null, true],
    ['', false],
  ] as const) {
    const label = saleTag();
    // Not awaited, because the deletion cannot end before the box is answered below.
    const deleting = label && store.deleteLabel(label);
    expect(window.get(MessageBoxes).current()?.message).toMatch(/^Delete Sale Tag\? Labels print with it now/);
    window.get(MessageBoxes).current()?.answer(answer);
    await deleting;
    expect(saleTag() !== undefined).toBe(isLeft);
  }
});

it('still lists the standard bill after the printing configuration has been saved', async () => {
  configureReceipts();
  const store = openWindow(shop.bridge, [TemplatesStore]).get(TemplatesStore);
  await store.loadAll();

  // The first scenario is the standard bill. The supplied template precedes the shop's own.
  expect(store.scenarios()[0]?.bills).toMatchObject([
    { source: 'SYSTEM' },
    { name: 'Standard Template', isDefault: true },
  ]);
});
