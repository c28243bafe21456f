/*
 * Refuses an incomplete or malformed template by throwing at the first rule it breaks. The checks
 * run from names and profile through dimensions and default flag to the layout text, so a template
 * with several faults reports the earliest.
 */
import type { LabelTemplateInput } from '#common/labels/template-records';
import { isRecord, parseJson, trimmedText } from '#common/plain-values';
import { profileCode } from '../printers/label-profiles.ts';
import { areAboveZero } from '../request-values.ts';

/** The layout only has to be JSON here; what it holds is checked when it is printed. */
export function validateTemplate(template: LabelTemplateInput): void {
  // isRecord comes first so that a missing template ends in this message and not in a failed
  // property read.
  if (!isRecord(template) || trimmedText(template.templateCode) === '' || trimmedText(template.templateName) === '') {
    throw new Error('Template code and name are required.');
  }
  profileCode(template.labelProfile);
  if (!areAboveZero(template.labelWidth, template.labelHeight, template.dpi)) {
    throw new Error('Template dimensions and DPI must be greater than zero.');
  }
  if (template.isDefault && template.isActive === false) {
    throw new Error('A default template must be active.');
  }
  if (typeof template.layoutJson !== 'string') {
    throw new Error('Template layout must be JSON text.');
  }
  if (parseJson(template.layoutJson) === undefined) {
    throw new Error('Template layout must contain valid JSON.');
  }
}
