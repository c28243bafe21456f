/*
 * Shows the stock tree of a product and scrolls to the item that the tree store marks as focused.
 * The component does not provide StockTreeStore itself, so a parent has to.
 */
import { afterRenderEffect, Component, inject } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import { AddStockDialog } from './add-stock-dialog';
import { DeleteItemDialog } from './delete-item-dialog';
import { EditItemDialog } from './edit-item-dialog';
import { EditVariantsDialog } from './edit-variants-dialog';
import { SizeTable } from './size-table';
import { StockActions } from './stock-actions';
import { StockCorrections } from './stock-corrections';
import { StockGroupRow } from './stock-group-row';
import { StockTreeStore } from './stock-tree-store';

@Component({
  selector: 'app-stock-tree',
  imports: [
    UI_KIT,
    AddStockDialog,
    DeleteItemDialog,
    EditItemDialog,
    EditVariantsDialog,
    SizeTable,
    StockActions,
    StockGroupRow,
  ],
  templateUrl: './stock-tree.html',
  styleUrl: './stock-tree.css',
})
export class StockTree {
  protected readonly tree = inject(StockTreeStore);
  protected readonly corrections = inject(StockCorrections);

  constructor() {
    // Runs after rendering, when the rows opened by the same change are already in the page.
    // Reading the signal inside makes it run again for each newly focused item; when no row has
    // the id, nothing scrolls.
    afterRenderEffect(() => {
      const row = document.getElementById(`physical-item-${this.tree.focusedPhysicalItemId()}`);
      row?.scrollIntoView({ behavior: 'smooth', block: 'center' });
    });
  }
}
