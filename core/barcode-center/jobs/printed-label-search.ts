import { barcodeLookupCandidates } from '#common/barcodes/barcode-normalizer';
import { MOST_FOUND_LABELS, type PrintedLabelRow } from '#common/labels/job-records';
import { queryAll, queryValue } from '#core/database/connection';
import { sellingOrderSql, sharedLabelsWaitSql } from '#core/stock/item-labels';
import { availableForInventorySql, sharedBarcodeSql } from '#core/stock/item-rules';
import { initialPrintSql } from '#core/stock/label-rules';
import { JOB_PURCHASE_JOINS, LABELLED_ITEM_COLUMNS } from './job-purchase.ts';

const LINE_NUMBER = 'COALESCE(line.supplier_line_number, line.display_order + 1)';

const PURCHASE_VALUES = ['purchase.purchase_number', 'purchase.id', LINE_NUMBER];
const SKU_VALUES = [
  'product.product_name',
  'product.product_code',
  'sku.sku_code',
  'sku.sku_label',
  'sku.model_name',
  'color.name',
  'size.name',
];

const SKU_DETAIL_JOINS = `
  LEFT JOIN masters color ON color.id = sku.color_id
  LEFT JOIN masters size ON size.id = sku.size_id`;

function matchSql(...values: string[]): string {
  const likes = values.map((value) => `${value} LIKE pattern.value`);
  return `EXISTS (SELECT 1 FROM pattern WHERE ${likes.join(' OR ')})`;
}

// Finding a barcode's first print is the costly part, so each table is first searched by itself for the barcodes
// that can match at all.
const CANDIDATES_SQL = `
  SELECT id FROM barcodes barcode WHERE ${matchSql('barcode.barcode')}
  UNION
  SELECT id FROM barcodes WHERE product_item_id IN (
    SELECT id FROM product_items item WHERE ${matchSql('item.item_code')}
    UNION
    SELECT id FROM product_items WHERE product_sku_id IN (
      SELECT sku.id
      FROM product_skus sku
      JOIN products product ON product.id = sku.product_id ${SKU_DETAIL_JOINS}
      WHERE ${matchSql(...SKU_VALUES)}
    )
  )
  UNION
  SELECT barcode_id FROM barcode_print_jobs WHERE source = 'PURCHASE' AND source_reference IN (
    SELECT purchase.id
    FROM purchases purchase
    LEFT JOIN purchase_items line ON line.purchase_id = purchase.id
    WHERE ${matchSql(...PURCHASE_VALUES)}
  )`;

const MATCHES_SQL = matchSql(...PURCHASE_VALUES, ...SKU_VALUES, 'barcode.barcode', 'item.item_code');

// The newest purchases come first in the answer, so when they fill it, no older label needs looking at.
const OF_RECENT_PURCHASES_SQL = `purchase.purchase_date >= @since AND barcode.id IN (
  SELECT job.barcode_id
  FROM purchases purchase
  CROSS JOIN barcode_print_jobs job ON job.source = 'PURCHASE' AND job.source_reference = purchase.id
  WHERE purchase.purchase_date >= @since
)`;

/** The date since which enough labels were bought to fill an answer, although some of them still wait. */
const RECENT_SINCE_SQL = `
  SELECT purchase.purchase_date
  FROM purchases purchase
  CROSS JOIN barcode_print_jobs job ON job.source = 'PURCHASE' AND job.source_reference = purchase.id
  ORDER BY purchase.purchase_date DESC
  LIMIT 1 OFFSET ${3 * MOST_FOUND_LABELS}`;

