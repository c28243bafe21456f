/*
 * Converts a stored template into the object that an exchange file holds, and turns the unknown
 * content of such a file back into typed fields. validatePortable checks the envelope first, then
 * the fields that both types share, and only then hands over to the label or bill branch, which
 * adds its own checks and defaults. The first failed check throws, so a result has passed them
 * all. It carries no id, status or source, which a caller has to add before the template can be
 * saved.
 */
import { isCount, isRecord } from '#common/plain-values';
import { isTemplateType, type Template, type TemplateDesign } from '#common/templates/template';
import { checkDesign, isTemplateName, numberOf } from './template-checks.ts';

export const PORTABLE_FORMAT = 'ORMIDA_TEMPLATE';

const MAX_FILE_BYTES = 2 * 1024 * 1024;
const MAX_LABEL_MM = 500;
const MAX_PROFILE_LENGTH = 100;

interface PortableBase {
  name: string;
  description?: string;
  design: TemplateDesign;
}

interface PortableLabel extends PortableBase {
  type: 'LABEL';
  code: string;
  width: number;
  height: number;
  labelProfile: string;
  paperSize: unknown;
  dpi: unknown;
}

interface PortableBill extends PortableBase {
  type: 'BILL';
  paperSize: string;
  purpose: unknown;
  role: unknown;
  copyConfig?: Record<string, unknown>;
}

/** What a valid file contributes to a template. The store's own check sees to the fields still unknown. */
export type PortableTemplate = PortableLabel | PortableBill;

export function checkFileSize(bytes: number): void {
  // A file of exactly 2,097,152 bytes still passes; one byte more is refused.
  if (bytes > MAX_FILE_BYTES) throw new Error('Template file is too large.');
}

export function toPortable(template: Template, appVersion: string): object {
  // The template's version leaves under the name designVersion, which is the name that
  // validatePortable asks for.
  const { name, description, paperSize, version: designVersion, design } = template;
  const part =
    template.type === 'LABEL'
      ? {
          width: template.width,
          height: template.height,
          paperSize,
          designVersion,
          design,
          code: template.code,
          dpi: template.dpi,
          labelProfile: template.labelProfile,
        }
      : {
          paperSize,
          designVersion,
          design,
          purpose: template.purpose,
          role: template.role,
          copyConfig: template.copyConfig,
        };
  return {
    format: PORTABLE_FORMAT,
    formatVersion: 1,
    templateType: template.type,
    template: { name, description, ...part },
    metadata: { exportedAt: Date.now(), appVersion, schemaVersion: 1 },
  };
}

export function validatePortable(file: unknown): PortableTemplate {
  if (!isRecord(file)) throw new Error('Template file has an invalid structure.');
  if (file.format !== PORTABLE_FORMAT) throw new Error('This is not a Ormida template file.');
  if (file.formatVersion !== 1) throw new Error('This template format version is not supported.');
  if (!isTemplateType(file.templateType)) throw new Error('Template type is invalid.');

  // A missing or malformed template part becomes an empty record, so it fails at the name check
  // below instead of crashing on the destructuring.
  const part = isRecord(file.template) ? file.template : {};
  const { name, description, designVersion, design } = part;
  if (!isTemplateName(name)) throw new Error('Template name is invalid.');
  if (!isCount(designVersion)) {
    throw new Error('Template design version is invalid.');
  }
  // This call also narrows design from unknown to TemplateDesign, so it has to come before base is
  // built.
  checkDesign(design);
  const base = { name, description: typeof description === 'string' ? description : undefined, design };
  return file.templateType === 'LABEL' ? portableLabel(base, part) : portableBill(base, part);
}

function portableLabel(base: PortableBase, part: Record<string, unknown>): PortableLabel {
  const { labelProfile, code } = part;
  const width = numberOf(part.width);
  const height = numberOf(part.height);
  // numberOf gives NaN for anything that is not a finite number or its text, and NaN fails both
  // comparisons, so a missing side is refused here too. The text "50" passes as 50, a side of 500
  // passes, and 0 or 500.5 fails.
  if (![width, height].every((side) => side > 0 && side <= MAX_LABEL_MM)) {
    throw new Error('Label dimensions are invalid.');
  }
  if (typeof labelProfile !== 'string' || !labelProfile || labelProfile.length > MAX_PROFILE_LENGTH) {
    throw new Error('Label profile is invalid.');
  }
  // The defaults replace only null and undefined. A dpi of "abc" goes through unchanged and is
  // refused later by checkedTemplate.
  return {
    ...base,
    type: 'LABEL',
    code: typeof code === 'string' ? code.trim() : '',
    width,
    height,
    labelProfile,
    paperSize: part.paperSize ?? 'THERMAL',
    dpi: part.dpi ?? 203,
  };
}

function portableBill(base: PortableBase, part: Record<string, unknown>): PortableBill {
  const { paperSize, purpose, role, copyConfig } = part;
  if (paperSize !== '58MM' && paperSize !== '80MM') throw new Error('Bill paper size is invalid.');
  // An absent role stays absent, whereas an absent purpose becomes SALES_BILL. Neither value is
  // checked against the known ones until checkedTemplate.
  return {
    ...base,
    type: 'BILL',
    paperSize,
    purpose: purpose ?? 'SALES_BILL',
    role,
    copyConfig: isRecord(copyConfig) ? copyConfig : undefined,
  };
}
