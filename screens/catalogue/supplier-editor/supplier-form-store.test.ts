import { openWindow } from '#tests/support/screens';
import { expect, test, vi } from 'vitest';
import { chooseMode } from '#tests/support/network';
import { useShop } from '#tests/support/shop';
import { SupplierFormStore } from './supplier-form-store';

const shop = useShop();

test('a new supplier who is saved again after a lost answer keeps what others have added', async () => {
  await chooseMode(shop, 'SINGLE');
  const { suppliers } = shop.bridge;
  const create = vi.fn(suppliers.create).mockImplementationOnce(async (input) => {
    const { id, version } = await suppliers.create(input);
    await suppliers.update(id, { phone: '98450' }, version);
    throw new Error('Main / Host request timed out.');
  });
  const window = openWindow({ ...shop.bridge, suppliers: { ...suppliers, create } }, [SupplierFormStore]);
  const store = window.get(SupplierFormStore);
  store.form.patch({ supplierName: 'Loom Mills', openingBalance: 50_000 });
  expect(await store.save()).toBeUndefined();

  store.form.set('openingBalance', 5000);
  expect(await store.save()).toMatchObject({ supplierName: 'Loom Mills', phone: '98450', openingBalance: 5000 });
});
