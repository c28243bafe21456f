import type { Product } from '#common/catalogue/product';
import { followingStockPrices } from '#common/catalogue/two-way-pricing';
import { evenShare, type ValueField, type VariantValues, withTypedValue } from '../../draft/variant-values';
import type { AiMode } from '../ai-mode';
import type { ReviewRow } from './review-row';
import { selectedRowSkus, totalsOf, variantValues } from './row-variants';

export interface ValueEdit {
  field: ValueField;
  value: number;
  mode: AiMode;
}

export function isValidValue(field: ValueField, value: number): boolean {
  return value >= 0 && (field === 'quantity' ? Number.isInteger(value) : Number.isFinite(value));
}

/** An edit of the whole row, which reaches every SKU that it is mapped to. */
export function withCalculatedRow(row: ReviewRow, product: Product | undefined, edit: ValueEdit): ReviewRow {
  const skuIds = row.productSkuId ? selectedRowSkus(row, product).map((sku) => sku.id) : [];
  if (skuIds.length > 0) {
    return withVariantEdit(row, product, skuIds, edit);
  }
  const hasTypedPrice = row.hasTypedPrice || edit.field === 'marginPercent' || edit.field === 'sellingPrice';
  return { ...edited(row, edit), hasTypedPrice };
}

/** Changes the given SKUs only. A quantity is split among them. */
export function withVariantEdit(
  row: ReviewRow,
  product: Product | undefined,
  skuIds: readonly string[],
  edit: ValueEdit,
): ReviewRow {
  const skus = selectedRowSkus(row, product);
  const targets = skus.filter((sku) => skuIds.includes(sku.id));
  if (targets.length === 0) {
    return row;
  }
  const isQuantity = edit.field === 'quantity';
  const entries = skus.map((sku, position): [string, VariantValues] => {
    const values = variantValues(row, sku, skus.length, position);
    const place = targets.indexOf(sku);
    const value = isQuantity ? evenShare(edit.value, targets.length, place) : edit.value;
    return [sku.id, place < 0 ? values : edited(values, { ...edit, value })];
  });
  const changed = withVariantTotals(row, new Map(entries));
  // A fraction read from the bill is for the user to settle; a price edit must not round it away.
  return isQuantity ? changed : { ...changed, quantity: row.quantity };
}

export function withVariantTotals(row: ReviewRow, valuesBySku: ReadonlyMap<string, VariantValues>): ReviewRow {
  return {
    ...row,
    ...totalsOf([...valuesBySku.values()]),
    selectedVariantSkuIds: [...valuesBySku.keys()],
    valuesBySku,
  };
}

/** Goods already in the shop carry their selling price, so an unknown cost is calculated from it. */
function edited<Values extends VariantValues>(values: Values, { field, value, mode }: ValueEdit): Values {
  if (mode === 'PURCHASE' || field === 'quantity') {
    return withTypedValue(values, field, value);
  }
  const typed = { ...values, [field]: value };
  return { ...typed, ...followingStockPrices(typed, field) };
}
