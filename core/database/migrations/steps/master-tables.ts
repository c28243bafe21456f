/*
 * Supplies the columns and indexes of `masters`, where `master_type` tells several kinds of record
 * apart.
 */
import { RECORD_ENVELOPE } from './columns.ts';

export const FIRST_MASTER_TYPES = ['CATEGORY', 'BRAND', 'COLOR', 'SIZE', 'UNIT'];

/**
 * SQLite cannot alter a CHECK in place, so allowing another type means rebuilding the table with a
 * longer list.
 */
export function masterColumns(masterTypes: string[]): string {
  return `
    id TEXT PRIMARY KEY NOT NULL,
    master_type TEXT NOT NULL CHECK (master_type IN (${masterTypes.map((type) => `'${type}'`).join(', ')})),
    code TEXT NOT NULL,
    name TEXT NOT NULL,
    description TEXT,
    short_name TEXT,
    color_hex TEXT,
    display_order INTEGER NOT NULL DEFAULT 0,
    decimal_allowed INTEGER NOT NULL DEFAULT 0 CHECK (decimal_allowed IN (0, 1)),
    is_active INTEGER NOT NULL DEFAULT 1 CHECK (is_active IN (0, 1)),
    ${RECORD_ENVELOPE},
    UNIQUE (master_type, code)`;
}

/**
 * A deleted record frees its name for reuse, but its code stays taken within the type.
 */
export const MASTER_INDEXES = `
  CREATE UNIQUE INDEX IF NOT EXISTS idx_masters_unique_name
    ON masters (master_type, name COLLATE NOCASE) WHERE is_deleted = 0;
  CREATE INDEX IF NOT EXISTS idx_masters_type_active
    ON masters (master_type, is_active, is_deleted, display_order, name);`;
