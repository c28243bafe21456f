import type { MasterType } from '#common/catalogue/master';

export interface MasterTypeDefinition {
  type: MasterType;
  singularLabel: string;
  pluralLabel: string;
  description: string;
  icon: string;
  codePrefix: string;
  supportsShortName: boolean;
  supportsColor: boolean;
  supportsDisplayOrder: boolean;
  supportsDecimalAllowed: boolean;
}

/** The swatch of a color that has no value of its own. */
export const DEFAULT_SWATCH = '#E5E7EB';

const PLAIN_FIELDS = {
  supportsShortName: false,
  supportsColor: false,
  supportsDisplayOrder: true,
  supportsDecimalAllowed: false,
};

export const MASTER_TYPE_DEFINITIONS: readonly MasterTypeDefinition[] = [
  {
    ...PLAIN_FIELDS,
    type: 'CATEGORY',
    singularLabel: 'Category',
    pluralLabel: 'Categories',
    description: 'Organize products into meaningful groups.',
    icon: 'folder',
    codePrefix: 'CAT',
  },
  {
    ...PLAIN_FIELDS,
    type: 'BRAND',
    singularLabel: 'Brand',
    pluralLabel: 'Brands',
    description: 'Maintain product manufacturers and brands.',
    icon: 'tag',
    codePrefix: 'BRD',
  },
  {
    ...PLAIN_FIELDS,
    type: 'COLOR',
    singularLabel: 'Color',
    pluralLabel: 'Colors',
    description: 'Create reusable colors for product variants.',
    icon: 'palette',
    codePrefix: 'CLR',
    supportsColor: true,
  },
  {
    ...PLAIN_FIELDS,
    type: 'SIZE',
    singularLabel: 'Size',
    pluralLabel: 'Sizes',
    description: 'Define sizes and their display sequence.',
    icon: 'arrows-move',
    codePrefix: 'SIZ',
    supportsShortName: true,
  },
  {
    ...PLAIN_FIELDS,
    type: 'UNIT',
    singularLabel: 'Unit',
    pluralLabel: 'Units',
    description: 'Define stock units such as Pieces, Sets and Kilograms.',
    icon: 'box',
    codePrefix: 'UNT',
    supportsShortName: true,
    supportsDecimalAllowed: true,
  },
  {
    ...PLAIN_FIELDS,
    type: 'EXPENSE_TYPE',
    singularLabel: 'Expense Type',
    pluralLabel: 'Expense Types',
    description: 'Define reusable purchase adjustment and charge types.',
    icon: 'wallet2',
    codePrefix: 'EXT',
  },
];

export function masterTypeDefinition(type: string): MasterTypeDefinition {
  const definition = MASTER_TYPE_DEFINITIONS.find((candidate) => candidate.type === type);
  if (!definition) {
    throw new Error(`Unsupported master type: ${type}`);
  }
  return definition;
}
