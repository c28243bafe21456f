/**
 * Lists the modules, actions and permission modes as constant arrays and derives the union types
 * from them, so an entry added to an array widens its type too. The functions translate between a
 * module, its slug in permission ids and the actions that belong to it.
 */
export const MODULE_CODES = [
  'DASHBOARD',
  'MASTERS',
  'PRODUCTS',
  'SUPPLIERS',
  'PURCHASES',
  'BARCODE_CENTER',
  'INVENTORY',
  'POS',
  'SALES_HISTORY',
  'CUSTOMERS',
  'EXPENSES',
  'EMPLOYEES',
  'REPORTS',
  'SETTINGS',
] as const;
export type ModuleCode = (typeof MODULE_CODES)[number];

export const ACTION_CODES = [
  'POS_NEW_BILL',
  'POS_CUSTOMER',
  'POS_HOLD',
  'POS_QTY',
  'POS_ADJUSTMENT',
  'POS_EXCHANGE',
  'POS_PAYMENT',
  'POS_INVENTORY_CHECK',
  'POS_REPRINT',
  'POS_CANCEL_BILL',
  'POS_CASH_MOVEMENT',
  'POS_SHIFT_OPEN',
  'POS_SHIFT_CLOSE',
  'SALES_EXPORT',
  'SALES_REPRINT',
  'SALES_EXCHANGE',
  'SETTINGS_MANAGE_USERS',
  'SETTINGS_MANAGE_ROLES',
  'SETTINGS_MANAGE_PRINTING',
  'SETTINGS_MANAGE_CLOUD',
] as const;
export type ActionCode = (typeof ACTION_CODES)[number];

export const PERMISSION_MODES = ['HIDE', 'DISABLE', 'READ', 'WRITE'] as const;
export type PermissionMode = (typeof PERMISSION_MODES)[number];

export const ADMIN_ROLE_CODE = 'ADMIN';
export const DEFAULT_ADMIN_USER_ID = 'USER_ADMIN';

/**
 * Holds just the slugs that differ from the lower-case module code.
 */
const SHORTENED_SLUGS: Partial<Record<ModuleCode, string>> = {
  BARCODE_CENTER: 'barcode',
  SALES_HISTORY: 'sales',
};

/** How a module is spelled inside permission ids such as "screen.sales.history". */
export function moduleSlug(module: ModuleCode): string {
  return SHORTENED_SLUGS[module] ?? module.toLowerCase();
}

/**
 * Reverses `moduleSlug` with an exact, case-sensitive match: "sales" gives SALES_HISTORY, but
 * "sales_history" gives undefined.
 */
export function moduleOfSlug(slug: string | undefined): ModuleCode | undefined {
  return MODULE_CODES.find((module) => moduleSlug(module) === slug);
}

export function moduleOfAction(action: string): ModuleCode {
  if (action.startsWith('POS_')) {
    return 'POS';
  }
  // Whatever has neither prefix counts as SETTINGS, even an unknown action.
  return action.startsWith('SALES_') ? 'SALES_HISTORY' : 'SETTINGS';
}

/** "Cashier & Billing" gives "CASHIER_BILLING". Letters of every script count, with their vowel signs. */
export function normalizedRoleCode(text: string): string {
  // Trimming comes first, or outer spaces would turn into underscores.
  return text
    .trim()
    .toUpperCase()
    .replace(/[^\p{L}\p{M}\p{N}_]+/gu, '_');
}