const printedLabelsSql = (...conditions: string[]) => `
  WITH pattern AS MATERIALIZED (SELECT value FROM json_each(@patterns))
  SELECT barcode.id, barcode.barcode, barcode.product_item_id, barcode.barcode_type, barcode.is_primary,
         barcode.status, barcode.created_at,
         history.print_job_id AS original_print_job_id, history.printed_at AS last_printed_at,
         history.copies AS original_print_copies,
         job.source AS source_type, job.source_reference AS source_id,
         sku.model_name, color.name AS color_name, size.name AS size_name,
         ${LINE_NUMBER} AS supplier_line_number, ${LABELLED_ITEM_COLUMNS}
  FROM barcodes barcode
  CROSS JOIN print_history history ON history.id = (
    SELECT initial.id
    FROM print_history initial
    JOIN barcode_print_jobs initial_job ON initial_job.id = initial.print_job_id
    WHERE initial.barcode_id = barcode.id AND ${initialPrintSql('initial', 'initial_job')}
    -- A replaced or corrected label does not name the purchase.
    ORDER BY initial_job.source IN ('SHARED_LABEL', 'MANUAL'), initial.printed_at DESC, initial.id DESC
    LIMIT 1
  )
  JOIN barcode_print_jobs job ON job.id = history.print_job_id
  JOIN product_items item ON item.id = barcode.product_item_id
  JOIN products product ON product.id = item.product_id
  JOIN product_skus sku ON sku.id = item.product_sku_id
  ${SKU_DETAIL_JOINS}
  ${JOB_PURCHASE_JOINS}
  WHERE barcode.is_primary = 1 AND ${conditions.join(' AND ')}
  ORDER BY purchase.purchase_date DESC NULLS LAST,
           CASE WHEN purchase.purchase_date IS NULL THEN history.printed_at END DESC,
           COALESCE(purchase.purchase_number, 'Opening Stock'),
           ${LINE_NUMBER} NULLS LAST,
           product.product_name,
           size.display_order NULLS LAST,
           size.name,
           barcode.barcode
  LIMIT ${MOST_FOUND_LABELS}`;

/** Finds barcodes whose first label has been printed. A scanned code is also tried in its stored forms. */
export function searchPrintedLabels(query: unknown): PrintedLabelRow[] {
  if (typeof query !== 'string') {
    throw new Error('Search query must be text.');
  }
  const text = query.trim();
  const terms = new Set([text, ...barcodeLookupCandidates(text)].map((term) => term.trim()).filter(Boolean));
  const patterns = JSON.stringify([...terms].map((term) => `%${term}%`));
  const [matches, isCandidate] = terms.size > 0 ? [MATCHES_SQL, `barcode.id IN (${CANDIDATES_SQL})`] : ['TRUE', 'TRUE'];

  const since = queryValue<number>(RECENT_SINCE_SQL) ?? null;
  const recent = queryAll<PrintedLabelRow>(printedLabelsSql(OF_RECENT_PURCHASES_SQL, matches), { patterns, since });
  return withUnitsOnSale(
    recent.length === MOST_FOUND_LABELS ? recent : queryAll(printedLabelsSql(isCandidate, matches), { patterns }),
  );
}

/** Of the units that share a barcode, a duplicate is to show the price of the one that the till takes next. */
function withUnitsOnSale(rows: PrintedLabelRow[]): PrintedLabelRow[] {
  const onSale = queryAll<{ skuId: string; unitId: string | null }>(
    `WITH listed_sku AS MATERIALIZED (
       SELECT sku.id, ${sharedLabelsWaitSql('sku.id')} AS labels_wait
       FROM json_each(?) listed
       CROSS JOIN product_skus sku ON sku.id = listed.value
       WHERE ${sharedBarcodeSql('sku.id')} IS NOT NULL
     )
     SELECT listed_sku.id AS skuId, (
       SELECT item.id
       FROM product_items item
       WHERE item.product_sku_id = listed_sku.id AND ${availableForInventorySql('item.id')}
       ORDER BY ${sellingOrderSql('item', 'listed_sku.labels_wait')}
       LIMIT 1
     ) AS unitId
     FROM listed_sku`,
    [JSON.stringify([...new Set(rows.map((row) => row.product_sku_id))])],
  );
  const unitOfSku = new Map(onSale.map(({ skuId, unitId }) => [skuId, unitId]));
  return rows.map((row) => ({ ...row, product_item_id: unitOfSku.get(row.product_sku_id) ?? row.product_item_id }));
}
