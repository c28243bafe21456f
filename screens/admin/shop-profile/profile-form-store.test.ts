/*
 * Exercises ProfileFormStore through the shop that useShop provides, and checks stored results by
 * reading them back over the bridge instead of trusting the form. Each test starts in SINGLE mode
 * and gets its store from openScreen, which waits for the first load to settle.
 */
import { openWindow, overtaken } from '#tests/support/screens';
import { beforeEach, expect, test, vi } from 'vitest';
import { aShopProfile } from '#tests/support/catalogue';
import { chooseMode } from '#tests/support/network';
import { useShop } from '#tests/support/shop';
import { ProfileFormStore } from './profile-form-store';

const shop = useShop();
beforeEach(() => chooseMode(shop, 'SINGLE'));

async function openScreen(): Promise<ProfileFormStore> {
  const store = openWindow(shop.bridge, [ProfileFormStore]).get(ProfileFormStore);
  await store.load();
  return store;
}

test('a wrong field stops the save', async () => {
  const { version } = aShopProfile();
  const store = await openScreen();
  // Each text misses by little: the GSTIN has only a leading space too many, and the phone number
  // ends in the letter O, not a zero.
  const wrongTexts = [
    ['shopName', 'M'],
    ['gstin', ' 33ABCDE1234F1Z5'],
    ['pan', 'ABCDE12345'],
    ['phone', '98765 4321O'],
    ['email', 'meera@'],
    ['country', ''],
  ] as const;
  for (const [name, text] of wrongTexts) {
    // Puts the loaded values back, so that only the field of this round is wrong; an earlier wrong
    // text would otherwise go on stopping the save.
    store.reset();
    store.change(name, text);
    await store.save();
    expect([store.isMarkedWrong(name), store.feedback.error()], name).toEqual([
      true,
      'Please correct the highlighted fields before saving.',
    ]);
  }
  // An unchanged version shows that none of the refused saves reached the stored profile.
  expect(await shop.bridge.shopProfile.get()).toMatchObject({ version });
});

test('nothing is saved over a profile that was never read', async () => {
  const { version } = aShopProfile();
  // Only the first read fails, so the read at the end of the test sees the real profile.
  vi.spyOn(shop.bridge.shopProfile, 'get').mockRejectedValueOnce(new Error('Cannot reach Main / Host.'));
  const store = await openScreen();
  store.change('shopName', 'Another Name');

  await store.save();
  expect(store.feedback.error()).toContain('could not be loaded. Reopen this screen');
  expect(await shop.bridge.shopProfile.get()).toMatchObject({ version });
});

test('a save tidies the texts, clears an emptied field and is sent once', async () => {
  const { version } = aShopProfile({ city: 'Madurai', timezone: 'Asia/Dubai' });
  const store = await openScreen();
  store.change('gstin', '33abcde1234f1z5');
  store.change('email', 'Meera@Example.com');
  store.change('city', ' ');
  // Both calls start together; the second has to find the first one busy, so the version rises by
  // one and not by two.
  await Promise.all([store.save(), store.save()]);

  expect(await shop.bridge.shopProfile.get()).toMatchObject({
    gstin: '33ABCDE1234F1Z5',
    email: 'meera@example.com',
    city: null,
    timezone: 'Asia/Dubai',
    version: version + 1,
  });
  expect(store.changed()).toBe(false);
});

test('a slow save keeps the name that another person gave the shop meanwhile', async () => {
  const { shopName } = aShopProfile({ shopName: 'Corner Store' });
  const { shopProfile } = shop.bridge;
  const store = await openScreen();
  // A save sends a shop name it has just read, so a rename after that read would be undone unless
  // the read is repeated.
  const get = overtaken(shopProfile.get, () => shopProfile.save({ shopName: `${shopName} & Sons` }));
  vi.stubGlobal('ormidaDesktop', { ...shop.bridge, shopProfile: { ...shopProfile, get } });
  store.change('city', 'Madurai');
  await store.save();
  expect(await shopProfile.get()).toMatchObject({ shopName: 'Corner Store & Sons', city: 'Madurai' });
});

// 2,097,152 bytes is exactly the limit and still passes; one byte more does not.
test.each([
  ['image/jpeg', 2_097_152, ''],
  ['image/png', 2_097_153, 'The logo must be 2 MB or smaller.'],
  ['image/gif', 10, 'Use a PNG, JPG, or JPEG logo file.'],
])('a logo of type %s and %d bytes', async (type, size, error) => {
  const store = await openScreen();
  await store.chooseLogo(new File([new Uint8Array(size)], 'logo', { type }));
  // An empty error stands for an accepted logo, which must leave the form changed.
  expect([store.feedback.error(), store.changed()]).toEqual([error, !error]);
});
