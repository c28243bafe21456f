/*
 * Sorts the charge rows of a purchase into transport, labour, other and discount, and adds up each
 * group. A percentage is taken of the purchase total passed in, so the caller must work that out
 * first.
 */
import { roundMoney } from '#common/money';
import { sum } from '#common/plain-values';
import type { PurchaseCharge } from '#common/purchases/purchase';
import type { PurchaseAmounts } from '#common/purchases/purchase-totals';
import { sameName } from '#screens/shared/format/names';

export type ChargeAmounts = Omit<PurchaseAmounts, 'paidAmount'>;

export function isDiscount(charge: PurchaseCharge): boolean {
  return charge.discountMode !== null || sameName(charge.expenseTypeName, 'discount');
}

/** The four amounts that the charge rows add up to. The totals are worked out from these alone. */
export function chargeAmounts(charges: readonly PurchaseCharge[], purchaseTotal: number): ChargeAmounts {
  // With a purchase total of 2,000, a PERCENT value of 10 gives 200, and any other mode gives 10.
  // Negative values count as zero.
  const amountOf = ({ value, discountMode }: PurchaseCharge) =>
    discountMode === 'PERCENT' ? (purchaseTotal * Math.max(0, value)) / 100 : Math.max(0, value);
  const totalOf = (amount: keyof ChargeAmounts) =>
    sum(
      charges.filter((charge) => countsTowards(charge) === amount),
      amountOf,
    );
  // Only the discount is rounded, after adding, since a percentage can leave fractions: 2.5 % of
  // 99.99 is 2.49975.
  return {
    transportCharge: totalOf('transportCharge'),
    labourCharge: totalOf('labourCharge'),
    otherCharge: totalOf('otherCharge'),
    discount: roundMoney(totalOf('discount')),
  };
}

function countsTowards(charge: PurchaseCharge): keyof ChargeAmounts {
  // Tested first, so a charge with a discount mode is a discount even if it is named transport.
  // Each charge counts once.
  if (isDiscount(charge)) {
    return 'discount';
  }
  if (sameName(charge.expenseTypeName, 'transport')) {
    return 'transportCharge';
  }
  return sameName(charge.expenseTypeName, 'labour') ? 'labourCharge' : 'otherCharge';
}
