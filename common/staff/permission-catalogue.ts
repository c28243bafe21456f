/*
 * Builds the tree of modules, screens and features that a role can be granted, and answers
 * questions about permission ids from it. The tree is flattened once into a list, and from that
 * list come two lookup tables: one finds the screen of a feature by the start of its id, the other
 * the action of an id. These constants are computed while the module loads, each from the one
 * before, so their order matters. An entry added to the catalogue reaches both tables without
 * further work.
 */
import { type ActionCode, type ModuleCode, moduleSlug, type PermissionMode } from './access-codes.ts';

/**
 * A feature has no children, and a screen may have none either, as "screen.customers.list" does.
 * `module` is the same throughout a branch.
 */
export interface PermissionNode {
  id: string;
  label: string;
  level: 'MODULE' | 'SCREEN' | 'FEATURE';
  module: ModuleCode;
  /** The action that a feature grants. */
  action?: ActionCode;
  children: readonly PermissionNode[];
}

/**
 * A node that still waits for its module. Screens and features are written inside the `moduleNode`
 * call that supplies it, so the catalogue names each module once.
 */
type NodeOfModule = (module: ModuleCode) => PermissionNode;

/**
 * `action` stays undefined for a feature that grants no action code, such as
 * "feature.masters.view".
 */
function feature(id: string, label: string, action?: ActionCode): NodeOfModule {
  return (module) => ({ id, label, level: 'FEATURE', module, action, children: [] });
}

/**
 * Hands the module on to its features when it receives it, so nothing below a screen can end up
 * under another module.
 */
function screen(id: string, label: string, features: NodeOfModule[] = []): NodeOfModule {
  return (module) => ({ id, label, level: 'SCREEN', module, children: features.map((node) => node(module)) });
}

function moduleNode(module: ModuleCode, label: string, screens: NodeOfModule[]): PermissionNode {
  // This call resolves the whole branch: each screen gets the module here and passes it down.
  const children = screens.map((node) => node(module));
  // The slug shortens some ids: SALES_HISTORY gives "module.sales". Screen and feature ids are
  // written out in full in the catalogue, so a new one has to repeat the slug itself.
  return { id: `module.${moduleSlug(module)}`, label, level: 'MODULE', module, children };
}

