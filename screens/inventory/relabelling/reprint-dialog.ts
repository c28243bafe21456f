/*
 * Gives the reprint template its batch, the shared inventory state and the reprint's own state.
 * Which items qualify and how they are printed is decided in the store, provided from above.
 */
import { Component, inject, input } from '@angular/core';
import type { StockBatch } from '#common/inventory/stock-records';
import { UI_KIT } from '#screens/shared/ui-kit';
import { FactList } from '#screens/shared/ui/fact-list';
import { InventoryStore } from '../inventory-store';
import { shortSkuLabel } from '../short-sku-label';
import { ReprintStore } from './reprint-store';

@Component({
  selector: 'app-reprint-dialog',
  imports: [UI_KIT, FactList],
  templateUrl: './reprint-dialog.html',
})
export class ReprintDialog {
  readonly batch = input.required<StockBatch>();

  protected readonly inventory = inject(InventoryStore);
  protected readonly store = inject(ReprintStore);
  protected readonly variantOf = shortSkuLabel;
}
