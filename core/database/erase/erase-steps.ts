import type { EraseCategory } from '#common/database/erase';
import { RESTORED_KEY } from '../sync-state.ts';
import type { TableRows } from './table-rows.ts';

/** Deletes the rows, or with `set` resets columns in them. A reset is counted only under the name it is given. */
export interface EraseStep extends TableRows {
  set?: string;
  countedAs?: string;
}

export const BILL_SEQUENCES = 'pos_daily_bill_sequences';
const STATE_EVENTS = 'inventory_product_item_state_events';
const STOCK_LEDGER = 'inventory_stock_movements';

/** They say that this computer has been set up. Without them anyone could create an administrator unchallenged. */
const FIRST_RUN_MARKERS = `'first_run_setup_completed', 'employee_login_initialized'`;

function whole(...tables: string[]): EraseStep[] {
  return tables.map((table) => ({ table }));
}

/** The ledger movements of these sources, after the item state events that point at them. */
function stockChanges(fromSources: string): EraseStep[] {
  return [
    { table: STATE_EVENTS, where: `movement_id IN (SELECT id FROM ${STOCK_LEDGER} WHERE ${fromSources})` },
    { table: STOCK_LEDGER, where: fromSources },
  ];
}

/** In running order: every table is emptied before the tables that it refers to. */
const BLOCKS: [EraseCategory, EraseStep[]][] = [
  [
    'EXCHANGES',
    [
      ...whole('exchange_command_keys', 'exchange_credits', 'exchange_items', 'exchanges'),
      ...stockChanges(`source_type = 'EXCHANGE_RETURN'`),
    ],
  ],
  [
    'SALES',
    [
      ...whole('sales_audit', 'sales_events', 'sales_deliveries', 'sales_payments', 'sales_stock_reservations'),
      ...whole('sales_invoice_product_items', 'sales_invoice_items', 'sales_invoices'),
      ...stockChanges(`source_type IN ('SALES_INVOICE', 'SALES_CANCEL')`),
      // A line of damaged units only is sold without a movement.
      { table: STATE_EVENTS, where: `state = 'SOLD' AND movement_id IS NULL` },
      { table: BILL_SEQUENCES },
    ],
  ],
  [
    'BARCODE_DATA',
    [
      ...whole('print_history', 'barcode_print_batches', 'barcode_print_executions', 'barcode_print_jobs'),
      ...whole('barcodes', 'shared_barcode_audit', 'shared_barcode_pools'),
    ],
  ],
  [
    'INVENTORY',
    whole('inventory_stocktake_items', 'inventory_stocktake_sessions', STATE_EVENTS, STOCK_LEDGER, 'product_items'),
  ],
  [
    'PURCHASES',
    [
      { table: 'supplier_ledger', where: `transaction_type = 'PURCHASE' OR reference_type = 'PURCHASE'` },
      { table: 'supplier_references', where: `entity_type = 'PURCHASE'` },
      { table: 'master_references', where: `entity_type = 'PURCHASE_EXPENSE'` },
      ...whole('purchase_audit', 'purchase_attachments', 'purchase_expenses', 'purchase_items', 'purchases'),
    ],
  ],
  ['SUPPLIERS', whole('supplier_payments', 'supplier_ledger', 'supplier_references', 'suppliers')],
  [
    'PRODUCTS',
    [
      { table: 'master_references', where: `entity_type IN ('PRODUCT', 'PRODUCT_SKU')` },
      ...whole('product_skus', 'products'),
    ],
  ],
  ['MASTERS', whole('master_references', 'masters')],
  [
    'PRINTER_CALIBRATION',
    [
      {
        table: 'printer_profiles',
        set: `left_offset_mm = 0, top_offset_mm = 0, horizontal_gap_mm = 0, vertical_gap_mm = 0, row_feed_mm = 0,
              column_offsets_json = '[]', profile_calibrations_json = '{}'`,
        countedAs: 'printer_calibration',
      },
    ],
  ],
  [
    'PRINTER_PROFILES',
    [
      ...whole('receipt_printer_profile_settings', 'printer_profile_defaults'),
      {
        table: 'central_print_settings',
        set: 'default_label_printer_id = NULL, default_receipt_printer_id = NULL, updated_at = @now',
      },
      { table: 'receipt_printer_settings', set: 'printer_id = NULL, updated_at = @now' },
      ...whole('printer_profiles'),
    ],
  ],
  ['AUDIT_LOGS', whole('audit_logs', 'purchase_audit', 'sales_audit')],
  [
    'SYNC_QUEUES',
    [
      ...whole('sync_inbox', 'sync_waiting_changes', 'sync_outbox'),
      // A pull under way still has to know of a restore.
      { table: 'sync_state', where: `key NOT IN (${FIRST_RUN_MARKERS}, '${RESTORED_KEY}')` },
    ],
  ],
];

export function eraseSteps(resolved: EraseCategory[]): EraseStep[] {
  return BLOCKS.flatMap(([category, steps]) => (resolved.includes(category) ? steps : []));
}
