import type { Migration } from './migration.ts';
import {
  ACCESSORIES_STOCK,
  amendCalibrations,
  APPAREL_STOCK,
  BOTH_LABEL_PROFILES,
} from './steps/printer-calibrations.ts';

export const migration028PrinterFeedAndProfileFinalization: Migration = {
  version: 28,
  name: 'printer-feed-and-profile-finalization',
  up(database) {
    database.prepare('UPDATE printer_profiles SET compatible_profiles = ?').run(BOTH_LABEL_PROFILES);
    amendCalibrations(database, {
      apparel: (stored) => ({
        ...APPAREL_STOCK,
        mediaWidthMm: positiveOr(stored.mediaWidthMm, 109),
        columnPitchMm: positiveOr(stored.columnPitchMm, 37),
        rowFeedMm: positiveOr(stored.rowFeedMm, 24),
        mediaTracking: stored.mediaTracking ?? 'GAP',
      }),
      accessories: (stored) => ({
        ...ACCESSORIES_STOCK,
        rowFeedMm: positiveOr(stored.rowFeedMm, 14),
        mediaTracking: stored.mediaTracking ?? 'GAP',
      }),
    });
  },
};

function positiveOr(stored: unknown, fallback: number): number {
  const value = Number(stored);
  return Number.isFinite(value) && value > 0 ? value : fallback;
}
