import type { ItemState, StockBatch } from '#common/inventory/stock-records';
import { queryValue } from '#core/database/connection';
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
  const wholeShop = productId === null;
  const inScope = wholeShop
    ? 'TRUE'
    : 'product_item_id IN (SELECT id FROM product_items WHERE product_id = @productId)';

  // Left to itself, SQLite reads all barcodes in the order of an index, and one product's jobs by their status.
  const barcodes = `
    SELECT product_item_id, barcode AS value
    FROM barcodes ${wholeShop ? 'NOT INDEXED' : ''}
    WHERE ${ownBarcodeSql('barcodes', 'product_item_id')} AND ${inScope}`;
  const openJobs = `
    SELECT product_item_id
    FROM barcode_print_jobs job ${wholeShop ? '' : 'INDEXED BY ix_print_jobs_item'}
    WHERE ${OPEN_LABEL_JOB_SQL} AND ${inScope}`;
  const printedJobs = `
    SELECT product_item_id
    FROM barcode_print_jobs job
    WHERE ${inScope} AND EXISTS (
      SELECT 1 FROM print_history history WHERE history.print_job_id = job.id AND ${initialPrintSql('history', 'job')}
    )`;
  const states = `
    SELECT product_item_id, ${itemStateSql('event.product_item_id')} AS value
    FROM inventory_product_item_state_events event
    WHERE ${inScope}
    GROUP BY product_item_id`;

  return {
    barcodes: readValuesByItem(barcodes, productId),
    states: readValuesByItem(states, productId),
    sold: readItemIds(`${SOLD_ITEMS_SQL} AND ${inScope}`, productId),
    printed: readItemIds(printedJobs, productId),
    awaitingLabel: readItemIds(openJobs, productId),
  };
}

// The sets travel as JSON: for a whole shop that is several times faster than an object for every row.

function readItemIds(sql: string, productId: string | null): Set<string> {
  const ids = queryValue<string>(`SELECT json_group_array(product_item_id) FROM (${sql})`, { productId });
  return new Set<string>(JSON.parse(ids ?? '[]'));
}

function readValuesByItem<Value>(sql: string, productId: string | null): Map<string, Value> {
  const pairs = queryValue<string>(`SELECT json_group_array(json_array(product_item_id, value)) FROM (${sql})`, {
    productId,
  });
  return new Map<string, Value>(JSON.parse(pairs ?? '[]'));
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
