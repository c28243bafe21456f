import type { InventoryProfit } from './inventory-profit.ts';

/** A removed item reads as "OTHER". */
export type ItemState = 'AVAILABLE' | 'DAMAGED' | 'LOST' | 'THEFT' | 'OTHER' | 'SOLD';

export type StockMovementType =
  'PURCHASE_RECEIPT' | 'SALE' | 'SALE_RETURN' | 'PURCHASE_RETURN' | 'ADJUSTMENT' | 'OPENING';

export interface StockMovement {
  id: string;
  productId: string;
  productSkuId: string;
  productName: string;
  skuLabel: string;
  movementType: StockMovementType;
  quantityDelta: number;
  valueDelta: number;
  unitCost: number;
  sourceType: string;
  sourceId: string;
  occurredAt: number;
  notes: string | null;
}

/** What the ledger holds of one SKU. Nothing is rounded. */
export interface StockLevel {
  quantityOnHand: number;
  inventoryValue: number;
  averageUnitCost: number;
}

export interface StockSummaryRow extends StockLevel {
  productId: string;
  productSkuId: string;
  productCode: string;
  productName: string;
  skuCode: string;
  skuLabel: string;
  /** The SKU's oldest item that has an active barcode. */
  productItemId: string | null;
  primaryBarcodeId: string | null;
  primaryBarcode: string | null;
  lastMovementAt: number | null;
}

/** The units of one SKU that came from one purchase, opening stock or manual addition. */
export interface StockSource {
  productSkuId: string;
  /** "PURCHASE" or "OPENING_STOCK"; older databases also hold "LEGACY_REPAIR". */
  sourceType: string;
  sourceId: string;
}

/** The units of one stock source that share a purchase cost and a selling price. */
export interface StockBatch extends StockSource, InventoryProfit {
  productId: string;
  productName: string;
  productCode: string;
  skuLabel: string;
  skuCode: string;
  categoryName: string | null;
  brandName: string | null;
  modelName: string | null;
  colorName: string | null;
  sizeName: string | null;
  sizeDisplayOrder: number | null;
  sourceLineId: string | null;
  sourceLabel: string;
  purchaseNumber: string | null;
  supplierId: string | null;
  supplierName: string | null;
  /** YYYY-MM-DD for a purchase, otherwise milliseconds. */
  sourceDate: string | number;
  sourceTimestamp: number;
  /** Every item of the batch; the barcodes and statuses follow the same order. */
  productItemIds: string[];
  /** An item's own barcode or the one that its SKU shares; empty for an item that has neither. */
  productItemBarcodes: string[];
  /** All units of the SKU carry one barcode. */
  sharesBarcode: boolean;
  productItemStatuses: ItemState[];
  availableProductItemIds: string[];
  reprintEligibleProductItemIds: string[];
  printedBulkMoveProductItemIds: string[];
  unprintedBulkMoveProductItemIds: string[];
  /** The scan codes printed on replacements for lost labels. */
  sharedBarcodes: string[];
  receivedQuantity: number;
  availableQuantity: number;
  damagedQuantity: number;
  lostQuantity: number;
  theftQuantity: number;
  soldQuantity: number;
  purchaseCost: number;
  sellingPrice: number;
}
