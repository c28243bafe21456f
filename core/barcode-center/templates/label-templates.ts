// The template store is the master of these rows and overwrites them at every opening. So each change here ends by
// mirroring itself into the store, inside its transaction: when the store refuses, the row change is undone.
import { randomUUID } from 'node:crypto';
import type { LabelTemplateInput, ListedLabelTemplate } from '#common/labels/template-records';
import { trimmedText } from '#common/plain-values';
import type { LabelTemplateRow } from '#common/templates/label-template-row';
import type { LabelTemplate } from '#common/templates/template';
import { execute, insertRow, queryAll, queryOne, transaction, updateRow } from '#core/database/connection';
import { requiredText } from '#core/repositories/field-rules';
import { LocalTemplateRepository } from '#core/templates/local-template-repository';
import { profileCode, profileRow } from '../printers/label-profiles.ts';
import { requirePrintable } from './printable-design.ts';
import { validateTemplate } from './template-validation.ts';

const templateStore = () => LocalTemplateRepository.getInstance();

export function getTemplates(): ListedLabelTemplate[] {
  // Reading the list also writes: the store's default is copied into the rows before they are
  // queried, so both the flag and the sort order follow the store. Without a store default the
  // flags stay as they are.
  const storeDefault = templateStore().getDefault('LABEL');
  if (storeDefault) {
    flagAsOnlyDefault(storeDefault.id);
  }
  const records = new Map(
    templateStore()
      .list('LABEL')
      .map((record) => [record.id, record]),
  );
  const rows = queryAll<LabelTemplateRow>('SELECT * FROM barcode_templates ORDER BY is_default DESC, template_name');
  return rows.map((row) => withStoreFacts(row, records.get(row.id) ?? {}));
}

export function getTemplateById(id: string): LabelTemplateRow | null {
  const row = queryOne<LabelTemplateRow>('SELECT * FROM barcode_templates WHERE id = ?', [
    requiredText(id, 'Template ID'),
  ]);
  return row ?? null;
}

export function requireActiveTemplate(id: string, refusal = 'Active template not found.'): LabelTemplateRow {
  const template = getTemplateById(id);
  if (!template?.is_active) {
    throw new Error(refusal);
  }
  return template;
}

export function saveTemplate(input: LabelTemplateInput): LabelTemplateRow {
  validateTemplate(input);
  requirePrintable(input);
  const id = randomUUID();
  return transaction(() => {
    // The uniqueness query inside templateColumns runs in the same transaction as the insert. The
    // fresh id matches no row, so any template that has this code counts as a clash.
    const columns = templateColumns(id, input);
    insertRow('barcode_templates', { id, ...columns, created_at: columns.updated_at });
    return settle(id, input);
  });
}

export function updateTemplate(templateId: string, input: LabelTemplateInput): LabelTemplateRow {
  const id = requiredText(templateId, 'Template ID');
  validateTemplate(input);
  requirePrintable(input);
  requireTemplate(id);
  return transaction(() => {
    updateRow('barcode_templates', id, templateColumns(id, input));
    return settle(id, input);
  });
}

export function setDefaultTemplate(templateId: string): LabelTemplateRow {
  const { id, label_profile } = requireActiveTemplate(templateId);
  // Called for its refusal of an unknown profile; the returned code is not needed.
  profileCode(label_profile);
  return transaction(() => {
    // Rows and store have to change together, because resolvePrintTemplate prefers the store's
    // default while requireTemplateOfProfile reads the row flag.
    flagAsOnlyDefault(id);
    templateStore().setDefault('LABEL', id);
    return requireTemplate(id);
  });
}

export function activateTemplate(templateId: string): LabelTemplateRow {
  const id = requiredText(templateId, 'ID');
  return transaction(() => {
    // Zero changed rows means that no template has this id. A former default comes back active but
    // not as the default, since deactivation cleared the flag.
    if (updateRow('barcode_templates', id, { is_active: 1 }) === 0) {
      throw new Error('Record not found.');
    }
    return mirrorIntoStore(id);
  });
}

export function deactivateTemplate(templateId: string): LabelTemplateRow {
  const { id } = requireTemplate(templateId);
  return transaction(() => {
    updateRow('barcode_templates', id, { is_active: 0, is_default: 0 });
    // The store's entry is deleted while the row stays, marked inactive, so the template can be
    // activated again later. If the store refuses, the row keeps its old flags.
    templateStore().delete(id);
    return requireTemplate(id);
  });
}

function requireTemplate(id: string): LabelTemplateRow {
  const template = getTemplateById(id);
  if (!template) {
    throw new Error('Template not found.');
  }
  return template;
}

/**
 * Serves both insert and update, so an update rewrites the flags too: leaving out isActive makes
 * the template active, and leaving out isDefault clears its default flag.
 */
function templateColumns(id: string, input: LabelTemplateInput) {
  const code = trimmedText(input.templateCode);
  const paperType = trimmedText(input.paperType);
  const profile = profileRow(input.labelProfile);
  if (paperType === '') {
    throw new Error('Template paper type is required.');
  }
  // The template's own id is excluded so that it can keep its code on update. The code is compared
  // trimmed, so ' TAG ' clashes with 'TAG'.
  if (queryOne('SELECT 1 FROM barcode_templates WHERE template_code = ? AND id <> ?', [code, id])) {
    throw new Error('Template code must be unique.');
  }
  return {
    template_code: code,
    template_name: trimmedText(input.templateName),
    label_width: input.labelWidth,
    label_height: input.labelHeight,
    paper_type: paperType,
    dpi: input.dpi,
    layout_json: input.layoutJson,
    is_default: input.isDefault ? 1 : 0,
    label_profile: profile.code,
    label_profile_id: profile.id,
    is_active: input.isActive === false ? 0 : 1,
    updated_at: Date.now(),
  };
}

/** A default flag given here changes the rows only, and lasts until the next listing takes it from the store again. */
function settle(id: string, input: LabelTemplateInput): LabelTemplateRow {
  if (input.isDefault) {
    flagAsOnlyDefault(id);
  }
  return mirrorIntoStore(id);
}

function mirrorIntoStore(id: string): LabelTemplateRow {
  // Read again after the change, so that the store and the caller get the row as it is now stored,
  // including columns the input does not hold.
  const row = requireTemplate(id);
  templateStore().syncLabelRow(row);
  return row;
}

/** One template is the default of both label profiles. */
function flagAsOnlyDefault(id: string): void {
  // The comparison yields 1 for the given id and 0 for the others, and the WHERE leaves rows alone
  // that already hold the right value. An id without a row clears every flag.
  execute('UPDATE barcode_templates SET is_default = (id = @id) WHERE is_default <> (id = @id)', { id });
}

/**
 * Store facts take precedence over the row. Where the store has none, the cloud columns fall back
 * to the row, while source and version become 'SHOP' and 1.
 */
function withStoreFacts(row: LabelTemplateRow, record: Partial<LabelTemplate>): ListedLabelTemplate {
  return {
    ...row,
    source: record.source ?? 'SHOP',
    version: record.version ?? 1,
    shop_id: record.shopId ?? null,
    based_on_template_id: record.basedOnTemplateId ?? null,
    based_on_version: record.basedOnVersion ?? null,
    sync_status: record.syncStatus ?? 'PENDING',
    cloud_template_id: record.cloudTemplateId ?? row.cloud_template_id,
    cloud_version: record.cloudVersion ?? row.cloud_version,
    cloud_template_role: record.cloudTemplateRole ?? row.cloud_template_role,
    is_system_template: record.source === 'SYSTEM' ? 1 : row.is_system_template,
  };
}
