import type { Migration } from './migration.ts';

const FIELD = { visible: true, rotation: 'N', reversePrint: false, alignment: 'CENTER' };
const TEXT = {
  ...FIELD,
  fontName: '0',
  verticalAlignment: 'TOP',
  lineLimit: 1,
  lineSpacing: 0,
  truncateMode: 'END',
  textTransform: 'NONE',
};
const LEFT_ZONE = { x: 8, width: 150 };
const RIGHT_ZONE = { x: 326, width: 142 };

/** A die-cut tag of 480 × 96 dots that folds around its unprinted middle. */
const TWO_ZONE_LAYOUT = {
  profileCode: 'ACCESSORIES_60X12',
  layoutType: 'TWO_ZONE_DIECUT',
  printZones: [
    { id: 'LEFT', name: 'Zone A', x: 8, y: 4, width: 150, height: 84, locked: true },
    { id: 'RIGHT', name: 'Zone B', x: 322, y: 4, width: 150, height: 84, locked: true },
  ],
  nonPrintableZones: [{ id: 'CENTER_NECK', name: 'Center neck - do not print', x: 158, y: 0, width: 164, height: 96 }],
  fields: [
    {
      id: 'accessory-shop-name',
      key: 'shopName',
      ...TEXT,
      ...LEFT_ZONE,
      y: 8,
      height: 15,
      fontWidth: 10,
      fontHeight: 12,
      maxCharacters: 24,
      textTransform: 'UPPERCASE',
      boldSimulation: true,
    },
    {
      id: 'accessory-product-name',
      key: 'productName',
      ...TEXT,
      ...LEFT_ZONE,
      y: 33,
      height: 38,
      fontWidth: 12,
      fontHeight: 15,
      lineLimit: 2,
      lineSpacing: 2,
      maxCharacters: 32,
      boldSimulation: false,
    },
    {
      id: 'accessory-barcode',
      key: 'barcode',
      ...FIELD,
      ...RIGHT_ZONE,
      y: 7,
      height: 40,
      barcodeHeight: 40,
      moduleWidth: 1,
      ratio: 2,
      barcodeAutoFit: true,
      showHumanReadable: false,
    },
    {
      id: 'accessory-barcode-text',
      key: 'barcodeText',
      ...TEXT,
      ...RIGHT_ZONE,
      visible: false,
      y: 49,
      height: 11,
      fontWidth: 8,
      fontHeight: 9,
    },
    {
      id: 'accessory-selling-price',
      key: 'sellingPrice',
      ...TEXT,
      ...RIGHT_ZONE,
      y: 58,
      height: 29,
      fontWidth: 20,
      fontHeight: 25,
      prefix: 'Rs. ',
      suffix: '',
      currencySymbol: 'NONE',
      currencyPosition: 'BEFORE',
      currencyGap: 0,
      decimalPlaces: 0,
      showDecimals: false,
      boldSimulation: true,
    },
  ],
};

export const migration023AccessoriesTwoZoneTemplate: Migration = {
  version: 23,
  name: 'accessories-two-zone-template',
  up(database) {
    const profileId = database
      .prepare<[], string>(`SELECT id FROM label_profiles WHERE code = 'ACCESSORIES_60X12'`)
      .pluck()
      .get();
    if (profileId === undefined) {
      throw new Error('Accessories 60 x 12 mm label profile is missing.');
    }
    database
      .prepare(
        `INSERT OR IGNORE INTO barcode_templates (
           id, template_code, template_name, label_width, label_height, paper_type, dpi,
           layout_json, is_default, label_profile, label_profile_id, is_active
         ) VALUES (
           'template-accessories-60x12-two-zone', 'ACCESSORIES_60X12_TWO_ZONE', 'Accessories 60 x 12 mm - Two Zone',
           60, 12, 'THERMAL', 203, ?, 0, 'ACCESSORIES_60X12', ?, 1
         )`,
      )
      .run(JSON.stringify(TWO_ZONE_LAYOUT), profileId);
  },
};
