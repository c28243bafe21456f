/*
 * Brings units into stock by hand, either as a SKU's opening stock or as a later addition. Both
 * paths check the input, find the SKU, and ask the ledger what the given source has already
 * received. That makes a request repeatable: under the same source id it corrects the prices of
 * the earlier units and receives just the shortfall. The writes of a request share one
 * transaction, so corrected prices and new units are saved together or not at all.
 */
import { randomUUID } from 'node:crypto';
import {
  type AddItemsInput,
  type AddItemsResult,
  MOST_ITEMS_PER_UPDATE,
  type OpeningStockInput,
} from '#common/inventory/stock-changes';
import type { StockMovement } from '#common/inventory/stock-records';
import { isCount, optionalText } from '#common/plain-values';
import { AuditLogService } from '#core/audit/audit-service';
import { queryAll, queryOne, queryValue, transaction } from '#core/database/connection';
import { requiredText } from '#core/repositories/field-rules';
import { barcodeConfigForSku } from '#core/stock/item-barcodes';
import { availableForInventorySql, ownBarcodeSql } from '#core/stock/item-rules';
import { receiveStock } from '#core/stock/stock-receipt';
import { requireChosen, requirePrice } from './input-checks.ts';
import { adjustableItemsOfBatch } from './inventory-item.ts';
import { updateItems } from './item-update.ts';
import { requireMovement } from './stock-movements.ts';

/**
 * The two flags come from SQL as 0 or 1, not as booleans.
 */
interface ReceivingSku {
  productId: string;
  sellingPrice: number;
  isDeleted: 0 | 1;
  hasMovements: 0 | 1;
}

interface PricedSku {
  productId: string;
  productSkuId: string;
  purchasePrice: number;
  sellingPrice: number;
}

/**
 * The quantity is the total of all receipts under the source, top-ups included.
 */
interface EarlierReceipt {
  movementId: string;
  quantity: number;
}

/**
 * Refuses a SKU that has moved before, unless the movement came from this same source. Returns the
 * new movement, or the earlier one when a repeat has nothing to add.
 */
export function createOpeningStock(input: OpeningStockInput): StockMovement {
  checkOpeningStock(input);
  const { productSkuId, quantity, unitCost } = input;
  const sku = findSkuOfLiveProduct(productSkuId);
  // The lookup already leaves out deleted products but still returns a deleted SKU, so its flag is
  // checked here.
  if (!sku || sku.isDeleted) {
    throw new Error('Selected SKU was not found.');
  }
  const id = randomUUID();
  // Without a source id from the caller, the movement's own id names the source, so the request
  // can't match an earlier receipt.
  const sourceId = optionalText(input.sourceId) ?? id;
  const earlier = receivedBefore(productSkuId, sourceId);
  // A repeat finds movements that it caused itself, so an earlier receipt from this source lifts
  // the refusal.
  if (sku.hasMovements && !earlier) {
    throw new Error('Opening stock can only be set before the first stock movement. Use an adjustment instead.');
  }
  const missing = missingUnits(quantity, earlier);
  const sellingPrice = input.sellingPrice ?? sku.sellingPrice;
  const stock = { productId: sku.productId, productSkuId, purchasePrice: unitCost, sellingPrice };
  return transaction(() => {
    // Prices are corrected before anything is received, so this step deals with the older units
    // alone. The missing ones arrive at the new prices anyway.
    if (earlier) {
      correctPrices(stock, sourceId);
    }
    // With nothing missing there is no receipt to book, and the caller gets the same movement as
    // the first time.
    if (earlier && missing === 0) {
      return requireMovement(earlier.movementId);
    }
    receiveStock(
      { ...stock, quantity: missing },
      {
        id,
        movementType: 'OPENING',
        sourceType: 'OPENING_STOCK',
        sourceId,
        notes: optionalText(input.notes) ?? 'Opening stock',
      },
    );
    return requireMovement(id);
  });
}

/** Each manual addition is a stock source of its own, and so a batch of its own. */
export function addItems(input: AddItemsInput): AddItemsResult {
  const productSkuId = requireChosen(input.productSkuId, 'Select a variant.');
  const { quantity } = input;
  if (!isCount(quantity)) {
    throw new Error('Quantity must be a positive whole number.');
  }
  const purchasePrice = requirePrice(input.purchasePrice, 'Purchase price');
  const sellingPrice = requirePrice(input.sellingPrice, 'Selling price');
  const reason = requiredText(input.reason, 'Reason');
  const sku = findSkuOfLiveProduct(productSkuId);
  if (!sku) {
    throw new Error('Selected variant was not found.');
  }

  // This runs before any write, so a stale count on the caller's side adds nothing and changes no
  // price.
  requireAvailable(productSkuId, input.expectedAvailable);

  const sourceId = optionalText(input.sourceId) ?? randomUUID();
  const earlier = receivedBefore(productSkuId, sourceId);
  const missing = missingUnits(quantity, earlier);
  const stock = { productId: sku.productId, productSkuId, purchasePrice, sellingPrice };
  return transaction(() => {
    if (earlier) {
      correctPrices(stock, sourceId);
    }
    if (missing > 0) {
      // The note and the audit entry give the number really added: a repeat that raises 2 to 3
      // records 1, and an exact repeat records nothing.
      const notes = `MANUAL STOCK ADD · ${missing} item(s) · ${reason}`;
      receiveStock(
        { ...stock, quantity: missing },
        { movementType: 'ADJUSTMENT', sourceType: 'OPENING_STOCK', sourceId, notes },
      );
      AuditLogService.getInstance().create({
        entityType: 'PRODUCT_SKU',
        entityId: productSkuId,
        action: 'UPDATE',
        newValue: { action: 'MANUAL_STOCK_ADD', quantity: missing, purchasePrice, sellingPrice, reason },
      });
    }
    // The answer covers the whole request and not just the shortfall, so an exact repeat gets the
    // same count and barcodes as the first call.
    return { createdCount: quantity, barcodes: barcodesOfAddition(productSkuId, sourceId) };
  });
}

