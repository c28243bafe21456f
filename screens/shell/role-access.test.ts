import { openWindow } from '#tests/support/screens';
import { describe, expect, test } from 'vitest';
import type { ModuleCode } from '#common/staff/access-codes';
import type { AccessRole, PermissionMap } from '#common/staff/access-store';
import { AccessControlRepository } from '#core/access-control/access-control-repository';
import { EmployeeRepository } from '#core/employees/employee-repository';
import { AccessService } from '#screens/shared/access/access-service';
import { descendantsOf, parentScreenId, PERMISSION_NODES } from '#screens/shared/access/permission-catalogue';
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

test("the shop's login gives an employee the same rights as this computer's own", async () => {
  const roles = AccessControlRepository.getInstance();
  const employees = EmployeeRepository.getInstance();
  const rights = async () => {
    const access = openWindow(shop.bridge).get(AccessService);
    await access.load();
    return PERMISSION_NODES.filter(({ id, module }) => access.canFeature(id, module, true)).map(({ id }) => id);
  };
  const permissions: PermissionMap = { 'feature.employees.view': 'READ', 'screen.sales.history': 'WRITE' };
  const clerk = roles.saveRole({ name: 'Clerk', code: 'CLERK', modules: ['POS'], permissions });
  const ravi = hireEmployee({ roleId: clerk.id });
  employees.verifyPin(ravi.id, '1357');
  const ownRights = await rights();

  const [told] = employees.adminSyncProjection();
  roles.setErpSession({ ...ravi, roleCode: 'CLERK', roleName: 'Clerk' }, told?.permissions ?? []);
  expect(await rights()).toEqual(ownRights);
});

test('a role lands on the first module it may use', async () => {
  expect((await accessOf({ modules: ['SALES_HISTORY', 'POS'] })).firstAllowedRoute('/dashboard')).toBe('/pos');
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
