/*
 * Adds a JSON column for shortcuts to the single settings row; it stays null until something is
 * saved.
 */
import type { Migration } from './migration.ts';
import { addMissingColumns } from './steps/columns.ts';

export const migration074PosShortcuts: Migration = {
  version: 74,
  name: 'pos-shortcut-settings',
  up(database) {
    addMissingColumns(database, 'pos_settings', { shortcut_settings_json: 'TEXT' });
  },
};
