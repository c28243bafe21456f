import type { EraseCategory } from '#common/database/erase';
import type { TemplateType } from '#common/templates/template';

/** What the erase needs of the template store, which lies above the database and is handed in. */
export interface ErasableTemplates {
  countShopTemplates(type: TemplateType): number;
  eraseShopTemplates(types: TemplateType[]): number;
}

const TEMPLATE_TYPES = new Map<EraseCategory, TemplateType>([
  ['LABEL_TEMPLATES', 'LABEL'],
  ['BILL_TEMPLATES', 'BILL'],
]);

/** The templates that a category would remove: the shop's own, never the supplied ones. */
export function countShopTemplates(templates: ErasableTemplates, category: EraseCategory): number {
  const type = TEMPLATE_TYPES.get(category);
  return type ? templates.countShopTemplates(type) : 0;
}

/** Answers the number removed, by category. */
export function removeShopTemplates(templates: ErasableTemplates, resolved: EraseCategory[]): Record<string, number> {
  const counts: Record<string, number> = {};
  for (const [category, type] of TEMPLATE_TYPES) {
    if (resolved.includes(category)) {
      counts[category] = templates.eraseShopTemplates([type]);
    }
  }
  return counts;
}
