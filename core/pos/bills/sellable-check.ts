import type { ItemState } from '#common/inventory/stock-records';
import type { SaleSubmissionRow } from '#common/sales/bill-requests';
import { queryAll, queryOne } from '#core/database/connection';
import { primaryBarcodeSql } from '#core/sale-records/sale-conditions';
import { isAcceptedSaleOrigin } from '../lookup/sale-policy.ts';
import { SALE_STATUS_SQL } from '../lookup/sale-status.ts';
import { itemIdsOf } from './submission-rows.ts';

interface OfferedItem {
  id: string;
  skuId: string;
  status: ItemState | 'RESERVED';
}

/** A unit may have been sold, reserved, damaged or moved to another variant since it was scanned. */
export function requireSellableItems(rows: SaleSubmissionRow[]): void {
  const itemIds = itemIdsOf(rows);
  if (new Set(itemIds).size < itemIds.length) {
    throw new Error('A physical item appears more than once in this bill.');
  }
  const items = readOfferedItems(itemIds);
  for (const row of rows) {
    for (const itemId of row.productItemIds) {
      requireSellable(items.get(itemId), row);
    }
  }
}

function readOfferedItems(itemIds: string[]): Map<string, OfferedItem> {
  const items = queryAll<OfferedItem>(
    `SELECT item.id, item.product_sku_id AS skuId, ${SALE_STATUS_SQL} AS status
     FROM product_items item
     WHERE item.id IN (SELECT value FROM json_each(?))`,
    [JSON.stringify(itemIds)],
  );
  return new Map(items.map((item) => [item.id, item]));
}

function requireSellable(item: OfferedItem | undefined, row: SaleSubmissionRow): void {
  if (item?.status === 'RESERVED') {
    throw new Error(reservedMessage(item.id));
  }
  if (item?.skuId !== row.skuId || !isAcceptedSaleOrigin(item.status, row.originalStockStatus, row.sellOverride)) {
    throw new Error('One or more items are no longer sellable. Refresh the bill.');
  }
}

function reservedMessage(itemId: string): string {
  const holder = queryOne<{ label: string; billNumber: string }>(
    `SELECT COALESCE(${primaryBarcodeSql('item.id')}, item.item_code, item.id) AS label,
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
