import type { Migration } from './migration.ts';

/** The inventory asks of every unit whether its label was printed. The index alone now answers that. */
export const migration092PrintedLabelIndex: Migration = {
  version: 92,
  name: 'printed-label-index',
  up(database) {
    database.exec(`
      DROP INDEX IF EXISTS ix_print_history_job;
      CREATE INDEX ix_print_history_job ON print_history (print_job_id, success, is_reprint);
    `);
  },
};
