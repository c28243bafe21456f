import type { ItemState, StockBatch } from '#common/inventory/stock-records';
import { queryAll } from '#core/database/connection';
import { itemStateSql, ownBarcodeSql, SOLD_ITEMS_SQL } from '#core/stock/item-rules';
import { initialPrintSql } from '#core/stock/label-rules';
import { OPEN_LABEL_JOB_SQL } from './inventory-item.ts';

/** What is known of every item of the shop or of one product. Each fact is read once for all of them. */
export interface ItemFacts {
  barcodes: Map<string, string>;
  states: Map<string, ItemState>;
  sold: Set<string>;
  printed: Set<string>;
  awaitingLabel: Set<string>;
}

export type BatchContents = Pick<
  StockBatch,
  | 'productItemIds'
  | 'productItemBarcodes'
  | 'productItemStatuses'
  | 'availableProductItemIds'
  | 'reprintEligibleProductItemIds'
  | 'printedBulkMoveProductItemIds'
  | 'unprintedBulkMoveProductItemIds'
  | 'receivedQuantity'
  | 'availableQuantity'
  | 'damagedQuantity'
  | 'lostQuantity'
  | 'theftQuantity'
  | 'soldQuantity'
>;

export function readItemFacts(productId: string | null): ItemFacts {
  const inScope = (itemId: string): string =>
    productId === null ? 'TRUE' : `${itemId} IN (SELECT id FROM product_items WHERE product_id = @productId)`;
  const valuesByItem = <Value>(sql: string): Map<string, Value> =>
    new Map(queryAll<{ id: string; value: Value }>(sql, { productId }).map((row) => [row.id, row.value]));
  const itemIds = (sql: string): Set<string> =>
    new Set(queryAll<{ product_item_id: string }>(sql, { productId }).map((row) => row.product_item_id));

  return {
    barcodes: valuesByItem(
      `SELECT product_item_id AS id, barcode AS value
       FROM barcodes
       WHERE ${ownBarcodeSql('barcodes', 'product_item_id')} AND ${inScope('product_item_id')}`,
    ),
    states: valuesByItem(
      `SELECT event.product_item_id AS id, ${itemStateSql('event.product_item_id')} AS value
       FROM inventory_product_item_state_events event
       WHERE ${inScope('event.product_item_id')}
       GROUP BY event.product_item_id`,
    ),
    sold: itemIds(`${SOLD_ITEMS_SQL} AND ${inScope('product_item_id')}`),
    printed: itemIds(
      `SELECT job.product_item_id
       FROM barcode_print_jobs job
       JOIN print_history history ON history.print_job_id = job.id
       WHERE ${initialPrintSql('history', 'job')} AND ${inScope('job.product_item_id')}`,
    ),
    awaitingLabel: itemIds(
      `SELECT job.product_item_id
       FROM barcode_print_jobs job
       WHERE ${OPEN_LABEL_JOB_SQL} AND ${inScope('job.product_item_id')}`,
    ),
  };
}

export function describeContents(ids: string[], facts: ItemFacts): BatchContents {
  const statuses = ids.map((id) => (facts.sold.has(id) ? 'SOLD' : (facts.states.get(id) ?? 'AVAILABLE')));
  const idsIn = (status: ItemState): string[] => ids.filter((_, index) => statuses[index] === status);
  const isPrinted = (id: string): boolean => facts.printed.has(id);
  const available = idsIn('AVAILABLE');
  const damaged = idsIn('DAMAGED');

  return {
    productItemIds: ids,
    productItemBarcodes: ids.map((id) => facts.barcodes.get(id) ?? ''),
    productItemStatuses: statuses,
    availableProductItemIds: available,
    reprintEligibleProductItemIds: [...available, ...damaged].filter(isPrinted),
    printedBulkMoveProductItemIds: available.filter(isPrinted),
    unprintedBulkMoveProductItemIds: available.filter((id) => !isPrinted(id) && facts.awaitingLabel.has(id)),
    receivedQuantity: ids.length,
    availableQuantity: available.length,
    damagedQuantity: damaged.length,
    lostQuantity: idsIn('LOST').length,
    theftQuantity: idsIn('THEFT').length,
    soldQuantity: ids.filter((id) => facts.sold.has(id)).length,
  };
}
