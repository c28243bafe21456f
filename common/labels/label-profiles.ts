/**
 * The label stocks a shop prints on, in millimetres. For a tracked one, every print tells the printer how to find the
 * next label. For the others the printer goes by what it measured itself.
 */
export const LABEL_STOCKS = {
  APPAREL_35X22: { width: 35, height: 22, columnCount: 3, isTracked: true },
  ACCESSORIES_60X12: { width: 60, height: 12, columnCount: 1, isTracked: false },
};

export type LabelProfileCode = keyof typeof LABEL_STOCKS;

export const LABEL_PROFILES = Object.keys(LABEL_STOCKS) as LabelProfileCode[];

export function isSingleLabel(profileCode: LabelProfileCode): boolean {
  return LABEL_STOCKS[profileCode].columnCount === 1;
}
