// Keeps the stock ledger and the units' state histories in step with the bills.
import type { ItemState } from '#common/inventory/stock-records';
import type { BillRow, SaleOrigin } from '#common/sales/bill';
import { execute, queryAll, queryValue } from '#core/database/connection';
import { randomIdNear } from '#core/repositories/row-id';
import { itemStateSql } from '#core/stock/item-rules';
import { recordItemState } from '#core/stock/item-state';
import { readStockLevel, recordMovement } from '#core/stock/stock-ledger';
import { availableImpactForSale } from '../lookup/sale-policy.ts';

/**
 * One unit of a bill together with the line it was sold on. The state is the one it has before the
 * sale, or the one it returns to when the sale is undone.
 */
interface BilledUnit<State> {
  lineId: string;
  productId: string;
  productSkuId: string;
  productItemId: string;
  state: State;
}

/**
 * The units of one bill line, which share a single stock movement.
 */
interface StockLine<State> {
  id: string;
  sku: { productId: string; productSkuId: string };
  units: BilledUnit<State>[];
}

/**
 * Shared by both unit queries so that their rows fit BilledUnit. Each query must call the invoice
 * items table line.
 */
const BILLED_UNIT_COLUMNS = 'line.id AS lineId, line.product_id AS productId, line.product_sku_id AS productSkuId';

/** Turns the reserved units of a bill into sold ones. */
export function consumeReservations(billId: string, billNumber: string, now: number): void {
  // The units are read while their reservations are still ACTIVE, so this must come before the
  // update at the end. A second call finds none and books nothing.
  for (const line of byLine(reservedUnits(billId))) {
    const impact = availableImpactForSale(line.units.map((unit) => unit.state));
    // A line of damaged units has no impact on available stock. It gets no movement, and its
    // units' histories carry a null movementId.
    const movementId =
      impact === 0
        ? null
        : recordMovement({
            ...line.sku,
            id: randomIdNear(billId),
            movementType: 'SALE',
            quantityDelta: -impact,
            unitCost: averageUnitCost(line.sku.productSkuId) ?? 0,
            sourceType: 'SALES_INVOICE',
            sourceId: billId,
            sourceLineId: line.id,
            notes: `Sale ${billNumber}`,
            occurredAt: now,
          });
    // Units that moved no stock are marked as sold too. The reason text keeps the state that each
    // was sold from.
    for (const { productItemId, state } of line.units) {
      recordItemState({
        productItemId,
        state: 'SOLD',
        reason: `${state} -> SOLD · Invoice: ${billNumber}`,
        movementId,
      });
    }
  }
  // Closes the reservations once their units are booked, so they no longer block or count as
  // active.
  execute(
    `UPDATE sales_stock_reservations SET status = 'CONSUMED', updated_at = ?, version = version + 1
     WHERE invoice_id = ? AND status = 'ACTIVE'`,
    [now, billId],
  );
}

/** Puts the units of a paid bill back into the state that they were sold from. */
export function restoreSoldUnits(bill: BillRow, reason: string, now: number): void {
  // Only units that are still sold are returned here, so units restored by an earlier call are not
  // booked again.
  for (const line of byLine(soldUnitsWithEarlierState(bill.id))) {
    const impact = availableImpactForSale(line.units.map((unit) => unit.state));
    // Mirrors the sale: a line sold with a delta of -2 comes back with 2 if both units are still
    // sold. The cost is the one booked at the sale rather than today's average, so the stock value
    // returns as it left.
    const movementId =
      impact === 0
        ? null
        : recordMovement({
            ...line.sku,
            movementType: 'SALE_RETURN',
            quantityDelta: impact,
            unitCost: unitCostAtSale(line.id),
            sourceType: 'SALES_CANCEL',
            sourceId: bill.id,
            sourceLineId: line.id,
            notes: `${reason} · Bill ${bill.invoice_number}`,
            occurredAt: now,
          });
    // Every returned unit gets a history entry, including damaged ones, which have no movement to
    // point to.
    for (const { productItemId, state } of line.units) {
      const change = `SOLD -> ${state} · ${reason} bill ${bill.invoice_number}`;
      recordItemState({ productItemId, state, reason: change, movementId });
    }
  }
}

