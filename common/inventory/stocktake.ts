import type { ItemState } from './stock-records.ts';

export type StocktakeScope = 'ENTIRE_STORE' | 'PRODUCT';

export const MISSING_ITEM_RESOLUTIONS = ['KEEP_AVAILABLE', 'LOST', 'THEFT', 'OTHER'] as const;
export const UNEXPECTED_ITEM_RESOLUTIONS = ['KEEP_STATUS', 'RESTORE_AVAILABLE'] as const;

export type StocktakeResolution =
  (typeof MISSING_ITEM_RESOLUTIONS)[number] | (typeof UNEXPECTED_ITEM_RESOLUTIONS)[number];

export interface StocktakeItem {
  id: string;
  productItemId: string;
  barcode: string;
  productId: string;
  productName: string;
  productSkuId: string;
  variant: string;
  sourceLabel: string;
  expected: boolean;
  scanned: boolean;
  scanResult: 'MATCHED' | 'UNEXPECTED' | null;
  originalStatus: ItemState;
  resolution: StocktakeResolution | null;
}

export interface StocktakeSession {
  id: string;
  stocktakeCode: string;
  scope: StocktakeScope;
  productId: string | null;
  status: 'IN_PROGRESS' | 'COMPLETED' | 'CANCELLED';
  expectedCount: number;
  matchedCount: number;
  missingCount: number;
  unexpectedCount: number;
  startedAt: number;
  completedAt: number | null;
  cancelledAt: number | null;
}

export interface Stocktake extends StocktakeSession {
  /** The latest scan first, then the items not yet scanned by barcode. */
  items: StocktakeItem[];
}

export interface StartStocktakeInput {
  scope: StocktakeScope;
  productId?: string | null;
}

export interface ScanStocktakeInput {
  id: string;
  barcode: string;
  /** How many scans the caller already holds. When that is all before this one, only this one's item is answered. */
  scansKnown?: number;
}

export interface GetStocktakeInput {
  id: string;
  /** How many scans the caller already holds. When that is all of them, no item is answered. */
  scansKnown?: number;
}

export interface CompleteStocktakeInput {
  id: string;
  resolutions: { productItemId: string; resolution: StocktakeResolution }[];
}
