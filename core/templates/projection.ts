/*
 * Copies the templates of a store into two SQL tables, one for labels and one for bills. The
 * columns that both tables share are merged with those of the template's type, and upsertRow
 * builds its statement from the merged names. Default flags are worked out from the store's own
 * default entries, not from the isDefault field of a template. A label takes two more steps on the
 * way: it is fitted to its stock, and its code is made unique among the rows.
 */
import { isSingleLabel, LABEL_PROFILES, LABEL_STOCKS } from '#common/labels/label-profiles';
import { withoutZones } from '#common/labels/parse-layout';
import { isOneOf, trimmedText } from '#common/plain-values';
import { resolveBillRole, type BillTemplate, type LabelTemplate, type Template } from '#common/templates/template';
import { execute, queryValue, transaction } from '#core/database/connection';
import type { TemplateStore } from './template-store.ts';

/**
 * There is no boolean here, so flags are turned into 0 or 1 with Number before they enter a row.
 */
type Columns = Record<string, string | number | null>;

const TABLES = { LABEL: 'barcode_templates', BILL: 'receipt_templates' } as const;
const DEFAULT_COPY_CONFIG = {
  enabled: false,
  defaultCopies: 1,
  copies: [{ index: 1, label: 'CUSTOMER COPY', enabled: true }],
};

/** Writes every template into the table that printing reads. Rows that the store does not know stay as they are. */
export function projectToBusinessDatabase(store: TemplateStore): void {
  transaction(() => {
    // Templates are written one by one, so a label's code is checked against the codes that
    // earlier labels in this same run have just taken.
    for (const template of store.templates) {
      const columns = template.type === 'LABEL' ? labelColumns(store, template) : billColumns(store, template);
      // A label without columns is skipped, and a row that it got earlier is neither updated nor
      // deleted.
      if (columns) upsertRow(TABLES[template.type], { ...sharedColumns(template), ...columns });
    }
  });
}

/** The same, after which only the store's defaults carry the default flag. */
export function projectWithFreshDefaults(store: TemplateStore): void {
  // Clearing has to come first, because the projection then sets the flag again for the current
  // defaults. Rows that the store does not know would otherwise keep an old flag. The projection
  // opens a transaction of its own inside this one, so the helper must allow nesting.
  transaction(() => {
    clearProjectedDefaults();
    projectToBusinessDatabase(store);
  });
}

export function deleteTemplateRow(template: Template): void {
  execute(`DELETE FROM ${TABLES[template.type]} WHERE id = ?`, [template.id]);
}

export function findLabelProfileId(code: string): string | undefined {
  return queryValue<string>('SELECT id FROM label_profiles WHERE code = ?', [code]);
}

function clearProjectedDefaults(): void {
  for (const table of Object.values(TABLES)) execute(`UPDATE ${table} SET is_default = 0`);
}

/**
 * Table and column names go into the SQL text itself, so they must come from the code and never
 * from template content; the values are bound by name. Only a clash on id turns into an update,
 * and a clash on another unique column still fails. On an update created_at keeps its first value.
 */
function upsertRow(table: string, row: Columns): void {
  const names = Object.keys(row);
  const updates = names.filter((name) => name !== 'id' && name !== 'created_at');
  execute(
    `INSERT INTO ${table} (${names.join(', ')})
     VALUES (${names.map((name) => `@${name}`).join(', ')})
     ON CONFLICT (id) DO UPDATE SET ${updates.map((name) => `${name} = excluded.${name}`).join(', ')}`,
    row,
  );
}

/**
 * The name is not among these, because the tables call its column differently: template_name for
 * labels and name for bills.
 */
function sharedColumns(template: Template): Columns {
  return {
    id: template.id,
    is_active: Number(template.status === 'ACTIVE'),
    created_at: template.createdAt,
    updated_at: template.updatedAt,
    template_source: template.source,
    cloud_template_id: template.cloudTemplateId ?? null,
    cloud_version: template.cloudVersion ?? null,
    cloud_template_role: template.cloudTemplateRole ?? null,
    is_system_template: Number(template.source === 'SYSTEM'),
  };
}

function billColumns(store: TemplateStore, bill: BillTemplate): Columns {
  // The resolved role serves both the default lookup and the template_role column, so a row's flag
  // and role agree.
  const role = resolveBillRole(bill);
  return {
    name: bill.name,
    purpose: bill.purpose,
    is_default: Number(store.billRoleDefaults?.[role] === bill.id),
    settings_json: JSON.stringify(bill.design),
    template_role: role,
    copy_config_json: JSON.stringify(bill.copyConfig ?? DEFAULT_COPY_CONFIG),
  };
}

/** Undefined for a label whose profile the database does not know: such a label gets no row. */
function labelColumns(store: TemplateStore, stored: LabelTemplate): Columns | undefined {
  const profileId = findLabelProfileId(stored.labelProfile);
  if (!profileId) return undefined;
  const label = fittedToStock(stored);
  return {
    template_code: resolveProjectedLabelCode(label),
    template_name: label.name,
    label_width: label.width,
    label_height: label.height,
    paper_type: label.paperSize,
    dpi: label.dpi,
    layout_json: JSON.stringify(label.design),
    is_default: Number(store.defaults.LABEL === label.id),
    label_profile: label.labelProfile,
    label_profile_id: profileId,
  };
}

/** A single label has the size of its stock, whatever the template says. */
function fittedToStock(label: LabelTemplate): LabelTemplate {
  const profileCode = label.labelProfile;
  // The first test must stay in front: it narrows the text to a known profile code, which the
  // second test and the lookup in LABEL_STOCKS rely on. The stored label is not resized itself;
  // the new size goes into a copy.
  if (!isOneOf(LABEL_PROFILES, profileCode) || !isSingleLabel(profileCode)) return label;
  const { width, height } = LABEL_STOCKS[profileCode];
  return { ...label, width, height, design: { ...withoutZones(label.design), profileCode } };
}

/** Codes are unique among the rows but not in the store, so a clashing code gets a suffix that stays the same. */
function resolveProjectedLabelCode(label: LabelTemplate): string {
  // The label's own row is left out of the search, so projecting it again does not make its own
  // code look taken.
  const isTaken = (code: string): boolean =>
    Boolean(queryValue('SELECT 1 FROM barcode_templates WHERE template_code = ? AND id <> ?', [code, label.id]));
  const base = trimmedText(label.code) || 'LABEL_TEMPLATE';
  if (!isTaken(base)) return base;

  // With no cloud id, the id "ab12-cd34-ef56" and a taken code "TEA", the tail is "cd34ef56" and
  // the result "TEA_OD_cd34ef56". If that is taken as well, "TEA_OD_cd34ef56_1" is tried next. An
  // id without a letter or digit gives an empty tail, and the next choice steps in.
  const suffixed = `${base}_OD_${identityTail(label.cloudTemplateId) || identityTail(label.id) || 'SYSTEM'}`;
  let candidate = suffixed;
  for (let attempt = 1; isTaken(candidate); attempt += 1) candidate = `${suffixed}_${attempt}`;
  return candidate;
}

function identityTail(id = ''): string {
  return id.replace(/[^A-Za-z0-9]/g, '').slice(-8);
}
