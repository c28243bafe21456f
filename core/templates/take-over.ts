/*
 * Fills a store from the label and bill rows of the database. Each row becomes a template, which
 * is added if its id is new to the store, and its default flag is carried over into the store's
 * default entries. Fallbacks are settled after all rows are in, and the store is then marked as
 * migrated.
 */
import type { LabelTemplateRow } from '#common/templates/label-template-row';
import { resolveBillRole, type Template } from '#common/templates/template';
import { queryAll } from '#core/database/connection';
import { billFromRow, labelFromRow, type BillTemplateRow } from './template-rows.ts';
import { ensureFallbacks, findTemplate, roleMapOf, type TemplateStore } from './template-store.ts';

/** Copies the database's templates into a store that meets a database for the first time; counts the rows read. */
export function takeOverDatabaseTemplates(store: TemplateStore, shopId?: string): { labels: number; bills: number } {
  const labels = queryAll<LabelTemplateRow>('SELECT * FROM barcode_templates').map((row) => labelFromRow(row, shopId));
  const bills = queryAll<BillTemplateRow>('SELECT * FROM receipt_templates').map((row) => billFromRow(row, shopId));
  for (const template of [...labels, ...bills]) {
    // The store's own template wins over the row, and the row's default flag is then ignored too.
    if (findTemplate(store, template.id)) continue;
    store.templates.push(template);
    if (template.isDefault) recordDefault(store, template);
  }
  ensureFallbacks(store);
  store.migratedFromBusinessDb = true;
  return { labels: labels.length, bills: bills.length };
}

/**
 * When several rows claim the same default, the last one read wins. Bills have a default for each
 * role, and the one for STANDARD_COMBINED is also recorded as the default of the whole type.
 */
function recordDefault(store: TemplateStore, template: Template): void {
  if (template.type === 'LABEL') {
    store.defaults.LABEL = template.id;
    return;
  }
  const role = resolveBillRole(template);
  roleMapOf(store)[role] = template.id;
  if (role === 'STANDARD_COMBINED') store.defaults.BILL = template.id;
}
