import type { LabelTemplateRow } from '#common/templates/label-template-row';
import { queryOne } from '#core/database/connection';
import { LocalTemplateRepository } from '#core/templates/local-template-repository';
import type { LabelProfileRow } from '../printers/label-profiles.ts';
import { requireActiveTemplate } from './label-templates.ts';

/** The chosen template, else the default one. An inactive choice is refused; it never falls back. */
export function resolvePrintTemplate(templateId?: string): LabelTemplateRow {
  if (templateId) {
    return requireActiveTemplate(templateId, 'Selected label template is not active.');
  }
  const template = queryOne<LabelTemplateRow>(
    `SELECT * FROM barcode_templates
     WHERE is_active = 1 AND (id = @storeDefault OR is_default = 1)
     ORDER BY id IS @storeDefault DESC, template_name
     LIMIT 1`,
    { storeDefault: LocalTemplateRepository.getInstance().getDefault('LABEL')?.id ?? null },
  );
  if (!template) {
    throw new Error(
      'No active default label template is configured. ' +
        'Choose a template in Barcode Center or set one as Default in Settings → Printing & Documents.',
    );
  }
  return template;
}

/** The chosen template, else the default one, provided that it is active and made for this label stock. */
export function requireTemplateOfProfile(
  profile: LabelProfileRow,
  templateId: string | undefined,
  refusal = 'Compatible active template not found.',
): LabelTemplateRow {
  const template = queryOne<LabelTemplateRow>(
    `SELECT * FROM barcode_templates
     WHERE is_active = 1 AND label_profile_id = @profileId AND (id = @templateId OR (@templateId = '' AND is_default = 1))
     LIMIT 1`,
    { profileId: profile.id, templateId: templateId ?? '' },
  );
  if (!template) {
    throw new Error(refusal);
  }
  return template;
}
