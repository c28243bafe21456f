import type { Migration } from './migration.ts';
import { addMissingColumns } from './steps/columns.ts';
import type { JsonObject } from './steps/stored-json.ts';

const CODE_128 = { moduleWidth: 2, ratio: 2, showHumanReadable: false };
const PRICE = { alignment: 'RIGHT', prefix: 'Rs. ', showDecimals: false };

const APPAREL_LAYOUT = {
  profileCode: 'APPAREL_35X22',
  fields: [
    { ...text('shopName', 8, 5, 13), alignment: 'LEFT' },
    { ...text('productName', 8, 22, 17), alignment: 'LEFT', maxCharacters: 22, truncateMode: 'END' },
    text('color', 8, 43, 14),
    text('size', 120, 43, 14),
    { key: 'barcode', visible: true, x: 8, y: 62, width: 190, barcodeHeight: 45, ...CODE_128 },
    text('barcodeText', 8, 110, 13),
    { ...text('sellingPrice', 165, 112, 26), fontHeight: 30, ...PRICE, boldSimulation: true },
  ],
};

const ACCESSORIES_LAYOUT = {
  profileCode: 'ACCESSORIES_60X12',
  fields: [
    { ...text('shopName', 0, 0, 11), visible: false },
    { ...text('productName', 6, 4, 13), maxCharacters: 25, truncateMode: 'END' },
    { key: 'barcode', visible: true, x: 6, y: 20, width: 230, barcodeHeight: 30, ...CODE_128 },
    text('barcodeText', 6, 52, 11),
    { ...text('sellingPrice', 250, 20, 20), fontHeight: 22, ...PRICE },
  ],
};

export const migration017LabelCalibrationLayout: Migration = {
  version: 17,
  name: 'label-calibration-layout',
  up(database) {
    const fillEmptyLayouts = database.prepare(`
      UPDATE barcode_templates SET layout_json = ?
      WHERE label_profile = ? AND TRIM(IFNULL(layout_json, '')) IN ('', '{}')
    `);
    for (const layout of [APPAREL_LAYOUT, ACCESSORIES_LAYOUT]) {
      fillEmptyLayouts.run(JSON.stringify(layout), layout.profileCode);
    }

    addMissingColumns(database, 'printer_profiles', {
      horizontal_gap_mm: 'REAL NOT NULL DEFAULT 2',
      vertical_gap_mm: 'REAL NOT NULL DEFAULT 2',
      row_feed_mm: 'REAL',
    });
    // Apparel labels come three across a 109 mm roll.
    database.exec(`
      UPDATE printer_profiles SET column_count = 3, column_pitch_mm = 37, media_width_mm = 109, row_feed_mm = 24
      WHERE column_count = 1 AND id IN (
        SELECT chosen.printer_id FROM printer_profile_defaults chosen
        JOIN label_profiles profile ON profile.id = chosen.label_profile_id
        WHERE profile.code = 'APPAREL_35X22'
      );
    `);
  },
};

function text(key: string, x: number, y: number, fontSize: number): JsonObject {
  return { key, visible: true, x, y, fontWidth: fontSize, fontHeight: fontSize };
}
