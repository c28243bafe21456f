import { inject, Injectable } from '@angular/core';
import { roundMoney } from '#common/money';
import { formatMoney } from '#screens/shared/format/numbers';
import { variantLabel } from '#screens/shared/stock/product-item-summary';
import type { DraftLine, DraftVariant, PurchaseDraft } from './purchase-draft';
import { PurchaseTotalsService } from './purchase-totals-service';

/** What a draft must satisfy to go to review. Saving asks for none of it. */
@Injectable({ providedIn: 'root' })
export class PurchaseValidationService {
  private readonly totals = inject(PurchaseTotalsService);

  validate(draft: PurchaseDraft): { valid: boolean; errors: string[] } {
    const { purchaseTotal, additionalCharges, grandTotal } = this.totals.calculate(draft);
    const hasQuantity = draft.lines.some((line) => line.variants.some((variant) => variant.quantity > 0));
    const errors = [
      ...(draft.supplierId ? [] : ['Supplier is required.']),
      ...(draft.purchaseDate ? [] : ['Purchase date is required.']),
      ...(hasQuantity ? [] : ['Add at least one product quantity.']),
      ...draft.lines.flatMap((line) => lineProblems(line).map((problem) => `${line.productName}: ${problem}`)),
      ...excessDiscount(draft.discount, roundMoney(purchaseTotal + additionalCharges)),
      ...overpayment(draft.paidAmount, roundMoney(grandTotal)),
    ];
    return { valid: errors.length === 0, errors };
  }
}

/** A save would drop such a line. */
export function missingVariants(lines: readonly DraftLine[]): string | undefined {
  const empty = lines.find((line) => line.productType === 'VARIANT' && line.variants.length === 0);
  return empty && `Configure variants for ${empty.productName} before saving.`;
}

/** What a draft does not keep: "Belt", or "Polo Tee (Red / M, Red / L)" beside variants that have a quantity. */
export function namesWithoutQuantity(lines: readonly DraftLine[]): string[] {
  return lines.flatMap((line) => {
    if (hasNoQuantity(line)) {
      return line.productName;
    }
    const missing = line.variants.filter(({ quantity }) => !quantity);
    return missing.length > 0 ? `${line.productName} (${missing.map(variantLabel).join(', ')})` : [];
  });
}

/** Once the purchase is left, nobody would hear that a line is gone. */
export function missingQuantity({ lines }: PurchaseDraft): string | undefined {
  const name = lines.find(hasNoQuantity)?.productName;
  return name && `${name} has no quantity yet, and would be lost. Enter its quantity, or remove it, then leave.`;
}

function hasNoQuantity({ variants }: DraftLine): boolean {
  return variants.every(({ quantity }) => !quantity);
}

/** Names what a save would lose, or the database refuse in words of its own, such as the margin of a price below cost. */
export function assertStorable({ lines, paidAmount }: PurchaseDraft): void {
  const missing = missingVariants(lines);
  if (missing) {
    throw new Error(missing);
  }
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

/** A purchase never costs less than nothing, so the rest would be in no account. */
function excessDiscount(discount: number, total: number): string[] {
  return roundMoney(discount) > total
    ? [`Discount is more than the ${formatMoney(total)} it comes off. Keep the rest for another purchase.`]
    : [];
}

/** The supplier is credited with the grand total at most, so the rest would be in no account. */
function overpayment(paidAmount: number, grandTotal: number): string[] {
  const advice = "Enter at most that here, and record the rest with Pay Supplier on the supplier's page.";
  return roundMoney(paidAmount) > grandTotal
    ? [`Paid is more than the grand total of ${formatMoney(grandTotal)}. ${advice}`]
    : [];
}

function lineProblems({ productType, variants, supplierLineNumber }: DraftLine): string[] {
  const problems = variants.flatMap(variantProblems);
  if (variants.some(({ quantity }) => !Number.isInteger(quantity))) {
    problems.push(`quantity must be a whole number${supplierLineNumber ? ` (SL ${supplierLineNumber})` : ''}.`);
  }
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
