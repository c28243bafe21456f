import { Injectable } from '@angular/core';
import type { DraftLine, DraftVariant, PurchaseDraft } from './purchase-draft';

/** What a draft must satisfy to go to review. Saving asks for none of it. */
@Injectable({ providedIn: 'root' })
export class PurchaseValidationService {
  validate(draft: PurchaseDraft): { valid: boolean; errors: string[] } {
    const hasQuantity = draft.lines.some((line) => line.variants.some((variant) => variant.quantity > 0));
    const errors = [
      ...(draft.supplierId ? [] : ['Supplier is required.']),
      ...(draft.purchaseDate ? [] : ['Purchase date is required.']),
      ...(hasQuantity ? [] : ['Add at least one product quantity.']),
      ...draft.lines.flatMap((line) => lineProblems(line).map((problem) => `${line.productName}: ${problem}`)),
    ];
    return { valid: errors.length === 0, errors };
  }
}

/** Names the figures that the database would refuse in words of its own, such as the margin of a price below cost. */
export function assertStorable({ lines, paidAmount }: PurchaseDraft): void {
  const atALoss = lines.find(({ variants }) =>
    variants.some(({ quantity, marginPercent }) => quantity > 0 && marginPercent < 0),
  );
  if (atALoss) {
    throw new Error(`${atALoss.productName}: margin cannot be negative. Check its purchase and selling prices.`);
  }
  if (paidAmount < 0) {
    throw new Error('Paid amount cannot be negative.');
  }
}

function lineProblems({ productType, variants }: DraftLine): string[] {
  const problems = variants.flatMap(variantProblems);
  if (productType === 'VARIANT' && variants.length === 0) {
    return ['generate variants before review.'];
  }
  if (productType === 'VARIANT' && variants.some((variant) => variant.quantity <= 0)) {
    return ['every selected variant must have a quantity greater than zero.', ...problems];
  }
  return problems;
}

function variantProblems({ quantity, purchasePrice, sellingPrice }: DraftVariant): string[] {
  return [
    ...(quantity < 0 ? ['quantity cannot be negative.'] : []),
    ...(quantity > 0 && purchasePrice <= 0 ? ['purchase price is required.'] : []),
    ...(quantity > 0 && sellingPrice <= 0 ? ['selling price is required.'] : []),
  ];
}
