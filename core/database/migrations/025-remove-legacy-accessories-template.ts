import type { Migration } from './migration.ts';

export const migration025RemoveLegacyAccessoriesTemplate: Migration = {
  version: 25,
  name: 'remove-legacy-accessories-template',
  up(database) {
    database.exec(`
      UPDATE barcode_templates SET is_active = 0, is_default = 0
      WHERE label_profile = 'ACCESSORIES_60X12' AND template_code <> 'ACCESSORIES_60X12_TWO_ZONE';
    `);
  },
};
