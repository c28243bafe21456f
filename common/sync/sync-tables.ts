export interface SyncTable {
  name: string;
  /** A write counter or a time. Of two copies of a row, the one with the higher value is the newer. */
  versionColumn: string;
  /** A pulled change never alters or deletes a row that exists. */
  immutable?: true;
  /** Every change of a row that exists travels as a "CREATE". */
  pushedAsCreate?: true;
}

export const UNSUPPORTED_TABLE_MESSAGE = 'Unsupported synchronized entity type.';

const APPEND_ONLY = { immutable: true, pushedAsCreate: true } as const;

/** Every table that travels, each after the tables it refers to. */
export const BUSINESS_SYNC_TABLES: readonly SyncTable[] = [
  { name: 'masters', versionColumn: 'updated_at' },
  { name: 'products', versionColumn: 'updated_at' },
  { name: 'product_skus', versionColumn: 'updated_at' },
  { name: 'suppliers', versionColumn: 'updated_at' },
  { name: 'purchases', versionColumn: 'updated_at' },
  { name: 'purchase_items', versionColumn: 'updated_at' },
  { name: 'purchase_expenses', versionColumn: 'updated_at' },
  { name: 'inventory_stock_movements', versionColumn: 'created_at', ...APPEND_ONLY },
  { name: 'shop_profiles', versionColumn: 'updated_at' },
  { name: 'sales_invoices', versionColumn: 'version' },
  { name: 'sales_invoice_items', versionColumn: 'created_at', ...APPEND_ONLY },
  { name: 'sales_payments', versionColumn: 'version', pushedAsCreate: true },
  { name: 'sales_stock_reservations', versionColumn: 'version' },
  { name: 'sales_deliveries', versionColumn: 'version', ...APPEND_ONLY },
  { name: 'sales_events', versionColumn: 'occurred_at', ...APPEND_ONLY },
  { name: 'exchanges', versionColumn: 'version' },
  { name: 'exchange_items', versionColumn: 'created_at', ...APPEND_ONLY },
  { name: 'exchange_credits', versionColumn: 'version' },
  { name: 'pos_cash_sessions', versionColumn: 'version' },
  { name: 'pos_cash_movements', versionColumn: 'created_at', ...APPEND_ONLY },
  { name: 'expenses', versionColumn: 'version' },
  { name: 'finance_transactions', versionColumn: 'version' },
];

export function findSyncTable(name: unknown): SyncTable | undefined {
  return BUSINESS_SYNC_TABLES.find((table) => table.name === name);
}

export function requireSyncTable(name: unknown): SyncTable {
  const table = findSyncTable(name);
  if (!table) {
    throw new Error(UNSUPPORTED_TABLE_MESSAGE);
  }
  return table;
}
