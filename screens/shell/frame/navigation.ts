import type { ModuleCode } from '#common/staff/access-codes';

interface NavigationEntry {
  label: string;
  icon: string;
  module: ModuleCode;
  /** Only a label: the shell binds no key. */
  shortcut?: string;
}

export const NAVIGATION: readonly { label: string; entries: readonly NavigationEntry[] }[] = [
  { label: 'Overview', entries: [{ label: 'Dashboard', icon: 'house', module: 'DASHBOARD' }] },
  {
    label: 'Catalog',
    entries: [
      { label: 'Masters', icon: 'list-ul', module: 'MASTERS' },
      { label: 'Products', icon: 'box-seam', module: 'PRODUCTS' },
    ],
  },
  {
    label: 'Procurement',
    entries: [
      { label: 'Suppliers', icon: 'truck', module: 'SUPPLIERS' },
      { label: 'Purchases', icon: 'cart3', module: 'PURCHASES' },
    ],
  },
  {
    label: 'Stock',
    entries: [
      { label: 'Barcode Center', icon: 'upc-scan', module: 'BARCODE_CENTER' },
      { label: 'Inventory', icon: 'boxes', module: 'INVENTORY' },
    ],
  },
  {
    label: 'Sales',
    entries: [
      { label: 'POS Billing', icon: 'receipt', module: 'POS', shortcut: 'F1' },
      { label: 'Sales History', icon: 'file-earmark-text', module: 'SALES_HISTORY' },
      { label: 'Customers', icon: 'people', module: 'CUSTOMERS' },
    ],
  },
  {
    label: 'Operations',
    entries: [
      { label: 'Expenses', icon: 'wallet2', module: 'EXPENSES' },
      { label: 'Employees', icon: 'person-vcard', module: 'EMPLOYEES' },
    ],
  },
  { label: 'Insights', entries: [{ label: 'Reports', icon: 'bar-chart', module: 'REPORTS' }] },
  { label: 'System', entries: [{ label: 'Settings', icon: 'gear', module: 'SETTINGS' }] },
];
