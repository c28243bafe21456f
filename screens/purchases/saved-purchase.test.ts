/*
 * Runs the purchase list and review stores against the bridge that `useShop` supplies, and checks
 * the bridge's data as well as the stores' own state. `aDraftPurchase` puts a draft there behind a
 * store's back, so it is listed only after a refresh. A removal asks first: the test has to start
 * it, answer the message box and only then await it, because awaiting at once would wait for an
 * answer that nobody gives.
 */
import { openWindow } from '#tests/support/screens';
import { beforeEach, expect, test, vi } from 'vitest';
import { AccessService } from '#screens/shared/access/access-service';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { aDraftPurchase, aProduct, aSupplier } from '#tests/support/catalogue';
import { chooseMode } from '#tests/support/network';
import { useShop } from '#tests/support/shop';
import { PurchaseListStore } from './list/purchase-list-store';
import { PurchaseReviewStore } from './review/purchase-review-store';

const shop = useShop();
beforeEach(() => chooseMode(shop, 'SINGLE'));

// The number is how many purchases remain of the one draft: READ is not enough to delete it, WRITE
// is.
test.each([
  ['READ', 1],
  ['WRITE', 0],
] as const)('deleting a draft with the right %s leaves %i', async (mode, left) => {
  const draft = aDraftPurchase();
  const { accessControl } = shop.bridge;
  const permissions = { 'feature.purchases.manage': mode };
  const role = await accessControl.saveRole({ name: 'Buyer', code: 'BUYER', modules: ['PURCHASES'], permissions });
  const user = await accessControl.saveUser({ name: 'Ravi', username: 'ravi', roleId: role.id, active: true });
  await accessControl.setActiveUser(user.id);
  const window = openWindow(shop.bridge, [PurchaseListStore]);
  // Until the rights are loaded there is no active role, and `AccessService` then allows
  // everything.
  await window.get(AccessService).load();

  const removal = window.get(PurchaseListStore).remove(draft);
  window.get(MessageBoxes).current()?.answer('');
  await removal;

  expect(await shop.bridge.purchases.search()).toHaveLength(left);
});

test('a draft that was deleted elsewhere leaves the list with the refusal to delete it again', async () => {
  const draft = aDraftPurchase();
  const window = openWindow(shop.bridge, [PurchaseListStore]);
  const list = window.get(PurchaseListStore);
  await list.refresh();
  // Goes past the store, whose list still holds the draft from the refresh.
  await shop.bridge.purchases.deleteDraft(draft.id, draft.version);

  const removal = list.remove(draft);
  window.get(MessageBoxes).current()?.answer('');
  await removal;
  expect([list.purchases(), list.feedback.error()]).toEqual([[], 'Purchase not found.']);
});

test('a draft older than the newest 500 purchases is reached from the end of their list', async () => {
  const options = { supplier: aSupplier(), lines: [{ sku: aProduct().sku }] };
  // Dated a year before the 500 others, so the first read leaves out just this one and `showOlder`
  // adds it as number 501.
  const old = aDraftPurchase({ ...options, purchaseDate: '2025-01-01' });
  for (let count = 0; count < 500; count++) {
    aDraftPurchase({ ...options, purchaseDate: '2026-01-01' });
  }
  const list = openWindow(shop.bridge, [PurchaseListStore]).get(PurchaseListStore);

  await list.refresh();
  expect([list.purchases().length, list.hasOlder()]).toEqual([500, true]);
  await list.showOlder();
  expect([list.purchases().length, list.purchases().at(-1)?.id, list.hasOlder()]).toEqual([501, old.id, false]);
});

test('a refused confirmation blocks the next one until the purchase is read again', async () => {
  const draft = aDraftPurchase();
  const review = openWindow(shop.bridge, [PurchaseReviewStore]).get(PurchaseReviewStore);
  const openDetails = vi.fn(async () => undefined);
  await review.loadPurchase(draft.id);
  // Saving moves the stored version on, so the review holds an outdated one.
  await shop.bridge.purchases.save({ ...draft, expectedVersion: draft.version });

  await review.confirmPurchase(openDetails);
  expect(review.feedback()?.code).toBe('VERSION_CONFLICT');
  expect(review.feedbackActionLabel()).toBe('Reload purchase status');
  expect(review.canConfirm()).toBe(false);

  await review.loadPurchase(draft.id);
  await review.confirmPurchase(openDetails);
  expect(review.purchase()?.status).toBe('VERIFIED');
  // One call over both attempts: the refused one opened nothing.
  expect(openDetails).toHaveBeenCalledOnce();
});
