import type { Migration } from './migration.ts';
import { RECORD_ENVELOPE } from './steps/columns.ts';

export const migration004Suppliers: Migration = {
  version: 4,
  name: 'Create suppliers and supplier ledger tables',
  up(database) {
    database.exec(`
      CREATE TABLE IF NOT EXISTS suppliers (
        id TEXT PRIMARY KEY NOT NULL,
        supplier_code TEXT NOT NULL UNIQUE,
        supplier_name TEXT NOT NULL,
        contact_person TEXT,
        phone TEXT,
        whatsapp_number TEXT,
        email TEXT,
        gstin TEXT,
        pan TEXT,
        address_line_1 TEXT,
        address_line_2 TEXT,
        city TEXT,
        district TEXT,
        state TEXT,
        postal_code TEXT,
        country TEXT NOT NULL DEFAULT 'India',
        credit_days INTEGER NOT NULL DEFAULT 0 CHECK (credit_days >= 0),
        payment_terms TEXT,
        notes TEXT,
        opening_balance REAL NOT NULL DEFAULT 0,
        is_active INTEGER NOT NULL DEFAULT 1 CHECK (is_active IN (0, 1)),
        ${RECORD_ENVELOPE}
      );
      CREATE UNIQUE INDEX IF NOT EXISTS idx_suppliers_unique_name
        ON suppliers (supplier_name COLLATE NOCASE) WHERE is_deleted = 0;
      CREATE UNIQUE INDEX IF NOT EXISTS idx_suppliers_gstin
        ON suppliers (gstin) WHERE gstin IS NOT NULL AND gstin <> '' AND is_deleted = 0;
      CREATE INDEX IF NOT EXISTS idx_suppliers_active_name
        ON suppliers (is_active, is_deleted, supplier_name COLLATE NOCASE);
      CREATE INDEX IF NOT EXISTS idx_suppliers_phone ON suppliers (phone);

      CREATE TABLE IF NOT EXISTS supplier_ledger (
        id TEXT PRIMARY KEY NOT NULL,
        supplier_id TEXT NOT NULL REFERENCES suppliers (id) ON DELETE RESTRICT,
        transaction_type TEXT NOT NULL
          CHECK (transaction_type IN ('OPENING_BALANCE', 'PURCHASE', 'PAYMENT', 'PURCHASE_RETURN', 'ADJUSTMENT')),
        reference_type TEXT,
        reference_id TEXT,
        reference_code TEXT,
        transaction_date INTEGER NOT NULL,
        debit_amount REAL NOT NULL DEFAULT 0 CHECK (debit_amount >= 0),
        credit_amount REAL NOT NULL DEFAULT 0 CHECK (credit_amount >= 0),
        description TEXT,
        created_at INTEGER NOT NULL,
        created_by TEXT,
        sync_status TEXT NOT NULL DEFAULT 'PENDING' CHECK (sync_status IN ('PENDING', 'SYNCED', 'FAILED'))
      );
      CREATE INDEX IF NOT EXISTS idx_supplier_ledger_supplier_date
        ON supplier_ledger (supplier_id, transaction_date, created_at);
      CREATE INDEX IF NOT EXISTS idx_supplier_ledger_reference ON supplier_ledger (reference_type, reference_id);

      CREATE TABLE IF NOT EXISTS supplier_references (
        id TEXT PRIMARY KEY NOT NULL,
        supplier_id TEXT NOT NULL REFERENCES suppliers (id) ON DELETE RESTRICT,
        entity_type TEXT NOT NULL,
        entity_id TEXT NOT NULL,
        field_name TEXT NOT NULL,
        created_at INTEGER NOT NULL,
        UNIQUE (supplier_id, entity_type, entity_id, field_name)
      );
      CREATE INDEX IF NOT EXISTS idx_supplier_references_supplier ON supplier_references (supplier_id);
      CREATE INDEX IF NOT EXISTS idx_supplier_references_entity ON supplier_references (entity_type, entity_id);
    `);
  },
};
