import type { Migration } from './migration.ts';
import { addMissingColumns } from './steps/columns.ts';
import {
  ACCESSORIES_STOCK,
  NO_OFFSET,
  saveCalibrations,
  THREE_COLUMNS_WITHOUT_OFFSET,
} from './steps/printer-calibrations.ts';
import type { JsonObject } from './steps/stored-json.ts';

/** The printer's own columns as calibration settings. A size or a speed of 0 counts as not set. */
const OWN_SETTINGS = `
  SELECT id,
         column_offsets_json AS columnOffsets,
         COALESCE(NULLIF(paper_width, 0), 35) AS paperWidth,
         COALESCE(NULLIF(paper_height, 0), 22) AS paperHeight,
         COALESCE(NULLIF(dpi, 0), 203) AS dpi,
         COALESCE(NULLIF(print_speed, 0), 3) AS printSpeed,
         COALESCE(darkness, 15) AS darkness,
         COALESCE(NULLIF(media_tracking, ''), 'GAP') AS mediaTracking,
         COALESCE(NULLIF(media_width_mm, 0), 109) AS mediaWidthMm,
         COALESCE(NULLIF(column_count, 0), 3) AS columnCount,
         COALESCE(NULLIF(column_pitch_mm, 0), 37) AS columnPitchMm,
         COALESCE(gap_mm, 2) AS gapMm,
         COALESCE(horizontal_gap_mm, 2) AS horizontalGapMm,
         COALESCE(vertical_gap_mm, 2) AS verticalGapMm,
         COALESCE(NULLIF(row_feed_mm, 0), 24) AS rowFeedMm,
         COALESCE(boundary_tolerance_dots, 2) AS boundaryToleranceDots,
         COALESCE(left_offset_mm, 0) AS leftOffsetMm,
         COALESCE(top_offset_mm, 0) AS topOffsetMm
  FROM printer_profiles`;

const ACCESSORIES_MEDIA = {
  ...ACCESSORIES_STOCK,
  gapMm: 2,
  verticalGapMm: 2,
  rowFeedMm: 14,
  leftOffsetMm: 0,
  topOffsetMm: 0,
  columnOffsets: [NO_OFFSET],
};

export const migration024ProfileSpecificPrinterCalibration: Migration = {
  version: 24,
  name: 'profile-specific-printer-calibration',
  up(database) {
    addMissingColumns(database, 'printer_profiles', { profile_calibrations_json: `TEXT NOT NULL DEFAULT '{}'` });

    const printers = database.prepare<[], JsonObject & { id: string; columnOffsets: string }>(OWN_SETTINGS).all();
    for (const { id, columnOffsets, ...settings } of printers) {
      const offsets: unknown = JSON.parse(columnOffsets || THREE_COLUMNS_WITHOUT_OFFSET);
      saveCalibrations(database, id, {
        APPAREL_35X22: { ...settings, columnOffsets: offsets },
        ACCESSORIES_60X12: { ...settings, ...ACCESSORIES_MEDIA },
      });
    }
  },
};
