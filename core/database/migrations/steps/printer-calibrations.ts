/*
 * Describes the two known label stocks and edits the calibration JSON stored with each printer.
 * `amendCalibrations` reads a printer's JSON, merges the changes in memory and hands the whole
 * object to `saveCalibrations`, which overwrites the column.
 */
import type { Database } from 'better-sqlite3';
import { objectOrEmpty, storedObject, type JsonObject } from './stored-json.ts';

export const LABEL_PROFILE_CODES = ['APPAREL_35X22', 'ACCESSORIES_60X12'];
export const BOTH_LABEL_PROFILES = JSON.stringify(LABEL_PROFILE_CODES);

export const NO_OFFSET = { xMm: 0, yMm: 0 };
export const THREE_COLUMNS_WITHOUT_OFFSET = JSON.stringify([NO_OFFSET, NO_OFFSET, NO_OFFSET]);

export const APPAREL_STOCK = { paperWidth: 35, paperHeight: 22, columnCount: 3 };
export const ACCESSORIES_STOCK = {
  paperWidth: 60,
  paperHeight: 12,
  mediaWidthMm: 60,
  columnCount: 1,
  columnPitchMm: 60,
  horizontalGapMm: 0,
};

/**
 * Returns just the keys to set, which win over the stored ones: returning darkness 15 replaces a
 * stored 0. To keep a value, the function has to look at `stored`.
 */
type CalibrationChange = (stored: JsonObject) => JsonObject;

/** Lays changes over the two known calibrations of every printer, and keeps whatever else is stored. */
export function amendCalibrations(
  database: Database,
  changes: { apparel: CalibrationChange; accessories: CalibrationChange },
): void {
  const printers = database
    .prepare<[], { id: string; json: string }>('SELECT id, profile_calibrations_json AS json FROM printer_profiles')
    .all();

  for (const printer of printers) {
    const calibrations = storedObject(printer.json);
    // A printer without this calibration starts from an empty object, so afterwards each printer
    // has both entries.
    const apparel = objectOrEmpty(calibrations.APPAREL_35X22);
    const accessories = objectOrEmpty(calibrations.ACCESSORIES_60X12);
    saveCalibrations(database, printer.id, {
      ...calibrations,
      APPAREL_35X22: { ...apparel, ...changes.apparel(apparel) },
      ACCESSORIES_60X12: { ...accessories, ...changes.accessories(accessories) },
    });
  }
}

export function saveCalibrations(database: Database, printerId: string, calibrations: JsonObject): void {
  database
    .prepare('UPDATE printer_profiles SET profile_calibrations_json = ? WHERE id = ?')
    .run(JSON.stringify(calibrations), printerId);
}
