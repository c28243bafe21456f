import type { StockSource } from './stock-records.ts';

export interface OpeningStockInput {
  productSkuId: string;
  quantity: number;
  unitCost: number;
  /** The SKU's selling price when absent. */
  sellingPrice?: number;
  notes?: string | null;
  /** One import passes the same id for all of its SKUs. See `AddItemsInput` for a repeat. */
  sourceId?: string | null;
}

export interface AddItemsInput {
  productSkuId: string;
  quantity: number;
  purchasePrice: number;
  sellingPrice: number;
  reason: string;
  /**
   * A request that is repeated after a lost answer names its source again. It adds only what is still missing, and
   * gives the units that are there its prices.
   */
  sourceId?: string | null;
  /** Of a typed quantity: the available units that it was based on. With any other count nothing is added. */
  expectedAvailable?: number;
}

export interface AddItemsResult {
  createdCount: number;
  barcodes: string[];
}

export interface CorrectionVariant {
  id: string;
  skuLabel: string;
  modelName: string | null;
  colorName: string | null;
  sizeName: string | null;
}

export interface CorrectItemInput {
  productItemId: string;
  targetProductSkuId: string;
  reason: string;
}

export interface CorrectItemResult {
  productItemId: string;
  /** The barcode that the item carries now. It is another one when the SKUs share theirs, and then a label waits. */
  barcode: string;
  fromSkuLabel: string;
  toSkuLabel: string;
}

export const MOST_ITEMS_PER_UPDATE = 200;

export interface UpdateItemsInput {
  productItemIds: string[];
  reason: string;
  sellingPrice?: number | null;
  purchasePrice?: number | null;
  targetProductSkuId?: string | null;
  /** Queue a fresh label for each item whose label was printed. */
  reprint?: boolean;
}

export interface UpdateItemsResult {
  updatedCount: number;
  barcodes: string[];
  /** The items that took the shared barcode of another SKU. A label waits for each. */
  relabelCount: number;
  reprintJobIds: string[];
  /** Always null: the reprints wait in the label queue. */
  printExecutionId: string | null;
  /** Why the reprints could not all be queued. The update itself is saved. */
  printError: string | null;
}

export interface RemoveItemInput {
  productItemId: string;
  reason: string;
}

export interface RemoveItemResult {
  productItemId: string;
  barcode: string;
  labelWasPrinted: boolean;
}

export const ADJUSTMENT_STATUSES = ['DAMAGED', 'LOST', 'THEFT', 'OTHER'] as const;
type AdjustmentStatus = (typeof ADJUSTMENT_STATUSES)[number];

export interface AdjustmentInput {
  productItemId: string;
  targetStatus: AdjustmentStatus;
  notes?: string | null;
}

export const BULK_MOVE_STATUSES = ['DAMAGED', 'LOST', 'OTHER'] as const;
type BulkMoveStatus = (typeof BULK_MOVE_STATUSES)[number];

export interface BulkMoveLine extends StockSource {
  /** With the source, the prices name one batch. Absent, any batch of the source will do. */
  purchasePrice?: number;
  sellingPrice?: number;
  quantity: number;
  /** The units to take them from. With exactly these, a move that is repeated after a lost answer takes no others. */
  productItemIds?: readonly string[];
}

export interface BulkAdjustmentInput {
  selectionMethod: 'PRINTED' | 'UNPRINTED';
  targetStatus: BulkMoveStatus;
  productId: string;
  reason: string;
  notes?: string | null;
  /** The scanned items, for "PRINTED". */
  productItemIds?: string[];
  /** The quantities to take, for "UNPRINTED". */
  lines?: BulkMoveLine[];
}

export interface LostLabelsInput extends StockSource {
  productId: string;
  purchasePrice: number;
  sellingPrice: number;
  copies: number;
  requestedBy?: string | null;
}

export interface LostLabelsResult {
  poolId: string;
  scanCode: string;
  jobIds: string[];
  /** The batch already had a scan code. */
  reused: boolean;
  availableCount: number;
}
