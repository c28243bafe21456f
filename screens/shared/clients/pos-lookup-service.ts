import { Injectable } from '@angular/core';
import type { DesktopBridge } from '#common/bridge/desktop-bridge';
import { namedFirst } from '../format/names';
import { GroupClient } from './group-client';

type Api = DesktopBridge['pos'];

/** A failure that takes longer is the end of a silence, which another attempt would only prolong. */
const SILENCE_MS = 5000;
/** What waited behind a silence is asked for at once after it, before anybody can have read of its end. */
const FOLLOWS_WITHIN_MS = 1000;

/** These requests only read, so one that fails is sent again. After a silence that fails too, as do those behind it. */
@Injectable({ providedIn: 'root' })
export class PosLookupService extends GroupClient<'pos'> {
  protected readonly group = 'pos';
  protected readonly missingMessage = 'POS product lookup requires Ormida Desktop.';
  private silence: { endedAt: number; failure: unknown } | null = null;

  readonly searchProducts: Api['searchProducts'] = async (query) =>
    namedFirst(await this.askTwice(() => this.api.searchProducts(query)), query);
  readonly getAvailableProductItems: Api['getAvailableProductItems'] = (skuId) =>
    this.askTwice(() => this.api.getAvailableProductItems(skuId));
  readonly validateCartAllocations: Api['validateCartAllocations'] = (productItemIds) =>
    this.api.validateCartAllocations(productItemIds);
  readonly getSkuTaxes: Api['getSkuTaxes'] = (skuIds) => this.api.getSkuTaxes(skuIds);

  lookupBarcode(barcode: string, excludedProductItemIds: string[] = []) {
    return this.askTwice(() => this.api.lookupBarcode({ barcode, excludedProductItemIds }));
  }

  private askTwice<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
    return this.ask(ask).catch(() => this.ask(ask));
  }

  private async ask<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
    const askedAt = performance.now();
    if (this.silence && askedAt - this.silence.endedAt < FOLLOWS_WITHIN_MS) {
      throw this.silence.failure;
    }
    try {
      return await ask();
    } catch (failure) {
      const endedAt = performance.now();
      if (endedAt - askedAt >= SILENCE_MS) {
        this.silence = { endedAt, failure };
      }
      throw failure;
    }
  }
}
