import { amountsEqual } from '#common/money';
import type { AvailableItem } from './lookup-candidate.ts';

interface Units {
  productItemIds: string[];
  chosenItemIds?: string[];
}

/** A line's list of chosen units may still name some that have left the line. */
export function chosenUnitsOf({ productItemIds, chosenItemIds = [] }: Units): string[] {
  return productItemIds.filter((itemId) => chosenItemIds.includes(itemId));
}

/** A unit may have been chosen for a replacement label, which stands only for what was received together. */
export function fellowsFirst(units: readonly AvailableItem[], receipts: readonly (number | undefined)[]) {
  const isOfOther = (unit: AvailableItem) => Number(!receipts.includes(unit.receivedAt));
  return units.toSorted((first, second) => isOfOther(first) - isOfOther(second));
}

/**
 * Tills that choose a unit all choose the oldest, so another may have sold it since. Answers the line with each such
 * unit replaced by a free one of the same price, as far as there are any. The replacements join `held`.
 */
export function withFreeUnits<Line extends Units>(
  line: Line,
  price: number,
  available: readonly AvailableItem[],
  held: Set<string>,
): Line {
  const availableIds = new Set(available.map((unit) => unit.productItemId));
  const spare = available.filter((unit) => !held.has(unit.productItemId) && amountsEqual(unit.sellingPrice, price));
  const replacements = new Map<string, string>();
  for (const goneId of chosenUnitsOf(line).filter((itemId) => !availableIds.has(itemId))) {
    const unit = spare[replacements.size];
    if (unit) {
      replacements.set(goneId, unit.productItemId);
      held.add(unit.productItemId);
    }
  }
  const replaced = (itemId: string) => replacements.get(itemId) ?? itemId;
  return {
    ...line,
    productItemIds: line.productItemIds.map(replaced),
    chosenItemIds: chosenUnitsOf(line).map(replaced),
  };
}
