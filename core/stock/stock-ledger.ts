/*
 * Books stock as rows of signed quantity and value, and works out a SKU's level by adding its rows
 * up. Quantity and value are totalled apart, so the average cost comes from both sums and not from
 * the cost of one row.
 */
import { randomUUID } from 'node:crypto';
import type { StockLevel, StockMovementType } from '#common/inventory/stock-records';
import { insertRow, queryOne } from '#core/database/connection';

interface NewMovement {
  id?: string;
  productId: string;
  productSkuId: string;
  movementType: StockMovementType;
  quantityDelta: number;
  unitCost: number;
  /** Quantity times unit cost, unrounded, when absent. */
  valueDelta?: number;
  sourceType: string;
  sourceId: string;
  sourceLineId?: string | null;
  notes: string | null;
  /** Now, when absent. */
  occurredAt?: number;
}

/** Appends one row to the stock ledger and answers its id. */
export function recordMovement(movement: NewMovement): string {
  // The defaults also apply to a field passed as undefined, so a caller may spread an entry
  // without an id. One time fills both occurred_at and created_at.
  const { id = randomUUID(), occurredAt = Date.now() } = movement;
  insertRow('inventory_stock_movements', {
    id,
    product_id: movement.productId,
    product_sku_id: movement.productSkuId,
    movement_type: movement.movementType,
    quantity_delta: movement.quantityDelta,
    value_delta: movement.valueDelta ?? movement.quantityDelta * movement.unitCost,
    unit_cost: movement.unitCost,
    source_type: movement.sourceType,
    source_id: movement.sourceId,
    source_line_id: movement.sourceLineId ?? null,
    occurred_at: occurredAt,
    notes: movement.notes,
    created_at: occurredAt,
  });
  return id;
}

export function readStockLevel(productSkuId: string): StockLevel {
  const totals = queryOne<{ quantity: number; value: number }>(
    `SELECT TOTAL(quantity_delta) AS quantity, TOTAL(value_delta) AS value
     FROM inventory_stock_movements
     WHERE product_sku_id = ?`,
    [productSkuId],
  );
  // TOTAL gives 0 where SUM would give null, so a SKU without movements reads as an empty level.
  return toStockLevel(totals?.quantity ?? 0, totals?.value ?? 0);
}

export function toStockLevel(quantityOnHand: number, inventoryValue: number): StockLevel {
  // Without this case an empty stock would divide by zero. 23 units worth 2430 average about
  // 105.65.
  const averageUnitCost = quantityOnHand === 0 ? 0 : inventoryValue / quantityOnHand;
  return { quantityOnHand, inventoryValue, averageUnitCost };
}
