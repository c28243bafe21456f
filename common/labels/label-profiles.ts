/** The label stocks a shop prints on. */
export const LABEL_PROFILES = ['APPAREL_35X22', 'ACCESSORIES_60X12'] as const;

export type LabelProfileCode = (typeof LABEL_PROFILES)[number];
