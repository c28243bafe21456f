import type { Migration } from './migration.ts';
import { RECORD_ENVELOPE } from './steps/columns.ts';

export const migration002ShopProfile: Migration = {
  version: 2,
  name: 'Create shop profile table',
  up(database) {
    database.exec(`
      CREATE TABLE IF NOT EXISTS shop_profiles (
        id TEXT PRIMARY KEY NOT NULL,
        shop_name TEXT NOT NULL,
        legal_name TEXT,
        owner_name TEXT,
        logo_path TEXT,
        gstin TEXT,
        pan TEXT,
        phone TEXT,
        whatsapp_number TEXT,
        email TEXT,
        website TEXT,
        address_line_1 TEXT,
        address_line_2 TEXT,
        city TEXT,
        district TEXT,
        state TEXT,
        postal_code TEXT,
        country TEXT NOT NULL DEFAULT 'India',
        currency_code TEXT NOT NULL DEFAULT 'INR',
        timezone TEXT NOT NULL DEFAULT 'Asia/Kolkata',
        financial_year_start_month INTEGER NOT NULL DEFAULT 4 CHECK (financial_year_start_month BETWEEN 1 AND 12),
        is_active INTEGER NOT NULL DEFAULT 1 CHECK (is_active IN (0, 1)),
        ${RECORD_ENVELOPE}
      );
      CREATE INDEX IF NOT EXISTS idx_shop_profiles_active ON shop_profiles (is_active, is_deleted);
      CREATE UNIQUE INDEX IF NOT EXISTS idx_shop_profiles_gstin
        ON shop_profiles (gstin) WHERE gstin IS NOT NULL AND gstin <> '' AND is_deleted = 0;
    `);
  },
};
