import type { Migration } from './migration.ts';
import { ACCESSORIES_STOCK, amendCalibrations, APPAREL_STOCK } from './steps/printer-calibrations.ts';
import type { JsonObject } from './steps/stored-json.ts';

export const migration026LabelBoundaryFeedNormalization: Migration = {
  version: 26,
  name: 'label-boundary-feed-normalization',
  up(database) {
    amendCalibrations(database, {
      apparel: (stored) => ({
        ...APPAREL_STOCK,
        mediaWidthMm: Number(stored.mediaWidthMm ?? 109),
        columnPitchMm: Number(stored.columnPitchMm ?? 37),
        ...rowFeed(stored, APPAREL_STOCK.paperHeight),
      }),
      accessories: (stored) => ({ ...ACCESSORIES_STOCK, ...rowFeed(stored, ACCESSORIES_STOCK.paperHeight) }),
    });
    database.exec('UPDATE printer_profiles SET row_feed_mm = paper_height + MAX(0, vertical_gap_mm)');
  },
};

function rowFeed(stored: JsonObject, labelHeight: number): JsonObject {
  const verticalGapMm = Number(stored.verticalGapMm ?? 2);
  return { verticalGapMm, rowFeedMm: labelHeight + Math.max(0, verticalGapMm) };
}
