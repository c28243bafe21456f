/*
 * Decides whether a row can be handed over, going from its product down to single prices and
 * returning the message of the first check that fails. The order matters: the later checks need
 * the active product that the first one establishes.
 */
import type { Product } from '#common/catalogue/product';
import { quantityOf } from '../../draft/variant-values';
import { type AiMode, WORDING } from '../ai-mode';
import type { ReviewRow } from './review-row';
import { isValidValue } from './row-edits';
import { rowLeaves, selectedRowSkus } from './row-variants';

export const PRICE_FIELDS = ['purchasePrice', 'marginPercent', 'sellingPrice'] as const;

/** The first thing that keeps a row from being handed over; null for a mapped row. */
export function purchaseMappingIssue(row: ReviewRow, product: Product | undefined, mode: AiMode): string | null {
  if (!product?.isActive) {
    return 'Select an active product before adding this line.';
  }
  if (!isValidValue('quantity', row.quantity)) {
    return 'Enter a valid whole-number quantity.';
  }
  const ids = row.selectedVariantSkuIds;
  // selectedRowSkus drops an id without an active SKU, and the Set merges a repeated one, so the
  // ids a, a, b leave 2 SKUs against 3 ids.
  if (ids && (ids.length === 0 || new Set(selectedRowSkus(row, product)).size !== ids.length)) {
    return 'A selected SKU is missing, inactive or duplicated. Review and confirm product mapping again.';
  }
  const leaves = rowLeaves(row, product);
  // There are no leaves either when the row's hints exceed MAPPING_COMBINATION_LIMIT.
  if (leaves.length === 0 || leaves.some((leaf) => !leaf.sku)) {
    return 'Review and confirm product mapping for every Model, Color and Size combination.';
  }
  if (new Set(leaves.map((leaf) => leaf.sku)).size !== leaves.length) {
    return 'Each variant combination must have its own SKU. Review product mapping.';
  }
  // Leaves of 2 and 2 under a row of 5 stop here.
  if (leaves.some((leaf) => !isValidValue('quantity', leaf.quantity)) || quantityOf(leaves) !== row.quantity) {
    return WORDING[mode].quantitiesDiffer;
  }
  if (leaves.some((leaf) => PRICE_FIELDS.some((field) => !isValidValue(field, leaf[field])))) {
    return 'Enter valid purchase prices, margins and selling prices for every variant.';
  }
  return null;
}
