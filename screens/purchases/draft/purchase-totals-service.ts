/*
 * Works out the totals of a draft and the payment status that follows from them. Both are computed
 * from the draft on each call, with nothing stored here, so the draft store can also pass a draft
 * it has not yet published.
 */
import { Injectable } from '@angular/core';
import type { PurchasePaymentStatus } from '#common/purchases/purchase';
import { calculatePurchaseTotals } from '#common/purchases/purchase-totals';
import type { PurchaseDraft } from './purchase-draft';
import { quantityOf } from './variant-values';

interface DraftTotals {
  productCount: number;
  variantCount: number;
  totalQuantity: number;
  purchaseTotal: number;
  additionalCharges: number;
  grandTotal: number;
  balance: number;
}

@Injectable({ providedIn: 'root' })
export class PurchaseTotalsService {
  calculate(draft: PurchaseDraft): DraftTotals {
    // Variants without a positive quantity count in no total. Their line still counts in
    // productCount, which is the number of lines.
    const counted = draft.lines.flatMap((line) => line.variants).filter((variant) => variant.quantity > 0);
    const { purchaseTotal, grandTotal, balanceAmount } = calculatePurchaseTotals(counted, draft);
    return {
      productCount: draft.lines.length,
      variantCount: counted.length,
      totalQuantity: quantityOf(counted),
      purchaseTotal,
      additionalCharges: draft.transportCharge + draft.labourCharge + draft.otherCharge,
      grandTotal,
      balance: balanceAmount,
    };
  }

  paymentStatusOf(draft: PurchaseDraft): PurchasePaymentStatus {
    // Tested before the balance, so a draft with nothing paid is UNPAID even when its total is
    // zero.
    if (draft.paidAmount <= 0) {
      return 'UNPAID';
    }
    // The margin absorbs rounding remainders: a balance of 0.004 is PAID, one of 0.01 is
    // PARTIALLY_PAID.
    return this.calculate(draft).balance < 0.01 ? 'PAID' : 'PARTIALLY_PAID';
  }
}
