/*
 * Runs the `sellingPrice` fields of stored label layouts through a function from the caller and
 * writes back only the layouts that come out different.
 */
import type { Database } from 'better-sqlite3';
import { isRecord } from '#common/plain-values';
import { storedObject, type JsonObject } from './stored-json.ts';

/** Rewrites the selling price fields of the two supplied label templates. An unreadable layout is left alone. */
export function rewriteSellingPriceFields(database: Database, rewrite: (field: JsonObject) => JsonObject): void {
  const templates = database
    .prepare<[], { id: string; layout_json: string }>(
      `SELECT id, layout_json FROM barcode_templates
       WHERE is_active = 1 AND template_code IN ('APPAREL_35X22', 'ACCESSORIES_60X12_TWO_ZONE')`,
    )
    .all();
  const save = database.prepare('UPDATE barcode_templates SET layout_json = ? WHERE id = ?');

  for (const template of templates) {
    const layout = storedObject(template.layout_json);
    const { fields } = layout;
    if (!Array.isArray(fields)) {
      continue;
    }
    const rewritten = fields.map((field: unknown) =>
      isRecord(field) && field.key === 'sellingPrice' ? rewrite(field) : field,
    );
    // `rewrite` must return a new object. If it altered the given field in place, both lists would
    // show the change, the texts would be equal and nothing would be saved.
    if (JSON.stringify(rewritten) !== JSON.stringify(fields)) {
      save.run(JSON.stringify({ ...layout, fields: rewritten }), template.id);
    }
  }
}
