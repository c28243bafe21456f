/*
 * Builds the store that a computer starts with: five system roles and one Admin user, who is
 * active. The lists of actions build on one another, and two of them are also used to top up the
 * roles of a stored file. Each call answers a new store, so its caller may change it freely.
 */
import {
  ACTION_CODES,
  ADMIN_ROLE_CODE,
  DEFAULT_ADMIN_USER_ID,
  MODULE_CODES,
  type ActionCode,
  type ModuleCode,
} from '#common/staff/access-codes';
import type { AccessRole, AccessStore } from '#common/staff/access-store';

const COUNTER_MODULES: ModuleCode[] = ['DASHBOARD', 'POS', 'SALES_HISTORY'];
/**
 * POS_PAYMENT is absent: a billing role makes bills but takes no money.
 */
const BILLING_ACTIONS: ActionCode[] = [
  'POS_NEW_BILL',
  'POS_CUSTOMER',
  'POS_QTY',
  'POS_ADJUSTMENT',
  'POS_EXCHANGE',
  'POS_INVENTORY_CHECK',
  'POS_REPRINT',
  'POS_CANCEL_BILL',
];
export const SHIFT_ACTIONS: ActionCode[] = ['POS_SHIFT_OPEN', 'POS_SHIFT_CLOSE'];
export const CASHIER_ACTIONS: ActionCode[] = [...BILLING_ACTIONS, 'POS_PAYMENT', ...SHIFT_ACTIONS];

const SYSTEM_ROLES: Omit<AccessRole, 'system' | 'createdAt' | 'updatedAt'>[] = [
  {
    id: 'ROLE_ADMIN',
    name: 'Administrator',
    code: ADMIN_ROLE_CODE,
    description: 'Full access to Ormida ERP.',
    modules: [...MODULE_CODES],
    actions: [...ACTION_CODES],
  },
  {
    id: 'ROLE_BILLING',
    name: 'Billing',
    code: 'BILLING',
    description: 'Creates pending bills without collecting payment.',
    modules: COUNTER_MODULES,
    actions: BILLING_ACTIONS,
  },
  {
    id: 'ROLE_CASHIER',
    name: 'Cashier',
    code: 'CASHIER',
    description: 'Scans pending bills and collects payment.',
    modules: COUNTER_MODULES,
    actions: CASHIER_ACTIONS,
  },
  {
    id: 'ROLE_CASHIER_BILLING',
    name: 'Cashier & Billing',
    code: 'CASHIER_BILLING',
    description: 'Creates bills and collects payment directly in one POS flow.',
    modules: COUNTER_MODULES,
    actions: CASHIER_ACTIONS,
  },
  {
    id: 'ROLE_INVENTORY',
    name: 'Inventory Staff',
    code: 'INVENTORY',
    description: 'Products, barcode and inventory operations.',
    modules: ['DASHBOARD', 'PRODUCTS', 'BARCODE_CENTER', 'INVENTORY'],
    actions: ['POS_INVENTORY_CHECK'],
  },
];

export function defaultAccessStore(): AccessStore {
  // One reading of the clock gives every time in the store the same value.
  const now = Date.now();
  const times = { createdAt: now, updatedAt: now };
  // The clone matters because roles share the lists above: without it, actions pushed into the
  // CASHIER role by a repair would also appear in CASHIER_BILLING and in the constant.
  return {
    formatVersion: 1,
    activeUserId: DEFAULT_ADMIN_USER_ID,
    roles: SYSTEM_ROLES.map((role) => ({ ...structuredClone(role), system: true, ...times })),
    users: [
      { id: DEFAULT_ADMIN_USER_ID, name: 'Admin', username: 'admin', roleId: 'ROLE_ADMIN', active: true, ...times },
    ],
    updatedAt: now,
    cloudSync: { status: 'LOCAL', lastAttemptAt: null, message: null },
  };
}
