import { Component, computed, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import type { Purchase } from '#common/purchases/purchase';
import { AmountPipe, formatAmount } from '#screens/shared/format/amount-pipes';
import { UI_KIT } from '#screens/shared/ui-kit';
import { StatusTag } from '../controls/status-tag';
import { quantityOf } from '../draft/variant-values';

/** Everything about a purchase that is to be checked before its stock is received. */
@Component({
  selector: 'app-reviewed-purchase',
  imports: [UI_KIT, AmountPipe, RouterLink, StatusTag],
  templateUrl: './reviewed-purchase.html',
  styles: '.om-facts { grid-template-columns: 2fr repeat(3, 1fr) auto 1fr; }',
  host: { class: 'om-stack' },
})
export class ReviewedPurchase {
  readonly purchase = input.required<Purchase>();
  /** The lines that were dropped on the way here. */
  readonly leftOut = input.required<string>();

  protected readonly counts = computed(() => {
    const { items } = this.purchase();
    return `${new Set(items.map((item) => item.productId)).size} products · ${quantityOf(items)} units`;
  });

  private readonly otherPrices = computed(() => this.purchase().otherStockPrices ?? []);
  protected readonly hanging = computed(() => this.otherPrices().filter(({ quantity }) => quantity > 0));
  protected readonly soldOut = computed(() =>
    this.otherPrices()
      .filter(({ quantity }) => quantity === 0)
      .map(
        (other) => `${other.name} (${formatAmount(other.newSellingPrice)}, last ${formatAmount(other.sellingPrice)})`,
      )
      .join(', '),
  );

  /** The chosen payment status claims more than the amounts, which alone decide what the supplier is owed. */
  protected readonly isOverstated = computed(() => {
    const { paymentStatus, paidAmount, balanceAmount } = this.purchase();
    const claimsPayment = paymentStatus === 'PAID' || (paymentStatus === 'PARTIALLY_PAID' && paidAmount === 0);
    return claimsPayment && balanceAmount >= 0.01;
  });
}