/** Null while the SKU has no stock to take an average of. */
export function averageUnitCost(skuId: string): number | null {
  // Three units with an average of -2 give 0, while a quantity of zero gives null, which
  // consumeReservations books as 0.
  const level = readStockLevel(skuId);
  // Corrections can leave a few units with a value below zero, and the ledger takes no negative cost.
  return level.quantityOnHand > 0 ? Math.max(0, level.averageUnitCost) : null;
}

/** 0 for a line of damaged units only, which moved no stock. */
export function unitCostAtSale(lineId: string): number {
  // Finds the movement that consumeReservations wrote, so the source type and line id must stay
  // the same in both places.
  const unitCost = queryValue<number>(
    `SELECT unit_cost FROM inventory_stock_movements WHERE source_type = 'SALES_INVOICE' AND source_line_id = ?`,
    [lineId],
  );
  return unitCost ?? 0;
}

/**
 * Lists the bill's actively reserved units with their own item state, not RESERVED, since that
 * state decides the stock impact. SQLite keeps the table order of a CROSS JOIN, so the search
 * starts from the bill's reservations. Sorting by line number lets byLine keep the order of the
 * bill.
 */
function reservedUnits(billId: string): BilledUnit<ItemState>[] {
  return queryAll<BilledUnit<ItemState>>(
    `SELECT ${BILLED_UNIT_COLUMNS}, reservation.product_item_id AS productItemId,
            ${itemStateSql('reservation.product_item_id')} AS state
     FROM sales_stock_reservations reservation
     CROSS JOIN sales_invoice_items line ON line.id = reservation.invoice_item_id
     WHERE reservation.invoice_id = ? AND reservation.status = 'ACTIVE'
     ORDER BY line.line_number`,
    [billId],
  );
}

/** A unit whose state has changed since the sale keeps that state, so it is left out. */
function soldUnitsWithEarlierState(billId: string): BilledUnit<SaleOrigin>[] {
  // The WHERE clause admits only units that are sold now, so their newest event is the sale and
  // OFFSET 1 reads the one before it. A history of AVAILABLE, DAMAGED, SOLD gives DAMAGED; any
  // other earlier state, or none, gives AVAILABLE.
  return queryAll<BilledUnit<SaleOrigin>>(
    `SELECT ${BILLED_UNIT_COLUMNS}, link.product_item_id AS productItemId,
            CASE (
              SELECT state FROM inventory_product_item_state_events
              WHERE product_item_id = link.product_item_id
              ORDER BY created_at DESC, id DESC
              LIMIT 1 OFFSET 1
            ) WHEN 'DAMAGED' THEN 'DAMAGED' ELSE 'AVAILABLE' END AS state
     FROM sales_invoice_items line
     CROSS JOIN sales_invoice_product_items link ON link.invoice_item_id = line.id
     WHERE line.invoice_id = ? AND ${itemStateSql('link.product_item_id')} = 'SOLD'
     ORDER BY line.line_number`,
    [billId],
  );
}

/**
 * Groups units by line id. A Map keeps the order in which keys were first added, so the lines come
 * out in the order of the query: units of lines A, A, B give A with two units, then B with one.
 */
function byLine<State>(units: BilledUnit<State>[]): StockLine<State>[] {
  const lines = new Map<string, StockLine<State>>();
  for (const unit of units) {
    const { lineId, productId, productSkuId } = unit;
    // The first unit of a line supplies its product and SKU, which are read from the line and so
    // are equal for its other units.
    const line = lines.get(lineId) ?? { id: lineId, sku: { productId, productSkuId }, units: [] };
    line.units.push(unit);
    lines.set(lineId, line);
  }
  return [...lines.values()];
}
