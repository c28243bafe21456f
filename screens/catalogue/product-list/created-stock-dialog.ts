/*
 * Shows the items held by CreatedStockStore and brings the scanned one into view when the dialog
 * opens.
 */
import { afterNextRender, Component, inject, viewChild } from '@angular/core';
import { UI_KIT, VirtualTable } from '#screens/shared/ui-kit';
import { CatalogueRights } from '../shared/catalogue-rights';
import { CreatedStockStore } from './created-stock-store';

@Component({
  selector: 'app-created-stock-dialog',
  imports: [UI_KIT],
  templateUrl: './created-stock-dialog.html',
  styles: 'app-virtual-table { max-height: calc(100vh - 300px); }',
})
export class CreatedStockDialog {
  protected readonly store = inject(CreatedStockStore);
  protected readonly rights = inject(CatalogueRights);

  private readonly table = viewChild(VirtualTable);

  constructor() {
    // The table can be queried only once it is rendered, and the items must be in the store by
    // then for the scanned one to be found.
    afterNextRender(() => this.table()?.scrollToIndex(this.store.items().findIndex((item) => item.scanned)));
  }
}