/** Everything a role can be granted. The ids are stored in roles, so they never change. */
export const PERMISSION_CATALOGUE: readonly PermissionNode[] = [
  moduleNode('DASHBOARD', 'Dashboard', [screen('screen.dashboard.overview', 'Dashboard Overview')]),
  moduleNode('MASTERS', 'Masters', [
    screen('screen.masters.list', 'Master Data', [
      feature('feature.masters.view', 'View masters'),
      feature('feature.masters.manage', 'Add / Edit / Delete'),
    ]),
  ]),
  moduleNode('PRODUCTS', 'Products', [
    screen('screen.products.list', 'Product List', [
      feature('feature.products.search', 'Search / Barcode Search'),
      feature('feature.products.view', 'View Product'),
      feature('feature.products.manage', 'Add / Edit Product'),
      feature('feature.products.delete', 'Delete Product'),
    ]),
  ]),
  moduleNode('SUPPLIERS', 'Suppliers', [
    screen('screen.suppliers.list', 'Supplier List', [
      feature('feature.suppliers.view', 'View Supplier'),
      feature('feature.suppliers.manage', 'Add / Edit Supplier'),
      feature('feature.suppliers.payment', 'Supplier Payment'),
    ]),
  ]),
  moduleNode('PURCHASES', 'Purchases', [
    screen('screen.purchases.list', 'Purchase List', [
      feature('feature.purchases.view', 'View Purchase'),
      feature('feature.purchases.manage', 'New / Edit Purchase'),
      feature('feature.purchases.verify', 'Verify Purchase'),
    ]),
  ]),
  moduleNode('BARCODE_CENTER', 'Barcode Center', [
    screen('screen.barcode.center', 'Barcode Center', [
      feature('feature.barcode.view', 'View / Search'),
      feature('feature.barcode.print', 'Print / Reprint Labels'),
    ]),
  ]),
  moduleNode('INVENTORY', 'Inventory', [
    screen('screen.inventory.list', 'Inventory List', [
      feature('feature.inventory.search', 'Search / Barcode Search'),
      feature('feature.inventory.view', 'View Item'),
      feature('feature.inventory.adjust', 'Stock Adjustment'),
      feature('feature.inventory.edit', 'Edit Physical Item'),
      feature('feature.inventory.delete', 'Delete Physical Item'),
    ]),
    screen('screen.inventory.history', 'Stock History', [
      feature('feature.inventory.history.view', 'View History'),
      feature('feature.inventory.history.export', 'Export History'),
    ]),
  ]),
  moduleNode('POS', 'POS / Billing', [
    screen('screen.pos.billing', 'POS Billing', [
      feature('feature.pos.newBill', 'New Bill', 'POS_NEW_BILL'),
      feature('feature.pos.customer', 'Customer', 'POS_CUSTOMER'),
      feature('feature.pos.hold', 'Hold / Resume', 'POS_HOLD'),
      feature('feature.pos.qty', 'Change Quantity', 'POS_QTY'),
      feature('feature.pos.adjustment', 'Discount / Adjustment', 'POS_ADJUSTMENT'),
      feature('feature.pos.exchange', 'Exchange / Return', 'POS_EXCHANGE'),
      feature('feature.pos.payment', 'Payment', 'POS_PAYMENT'),
      feature('feature.pos.inventoryCheck', 'Inventory Check', 'POS_INVENTORY_CHECK'),
      feature('feature.pos.reprint', 'Reprint Bill', 'POS_REPRINT'),
      feature('feature.pos.cancel', 'Cancel Bill', 'POS_CANCEL_BILL'),
      feature('feature.pos.cashMovement', 'Cash Movement', 'POS_CASH_MOVEMENT'),
      feature('feature.pos.shiftOpen', 'Start Cash Shift', 'POS_SHIFT_OPEN'),
      feature('feature.pos.shiftClose', 'Close Cash Shift', 'POS_SHIFT_CLOSE'),
    ]),
  ]),
  moduleNode('SALES_HISTORY', 'Sales', [
    screen('screen.sales.history', 'Sales History', [
      feature('feature.sales.view', 'View Bill / Details'),
      feature('feature.sales.export', 'Export Sales', 'SALES_EXPORT'),
      feature('feature.sales.reprint', 'Reprint Historical Bill', 'SALES_REPRINT'),
      feature('feature.sales.exchange', 'Exchange from History', 'SALES_EXCHANGE'),
    ]),
  ]),
  moduleNode('CUSTOMERS', 'Customers', [screen('screen.customers.list', 'Customer List')]),
  moduleNode('EXPENSES', 'Expenses', [screen('screen.expenses.list', 'Expense List')]),
  moduleNode('EMPLOYEES', 'Employees', [
    screen('screen.employees.list', 'Employee List', [
      feature('feature.employees.view', 'View Employees'),
      feature('feature.employees.manage', 'Add / Edit Employees'),
      feature('feature.employees.role', 'Role Assignment'),
    ]),
    screen('screen.employees.attendance', 'Attendance', [
      feature('feature.employees.attendance.view', 'View Attendance'),
      feature('feature.employees.attendance.manage', 'Daily In / Out & Status'),
    ]),
    screen('screen.employees.leave', 'Leave', [
      feature('feature.employees.leave.view', 'View Leave'),
      feature('feature.employees.leave.manage', 'Approve / Manage Leave'),
    ]),
    screen('screen.employees.salary', 'Salary', [
      feature('feature.employees.salary.view', 'View Salary'),
      feature('feature.employees.salary.pay', 'Calculate / Pay Salary'),
    ]),
    screen('screen.employees.finance', 'Advance / Loan', [
      feature('feature.employees.finance.view', 'View Advance / Loan'),
      feature('feature.employees.finance.manage', 'Add / Recover Advance / Loan'),
    ]),
  ]),
  moduleNode('REPORTS', 'Reports', [
    screen('screen.reports.sales', 'Sales Reports'),
    screen('screen.reports.inventory', 'Inventory Reports'),
  ]),
  moduleNode('SETTINGS', 'Settings', [
    screen('screen.settings.shop', 'Shop Profile'),
    screen('screen.settings.printing', 'Printing & Documents', [
      feature('feature.settings.printing', 'Manage Printing', 'SETTINGS_MANAGE_PRINTING'),
    ]),
    screen('screen.settings.roles', 'Roles & Permissions', [
      feature('feature.settings.roles', 'Manage Roles', 'SETTINGS_MANAGE_ROLES'),
    ]),
    screen('screen.settings.cloud', 'Cloud & Sync', [
      feature('feature.settings.cloud', 'Manage Cloud & Sync', 'SETTINGS_MANAGE_CLOUD'),
    ]),
  ]),
];

