import { Component, inject } from '@angular/core';
import type { ConfirmsLeave } from '#screens/shared/access/guards';
import { AmountPipe, FigurePipe } from '#screens/shared/format/amount-pipes';
import { askBeforeClosing } from '#screens/shared/state/unsaved-work';
import type { Option } from '#screens/shared/ui/option';
import { UI_KIT } from '#screens/shared/ui-kit';
import { BatchDrawer } from './batches/batch-drawer';
import { BatchTable } from './batches/batch-table';
import { BulkMoveDialog } from './bulk-move/bulk-move-dialog';
import { BulkMoveStore } from './bulk-move/bulk-move-store';
import { InventoryRights } from './inventory-rights';
import { InventoryStore, type SourceFilter } from './inventory-store';
import { AdjustItemDialog } from './item-changes/adjust-item-dialog';
import { AdjustItemStore } from './item-changes/adjust-item-store';
import { CorrectItemDialog } from './item-changes/correct-item-dialog';
import { CorrectItemStore } from './item-changes/correct-item-store';
import { DeleteItemDialog } from './item-changes/delete-item-dialog';
import { DeleteItemStore } from './item-changes/delete-item-store';
import { LostLabelDialog } from './relabelling/lost-label-dialog';
import { LostLabelStore } from './relabelling/lost-label-store';
import { ReprintDialog } from './relabelling/reprint-dialog';
import { ReprintStore } from './relabelling/reprint-store';
import { StocktakeDialog } from './stocktake/stocktake-dialog';
import { StocktakeStore } from './stocktake/stocktake-store';

const SOURCE_FILTERS: Option<SourceFilter>[] = [
  { value: 'ALL', label: 'All' },
  { value: 'OPENING_STOCK', label: 'Opening Stock' },
  { value: 'PURCHASE', label: 'Purchase Stock' },
];

@Component({
  selector: 'app-inventory-inquiry-page',
  imports: [
    UI_KIT,
    AmountPipe,
    FigurePipe,
    AdjustItemDialog,
    BatchDrawer,
    BatchTable,
    BulkMoveDialog,
    CorrectItemDialog,
    DeleteItemDialog,
    LostLabelDialog,
    ReprintDialog,
    StocktakeDialog,
  ],
  providers: [
    InventoryStore,
    AdjustItemStore,
    BulkMoveStore,
    CorrectItemStore,
    DeleteItemStore,
    LostLabelStore,
    ReprintStore,
    StocktakeStore,
  ],
  templateUrl: './inventory-inquiry-page.html',
  styles: 'app-search-box { flex: 1 1 320px; max-width: 560px; }',
  host: { class: 'om-page om-page--fill' },
})
export class InventoryInquiryPage implements ConfirmsLeave {
  protected readonly store = inject(InventoryStore);
  protected readonly rights = inject(InventoryRights);
  protected readonly adjustment = inject(AdjustItemStore);
  protected readonly bulkMove = inject(BulkMoveStore);
  protected readonly correction = inject(CorrectItemStore);
  protected readonly deletion = inject(DeleteItemStore);
  protected readonly lostLabel = inject(LostLabelStore);
  protected readonly reprint = inject(ReprintStore);
  protected readonly count = inject(StocktakeStore);
  protected readonly sourceFilters = SOURCE_FILTERS;

  constructor() {
    void this.store.refresh();
    askBeforeClosing(this.count.isCounting);
  }

  confirmLeave(): Promise<boolean> {
    return this.count.confirmLeave();
  }
}
