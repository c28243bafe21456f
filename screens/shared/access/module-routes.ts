/*
 * Maps modules to address prefixes and looks a module up by address.
 */
import { MODULE_CODES, type ModuleCode } from '#common/staff/access-codes';

/** The address under which each module's screens lie. */
export const MODULE_ROUTES: Record<ModuleCode, string> = {
  DASHBOARD: '/dashboard',
  MASTERS: '/masters',
  PRODUCTS: '/products',
  SUPPLIERS: '/suppliers',
  PURCHASES: '/purchases',
  BARCODE_CENTER: '/barcode-center',
  INVENTORY: '/inventory',
  POS: '/pos',
  SALES_HISTORY: '/sales',
  CUSTOMERS: '/customers',
  EXPENSES: '/expenses',
  EMPLOYEES: '/employees',
  REPORTS: '/reports',
  SETTINGS: '/settings',
};

export function moduleForRoute(address: string): ModuleCode | undefined {
  // '/purchases/12/edit' gives PURCHASES, '/login' gives undefined. No prefix begins with another,
  // so the order of the codes does not matter.
  return MODULE_CODES.find((module) => address.startsWith(MODULE_ROUTES[module]));
}
