/*
 * Hands its template the batch, the shared inventory state and the adjustment's own state. It
 * holds no logic, and because it provides neither store itself, both must come from an injector
 * above it.
 */
import { Component, inject, input } from '@angular/core';
import { ADJUSTMENT_STATUSES } from '#common/inventory/stock-changes';
import type { StockBatch } from '#common/inventory/stock-records';
import { UI_KIT } from '#screens/shared/ui-kit';
import { FactList } from '#screens/shared/ui/fact-list';
import { InventoryStore } from '../inventory-store';
import { shortSkuLabel } from '../short-sku-label';
import { AdjustItemStore } from './adjust-item-store';

@Component({
  selector: 'app-adjust-item-dialog',
  imports: [UI_KIT, FactList],
  templateUrl: './adjust-item-dialog.html',
})
export class AdjustItemDialog {
  readonly batch = input.required<StockBatch>();

  protected readonly inventory = inject(InventoryStore);
  protected readonly store = inject(AdjustItemStore);
  protected readonly adjustmentStatuses = ADJUSTMENT_STATUSES;
  /**
   * A template reaches only members of its class, so the imported function is exposed as a field.
   */
  protected readonly variantOf = shortSkuLabel;
}