/** The modes in the order of the roles editor's columns. */
export const PERMISSION_MODE_COLUMNS: readonly PermissionMode[] = ['READ', 'WRITE', 'DISABLE', 'HIDE'];

/**
 * Leaves out the node itself, and gives an empty list for a node without children. For the MASTERS
 * module it gives "screen.masters.list", then "feature.masters.view" and "feature.masters.manage".
 */
export function descendantsOf(node: PermissionNode): PermissionNode[] {
  return node.children.flatMap((child) => [child, ...descendantsOf(child)]);
}

/** Depth first, each node before its children. */
export const PERMISSION_NODES: readonly PermissionNode[] = PERMISSION_CATALOGUE.flatMap((node) => [
  node,
  ...descendantsOf(node),
]);

/** "feature.pos." for the features of the till; a feature named after its screen stands for itself. */
function featurePrefix(screenId: string, featureId: string): string {
  // The last dot separates the feature's own name from its group: in "feature.pos.hold" the name
  // part is ".hold" and the group "feature.pos.".
  const nameStart = featureId.lastIndexOf('.');
  // The name keeps its dot in the comparison, so it has to match the whole last part of the screen
  // id. "feature.settings.roles" under "screen.settings.roles" keeps its full id. Cut to
  // "feature.settings.", the printing, roles and cloud screens would share one prefix, and the
  // first of them would claim the features of all three.
  return screenId.endsWith(featureId.slice(nameStart)) ? featureId : featureId.slice(0, nameStart + 1);
}

/** Longest first, so that "feature.inventory.history." is tried before "feature.inventory.". */
const FEATURE_PREFIXES = PERMISSION_NODES.filter((node) => node.level === 'SCREEN')
  .flatMap(({ id, children }) => children.map((child) => ({ screenId: id, prefix: featurePrefix(id, child.id) })))
  .sort((first, second) => second.prefix.length - first.prefix.length);

/**
 * Keys are in lower case because ids such as "feature.pos.newBill" contain capitals. Modules,
 * screens and features without an action are entered too, with undefined as their value.
 */
const ACTIONS = new Map(PERMISSION_NODES.map((node) => [node.id.toLowerCase(), node.action]));

/**
 * Goes by prefix, so a feature id that is not in the catalogue can still find its screen: any id
 * that starts with "feature.pos." gives "screen.pos.billing". The result is undefined where no
 * prefix fits, as for "feature.customers.view", since the customer screen has no features to take
 * a prefix from. Unlike `actionForPermissionId`, it is case-sensitive.
 */
export function parentScreenId(featureId: string): string | undefined {
  // The first match wins, which is right only because of the sorting:
  // "feature.inventory.history.export" also starts with "feature.inventory.", the prefix of the
  // inventory list.
  return FEATURE_PREFIXES.find(({ prefix }) => featureId.startsWith(prefix))?.screenId;
}

/**
 * Ignores case: "FEATURE.POS.NEWBILL" gives POS_NEW_BILL. Undefined can mean an unknown id or a
 * known one without an action, so it can't serve to test whether an id exists.
 */
export function actionForPermissionId(id: string): ActionCode | undefined {
  return ACTIONS.get(id.toLowerCase());
}
