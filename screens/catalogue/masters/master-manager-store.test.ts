/*
 * Runs the manager and the counts against a shop's bridge, with real masters stored behind it. The
 * tests follow the limits of list and count, a save repeated after its answer was lost, and the
 * tidying of a color.
 */
import { openWindow } from '#tests/support/screens';
import { expect, test, vi } from 'vitest';
import { MasterRepository } from '#core/masters/master-repository';
import { aMaster } from '#tests/support/catalogue';
import { chooseMode } from '#tests/support/network';
import { useShop } from '#tests/support/shop';
import { MasterCounts } from './master-counts';
import { MasterManagerStore } from './master-manager-store';

const shop = useShop();

test('a list that ends before the last master says so', async () => {
  await chooseMode(shop, 'SINGLE');
  // 500 masters fill the count's limit of 500 and go beyond the list's limit of 250.
  for (let number = 1; number <= 500; number++) {
    MasterRepository.getInstance().createMaster({ masterType: 'COLOR', name: `Shade ${number}` });
  }
  const window = openWindow(shop.bridge, [MasterCounts, MasterManagerStore]);
  const [manager, counts] = [window.get(MasterManagerStore), window.get(MasterCounts)];
  expect(counts.of('COLOR')).toBe('—');
  await Promise.all([manager.openManager('COLOR'), counts.loadCounts()]);
  expect([manager.moreExist(), counts.of('COLOR'), counts.of('EXPENSE_TYPE')]).toEqual([true, '500+', '10']);

  await manager.openManager('EXPENSE_TYPE');
  // The 10 expense types counted above stay under the list's limit.
  expect(manager.moreExist()).toBe(false);
});

test('a new master that is saved again after a lost answer keeps what others have added', async () => {
  await chooseMode(shop, 'SINGLE');
  const { masters } = shop.bridge;
  // The first call does store the master, lets a second writer add a description, and only then
  // fails as if the answer had been lost. Later calls reach the real create.
  const create = vi.fn(masters.create).mockImplementationOnce(async (input) => {
    const { id, version } = await masters.create(input);
    await masters.update(id, { description: 'Sarees' }, version);
    throw new Error('Main / Host request timed out.');
  });
  const window = openWindow({ ...shop.bridge, masters: { ...masters, create } }, [MasterCounts, MasterManagerStore]);
  const manager = window.get(MasterManagerStore);
  await manager.openManager('BRAND');
  manager.startCreate('Zari');
  await manager.save();
  // The name changes between the two saves, so the second must bring the new name and still keep
  // the stored description, without making a second brand.
  manager.form.set('name', 'Zari House');
  await manager.save();
  expect(manager.items()).toMatchObject([{ name: 'Zari House', description: 'Sarees' }]);
});

test('a color is checked, tidied and counted, under the search that the last type left', async () => {
  await chooseMode(shop, 'SINGLE');
  aMaster('COLOR', 'Brick Red', { displayOrder: 5 });
  aMaster('COLOR', 'Teal', { displayOrder: 40 });
  const window = openWindow(shop.bridge, [MasterCounts, MasterManagerStore]);
  const manager = window.get(MasterManagerStore);
  await manager.openManager('SIZE');
  manager.handleSearch(' red ');
  await manager.openManager('COLOR');

  manager.startCreate(manager.searchQuery());
  // The search text was kept across the change of type and is trimmed for the name. It lists Brick
  // Red but not Teal, so the next order is 5 + 1 = 6 and not 41.
  expect(manager.form.values()).toMatchObject({ name: 'red', displayOrder: 6 });
  // Three digits are too few for the color check, so the save stops before anything is sent.
  manager.form.set('colorHex', '#abc');
  await manager.save();
  expect(manager.feedback.error()).toBe('Please correct the highlighted fields before saving.');

  // Each value is changed on the way: the color to capitals, 2.7 to 2, and the short name to null
  // because colors have none.
  manager.form.patch({ colorHex: '#a1b2c3', displayOrder: 2.7, shortName: 'R' });
  await manager.save();
  expect(manager.feedback.success()).toBe('Color saved successfully.');
  expect(await shop.bridge.masters.search({ masterType: 'COLOR', limit: 1 })).toMatchObject([
    { name: 'red', colorHex: '#A1B2C3', displayOrder: 2, shortName: null },
  ]);
  // The save does not wait for the counts, so the test has to. The three are Brick Red, Teal and
  // red.
  await vi.waitFor(() => expect(window.get(MasterCounts).of('COLOR')).toBe('3'));
});
