import { Component, computed, inject, input } from '@angular/core';
import type { StockBatch } from '#common/inventory/stock-records';
import { FigurePipe } from '#screens/shared/format/amount-pipes';
import { UI_KIT } from '#screens/shared/ui-kit';
import { BulkMoveStore } from '../bulk-move/bulk-move-store';
import { InventoryRights } from '../inventory-rights';
import { InventoryStore } from '../inventory-store';
import { AdjustItemStore } from '../item-changes/adjust-item-store';
import { CorrectItemStore } from '../item-changes/correct-item-store';
import { DeleteItemStore } from '../item-changes/delete-item-store';
import { LostLabelStore } from '../relabelling/lost-label-store';
import { ReprintStore } from '../relabelling/reprint-store';
import { shortSkuLabel } from '../short-sku-label';
import { StocktakeStore } from '../stocktake/stocktake-store';
import { BatchFacts } from './batch-facts';
import { BatchMovements } from './batch-movements';
import { sourceTypeLabel, stockStatus } from './stock-batch';

@Component({
  selector: 'app-batch-drawer',
  imports: [UI_KIT, FigurePipe, BatchFacts, BatchMovements],
  templateUrl: './batch-drawer.html',
  styleUrl: './batch-drawer.css',
})
export class BatchDrawer {
  readonly batch = input.required<StockBatch>();

  protected readonly store = inject(InventoryStore);
  protected readonly rights = inject(InventoryRights);
  protected readonly adjustment = inject(AdjustItemStore);
  protected readonly bulkMove = inject(BulkMoveStore);
  protected readonly correction = inject(CorrectItemStore);
  protected readonly deletion = inject(DeleteItemStore);
  protected readonly lostLabel = inject(LostLabelStore);
  protected readonly reprint = inject(ReprintStore);
  protected readonly count = inject(StocktakeStore);

  protected readonly status = computed(() => stockStatus(this.batch()));
  protected readonly sourceType = computed(() => sourceTypeLabel(this.batch()));
  protected readonly variantOf = shortSkuLabel;
}
