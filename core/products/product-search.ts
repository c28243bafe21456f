import { namedIn } from '#common/catalogue/name-words';
import type { Product, ProductSearchInput } from '#common/catalogue/product';
import { trimmedText } from '#common/plain-values';
import { queryAll } from '#core/database/connection';
import { flag } from '#core/repositories/field-rules';
import { listLimit, withNamed } from '#core/repositories/list-search';
import { toProduct, type ProductRow } from './product-row.ts';
import { readSkus } from './sku-reads.ts';

/** Further words hardly narrow a list down. */
const MOST_WORDS = 8;

// No index can serve "contains", and walking one anyway is four times slower than reading the SKUs in stored order.
const matchesSql = (pattern: string) => `(
  product_name LIKE ${pattern}
  OR product_code LIKE ${pattern}
  OR hsn_code LIKE ${pattern}
  OR id IN (SELECT product_id
              FROM product_skus NOT INDEXED
             WHERE is_deleted = 0
               AND (sku_code LIKE ${pattern} OR sku_label LIKE ${pattern} OR barcode_value LIKE ${pattern}))
  OR @byClass AND (
    is_active = 0 AND 'inactive' LIKE ${pattern}
    OR category_id IN (SELECT id FROM masters WHERE is_deleted = 0 AND name LIKE ${pattern})
    OR brand_id IN (SELECT id FROM masters WHERE is_deleted = 0 AND name LIKE ${pattern})
    OR id IN (SELECT line.product_id
                FROM purchases purchase
                CROSS JOIN purchase_items line ON line.purchase_id = purchase.id
               WHERE purchase.supplier_name LIKE ${pattern})))`;

const FILTERS_SQL = `is_deleted = 0
  AND (@includeInactive OR is_active = 1)
  AND (@categoryId IS NULL OR category_id = @categoryId)
  AND (@brandId IS NULL OR brand_id = @brandId)
  AND (@productType IS NULL OR product_type = @productType)
  AND (@namedIds IS NULL OR id IN (SELECT value FROM json_each(@namedIds)))`;

export function searchProducts(input: ProductSearchInput): Product[] {
  const text = trimmedText(input.query);
  const words = (input.byClass ? text.split(/\s+/) : [text]).filter(Boolean).slice(0, MOST_WORDS);
  const limit = listLimit(input.limit);
  const params = {
    includeInactive: flag(input.includeInactive),
    categoryId: input.categoryId || null,
    brandId: input.brandId || null,
    productType: input.productType || null,
    namedIds: Array.isArray(input.namedIn) ? JSON.stringify(idsNamedIn(input.namedIn.map(String))) : null,
    byClass: flag(input.byClass),
    ...Object.fromEntries(words.map((word, position) => [`word${position}`, `%${word}%`])),
    text,
    limit,
  };
  const found = queryAll<ProductRow>(
    `SELECT * FROM products
      WHERE ${[FILTERS_SQL, ...words.map((_word, position) => matchesSql(`@word${position}`))].join(' AND ')}
      ORDER BY product_name COLLATE NOCASE
      LIMIT @limit`,
    params,
  );
  const named = queryAll<ProductRow>(
    `SELECT * FROM products
      WHERE @text <> '' AND product_name COLLATE NOCASE BETWEEN @text AND @text || char(0x10FFFF) AND ${FILTERS_SQL}
      ORDER BY product_name COLLATE NOCASE
      LIMIT @limit`,
    params,
  );
  const rows = withNamed(found, named, limit);
  const skus = Map.groupBy(readSkus(rows.map((row) => row.id)), (sku) => sku.productId);
  return rows.map((row) => toProduct(row, skus.get(row.id) ?? []));
}

function idsNamedIn(texts: string[]): string[] {
  const isNamed = namedIn(texts);
  return queryAll<{ id: string; name: string }>('SELECT id, product_name AS name FROM products WHERE is_deleted = 0')
    .filter(({ name }) => isNamed(name))
    .map(({ id }) => id);
}
