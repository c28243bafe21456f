import type { Database } from 'better-sqlite3';
import type { Migration } from './migration.ts';
import { addMissingColumns } from './steps/columns.ts';
import { BOTH_LABEL_PROFILES } from './steps/printer-calibrations.ts';
import { storedTexts } from './steps/stored-json.ts';

export const migration015BarcodeCenterBridge: Migration = {
  version: 15,
  name: 'barcode-center-bridge',
  up(database) {
    const now = Date.now();
    createLabelProfiles(database, now);
    linkTemplatesToProfiles(database);
    linkJobsToProfiles(database);
    createPrinterDefaults(database);
    carryOverDefaultPrinters(database, now);
  },
};

function createLabelProfiles(database: Database, now: number): void {
  database.exec(`
    CREATE TABLE IF NOT EXISTS label_profiles (
      id TEXT PRIMARY KEY NOT NULL,
      code TEXT NOT NULL UNIQUE,
      name TEXT NOT NULL,
      width_mm REAL NOT NULL CHECK (width_mm > 0),
      height_mm REAL NOT NULL CHECK (height_mm > 0),
      dpi INTEGER NOT NULL CHECK (dpi > 0),
      paper_type TEXT NOT NULL,
      active INTEGER NOT NULL DEFAULT 1,
      created_at INTEGER NOT NULL,
      updated_at INTEGER NOT NULL
    );
  `);
  const insert = database.prepare(`
    INSERT OR IGNORE INTO label_profiles (id, code, name, width_mm, height_mm, dpi, paper_type, created_at, updated_at)
    VALUES (?, ?, ?, ?, ?, 203, 'THERMAL', ?, ?)
  `);
  insert.run('profile-apparel-35x22', 'APPAREL_35X22', 'Apparel 35 x 22 mm', 35, 22, now, now);
  insert.run('profile-accessories-60x12', 'ACCESSORIES_60X12', 'Accessories 60 x 12 mm', 60, 12, now, now);
}

function linkTemplatesToProfiles(database: Database): void {
  addMissingColumns(database, 'barcode_templates', {
    label_profile: `TEXT NOT NULL DEFAULT 'APPAREL_35X22'`,
    label_profile_id: 'TEXT',
    is_active: 'INTEGER NOT NULL DEFAULT 1',
  });
  database.exec(`
    UPDATE barcode_templates SET label_profile = template_code
    WHERE template_code IN ('APPAREL_35X22', 'ACCESSORIES_60X12');

    UPDATE barcode_templates
    SET label_profile_id = (SELECT id FROM label_profiles WHERE code = barcode_templates.label_profile)
    WHERE label_profile_id IS NULL;

    CREATE INDEX IF NOT EXISTS ix_templates_profile_default ON barcode_templates (label_profile, is_default, is_active);
  `);
}

function linkJobsToProfiles(database: Database): void {
  addMissingColumns(database, 'barcode_print_jobs', { label_profile_id: 'TEXT' });
  addMissingColumns(database, 'print_history', { success: 'INTEGER NOT NULL DEFAULT 1', failure_message: 'TEXT' });
  database.exec(`
    UPDATE barcode_print_jobs
    SET label_profile_id = (SELECT label_profile_id FROM barcode_templates WHERE id = barcode_print_jobs.template_id)
    WHERE label_profile_id IS NULL;

    CREATE INDEX IF NOT EXISTS ix_print_history_barcode ON print_history (barcode_id, printed_at);
    CREATE INDEX IF NOT EXISTS ix_print_history_job ON print_history (print_job_id);
    CREATE INDEX IF NOT EXISTS ix_print_jobs_profile ON barcode_print_jobs (label_profile_id);
  `);
}

function createPrinterDefaults(database: Database): void {
  addMissingColumns(database, 'printer_profiles', {
    compatible_profiles: `TEXT NOT NULL DEFAULT '${BOTH_LABEL_PROFILES}'`,
  });
  database.exec(`
    CREATE TABLE IF NOT EXISTS printer_profile_defaults (
      id TEXT PRIMARY KEY NOT NULL,
      printer_id TEXT NOT NULL REFERENCES printer_profiles (id),
      label_profile_id TEXT NOT NULL UNIQUE REFERENCES label_profiles (id),
      created_at INTEGER NOT NULL,
      updated_at INTEGER NOT NULL
    );
  `);
}

function carryOverDefaultPrinters(database: Database, now: number): void {
  const printers = database
    .prepare<[], { id: string; compatible_profiles: string }>(
      'SELECT id, compatible_profiles FROM printer_profiles WHERE is_default = 1 AND is_active = 1 ORDER BY id',
    )
    .all();
  const insert = database.prepare(`
    INSERT OR IGNORE INTO printer_profile_defaults (id, printer_id, label_profile_id, created_at, updated_at)
    SELECT 'default-' || code, @printerId, id, @now, @now FROM label_profiles WHERE code = @code
  `);
  for (const printer of printers) {
    for (const code of storedTexts(printer.compatible_profiles)) {
      insert.run({ printerId: printer.id, code, now });
    }
  }
}
