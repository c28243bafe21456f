// No index serves a search for any part of a text, so the two queries here are shaped to read as little as they can.
import { clamp } from '#common/plain-values';
import { type LookupCandidate, offeredPrice } from '#common/sales/lookup-candidate';
import { queryAll, queryValue } from '#core/database/connection';
import { withNamed } from '#core/repositories/list-search';
import { candidatesOf } from './candidates.ts';

const SHORTEST_SEARCH = 2;
const MOST_RESULTS = 50;
const LEADING_PRODUCTS = 150;
/** Further words hardly narrow a list down. */
const MOST_WORDS = 8;

const mastersNamedSql = (pattern: string) => `(SELECT id FROM masters WHERE is_deleted = 0 AND name LIKE ${pattern})`;
const productMatchesSql = (pattern: string) => `(
  product.product_name LIKE ${pattern}
  OR +product.category_id IN ${mastersNamedSql(pattern)} OR +product.brand_id IN ${mastersNamedSql(pattern)}
)`;
const variantMatchesSql = (pattern: string) => `(
  sku.sku_label LIKE ${pattern}
  OR +sku.color_id IN ${mastersNamedSql(pattern)} OR +sku.size_id IN ${mastersNamedSql(pattern)}
)`;
const SKU_MATCHES_SQL = `(
  sku.sku_code LIKE @pattern OR sku.barcode_value LIKE @pattern OR ${variantMatchesSql('@pattern')}
)`;

/** Tests the SKUs of the first products by name, one after another, and stops at the limit. */
const AMONG_LEADING_PRODUCTS_SQL = `
  SELECT sku.id
  FROM (
    SELECT id, product_name, category_id, brand_id FROM products
    WHERE is_deleted = 0 AND +is_active = 1
    ORDER BY product_name COLLATE NOCASE
    LIMIT ${LEADING_PRODUCTS}
  ) product
  CROSS JOIN product_skus sku ON sku.product_id = product.id
  WHERE sku.is_deleted = 0 AND +sku.is_active = 1 AND (
    ${productMatchesSql('@pattern')} OR ${SKU_MATCHES_SQL} OR EXISTS (
      SELECT 1 FROM product_items item
      CROSS JOIN barcodes ON barcodes.product_item_id = item.id
      WHERE item.product_sku_id = sku.id AND barcodes.barcode LIKE @pattern AND barcodes.status = 'ACTIVE'
    )
  )
  ORDER BY product.product_name COLLATE NOCASE, sku.display_order, sku.sku_label COLLATE NOCASE
  LIMIT @limit`;

/** Reads the products, the SKUs and the index of the barcodes straight through, and joins only what matched. */
const IN_WHOLE_CATALOGUE_SQL = `
  WITH matching_product AS (
    SELECT id FROM products product
    WHERE ${productMatchesSql('@pattern')} AND +is_deleted = 0 AND +is_active = 1
    ORDER BY +product_name COLLATE NOCASE
    LIMIT @limit
  ),
  barcoded_sku AS (
    SELECT item.product_sku_id FROM barcodes
    CROSS JOIN product_items item ON item.id = barcodes.product_item_id
    WHERE barcodes.rowid IN (SELECT rowid FROM barcodes WHERE barcode LIKE @pattern) AND barcodes.status = 'ACTIVE'
  ),
  matching_sku (row_id) AS (
    SELECT rowid FROM product_skus sku WHERE ${SKU_MATCHES_SQL}
    UNION ALL
    SELECT rowid FROM product_skus WHERE product_id IN matching_product
    UNION ALL
    SELECT rowid FROM product_skus WHERE id IN barcoded_sku
  )
  SELECT sku.id
  FROM product_skus sku
  CROSS JOIN products product ON product.id = sku.product_id
  WHERE sku.rowid IN matching_sku AND sku.is_deleted = 0 AND +sku.is_active = 1
    AND product.is_deleted = 0 AND +product.is_active = 1
  ORDER BY product.product_name COLLATE NOCASE, sku.display_order, sku.sku_label COLLATE NOCASE
  LIMIT @limit`;

