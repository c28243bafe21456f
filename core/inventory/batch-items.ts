import type { ItemState, StockBatch } from '#common/inventory/stock-records';
import { queryValue } from '#core/database/connection';
import { EVERY_SOLD_ITEM_SQL, itemStateSql, ownBarcodeSql, SOLD_ITEMS_SQL } from '#core/stock/item-rules';
import { initialPrintSql } from '#core/stock/label-rules';
import { OPEN_LABEL_JOB_SQL } from './inventory-item.ts';

/** What is known of every item of the shop or of one product. Each fact is read once for all of them. */
export interface ItemFacts {
  barcodes: Map<string, string>;
  sold: Set<string>;
  /** Of the unsold items that are not available. */
  states: Map<string, ItemState>;
  /** Of the unsold items. */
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

const UNUSUAL_STATES_SQL = `
  SELECT * FROM (
    SELECT unsold.value AS product_item_id, ${itemStateSql('unsold.value')} AS value FROM json_each(@unsoldIds) unsold
  )
  WHERE value <> 'AVAILABLE'`;

const PRINTED_SQL = `
  SELECT job.product_item_id
  FROM json_each(@unsoldIds) unsold
  CROSS JOIN barcode_print_jobs job ON job.product_item_id = unsold.value
  WHERE EXISTS (
    SELECT 1 FROM print_history history WHERE history.print_job_id = job.id AND ${initialPrintSql('history', 'job')}
  )`;

/** The items are all those of the product or, without one, of the shop. */
export function readItemFacts(itemIds: string[], productId: string | null): ItemFacts {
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
  const soldItems = wholeShop ? EVERY_SOLD_ITEM_SQL : `${SOLD_ITEMS_SQL} AND ${inScope}`;

  const sold = readItemIds(soldItems, { productId });
  // Most units of an older shop are sold, and neither the state nor the label of those matters.
  const unsoldIds = JSON.stringify(itemIds.filter((id) => !sold.has(id)));
  return {
    sold,
    barcodes: readValuesByItem(barcodes, { productId }),
    awaitingLabel: readItemIds(openJobs, { productId }),
    states: readValuesByItem(UNUSUAL_STATES_SQL, { unsoldIds }),
    printed: readItemIds(PRINTED_SQL, { unsoldIds }),
  };
}

// The sets travel as JSON: for a whole shop that is several times faster than an object for every row.

function readItemIds(sql: string, parameters: object): Set<string> {
  const ids = queryValue<string>(`SELECT json_group_array(product_item_id) FROM (${sql})`, parameters);
  return new Set<string>(JSON.parse(ids ?? '[]'));
}

function readValuesByItem<Value>(sql: string, parameters: object): Map<string, Value> {
  const lists = queryValue<string>(
    `SELECT json_array(json_group_array(product_item_id), json_group_array(value)) FROM (${sql})`,
    parameters,
  );
  const [ids, values]: [string[], Value[]] = JSON.parse(lists ?? '[[], []]');
  const byItem = new Map<string, Value>();
  values.forEach((value, index) => byItem.set(ids[index] ?? '', value));
  return byItem;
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
