/*
 * Decides which physical units a bill may book, just before it is booked. Units are read in one
 * query, and a row passes unchanged if all of its units can still be sold. Otherwise free units of
 * the same SKU are offered as replacements and the row is checked again from the database. What
 * still fails becomes an error that tells the cashier which line to change.
 */
import type { ItemState } from '#common/inventory/stock-records';
import type { InventorySubmissionRow, SaleSubmissionRow } from '#common/sales/bill-requests';
import { fellowsFirst, withFreeUnits } from '#common/sales/chosen-units';
import { queryAll, queryOne } from '#core/database/connection';
import { unitLabelSql } from '#core/sale-records/sale-conditions';
import { availableItemsBySku } from '../lookup/available-items.ts';
import { isAcceptedSaleOrigin, resolvedPosSalePrice } from '../lookup/sale-policy.ts';
import { SALE_STATUS_SQL } from '../lookup/sale-status.ts';
import { itemIdsOf } from './submission-rows.ts';

/**
 * The status can be RESERVED besides the stored item states. receivedAt is the unit's creation
 * time and serves to match units of one receipt.
 */
interface OfferedItem {
  id: string;
  skuId: string;
  status: ItemState | 'RESERVED';
  receivedAt: number;
}

/**
 * The rows with the units that will be booked. One may have been sold, reserved, damaged or moved to another variant
 * since it was scanned: that refuses the bill, unless the till chose the unit and another can take its place.
 */
export function sellableRows(offeredRows: SaleSubmissionRow[]): SaleSubmissionRow[] {
  const offeredIds = itemIdsOf(offeredRows);
  // Covers the whole bill, not just one row, so that a replacement is not a unit that another row
  // already holds.
  const held = new Set(offeredIds);
  // Three offered ids with two distinct ones mean a repeat, whether within a row or across rows.
  if (held.size < offeredIds.length) {
    throw new Error('A physical item appears more than once in this bill.');
  }
  const offered = readOfferedItems(offeredIds);
  return offeredRows.map((row) => {
    // Manual rows carry no stock units and are passed on as they are.
    if (row.lineType === 'MANUAL' || row.productItemIds.every((itemId) => isSellable(offered.get(itemId), row))) {
      return row;
    }
    // A unit that was deleted yields undefined here, so it has no receipt to match.
    const receipts = row.productItemIds.map((itemId) => offered.get(itemId)?.receivedAt);
    const available = availableItemsBySku([row.skuId]).get(row.skuId) ?? [];
    const mended = withFreeUnits(row, row.unitPrice, fellowsFirst(available, receipts), held);
    // The row may still hold units that found no replacement, and this check refuses it then.
    requireSellable(mended);
    return mended;
  });
}

/**
 * Ids without a stored item are absent from the map, which isSellable treats as not sellable.
 */
function readOfferedItems(itemIds: string[]): Map<string, OfferedItem> {
  const items = queryAll<OfferedItem>(
    `SELECT item.id, item.product_sku_id AS skuId, ${SALE_STATUS_SQL} AS status, item.created_at AS receivedAt
     FROM product_items item
     WHERE item.id IN (SELECT value FROM json_each(?))`,
    [JSON.stringify(itemIds)],
  );
  return new Map(items.map((item) => [item.id, item]));
}

function isSellable(item: OfferedItem | undefined, row: InventorySubmissionRow): boolean {
  // An undefined item fails the SKU comparison, so the later conditions have an item to read. That
  // comparison also catches a unit moved to another variant.
  return (
    item?.skuId === row.skuId &&
    item.status !== 'RESERVED' &&
    isAcceptedSaleOrigin(item.status, row.originalStockStatus, row.sellOverride)
  );
}

/**
 * Throws the message that fits the first problem found. Scanned units come before chosen ones,
 * because the cashier has a particular item in hand, while chosen units are only counted.
 */
function requireSellable(row: InventorySubmissionRow): void {
  const items = readOfferedItems(row.productItemIds);
  const goneIds = row.productItemIds.filter((itemId) => !isSellable(items.get(itemId), row));
  // Without chosenItemIds the lookup gives undefined, so every unit of the row counts as scanned.
  const scannedId = goneIds.find((itemId) => !row.chosenItemIds?.includes(itemId));
  if (scannedId !== undefined) {
    throw new Error(
      items.get(scannedId)?.status === 'RESERVED'
        ? reservedMessage(scannedId)
        : `${lineName(row.skuId, scannedId)} is no longer sellable. Remove it from the bill, then scan it again.`,
    );
  }
  if (goneIds.length > 0) {
    // A row of two with one unit gone reports that 1 can still be sold; with both gone it asks to
    // remove the line.
    const left = row.productItemIds.length - goneIds.length;
    const price = `₹${resolvedPosSalePrice(row.unitPrice).toFixed(2)}`;
    throw new Error(
      left > 0
        ? `Only ${left} of ${lineName(row.skuId)} can still be sold at ${price}. Lower the quantity.`
        : `${lineName(row.skuId)} is no longer in stock at ${price}. Remove it from the bill.`,
    );
  }
}

/** The barcode tells a scanned unit from its like, also when the unit was deleted since. */
export function lineName(skuId: string, itemId: string | null = null): string {
  // With a null itemId the inner query matches nothing, so the barcode is null and the name stands
  // alone.
  const line = queryOne<{ product: string; variant: string; barcode: string | null }>(
    `SELECT product.product_name AS product, sku.sku_label AS variant,
            (SELECT ${unitLabelSql('item')} FROM product_items item WHERE item.id = ?) AS barcode
     FROM product_skus sku
     JOIN products product ON product.id = sku.product_id
     WHERE sku.id = ?`,
    [itemId, skuId],
  );
  if (!line) {
    return 'An item';
  }
  // A variant label that already begins with the product name is used as it is: Sock - M stays so,
  // while a bare M becomes Sock — M.
  const name = line.variant.startsWith(line.product) ? line.variant : `${line.product} — ${line.variant}`;
  return line.barcode ? `${name} (${line.barcode})` : name;
}

/**
 * Names the bill that holds the unit, so the cashier knows which one to complete or cancel. If no
 * active reservation is found, the message stays general.
 */
function reservedMessage(itemId: string): string {
  const holder = queryOne<{ label: string; billNumber: string }>(
    `SELECT ${unitLabelSql('item')} AS label,
            bill.invoice_number AS billNumber
     FROM sales_stock_reservations reservation
     JOIN product_items item ON item.id = reservation.product_item_id
     JOIN sales_invoices bill ON bill.id = reservation.invoice_id
     WHERE reservation.product_item_id = ? AND reservation.status = 'ACTIVE'`,
    [itemId],
  );
  if (!holder) {
    return 'This item is reserved by another active bill.';
  }
  const { label, billNumber } = holder;
  return `Item ${label} is already reserved in ${billNumber}. Complete or cancel that bill before continuing.`;
}
