import type { Product } from '#common/catalogue/product';
import { type DraftLine, type DraftVariant, newLine, toPurchaseVariant } from '../../draft/purchase-draft';
import { labelOf } from '../rows/name-combinations';
import type { ReviewRow } from '../rows/review-row';
import { rowLeaves } from '../rows/row-variants';

/** The draft line of a mapped row: one, or none for a row without pieces. */
export function purchaseLinesForRow(row: ReviewRow, product: Product | undefined): DraftLine[] {
  if (!product || row.quantity === 0) {
    return [];
  }
  const variants = rowLeaves(row, product).flatMap(
    ({ sku, modelName, colorName, sizeName, ...values }): DraftVariant | [] => {
      if (!sku || values.quantity === 0) {
        return [];
      }
      return {
        ...toPurchaseVariant(sku, row.supplierLineNumber),
        id: `${row.id}-${sku.id}`,
        skuLabel: labelOf(sku) || sku.skuLabel || product.productName,
        ...values,
        mrp: row.mrp,
        supplierDescription: row.supplierDescription || row.productName,
        aiConfidence: row.aiConfidence,
      };
    },
  );
  const expanded = product.productType === 'VARIANT';
  return [{ ...newLine(product, row.supplierLineNumber, variants), id: row.id, expanded }];
}
