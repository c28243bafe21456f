import type { ModuleCode } from '#common/staff/access-codes';
import { moduleForRoute } from './module-routes';

export interface RouteAccess {
  module: ModuleCode;
  screen?: string;
  feature?: string;
  /** The feature must be at "WRITE". */
  write?: boolean;
}

type Rule = [address: RegExp, screen?: string, feature?: string, need?: 'WRITE'];

/** The first rule that matches decides. The AI screens create products and stock, so they stand with the editors. */
const RULES: readonly Rule[] = [
  [/^\/dashboard$/, 'screen.dashboard.overview'],
  [/^\/masters/, 'screen.masters.list', 'feature.masters.manage'],
  [/^\/products\/(new|ai-opening-stock|[^/]+\/edit)$/, 'screen.products.list', 'feature.products.manage', 'WRITE'],
  [/^\/products(\/[^/]+)?$/, 'screen.products.list', 'feature.products.view'],
  [/^\/suppliers\/(new|[^/]+\/edit)$/, 'screen.suppliers.list', 'feature.suppliers.manage', 'WRITE'],
  [/^\/suppliers(\/[^/]+)?$/, 'screen.suppliers.list', 'feature.suppliers.view'],
  [/^\/purchases\/(new|ai|[^/]+\/edit)$/, 'screen.purchases.list', 'feature.purchases.manage', 'WRITE'],
  [/^\/purchases\/[^/]+\/review$/, 'screen.purchases.list', 'feature.purchases.verify', 'WRITE'],
  [/^\/purchases(\/|$)/, 'screen.purchases.list', 'feature.purchases.view'],
  [/^\/barcode-center/, 'screen.barcode.center', 'feature.barcode.view'],
  [/^\/inventory/, 'screen.inventory.list'],
  [/^\/pos/, 'screen.pos.billing'],
  [/^\/sales/, 'screen.sales.history', 'feature.sales.view'],
  [/^\/customers/, 'screen.customers.list'],
  [/^\/expenses/, 'screen.expenses.list'],
  [/^\/employees$/, 'screen.employees.list', 'feature.employees.view'],
  [/^\/reports/],
  [/^\/settings\/users-roles/, 'screen.settings.roles', 'feature.settings.roles', 'WRITE'],
  [/^\/settings\/printing/, 'screen.settings.printing', 'feature.settings.printing'],
  [/^\/settings\/(cloud-sync|database)/, 'screen.settings.cloud', 'feature.settings.cloud'],
  [/^\/settings\/shop-profile/, 'screen.settings.shop'],
  [/^\/settings/],
];

/** What a role needs to open an address; undefined when the address is open to all. */
export function routeAccessMap(address: string): RouteAccess | undefined {
  // The router ignores a fragment and ";name=value" after a segment, so neither may hide a path from its rule.
  const path = address.replace(/[?#].*/, '').replace(/;[^/]*/g, '');
  const module = moduleForRoute(path);
  const rule = RULES.find(([pattern]) => pattern.test(path));
  if (!module || !rule) {
    return undefined;
  }
  const [, screen, feature, need] = rule;
  return { module, screen, feature, write: need === 'WRITE' };
}
