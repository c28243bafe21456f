import { Component, inject, viewChild } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { DataGrid } from '#screens/shared/data-grid/data-grid';
import type { DataGridActionEvent, DataGridRowAction } from '#screens/shared/data-grid/data-grid-types';
import { LayoutPreferenceService } from '#screens/shared/session/layout-preference-service';
import { Busy } from '#screens/shared/state/busy';
import { injectOnwardNavigation } from '#screens/shared/state/onward-navigation';
import { injectPlaceInHistory } from '#screens/shared/state/place-in-history';
import { UI_KIT } from '#screens/shared/ui-kit';
import { injectAfterRender } from '#screens/shared/ui/focus';
import { CatalogueRights } from '../shared/catalogue-rights';
import { injectHandedMessage } from '../shared/handed-message';
import { CreatedStockDialog } from './created-stock-dialog';
import { CreatedStockStore } from './created-stock-store';
import { PRODUCT_COLUMNS, PRODUCT_GRID } from './product-grid';
import type { ProductRow } from './product-row';
import { ProductsStore } from './products-store';

@Component({
  selector: 'app-products-page',
  imports: [UI_KIT, CreatedStockDialog, DataGrid],
  providers: [ProductsStore, CreatedStockStore],
  templateUrl: './products-page.html',
  styleUrl: './products-page.css',
  host: { class: 'om-page om-page--fill' },
})
export class ProductsPage {
  private readonly navigate = injectOnwardNavigation();
  private readonly keepPlace = injectPlaceInHistory();
  private readonly opening = new Busy();
  private readonly grid = viewChild.required<DataGrid<ProductRow>>(DataGrid);

  protected readonly store = inject(ProductsStore);
  protected readonly createdStock = inject(CreatedStockStore);
  protected readonly rights = inject(CatalogueRights);
  protected readonly config = PRODUCT_GRID;
  protected readonly columns = PRODUCT_COLUMNS;
  protected readonly actions: readonly DataGridRowAction<ProductRow>[] = [
    { id: 'VIEW', label: 'View details', icon: 'eye' },
    { id: 'CREATED_STOCK', label: 'Created stock', icon: 'boxes', visible: this.rights.viewProducts },
    { id: 'EDIT', label: 'Edit', icon: 'pencil', visible: this.rights.manageProducts },
    { id: 'TOGGLE_ACTIVE', label: 'Activate / Deactivate', icon: 'power', visible: this.rights.manageProducts },
  ];

  constructor() {
    inject(LayoutPreferenceService).setLayoutMode('WORKSPACE');
    this.store.feedback.succeed(injectHandedMessage());
    const { queryParamMap } = inject(ActivatedRoute).snapshot;
    injectAfterRender()(() => this.grid().restore(queryParamMap));
    void this.store.loadProducts();
  }

  protected openEditor(...path: string[]): void {
    if (this.rights.manageProducts()) {
      const queryParams = this.grid().place();
      this.keepPlace(queryParams);
      void this.navigate(['/products', ...path], { queryParams });
    }
  }

  protected async openDetails(row: ProductRow): Promise<void> {
    await this.opening.run(async () => {
      const place = this.grid().place();
      this.keepPlace(place);
      const ownerId = await this.store.scannedProductId(row);
      const unit = ownerId ? { tab: 'variants', focusBarcode: this.store.currentSearch() } : {};
      const queryParams = { ...place, ...unit };
      await this.navigate(['/products', ownerId ?? row.id], { queryParams });
    });
  }

  protected handleGridAction({ actionId, row }: DataGridActionEvent<ProductRow>): void {
    switch (actionId) {
      case 'VIEW':
        void this.openDetails(row);
        break;
      case 'CREATED_STOCK':
        void this.createdStock.openCreatedStock(row);
        break;
      case 'EDIT':
        this.openEditor(row.id, 'edit');
        break;
      case 'TOGGLE_ACTIVE':
        void this.store.toggleActive(row);
    }
  }
}
