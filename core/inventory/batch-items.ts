import type { ItemState, StockBatch } from '#common/inventory/stock-records';
import { queryValue } from '#core/database/connection';
import { openJobSql, printedJobSql } from '#core/stock/item-labels';
import { EVERY_SOLD_ITEM_SQL, itemStateSql, ownBarcodeSql, SOLD_ITEMS_SQL } from '#core/stock/item-rules';

/**
 * What is known of every item of the shop or of one product. Each fact is read once for all of them, and is
 * kept by the item's row number: for a whole shop, hashing the ids would take longer than reading the facts.
 */
export interface ItemFacts {
  barcodes: Map<number, string>;
  sold: Set<number>;
  /** Of the unsold items that are not available. */
  states: Map<number, ItemState>;
  /** Of the unsold items whose first label was not printed: whether one waits. */
  unprinted: Map<number, 0 | 1>;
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

const UNSOLD_ITEMS_SQL = 'json_each(@unsoldRows) unsold CROSS JOIN product_items item ON item.rowid = unsold.value';

const UNUSUAL_STATES_SQL = `
  SELECT item.rowid AS item_row, ${itemStateSql('item.id')} AS fact FROM ${UNSOLD_ITEMS_SQL} WHERE fact <> 'AVAILABLE'`;

const UNPRINTED_SQL = `
  SELECT item.rowid AS item_row, ${openJobSql('item')} IS NOT NULL AS fact
  FROM ${UNSOLD_ITEMS_SQL}
  WHERE ${printedJobSql('item')} IS NULL`;

/** The items are all those of the product or, without one, of the shop. */
export function readItemFacts(productId: string | null): ItemFacts {
  const wholeShop = productId === null;
  const inScope = wholeShop
    ? 'TRUE'
    : 'product_item_id IN (SELECT id FROM product_items WHERE product_id = @productId)';

  // Left to itself, SQLite reads all barcodes in the order of an index.
  const barcodes = `
    SELECT product_item_id, barcode AS fact
    FROM barcodes ${wholeShop ? 'NOT INDEXED' : ''}
    WHERE ${ownBarcodeSql('barcodes', 'product_item_id')} AND ${inScope}`;
  const soldItems = wholeShop ? EVERY_SOLD_ITEM_SQL : `${SOLD_ITEMS_SQL} AND ${inScope}`;
  const items = `SELECT rowid AS item_row FROM product_items WHERE ${wholeShop ? 'TRUE' : 'product_id = @productId'}`;

  const sold = new Set(readItemRows(withItemRow(soldItems), { productId }));
  // Most units of an older shop are sold, and neither the state nor the label of those matters.
  const unsoldRows = JSON.stringify(
    readItemRows(`${items} ORDER BY rowid`, { productId }).filter((row) => !sold.has(row)),
  );
  return {
    sold,
    barcodes: readFactByItemRow(withItemRow(barcodes), { productId }),
    states: readFactByItemRow(UNUSUAL_STATES_SQL, { unsoldRows }),
    unprinted: readFactByItemRow(UNPRINTED_SQL, { unsoldRows }),
  };
}

function withItemRow(sql: string): string {
  return `
    SELECT item.rowid AS item_row, found.*
    FROM (${sql}) found
    CROSS JOIN product_items item ON item.id = found.product_item_id`;
}

// The sets travel as JSON: for a whole shop that is several times faster than an object for every row.

function readItemRows(sql: string, parameters: object): number[] {
  const rows = queryValue<string>(`SELECT json_group_array(item_row) FROM (${sql})`, parameters);
  return JSON.parse(rows ?? '[]');
}

function readFactByItemRow<Fact>(sql: string, parameters: object): Map<number, Fact> {
  const lists = queryValue<string>(
    `SELECT json_array(json_group_array(item_row), json_group_array(fact)) FROM (${sql})`,
    parameters,
  );
  const [rows, facts]: [number[], Fact[]] = JSON.parse(lists ?? '[[], []]');
  const byItemRow = new Map<number, Fact>();
  facts.forEach((fact, index) => byItemRow.set(rows[index] ?? 0, fact));
  return byItemRow;
}

/** The ids and the row numbers name the same items, in the same order. */
export function describeContents(
  ids: string[],
  itemRows: number[],
  sharedBarcode: string | null,
  facts: ItemFacts,
): BatchContents {
  const items = itemRows.map((row, index) => ({
    row,
    id: ids[index] ?? '',
    status: facts.sold.has(row) ? 'SOLD' : (facts.states.get(row) ?? 'AVAILABLE'),
  }));
  type Item = (typeof items)[number];
  const itemsIn = (status: ItemState): Item[] => items.filter((item) => item.status === status);
  const idsOf = (chosen: Item[]): string[] => chosen.map((item) => item.id);
  const isPrinted = (item: Item): boolean => !facts.unprinted.has(item.row);
  const available = itemsIn('AVAILABLE');
  const damaged = itemsIn('DAMAGED');

  return {
    productItemIds: ids,
    productItemBarcodes: itemRows.map((row) => facts.barcodes.get(row) ?? sharedBarcode ?? ''),
    productItemStatuses: items.map((item) => item.status),
    availableProductItemIds: idsOf(available),
    reprintEligibleProductItemIds: idsOf([...available, ...damaged].filter(isPrinted)),
    printedBulkMoveProductItemIds: idsOf(available.filter(isPrinted)),
    unprintedBulkMoveProductItemIds: idsOf(available.filter((item) => facts.unprinted.get(item.row) === 1)),
    receivedQuantity: ids.length,
    availableQuantity: available.length,
    damagedQuantity: damaged.length,
    lostQuantity: itemsIn('LOST').length,
    theftQuantity: itemsIn('THEFT').length,
    soldQuantity: itemRows.filter((row) => facts.sold.has(row)).length,
  };
}
