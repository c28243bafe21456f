import type { Migration } from './migration.ts';
import { addMissingColumns } from './steps/columns.ts';
import { THREE_COLUMNS_WITHOUT_OFFSET } from './steps/printer-calibrations.ts';

export const migration022ColumnCalibrationOffsets: Migration = {
  version: 22,
  name: 'column-calibration-offsets',
  up(database) {
    addMissingColumns(database, 'printer_profiles', {
      column_offsets_json: `TEXT NOT NULL DEFAULT '${THREE_COLUMNS_WITHOUT_OFFSET}'`,
    });
  },
};