/**
 * The check is optional: callers that pass no expected count skip it. Zero is a real expectation
 * and is compared.
 */
function requireAvailable(productSkuId: string, expected: number | undefined): void {
  if (expected === undefined) {
    return;
  }
  const available = queryValue<number>(
    `SELECT COUNT(*) FROM product_items item WHERE item.product_sku_id = ? AND ${availableForInventorySql('item.id')}`,
    [productSkuId],
  );
  if (available !== expected) {
    throw new Error(`The stock has changed: ${available} are available now, not ${expected}. No items were added.`);
  }
}

/** What a source has received already, which it has only when its request is a repeat. */
function receivedBefore(productSkuId: string, sourceId: string): EarlierReceipt | undefined {
  // Only positive deltas count, so units taken out since don't make a repeat add them again. The
  // GROUP BY matters for a new source: without it the SUM would return a row of nulls, which would
  // pass for an earlier receipt.
  return queryOne<EarlierReceipt>(
    `SELECT id AS movementId, SUM(quantity_delta) AS quantity
     FROM inventory_stock_movements
     WHERE product_sku_id = ? AND source_type = 'OPENING_STOCK' AND source_id = ? AND quantity_delta > 0
     GROUP BY source_id`,
    [productSkuId, sourceId],
  );
}

/** A repeat may bring corrected prices, and the till sells at those of the units. Sold units keep theirs. */
function correctPrices({ productId, productSkuId, purchasePrice, sellingPrice }: PricedSku, sourceId: string): void {
  // Units that already bear both prices are filtered out, so an exact repeat updates nothing.
  const ids = adjustableItemsOfBatch(productId, { productSkuId, sourceType: 'OPENING_STOCK', sourceId })
    .filter((item) => item.cost !== purchasePrice || item.sellingPrice !== sellingPrice)
    .map(({ id }) => id);
  // Each pass removes up to MOST_ITEMS_PER_UPDATE ids from the list, which keeps every update
  // within that limit and ends the loop once the list is empty.
  while (ids.length > 0) {
    const productItemIds = ids.splice(0, MOST_ITEMS_PER_UPDATE);
    updateItems({ productItemIds, purchasePrice, sellingPrice, reason: 'Corrected while adding stock', reprint: true });
  }
}

/**
 * Works out the shortfall against the total requested, not an increment: 6 asked with 4 received
 * gives 2, and a new source gives the full quantity. Asking for 5 after 6 is refused, because
 * receiving stock can't take units away.
 */
function missingUnits(quantity: number, earlier: EarlierReceipt | undefined): number {
  const received = earlier?.quantity ?? 0;
  if (received > quantity) {
    throw new Error(
      `${received} of these are in stock already. Enter ${received}, then remove those that are too many.`,
    );
  }
  return quantity - received;
}

function checkOpeningStock(input: OpeningStockInput): void {
  requireChosen(input.productSkuId, 'Select an SKU to set opening stock.');
  // The finite check is needed for NaN, which would slip past the comparison with zero. Fractions
  // are not caught here.
  if (!Number.isFinite(input.quantity) || input.quantity <= 0) {
    throw new Error('Opening quantity must be greater than zero.');
  }
  requirePrice(input.unitCost, 'Opening unit cost');
  // Comparing with undefined alone sends null to the price check, so it is refused before the
  // fallback to the SKU's price could accept it.
  if (input.sellingPrice !== undefined) {
    requirePrice(input.sellingPrice, 'Opening selling price');
  }
}

function findSkuOfLiveProduct(productSkuId: string): ReceivingSku | undefined {
  return queryOne<ReceivingSku>(
    `SELECT sku.product_id AS productId, sku.selling_price AS sellingPrice, sku.is_deleted AS isDeleted,
            EXISTS (SELECT 1 FROM inventory_stock_movements WHERE product_sku_id = sku.id) AS hasMovements
     FROM product_skus sku
     JOIN products product ON product.id = sku.product_id
     WHERE sku.id = ? AND product.is_deleted = 0`,
    [productSkuId],
  );
}

/**
 * Under PER_SKU the units share a single barcode, so one entry stands for any quantity. Otherwise
 * the list covers the units of the source, those of earlier requests included.
 */
function barcodesOfAddition(productSkuId: string, sourceId: string): string[] {
  const { barcodeMode, skuBarcode } = barcodeConfigForSku(productSkuId);
  if (barcodeMode === 'PER_SKU' && skuBarcode !== null) {
    return [skuBarcode];
  }
  const rows = queryAll<{ barcode: string }>(
    `SELECT barcode.barcode
     FROM product_items item
     JOIN barcodes barcode ON ${ownBarcodeSql('barcode', 'item.id')}
     WHERE item.product_sku_id = ? AND item.source_id = ?
     ORDER BY item.created_at, item.id`,
    [productSkuId, sourceId],
  );
  return rows.map((row) => row.barcode);
}
