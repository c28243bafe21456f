import { compareText } from '#common/plain-values';
import type { DraftVariant } from '../../draft/purchase-draft';

export type VariantDimension = 'MODEL' | 'COLOR' | 'SIZE';

const COMPARED_IN_TURN: Record<VariantDimension, VariantDimension[]> = {
  SIZE: ['SIZE', 'COLOR', 'MODEL'],
  COLOR: ['COLOR', 'SIZE', 'MODEL'],
  MODEL: ['MODEL', 'COLOR', 'SIZE'],
};

const LAST = Number.MAX_SAFE_INTEGER;

interface Ranking {
  modelNames: readonly string[];
  displayOrderOf: (masterId: string | null) => number | undefined;
}

/** The ascending order by one dimension first. A value without a known place comes after all others. */
export function comparePurchaseVariants(field: VariantDimension, ranking: Ranking) {
  return (first: DraftVariant, second: DraftVariant): number => {
    for (const dimension of COMPARED_IN_TURN[field]) {
      const [firstRank, firstName] = placeOf(first, dimension, ranking);
      const [secondRank, secondName] = placeOf(second, dimension, ranking);
      const order = firstRank - secondRank || compareText(firstName ?? '', secondName ?? '');
      if (order !== 0) {
        return order;
      }
    }
    return compareText(first.skuCode, second.skuCode);
  };
}

function placeOf(row: DraftVariant, dimension: VariantDimension, ranking: Ranking): [number, string | null] {
  if (dimension === 'MODEL') {
    const position = ranking.modelNames.indexOf(row.modelName ?? '');
    return [position < 0 ? LAST : position, row.modelName];
  }
  const [masterId, name] = dimension === 'COLOR' ? [row.colorId, row.colorName] : [row.sizeId, row.sizeName];
  return [ranking.displayOrderOf(masterId) ?? LAST, name];
}
