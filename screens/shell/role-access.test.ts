import { openWindow } from '#tests/support/screens';
import { describe, expect, test } from 'vitest';
import type { ModuleCode } from '#common/staff/access-codes';
import type { AccessRole, PermissionMap } from '#common/staff/access-store';
import { AccessControlRepository } from '#core/access-control/access-control-repository';
import { EmployeeRepository } from '#core/employees/employee-repository';
import { AccessService } from '#screens/shared/access/access-service';
import { descendantsOf, parentScreenId, PERMISSION_NODES } from '#common/staff/permission-catalogue';
import { useShop } from '#tests/support/shop';
import { hireEmployee } from '#tests/support/staff';
import { firstSettingsRoute, listedSettingsEntries } from './settings/settings-entries';

const shop = useShop();

/** The shop's own access store, with the role of its active user changed as given. */
async function accessOf(role: Partial<AccessRole>): Promise<AccessService> {
  const store = AccessControlRepository.getInstance().getStore();
  const roles = store.roles.map((stored) => ({ ...stored, modules: [], actions: [], permissions: undefined, ...role }));
  const accessControl = { ...shop.bridge.accessControl, get: async () => ({ ...store, roles }) };
  const access = openWindow({ ...shop.bridge, accessControl }).get(AccessService);
  await access.load();
  return access;
}

test('every feature of the catalogue falls back to its own screen', () => {
  expect(PERMISSION_NODES).toHaveLength(89);
  for (const screen of PERMISSION_NODES.filter(({ level }) => level === 'SCREEN')) {
    expect(descendantsOf(screen).filter(({ id }) => parentScreenId(id) !== screen.id)).toEqual([]);
  }
});

test('everything is allowed once no role is active', async () => {
  const access = await accessOf({});
  expect([access.canOpen('/pos'), access.canAction('POS_PAYMENT')]).toEqual([false, false]);

  access.logout();
  expect([access.canOpen('/pos'), access.canAction('POS_PAYMENT')]).toEqual([true, true]);
});

describe('the route guard', () => {
  const readOnly: PermissionMap = { 'module.products': 'READ', 'module.purchases': 'READ' };

  test.each<[string, ModuleCode[], PermissionMap, boolean]>([
    ['/products/p1?tab=stock', [], readOnly, true],
    ['/products/new', [], readOnly, false],
    ['/products/new;x=1', [], readOnly, false],
    ['/products/p1/edit#top', [], readOnly, false],
    ['/products/ai-opening-stock', [], readOnly, false],
    ['/purchases/ai', [], readOnly, false],
    ['/purchases/p1/review', ['PURCHASES'], { 'feature.purchases.verify': 'READ' }, false],
    ['/purchases/p1/review', [], { ...readOnly, 'screen.purchases.list': 'WRITE' }, true],
    ['/pos', ['POS'], { 'module.pos': 'DISABLE', 'screen.pos.billing': 'WRITE' }, false],
    ['/settings/pos', ['SETTINGS'], { 'screen.settings.cloud': 'HIDE' }, true],
    ['/settings/database', ['SETTINGS'], { 'screen.settings.cloud': 'DISABLE' }, false],
    ['/access-denied', [], {}, true],
  ])('%s for %j with %j: %s', async (address, modules, permissions, admitted) => {
    expect((await accessOf({ modules, permissions })).canOpen(address)).toBe(admitted);
  });
});

test.each<[Partial<AccessRole>, boolean]>([
  [{ actions: ['POS_NEW_BILL'] }, true],
  [{ actions: ['POS_NEW_BILL'], permissions: { 'feature.pos.newBill': 'READ' } }, false],
  [{ permissions: { 'feature.pos.newbill': 'WRITE' } }, true],
  [{ permissions: { 'Feature.pos.newBill': 'WRITE' } }, false],
  [{ modules: ['POS'], permissions: { 'screen.pos.billing': 'WRITE' } }, false],
])('a new bill for the role %j: %s', async (role, allowed) => {
  expect((await accessOf(role)).canAction('POS_NEW_BILL')).toBe(allowed);
});

test("at the shop's login, the rights in a module that the role does not list open nothing else of it", async () => {
  const roles = AccessControlRepository.getInstance();
  const permissions: PermissionMap = { 'feature.employees.view': 'READ', 'screen.pos.billing': 'WRITE' };
  const clerk = roles.saveRole({ name: 'Clerk', code: 'CLERK', permissions });
  const ravi = hireEmployee({ roleId: clerk.id });
  const [told] = EmployeeRepository.getInstance().adminSyncProjection();
  roles.setErpSession({ ...ravi, roleCode: 'CLERK', roleName: 'Clerk' }, told?.permissions ?? []);

  const access = openWindow(shop.bridge).get(AccessService);
  await access.load();
  expect([access.canOpen('/pos'), access.canOpen('/employees')]).toEqual([true, true]);
  const seen = PERMISSION_NODES.filter(({ id, module }) => module === 'EMPLOYEES' && access.canFeature(id, module));
  expect(seen.map(({ id }) => id)).toEqual(['module.employees', 'screen.employees.list', 'feature.employees.view']);
  expect(access.canFeature('screen.employees.list', 'EMPLOYEES', true)).toBe(false);
});

test('a role lands on the first module it may use', async () => {
  expect((await accessOf({ modules: ['SALES_HISTORY', 'POS'] })).firstAllowedRoute('/dashboard')).toBe('/pos');
  expect((await accessOf({ modules: ['BARCODE_CENTER'] })).firstAllowedRoute('/dashboard')).toBe('/barcode-center');
  expect((await accessOf({ permissions: { 'module.pos': 'DISABLE' } })).firstAllowedRoute('/pos')).toBe(
    '/access-denied',
  );
});

test('the settings open on the first page the role may see, and list only what it may know of', async () => {
  const access = await accessOf({
    modules: ['SETTINGS'],
    permissions: { 'screen.settings.shop': 'HIDE', 'screen.settings.cloud': 'DISABLE' },
  });

  expect(firstSettingsRoute(access)).toBe('/settings/printing/printers');
  expect(listedSettingsEntries(access, 'identity')).toEqual([]);
  expect(listedSettingsEntries(access, ' CLOUD ')).toMatchObject([{ label: 'Cloud & Sync', enabled: false }]);
});
