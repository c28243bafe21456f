import { expect, test } from 'vitest';
import { aShopProfile } from '#tests/support/catalogue';
import { expectRefusal } from '#tests/support/refusals';
import { useShop } from '#tests/support/shop';
import { ShopProfileRepository } from './shop-profile-repository.ts';

useShop();

const activeProfile = () => ShopProfileRepository.getInstance().getActiveProfile();

test('the first save fills in defaults and later saves change only what they name', () => {
  expect(activeProfile()).toBeNull();
  const created = aShopProfile({ gstin: ' 29abcde1234f1z5 ', email: 'Shop@Example.com', phone: '98450' });
  expect(created).toMatchObject({
    gstin: '29ABCDE1234F1Z5',
    email: 'shop@example.com',
    city: null,
    country: 'India',
    currencyCode: 'INR',
    timezone: 'Asia/Kolkata',
    financialYearStartMonth: 4,
  });

  aShopProfile({ phone: '', currencyCode: 'usd' });
  expect(activeProfile()).toEqual({
    ...created,
    phone: null,
    currencyCode: 'USD',
    version: 2,
    updatedAt: expect.any(Number),
  });
});

test('a bad save changes nothing', () => {
  const { id } = aShopProfile();
  expectRefusal(() => aShopProfile({ shopName: ' ' }), 'A required text value cannot be empty.');
  expectRefusal(() => aShopProfile({ country: ' ' }), `Failed to update SHOP_PROFILE "${id}".`);
  for (const financialYearStartMonth of [0, 13, 4.5]) {
    expectRefusal(
      () => aShopProfile({ financialYearStartMonth }),
      'Financial year start month must be between 1 and 12.',
    );
  }
});

test('after the profile is switched off, the next save starts a new one', () => {
  aShopProfile({ city: 'Mysuru', isActive: false });
  expect(activeProfile()).toBeNull();
  expect(aShopProfile()).toMatchObject({ city: null, version: 1 });
});
