/*
 * Gives the correction template its batch, the shared inventory state and the correction's own
 * state. Loading the variants and saving are left to the store, which an injector above must
 * provide.
 */
import { Component, inject, input } from '@angular/core';
import type { StockBatch } from '#common/inventory/stock-records';
import { UI_KIT } from '#screens/shared/ui-kit';
import { FactList } from '#screens/shared/ui/fact-list';
import { InventoryStore } from '../inventory-store';
import { shortSkuLabel } from '../short-sku-label';
import { CorrectItemStore } from './correct-item-store';

@Component({
  selector: 'app-correct-item-dialog',
  imports: [UI_KIT, FactList],
  templateUrl: './correct-item-dialog.html',
})
export class CorrectItemDialog {
  readonly batch = input.required<StockBatch>();

  protected readonly inventory = inject(InventoryStore);
  protected readonly store = inject(CorrectItemStore);
  /**
   * Exposed as a field because the template cannot see imports.
   */
  protected readonly variantOf = shortSkuLabel;
}
