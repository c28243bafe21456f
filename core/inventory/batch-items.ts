import type { ItemState, StockBatch } from '#common/inventory/stock-records';
import { queryValue } from '#core/database/connection';
import { openJobSql, printedJobSql } from '#core/stock/item-labels';
import { EVERY_SOLD_ITEM_SQL, itemStateSql, ownBarcodeSql, SOLD_ITEMS_SQL } from '#core/stock/item-rules';

/**
 * What is known of every item of the shop or of one product. Each fact is read once for all of them, and is
 * kept by the item's row number: for a whole shop, hashing the ids would take longer than reading the facts.
 */
export interface ItemFacts {
  barcodes: ByItemRow<string>;
  sold: ByItemRow<true>;
  /** Of the unsold items that are not available. */
  states: ByItemRow<ItemState>;
  /** Of the unsold items whose first label was not printed. */
  labels: ByItemRow<LabelState>;
}

/** A list with gaps, which is several times quicker to fill and to ask than a map. */
type ByItemRow<Fact> = (Fact | undefined)[];

type LabelState = 'PRINTED' | 'WAITING' | 'NONE';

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
  SELECT item.rowid AS item_row, IIF(${openJobSql('item')} IS NULL, 'NONE', 'WAITING') AS fact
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

  const sold: ByItemRow<true> = [];
  readItemRows(withItemRow(soldItems), { productId }).forEach((row) => (sold[row] = true));
  // Most units of an older shop are sold, and neither the state nor the label of those matters.
  const unsoldRows = JSON.stringify(readItemRows(items, { productId }).filter((row) => !sold[row]));
  return {
    sold,
    barcodes: readFactByItemRow(withItemRow(barcodes), { productId }),
    states: readFactByItemRow(UNUSUAL_STATES_SQL, { unsoldRows }),
    labels: readFactByItemRow(UNPRINTED_SQL, { unsoldRows }),
  };
}

function withItemRow(sql: string): string {
  return `
    SELECT item.rowid AS item_row, found.*
    FROM (${sql}) found
    CROSS JOIN product_items item ON item.id = found.product_item_id`;
}

// The sets travel as JSON: for a whole shop that is several times faster than an object for every row.

/** In the order in which the items are stored. */
function readItemRows(sql: string, parameters: object): number[] {
  const rows = queryValue<string>(`SELECT json_group_array(item_row) FROM (${sql})`, parameters);
  return Array.from(new Uint32Array(JSON.parse(rows ?? '[]')).sort());
}

function readFactByItemRow<Fact>(sql: string, parameters: object): ByItemRow<Fact> {
  const lists = queryValue<string>(
    `SELECT json_array(json_group_array(item_row), json_group_array(fact)) FROM (${sql})`,
    parameters,
  );
  const [rows, facts]: [number[], Fact[]] = JSON.parse(lists ?? '[[], []]');
  const byItemRow: ByItemRow<Fact> = [];
  facts.forEach((fact, index) => (byItemRow[rows[index] ?? 0] = fact));
  return byItemRow;
}

/** The ids and the row numbers name the same items, in the same order. */
export function describeContents(
  ids: string[],
  itemRows: number[],
  sharedBarcode: string | null,
  facts: ItemFacts,
): BatchContents {
  const statuses = itemRows.map((row) => (facts.sold[row] ? 'SOLD' : (facts.states[row] ?? 'AVAILABLE')));
  const labels = itemRows.map((row) => facts.labels[row] ?? 'PRINTED');
  const countOf = (wanted: ItemState) => statuses.reduce((count, status) => count + Number(status === wanted), 0);
  const idsWith = (wanted: ItemState, label: LabelState) =>
    ids.filter((_, index) => statuses[index] === wanted && labels[index] === label);
  const available = ids.filter((_, index) => statuses[index] === 'AVAILABLE');
  const printed = idsWith('AVAILABLE', 'PRINTED');

  return {
    productItemIds: ids,
    productItemBarcodes: itemRows.map((row) => facts.barcodes[row] ?? sharedBarcode ?? ''),
    productItemStatuses: statuses,
    availableProductItemIds: available,
    reprintEligibleProductItemIds: printed.concat(idsWith('DAMAGED', 'PRINTED')),
    printedBulkMoveProductItemIds: printed,
    unprintedBulkMoveProductItemIds: idsWith('AVAILABLE', 'WAITING'),
    receivedQuantity: ids.length,
    availableQuantity: available.length,
    damagedQuantity: countOf('DAMAGED'),
    lostQuantity: countOf('LOST'),
    theftQuantity: countOf('THEFT'),
    soldQuantity: itemRows.reduce((count, row) => count + (facts.sold[row] ? 1 : 0), 0),
  };
}
