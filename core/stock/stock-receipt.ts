/*
 * Turns received goods into a ledger movement, physical units with their labels and, where they
 * apply, new SKU prices. A purchase is taken line by line, and a line that already has a movement
 * is skipped. Nothing here opens a transaction: the caller must, or a failure midway would leave a
 * movement without its units.
 */
import type { StockMovementType } from '#common/inventory/stock-records';
import { queryValue } from '#core/database/connection';
import { InitialLabelQueueService } from './initial-label-queue-service.ts';
import { barcodeConfigForSku } from './item-barcodes.ts';
import { adoptPrices } from './sku-prices.ts';
import { recordMovement } from './stock-ledger.ts';

interface ReceivedUnits {
  productId: string;
  productSkuId: string;
  quantity: number;
  purchasePrice: number;
  sellingPrice: number;
}

interface ReceiptEntry {
  id?: string;
  movementType: StockMovementType;
  sourceType: 'PURCHASE' | 'OPENING_STOCK';
  sourceId: string;
  /**
   * The purchase line's id, by which isReceived later finds the movement. Without it the line
   * would be received again.
   */
  sourceLineId?: string;
  notes: string;
  occurredAt?: number;
}

export interface ReceivedPurchase {
  id: string;
  purchaseNumber: string;
  items: readonly (ReceivedUnits & { id: string })[];
}

/** Books units and creates their physical items, in the caller's transaction. Answers the movement's id. */
export function receiveStock(units: ReceivedUnits, entry: ReceiptEntry): string {
  const { productId, productSkuId, quantity, purchasePrice, sellingPrice } = units;
  // No value is passed, so the ledger books quantity times purchase price: 10 units at 110 add
  // 1100.
  const movementId = recordMovement({
    ...entry,
    productId,
    productSkuId,
    quantityDelta: quantity,
    unitCost: purchasePrice,
  });
  InitialLabelQueueService.getInstance().createForStock({
    productId,
    productSkuId,
    quantity,
    purchasePrice,
    sellingPrice,
    source: entry.sourceType,
    sourceId: entry.sourceId,
    sourceLineId: entry.sourceLineId ?? null,
    ...barcodeConfigForSku(productSkuId),
  });
  // An addition mostly puts right the stock of an earlier receipt.
  if (entry.movementType !== 'ADJUSTMENT' && purchasePrice > 0) {
    // A receipt at a purchase price of 0 does not get here, and the SKU keeps the prices it has.
    adoptPrices(units);
  }
  return movementId;
}

/** Receives every line that the ledger does not hold yet, in the transaction that verifies the purchase. */
export function recordPurchaseReceipt(purchase: ReceivedPurchase): void {
  // Taken once, so that all lines of the purchase bear the same time.
  const occurredAt = Date.now();
  for (const line of purchase.items) {
    // Asked for each line and not for the purchase as a whole, so a line added later is still
    // received when the others are already booked.
    if (!isReceived(line.id)) {
      receiveStock(line, {
        movementType: 'PURCHASE_RECEIPT',
        sourceType: 'PURCHASE',
        sourceId: purchase.id,
        sourceLineId: line.id,
        notes: `Purchase ${purchase.purchaseNumber}`,
        occurredAt,
      });
    }
  }
}

/**
 * Only movements of a purchase count; an opening stock entry with the same line id would not hide
 * the line.
 */
function isReceived(purchaseLineId: string): boolean {
  const received = queryValue<number>(
    `SELECT EXISTS (SELECT 1 FROM inventory_stock_movements WHERE source_type = 'PURCHASE' AND source_line_id = ?)`,
    [purchaseLineId],
  );
  return received === 1;
}
