import type { ItemState } from '#common/inventory/stock-records';
import type { TaxMode } from './bill.ts';

/** The most SKUs that a search at the till lists. */
export const MOST_SEARCH_RESULTS = 30;

export interface AvailableItem {
  productItemId: string;
  barcode: string;
  receivedAt: number;
  /** A unit sells at the price of its own batch. */
  sellingPrice: number;
}

/** One SKU as the till offers it. A candidate reserves nothing: bill creation tests every unit again. */
export interface LookupCandidate {
  productId: string;
  skuId: string;
  productName: string;
  skuCode: string | null;
  variantLabel: string;
  categoryName: string | null;
  brandName: string | null;
  colorName: string | null;
  sizeName: string | null;
  sellingPrice: number;
  taxRate: number;
  taxMode: TaxMode;
  isReturnable: boolean;
  isSellable: boolean;
  isProductActive: boolean;
  isSkuActive: boolean;
  barcodeOwnership: 'PER_SKU' | 'PER_ITEM';
  availableQuantity: number;
  /** In the order in which they are taken. */
  availableItems: AvailableItem[];
  /** The units that a replacement label stands for, sold ones too. It sells no other unit of the SKU. */
  batchItemIds?: string[];
}

/** The last three members are null when the barcode names a SKU, or a batch that has no free unit. */
export interface BarcodeMatch extends LookupCandidate {
  barcode: string;
  barcodeType: 'CANONICAL' | 'SHARED';
  canonicalBarcode: string | null;
  matchedProductItemId: string | null;
  itemStatus: ItemState | null;
}

export type SkuTax = Pick<LookupCandidate, 'skuId' | 'taxRate' | 'taxMode'>;

export interface BarcodeLookupRequest {
  barcode: string;
  /** Units that the screen's open bills already hold. */
  excludedProductItemIds?: string[];
}

/** The price of the unit that the till would take next, or the SKU's own when none is free. */
export function offeredPrice(candidate: LookupCandidate, heldItemIds: readonly string[] = []): number {
  const nextUnit = candidate.availableItems.find((item) => !heldItemIds.includes(item.productItemId));
  return (nextUnit ?? candidate).sellingPrice;
}

export function isBarcodeMatch(candidate: LookupCandidate): candidate is BarcodeMatch {
  return 'barcodeType' in candidate;
}

/** Not of a SKU or a batch, whose units all carry it. */
export function namesOneUnit(match: BarcodeMatch): boolean {
  return match.matchedProductItemId !== null && match.barcodeType !== 'SHARED';
}
