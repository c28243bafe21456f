/*
 * Turns database rows of label and bill templates into the template objects of the program. Each
 * converter takes the members that both kinds share from one helper, adds those of its own kind
 * and parses the JSON columns into objects. The rows are only read, and nothing is written back.
 */
import { isRecord, parseJson } from '#common/plain-values';
import type { LabelTemplateRow, TemplateRow } from '#common/templates/label-template-row';
import {
  resolveBillRole,
  type BillPurpose,
  type BillRole,
  type BillTemplate,
  type LabelTemplate,
} from '#common/templates/template';

/** A row of `receipt_templates`. */
export interface BillTemplateRow extends TemplateRow {
  name: string;
  purpose: BillPurpose;
  settings_json: string;
  /**
   * An empty role is falsy, so billFromRow then derives the role from the purpose.
   */
  template_role: BillRole | '';
  copy_config_json: string;
}

export function labelFromRow(row: LabelTemplateRow, shopId?: string): LabelTemplate {
  return {
    ...sharedFields(row, shopId),
    type: 'LABEL',
    name: row.template_name,
    code: row.template_code,
    width: row.label_width,
    height: row.label_height,
    paperSize: row.paper_type,
    dpi: row.dpi,
    labelProfile: row.label_profile,
    design: jsonObject(row.layout_json),
  };
}

export function billFromRow(row: BillTemplateRow, shopId?: string): BillTemplate {
  return {
    ...sharedFields(row, shopId),
    type: 'BILL',
    name: row.name,
    paperSize: '80MM',
    purpose: row.purpose,
    role: row.template_role || resolveBillRole({ purpose: row.purpose }),
    copyConfig: jsonObject(row.copy_config_json),
    design: jsonObject(row.settings_json),
  };
}

function sharedFields(row: TemplateRow, shopId: string | undefined) {
  // Either mark is enough. A supplied template loses its shop id and counts as synced; any other
  // starts as PENDING.
  const isSupplied = row.is_system_template === 1 || row.template_source === 'SYSTEM';
  // A cloud version of 0 or null means none: the result has version 1 and no cloudVersion. A row
  // with 4 gives 4 for both.
  const cloudVersion = row.cloud_version === 0 ? undefined : (row.cloud_version ?? undefined);
  const now = Date.now();
  return {
    id: row.id,
    source: isSupplied ? 'SYSTEM' : 'SHOP',
    shopId: isSupplied ? undefined : shopId,
    version: cloudVersion ?? 1,
    status: row.is_active ? 'ACTIVE' : 'INACTIVE',
    isDefault: Boolean(row.is_default),
    createdAt: row.created_at ?? now,
    updatedAt: row.updated_at ?? now,
    syncStatus: isSupplied ? 'SYNCED' : 'PENDING',
    cloudTemplateId: row.cloud_template_id ?? undefined,
    cloudVersion,
    cloudTemplateRole: row.cloud_template_role,
    isSystemTemplate: isSupplied,
  } as const;
}

function jsonObject(text: string): Record<string, unknown> {
  // Text that does not parse to a record gives an empty object, so a converted template has a
  // design even when its column is damaged.
  const value = parseJson(text);
  return isRecord(value) ? value : {};
}
