import { sum } from '#common/plain-values';
import { purchaseLineTotal } from '#common/purchases/purchase-totals';
import { formatNumber, NO_VALUE } from '#screens/shared/format/numbers';
import type { DraftLine, DraftVariant } from '../../draft/purchase-draft';
import { quantityOf } from '../../draft/variant-values';

/** The figures of a line. Its ranges leave out the variants that are not bought, unless none is. */
export function lineFigures({ variants }: DraftLine) {
  const bought = variants.filter((variant) => variant.quantity > 0);
  return figuresOf(variants, bought.length > 0 ? bought : variants);
}

/** One row for each product, over all of its lines. */
export function productRows(lines: readonly DraftLine[]) {
  return [...Map.groupBy(lines, (line) => line.productId)].map(([productId, own]) => {
    const variants = own.flatMap((line) => line.variants);
    return {
      productId,
      productName: own[0]?.productName || 'Unnamed Product',
      productCode: own[0]?.productCode,
      lineCount: own.length,
      variantCount: variants.length,
      ...figuresOf(variants, variants),
    };
  });
}

function figuresOf(variants: readonly DraftVariant[], ranged: readonly DraftVariant[]) {
  return {
    quantity: quantityOf(variants),
    total: sum(variants, purchaseLineTotal),
    purchaseRange: rangeOf(ranged, 'purchasePrice'),
    marginRange: rangeOf(ranged, 'marginPercent'),
    sellingRange: rangeOf(ranged, 'sellingPrice'),
  };
}

function rangeOf(variants: readonly DraftVariant[], field: 'purchasePrice' | 'marginPercent' | 'sellingPrice'): string {
  if (variants.length === 0) {
    return NO_VALUE;
  }
  const values = variants.map((variant) => variant[field]);
  const ends = [...new Set([Math.min(...values), Math.max(...values)])].map((value) => formatNumber(value));
  return field === 'marginPercent' ? `${ends.join('–')}%` : ends.map((end) => `₹${end}`).join('–');
}