const skusSql = (condition: string) => `
  SELECT sku.id
  FROM products product
  CROSS JOIN product_skus sku ON sku.product_id = product.id
  WHERE ${condition}
    AND product.is_deleted = 0 AND +product.is_active = 1 AND sku.is_deleted = 0 AND +sku.is_active = 1
  ORDER BY product.product_name COLLATE NOCASE, sku.display_order, sku.sku_label COLLATE NOCASE
  LIMIT @limit`;
const BEGINNING_SQL = skusSql('product.product_name COLLATE NOCASE BETWEEN @search AND @search || char(0x10FFFF)');
const OF_SIZE_SQL = skusSql(`product.product_name LIKE @article AND sku.size_id IN ${mastersNamedSql('@size')}`);

/** No codes: another maker's tag, scanned by mistake, must not add what merely shares some digits with it. */
const wordMatchesSql = (pattern: string) => `(
  ${variantMatchesSql(pattern)}
  OR sku.product_id IN (SELECT id FROM products product WHERE ${productMatchesSql(pattern)})
)`;

/** Most letters stand in nearly every name, so of "polo l" the size L comes first. */
const byWordsSql = (wordCount: number) => `
  SELECT sku.id
  FROM product_skus sku NOT INDEXED
  CROSS JOIN products product ON product.id = sku.product_id
  WHERE sku.is_deleted = 0 AND sku.is_active = 1
    AND ${Array.from({ length: wordCount }, (_, position) => wordMatchesSql(`@word${position}`)).join(' AND ')}
    AND product.is_deleted = 0 AND product.is_active = 1
  ORDER BY
    (sku.size_id IN (SELECT id FROM masters WHERE instr(' ' || @search || ' ', ' ' || lower(name) || ' '))) IS TRUE DESC,
    product.product_name COLLATE NOCASE, sku.display_order, sku.sku_label COLLATE NOCASE
  LIMIT @limit`;

export function searchProducts(text: string, limit: number): LookupCandidate[] {
  const search = text.trim();
  if (search.length < SHORTEST_SEARCH) {
    return [];
  }
  const params = { pattern: `%${search}%`, limit: clamp(Math.trunc(limit), 1, MOST_RESULTS) };
  // A text that matches nearly everything, as "00" does, would be slow to join, but the first products fill its list.
  const leading = queryAll<{ id: string }>(AMONG_LEADING_PRODUCTS_SQL, params);
  const skus = leading.length === params.limit ? leading : queryAll<{ id: string }>(IN_WHOLE_CATALOGUE_SQL, params);
  const found =
    skus.length > 0
      ? withNamed(skus, findNamed(search, params.limit), params.limit)
      : findByWords(search, params.limit);
  const skuIds = found.map((sku) => sku.id);
  return candidatesOf(skuIds, { byName: true }).map((candidate) => ({
    ...candidate,
    sellingPrice: offeredPrice(candidate),
  }));
}

/** What begins as typed, and for "kurti l", which "Kurti Long" holds as it stands, also the kurtis of size L. */
function findNamed(search: string, limit: number): { id: string }[] {
  const beginning = queryAll<{ id: string }>(BEGINNING_SQL, { search, limit });
  const [, article, size] = /^(.+)\s(\S+)$/.exec(search) ?? [];
  // Most last words are no size, and need not read every name again.
  return size && queryValue(`SELECT EXISTS ${mastersNamedSql('?')}`, [size])
    ? withNamed(beginning, queryAll<{ id: string }>(OF_SIZE_SQL, { article: `%${article}%`, size, limit }), limit)
    : beginning;
}

/** For "polo red 38", which no name holds as it stands: in a long list, no single word leads to that variant. */
function findByWords(search: string, limit: number): { id: string }[] {
  const words = search.split(/\s+/).slice(0, MOST_WORDS);
  const patterns = Object.fromEntries(words.map((word, position) => [`word${position}`, `%${word}%`]));
  return words.length > 1
    ? queryAll<{ id: string }>(byWordsSql(words.length), { ...patterns, search: search.toLowerCase(), limit })
    : [];
}
