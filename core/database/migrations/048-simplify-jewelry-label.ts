/*
 * Brings the stored 60 × 12 mm accessory label templates to one name, size and resolution, and
 * strips the zone settings from their layout JSON while keeping the other layout keys.
 */
import { isRecord, parseJson } from '#common/plain-values';
import type { Migration } from './migration.ts';
import { withoutKeys } from './steps/stored-json.ts';

const ZONE_SETTINGS = ['layoutType', 'printZones', 'nonPrintableZones', 'geometry'];

export const migration048SimplifyJewelryLabel: Migration = {
  version: 48,
  name: 'simplify-jewelry-label',
  up(database) {
    // Loads every row before the first update, since better-sqlite3 refuses to write while a query
    // is being iterated.
    const templates = database
      .prepare<[], { id: string; layout_json: string }>(
        `SELECT id, layout_json FROM barcode_templates WHERE label_profile = 'ACCESSORIES_60X12'`,
      )
      .all();
    const save = database.prepare(`
      UPDATE barcode_templates
      SET template_name = 'Jewelry 60 × 12 mm', label_width = 60, label_height = 12, dpi = 203,
          layout_json = ?, updated_at = ?
      WHERE id = ?
    `);
    const now = Date.now();
    for (const template of templates) {
      const stored = parseJson(template.layout_json);
      // A stored layout that is not an object is replaced by one with an empty field list.
      const layout = isRecord(stored) ? withoutKeys(stored, ZONE_SETTINGS) : { fields: [] };
      save.run(JSON.stringify({ ...layout, profileCode: 'ACCESSORIES_60X12' }), now, template.id);
    }
  },
};
