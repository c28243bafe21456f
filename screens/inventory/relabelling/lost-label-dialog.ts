/*
 * Supplies the lost label template with its batch, the shared inventory state and the store that
 * steers the choice between a reprint and shared replacements. The amount pipe is imported for the
 * template's use.
 */
import { Component, inject, input } from '@angular/core';
import type { StockBatch } from '#common/inventory/stock-records';
import { AmountPipe } from '#screens/shared/format/amount-pipes';
import { UI_KIT } from '#screens/shared/ui-kit';
import { InventoryStore } from '../inventory-store';
import { shortSkuLabel } from '../short-sku-label';
import { LostLabelStore } from './lost-label-store';

@Component({
  selector: 'app-lost-label-dialog',
  imports: [UI_KIT, AmountPipe],
  templateUrl: './lost-label-dialog.html',
  styles: '.om-choice { align-items: center; }',
})
export class LostLabelDialog {
  readonly batch = input.required<StockBatch>();

  protected readonly inventory = inject(InventoryStore);
  protected readonly store = inject(LostLabelStore);
  protected readonly variantOf = shortSkuLabel;
}
