/*
 * Keeps the receipt settings of two tables alike, with one shared list of column definitions and
 * one function that adds further columns to both. An insert must supply updated_at, the one column
 * of the list without a default.
 */
import type { Database } from 'better-sqlite3';
import { addMissingColumns } from './columns.ts';

/** The older single row and the row per printer hold the same settings, in the same order. */
export const RECEIPT_SETTING_COLUMNS = `
  paper_width_mm INTEGER NOT NULL DEFAULT 80,
  characters_per_line INTEGER NOT NULL DEFAULT 48,
  encoding TEXT NOT NULL DEFAULT 'UTF-8',
  auto_cut INTEGER NOT NULL DEFAULT 1,
  cut_mode TEXT NOT NULL DEFAULT 'PARTIAL',
  print_logo INTEGER NOT NULL DEFAULT 0,
  print_shop_header INTEGER NOT NULL DEFAULT 1,
  print_tax_summary INTEGER NOT NULL DEFAULT 1,
  print_payment_details INTEGER NOT NULL DEFAULT 1,
  print_footer INTEGER NOT NULL DEFAULT 1,
  footer_text TEXT NOT NULL DEFAULT 'Thank you',
  copies INTEGER NOT NULL DEFAULT 1,
  open_cash_drawer INTEGER NOT NULL DEFAULT 0,
  is_enabled INTEGER NOT NULL DEFAULT 1,
  auto_print_after_payment INTEGER NOT NULL DEFAULT 1,
  updated_at INTEGER NOT NULL`;

/**
 * The same definitions go to both tables in one call, since a column given to just one would end
 * their equal layout.
 */
export function addReceiptSettings(database: Database, definitions: Record<string, string>): void {
  addMissingColumns(database, 'receipt_printer_settings', definitions);
  addMissingColumns(database, 'receipt_printer_profile_settings', definitions);
}
