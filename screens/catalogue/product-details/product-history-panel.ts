import { Component, inject, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { UI_KIT } from '#screens/shared/ui-kit';
import { PurchaseCard } from '../shared/purchase-card';
import { ProductDetailsStore } from './product-details-store';

export type HistoryTab = 'inventory' | 'suppliers' | 'purchases';

/** The tabs that tell where the product's stock came from. */
@Component({
  selector: 'app-product-history-panel',
  imports: [UI_KIT, PurchaseCard, RouterLink],
  templateUrl: './product-history-panel.html',
})
export class ProductHistoryPanel {
  readonly tab = input.required<HistoryTab>();

  protected readonly store = inject(ProductDetailsStore);
}
