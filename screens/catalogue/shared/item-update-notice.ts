import type { UpdateItemsResult } from '#common/inventory/stock-changes';
import { sum } from '#common/plain-values';
import { countOf } from '#screens/shared/format/numbers';

const NEW_PRICE = 'The till asks the new price now: print and hang the labels.';

export function itemUpdateNotice(result: UpdateItemsResult, isRepriced = false): string {
  if (result.relabelCount > 0) {
    return 'Item updated. It has the barcode of its new variant now: replace its label with the one that is ready in Barcode Center.';
  }
  const text =
    result.reprintJobIds.length > 0
      ? 'Item updated. Existing barcode number is preserved and a corrected label is ready in Barcode Center.'
      : 'Item updated. Existing barcode number is preserved.';
  return withRemarks(text, [result], isRepriced);
}

export function variantUpdateNotice(results: readonly UpdateItemsResult[], isRepriced: boolean): string {
  const relabelled = sum(results, (result) => result.relabelCount);
  const text =
    relabelled > 0
      ? `Variant changes saved. ${countOf(relabelled, 'moved item')} took the barcode of another variant: replace the old labels with those that are ready in Barcode Center.`
      : 'Variant changes saved. Existing barcode numbers were preserved; corrected printed labels are queued when required.';
  return withRemarks(text, results, isRepriced);
}

/** The success text, followed by what a new price asks for and the reasons why labels could not be queued. */
function withRemarks(successText: string, results: readonly UpdateItemsResult[], isRepriced: boolean): string {
  const printErrors = new Set(results.map((result) => result.printError).filter(Boolean));
  return [successText, ...(isRepriced ? [NEW_PRICE] : []), ...printErrors].join('\n\n');
}
