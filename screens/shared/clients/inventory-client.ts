import { Injectable } from '@angular/core';
import type { DesktopBridge } from '#common/bridge/desktop-bridge';
import type { StocktakeScope } from '#common/inventory/stocktake';
import { GroupClient } from './group-client';

type Api = DesktopBridge['inventory'];

@Injectable({ providedIn: 'root' })
export class InventoryClient extends GroupClient<'inventory'> {
  protected readonly group = 'inventory';
  protected readonly missingMessage =
    'Inventory desktop API is unavailable. Open Ormida ERP in the desktop application.';

  readonly getStockSummary: Api['getStockSummary'] = () => this.api.getStockSummary();
  readonly getStockBatches: Api['getStockBatches'] = (productId) => this.api.getStockBatches(productId);
  readonly getMovements: Api['getMovements'] = (productSkuId) => this.api.getMovements(productSkuId);
  readonly getCorrectionVariants: Api['getCorrectionVariants'] = (productId) =>
    this.api.getCorrectionVariants(productId);
  readonly correctItem: Api['correctItem'] = (input) => this.api.correctItem(input);
  readonly addItems: Api['addItems'] = (input) => this.api.addItems(input);
  readonly updateItems: Api['updateItems'] = (input) => this.api.updateItems(input);
  readonly removeItem: Api['removeItem'] = (input) => this.api.removeItem(input);
  readonly createAdjustment: Api['createAdjustment'] = (input) => this.api.createAdjustment(input);
  readonly createBulkAdjustment: Api['createBulkAdjustment'] = (input) => this.api.createBulkAdjustment(input);
  readonly replaceLostLabels: Api['replaceLostLabels'] = (input) => this.api.replaceLostLabels(input);
  readonly createOpeningStock: Api['createOpeningStock'] = (input) => this.api.createOpeningStock(input);
  readonly completeStocktake: Api['completeStocktake'] = (input) => this.api.completeStocktake(input);
  readonly cancelStocktake: Api['cancelStocktake'] = (id) => this.api.cancelStocktake(id);

  getBatchMovements(productSkuId: string, sourceType: string, sourceId: string) {
    return this.api.getBatchMovements({ productSkuId, sourceType, sourceId });
  }

  startStocktake(scope: StocktakeScope, productId?: string | null) {
    return this.api.startStocktake({ scope, productId });
  }

  scanStocktake(id: string, barcode: string, scansKnown: number) {
    return this.api.scanStocktake({ id, barcode, scansKnown });
  }

  getStocktake(id: string, scansKnown: number) {
    return this.api.getStocktake({ id, scansKnown });
  }
}
