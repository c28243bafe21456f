import type { Product } from '#common/catalogue/product';
import type { ValueField, VariantValues } from '../../draft/variant-values';
import { PRICE_FIELDS } from '../rows/mapping-check';
import { NAME_FIELDS } from '../rows/name-combinations';
import type { ReviewRow } from '../rows/review-row';
import { type Leaf, structureLeaves, totalsOf } from '../rows/row-variants';

const UNNAMED = { modelName: 'No Model', colorName: 'No Color', sizeName: 'No Size' };
const PRICE_TOLERANCE = 0.000001;

/** A product, or one of the models, colors and sizes under it. */
export interface StructureLine extends VariantValues {
  /** Begins with the row's id. */
  key: string;
  /** 0 for the product, down to 3 for a size. */
  level: number;
  label: string;
  row: ReviewRow;
  /** The number of variants under it. */
  leafCount: number;
  /** Empty unless every variant under it has a SKU. */
  skuIds: string[];
  mixedFields: ValueField[];
  editable: boolean;
  children: StructureLine[];
}

/** The product line of a row, with everything under it. */
export function structureOf(row: ReviewRow, product: Product | undefined, mapped: boolean): StructureLine {
  function structureLine(key: string, level: number, label: string, leaves: Leaf[]): StructureLine {
    const skuIds = leaves.every((leaf) => leaf.sku) ? leaves.flatMap((leaf) => leaf.sku?.id ?? []) : [];
    const { quantity, purchasePrice, marginPercent, sellingPrice } = leaves.length > 0 ? totalsOf(leaves) : row;
    return {
      key,
      level,
      label,
      row,
      quantity: level === 0 ? row.quantity : quantity,
      purchasePrice,
      marginPercent,
      sellingPrice,
      leafCount: leaves.length,
      skuIds,
      mixedFields: PRICE_FIELDS.filter((field) => isMixed(leaves.map((leaf) => leaf[field]))),
      editable: level === 0 || (mapped && skuIds.length > 0),
      children: groupsUnder(level, leaves).map(([name, group], position) =>
        structureLine(`${key}/${position}:${name}`, level + 1, name, group),
      ),
    };
  }
  const label = row.productName || row.supplierDescription || 'Unnamed product';
  return structureLine(row.id, 0, label, structureLeaves(row, product));
}

function groupsUnder(level: number, leaves: Leaf[]): [string, Leaf[]][] {
  const field = NAME_FIELDS[level];
  if (!field) {
    return [];
  }
  const nameOf = (leaf: Leaf) => leaf[field] || UNNAMED[field];
  return field === 'sizeName' ? leaves.map((leaf) => [nameOf(leaf), [leaf]]) : [...Map.groupBy(leaves, nameOf)];
}

function isMixed([first = 0, ...others]: number[]): boolean {
  return others.some((value) => Math.abs(value - first) > PRICE_TOLERANCE);
}
