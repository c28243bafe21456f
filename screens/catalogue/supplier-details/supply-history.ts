import { Component, inject, input } from '@angular/core';
import { sum } from '#common/plain-values';
import type { Purchase } from '#common/purchases/purchase';
import { UI_KIT } from '#screens/shared/ui-kit';
import { PurchaseCard } from '../shared/purchase-card';
import { colorAndSizeLabel } from '../shared/variant-choices';
import { SupplierDetailsStore } from './supplier-details-store';

/** What was bought from the supplier, by product or by purchase. */
@Component({
  selector: 'app-supply-history',
  imports: [UI_KIT, PurchaseCard],
  templateUrl: './supply-history.html',
})
export class SupplyHistory {
  readonly tab = input.required<'products' | 'purchases'>();

  protected readonly store = inject(SupplierDetailsStore);
  protected readonly variantOf = colorAndSizeLabel;

  protected purchaseQuantity(purchase: Purchase): number {
    return sum(purchase.items, (line) => line.quantity);
  }
}
