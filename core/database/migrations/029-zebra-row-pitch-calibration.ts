import type { Migration } from './migration.ts';
import { ACCESSORIES_STOCK, amendCalibrations, APPAREL_STOCK } from './steps/printer-calibrations.ts';
import type { JsonObject } from './steps/stored-json.ts';

interface LabelStock {
  paperWidth: number;
  paperHeight: number;
  columnCount: number;
  columnPitchMm: number;
}

export const migration029ZebraRowPitchCalibration: Migration = {
  version: 29,
  name: 'zebra-row-pitch-calibration',
  up(database) {
    amendCalibrations(database, {
      apparel: (stored) => normalised(stored, { ...APPAREL_STOCK, columnPitchMm: 37 }),
      accessories: (stored) => normalised(stored, ACCESSORIES_STOCK),
    });
  },
};

function normalised(stored: JsonObject, stock: LabelStock): JsonObject {
  const { paperWidth, paperHeight, columnCount, columnPitchMm } = stock;
  const verticalGapMm = Math.max(0, Number(stored.verticalGapMm ?? 2));
  const tracking = trackingOf(stored.mediaTracking ?? stored.trackingMode);
  // Continuous media has no gap for the printer to find, so the stored feed decides.
  const rowPitchMm =
    tracking === 'CONTINUOUS'
      ? Math.max(paperHeight, Number(stored.rowFeedMm ?? stored.rowPitchMm ?? paperHeight))
      : paperHeight + verticalGapMm;
  return {
    paperWidth,
    labelWidthMm: paperWidth,
    paperHeight,
    labelHeightMm: paperHeight,
    columnCount,
    columns: columnCount,
    columnPitchMm,
    verticalGapMm,
    mediaTracking: tracking,
    trackingMode: tracking,
    rowFeedMm: rowPitchMm,
    rowPitchMm,
  };
}

function trackingOf(stored: unknown): 'CONTINUOUS' | 'NOTCH' | 'GAP' {
  if (stored === 'CONTINUOUS') {
    return 'CONTINUOUS';
  }
  return stored === 'NOTCH' || stored === 'MARK' ? 'NOTCH' : 'GAP';
}
