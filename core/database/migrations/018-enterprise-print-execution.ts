import type { Migration } from './migration.ts';
import { addMissingColumns, SQL_NOW } from './steps/columns.ts';

export const migration018EnterprisePrintExecution: Migration = {
  version: 18,
  name: 'enterprise-print-execution',
  up(database) {
    addMissingColumns(database, 'print_history', {
      execution_id: 'TEXT',
      batch_number: 'INTEGER',
      requested: 'INTEGER',
      remaining: 'INTEGER',
      started_at: 'INTEGER',
      completed_at: 'INTEGER',
      cancelled_at: 'INTEGER',
      paused_at: 'INTEGER',
      error_code: 'TEXT',
    });
    database.exec(`
      CREATE TABLE IF NOT EXISTS barcode_print_settings (
        id INTEGER PRIMARY KEY CHECK (id = 1),
        batch_size INTEGER NOT NULL DEFAULT 20,
        updated_at INTEGER NOT NULL
      );
      INSERT OR IGNORE INTO barcode_print_settings (id, batch_size, updated_at) VALUES (1, 20, 0);

      CREATE TABLE IF NOT EXISTS barcode_print_executions (
        id TEXT PRIMARY KEY,
        job_ids_json TEXT NOT NULL,
        template_id_override TEXT,
        printed_by TEXT,
        status TEXT NOT NULL,
        requested_labels INTEGER NOT NULL,
        printed_labels INTEGER NOT NULL DEFAULT 0,
        remaining_labels INTEGER NOT NULL,
        batch_size INTEGER NOT NULL,
        total_batches INTEGER NOT NULL DEFAULT 0,
        completed_batches INTEGER NOT NULL DEFAULT 0,
        current_printer_id TEXT,
        started_at INTEGER NOT NULL,
        updated_at INTEGER NOT NULL,
        completed_at INTEGER,
        paused_at INTEGER,
        cancelled_at INTEGER,
        error_code TEXT,
        error_message TEXT
      );
      CREATE INDEX IF NOT EXISTS ix_print_executions_status ON barcode_print_executions (status, updated_at);

      CREATE TABLE IF NOT EXISTS barcode_print_batches (
        id TEXT PRIMARY KEY,
        execution_id TEXT NOT NULL,
        batch_number INTEGER NOT NULL,
        requested INTEGER NOT NULL,
        printed INTEGER NOT NULL DEFAULT 0,
        remaining_after INTEGER NOT NULL,
        status TEXT NOT NULL,
        printer_id TEXT NOT NULL,
        spooler_job_id INTEGER,
        started_at INTEGER NOT NULL,
        completed_at INTEGER,
        paused_at INTEGER,
        cancelled_at INTEGER,
        error_code TEXT,
        error_message TEXT
      );
      CREATE INDEX IF NOT EXISTS ix_print_batches_execution ON barcode_print_batches (execution_id, batch_number);

      UPDATE barcode_print_executions
      SET status = 'RECOVERY_REQUIRED',
          error_code = 'INTERRUPTED',
          error_message = 'Printing was interrupted before completion.',
          updated_at = ${SQL_NOW}
      WHERE status IN ('RUNNING', 'PAUSE_REQUESTED', 'CANCEL_REQUESTED');

      UPDATE barcode_print_jobs SET status = 'PENDING' WHERE status = 'PRINTING' AND remaining_copies > 0;
    `);
  },
};
