import {
  type AvailableItem,
  type BarcodeMatch,
  type LookupCandidate,
  MOST_SEARCH_RESULTS,
  type SkuTax,
} from '#common/sales/lookup-candidate';
import { singleInstance } from '#core/platform/single-instance';
import { availableItemsBySku, stillSellable } from './lookup/available-items.ts';
import { lookupBarcode } from './lookup/barcode-lookup.ts';
import { taxesOf } from './lookup/candidates.ts';
import { searchProducts } from './lookup/product-search.ts';

/** Finds what can go on a bill. It only reads, and holds nothing for the caller. */
export class PosRepository {
  static getInstance(): PosRepository {
    return singleInstance(PosRepository);
  }

  /** The excluded units matter only where a barcode stands for several units. */
  lookupBarcode(scannedValue: string, excludedProductItemIds: string[] = []): BarcodeMatch | null {
    return lookupBarcode(scannedValue, excludedProductItemIds);
  }

  searchProducts(text: string, limit = MOST_SEARCH_RESULTS): LookupCandidate[] {
    return searchProducts(text, limit);
  }

  getAvailableProductItems(skuId: string): AvailableItem[] {
    return availableItemsBySku([skuId]).get(skuId) ?? [];
  }

  getSkuTaxes(skuIds: string[]): SkuTax[] {
    return taxesOf(skuIds);
  }

  validateCartAllocations(productItemIds: string[]): string[] {
    return stillSellable(productItemIds);
  }
}
