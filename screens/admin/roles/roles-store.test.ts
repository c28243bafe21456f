/*
 * Drives `RolesStore` against a test shop, without any component. Each test opens a fresh store,
 * loads the roles and then edits, saves or resets as the page would. The expected counts depend on
 * the size of the permission catalogue, 89 nodes, and have to follow when nodes are added or
 * removed.
 */
import { openWindow } from '#tests/support/screens';
import { beforeEach, expect, test } from 'vitest';
import { PERMISSION_MODE_COLUMNS, PERMISSION_NODES } from '#common/staff/permission-catalogue';
import { chooseMode } from '#tests/support/network';
import { useShop } from '#tests/support/shop';
import { RolesStore } from './roles-store';

const shop = useShop();

beforeEach(() => chooseMode(shop, 'SINGLE'));

async function openScreen() {
  const store = openWindow(shop.bridge, [RolesStore]).get(RolesStore);
  await store.load();
  // Answers in the order of the catalogue, not in the order of the ids passed in.
  const shown = (...ids: string[]) =>
    PERMISSION_NODES.filter(({ id }) => ids.includes(id)).map((node) => store.mode(node));
  // Counts come in the order READ, WRITE, DISABLE, HIDE.
  const counters = () => PERMISSION_MODE_COLUMNS.map((mode) => store.countMode(mode));
  return { store, shown, counters };
}

test('the administrator opens first, shows write access everywhere and cannot be changed', async () => {
  const { store, counters } = await openScreen();
  store.toggleAllMode('HIDE', true);
  store.resetAllPermissions();
  expect([store.coverage('WRITE'), counters()]).toEqual(['ALL', [0, 89, 0, 0]]);
});

test('a supplied role that is saved unchanged may do what it did before', async () => {
  const { store } = await openScreen();
  // Skips the first role, the administrator, whose draft cannot be changed.
  for (const role of store.roles().slice(1)) {
    store.editRole(role);
    await store.saveRole();
    const saved = store.roles().find(({ id }) => id === role.id);
    // Compared as sets because a save rebuilds both lists in catalogue order.
    expect(new Set(saved?.modules)).toEqual(new Set(role.modules));
    expect(new Set(saved?.actions)).toEqual(new Set(role.actions));
    const mayAddProducts = saved?.permissions?.['feature.products.manage'] === 'WRITE';
    expect(mayAddProducts).toBe(role.modules.includes('PRODUCTS'));
  }
});

test('a mode is shown from the direct parent only, and grants nothing until it is an entry', async () => {
  const { store, shown, counters } = await openScreen();
  store.newRole();
  store.patchRole({
    name: 'Floor & Stock',
    permissions: { 'module.products': 'WRITE', 'screen.pos.billing': 'WRITE', 'MODULE.POS': 'READ' },
  });
  // The list screen takes WRITE from its module. The view feature below it gets HIDE, since its
  // direct parent, the list screen, has no entry of its own. Hold takes WRITE from the billing
  // screen.
  expect(shown('screen.products.list', 'feature.products.view', 'feature.pos.hold')).toEqual([
    'WRITE',
    'HIDE',
    'WRITE',
  ]);
  await store.saveRole();
  // `actions` stays empty although hold is shown at WRITE, because only own entries count. The
  // code is made from the name, as none was typed.
  expect(store.roles().at(-1)).toMatchObject({ code: 'FLOOR_STOCK', modules: ['PRODUCTS'], actions: [] });
  expect(counters()).toEqual([1, 2, 0, 0]);

  store.toggleAllMode('WRITE', false);
  // The 16 nodes shown at WRITE fall back to READ and the other 73 get a HIDE entry. 'MODULE.POS'
  // is no node's id, so its READ entry stays and makes the 17th.
  expect(counters()).toEqual([17, 0, 0, 73]);
  store.resetAllPermissions();
  // A reset replaces the whole map, so the 'MODULE.POS' entry goes as well.
  expect(counters()).toEqual([0, 0, 0, 89]);
});

test('a refused save keeps the draft', async () => {
  const { store } = await openScreen();
  store.newRole();
  store.patchRole({ name: 'Manager', code: 'admin' });
  await store.saveRole();
  expect(store.feedback.error()).toBe('Role code already exists.');
  // The draft keeps the code as typed; only the copy that is sent has it normalized.
  expect(store.roleDraft()).toMatchObject({ name: 'Manager', code: 'admin' });
});

test('a role that is begun while another is being saved does not replace it', async () => {
  const { store } = await openScreen();
  store.newRole();
  store.patchRole({ name: 'Driver' });
  // Not awaited, so that the next role is begun while this save is still pending.
  const saving = store.saveRole();
  store.newRole();
  store.patchRole({ name: 'Tailor' });
  await saving;
  expect(store.roleDraft()).toMatchObject({ name: 'Tailor' });

  await store.saveRole();
  expect(store.roles().slice(-2)).toMatchObject([{ name: 'Driver' }, { name: 'Tailor' }]);
});
