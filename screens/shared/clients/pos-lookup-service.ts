import { Injectable } from '@angular/core';
import type { DesktopBridge } from '#common/bridge/desktop-bridge';
import { GroupClient } from './group-client';

type Api = DesktopBridge['pos'];

/** These requests only read, so one without an answer is sent again. */
@Injectable({ providedIn: 'root' })
export class PosLookupService extends GroupClient<'pos'> {
  protected readonly group = 'pos';
  protected readonly missingMessage = 'POS product lookup requires Ormida Desktop.';

  readonly searchProducts: Api['searchProducts'] = (query) => askTwice(() => this.api.searchProducts(query));
  readonly getAvailableProductItems: Api['getAvailableProductItems'] = (skuId) =>
    askTwice(() => this.api.getAvailableProductItems(skuId));
  readonly validateCartAllocations: Api['validateCartAllocations'] = (productItemIds) =>
    this.api.validateCartAllocations(productItemIds);
  readonly getSkuTaxes: Api['getSkuTaxes'] = (skuIds) => this.api.getSkuTaxes(skuIds);

  lookupBarcode(barcode: string, excludedProductItemIds: string[] = []) {
    return askTwice(() => this.api.lookupBarcode({ barcode, excludedProductItemIds }));
  }
}

function askTwice<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
  return ask().catch(ask);
}
