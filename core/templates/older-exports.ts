/*
 * Gathers the member names of older label and bill exports into the one shape that the portable
 * validation reads. The type is settled first, then the members are picked for that type, and the
 * design must turn out to be a record. Nothing is refused here, so the error message for a bad
 * file comes from the validation that follows.
 */
import { isRecord, parseJson } from '#common/plain-values';
import type { TemplateType } from '#common/templates/template';
import { PORTABLE_FORMAT } from './portable-template.ts';
import { numberOf } from './template-checks.ts';

type Members = Record<string, unknown>;

/** Brings an export of an older shape into the portable form. Any other value comes back unchanged. */
export function normalizePortableImport(value: unknown, expectedType: TemplateType): unknown {
  if (!isRecord(value) || value.format === PORTABLE_FORMAT) return value;
  const part = isRecord(value.template) ? value.template : value;
  const detectedType = part.type ?? value.templateType ?? expectedType;
  // Lower case label passes for LABEL, and a file that names no type is taken as the expected one.
  if (typeof detectedType !== 'string' || detectedType.toUpperCase() !== expectedType) return value;

  const fields = expectedType === 'BILL' ? olderBill(part) : olderLabel(part);
  // The design may be JSON text, as it is in the settings_json and layout_json columns.
  const design = typeof fields.design === 'string' ? parseJson(fields.design) : fields.design;
  if (!isRecord(design)) return value;
  return {
    format: PORTABLE_FORMAT,
    formatVersion: 1,
    templateType: expectedType,
    template: {
      ...fields,
      description: textForm(part.description ?? ''),
      designVersion: numberOf(part.version ?? part.designVersion) || 1,
      design,
    },
  };
}

/**
 * Each ?? moves on only at null or undefined, so an empty name stays empty instead of becoming the
 * default.
 */
function olderBill(part: Members): Members {
  return {
    name: textForm(part.name ?? part.templateName ?? 'Imported Bill Template'),
    paperSize: part.paperSize ?? part.paper_size ?? '80MM',
    design: part.design ?? part.settings ?? part.settings_json,
    purpose: part.purpose,
    role: part.role,
    copyConfig: part.copyConfig,
  };
}

/**
 * Width and height have no fallback, unlike name, code and profile, and stay undefined if the
 * export lacks them.
 */
function olderLabel(part: Members): Members {
  return {
    name: textForm(part.name ?? part.templateName ?? part.template_name ?? 'Imported Label Template'),
    width: part.width ?? part.labelWidth ?? part.label_width,
    height: part.height ?? part.labelHeight ?? part.label_height,
    paperSize: textForm(part.paperSize ?? part.paper_type),
    design: part.design ?? part.layout ?? part.layoutJson ?? part.layout_json,
    code: textForm(part.code ?? part.templateCode ?? part.template_code ?? 'IMPORTED'),
    dpi: part.dpi,
    labelProfile: textForm(part.labelProfile ?? part.label_profile ?? 'APPAREL_35X22'),
  };
}

/** A record or a list has no text form; it stays as it is, for the validation to refuse. */
function textForm(value: unknown): unknown {
  return typeof value === 'number' || typeof value === 'boolean' ? String(value) : value;
}
