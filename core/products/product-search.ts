import { namedIn } from '#common/catalogue/name-words';
import type { Product, ProductSearchInput } from '#common/catalogue/product';
import { queryAll } from '#core/database/connection';
import { flag } from '#core/repositories/field-rules';
import { containsPattern, listLimit } from '#core/repositories/list-search';
import { toProduct, type ProductRow } from './product-row.ts';
import { readSkus } from './sku-reads.ts';

export function searchProducts(input: ProductSearchInput): Product[] {
  // No index can serve "contains", and walking one anyway is four times slower than reading the SKUs in stored order.
  const rows = queryAll<ProductRow>(
    `WITH named_master AS MATERIALIZED (SELECT id FROM masters WHERE is_deleted = 0 AND name LIKE @pattern)
     SELECT *
       FROM products
      WHERE is_deleted = 0
        AND (@includeInactive OR is_active = 1)
        AND (@categoryId IS NULL OR category_id = @categoryId)
        AND (@brandId IS NULL OR brand_id = @brandId)
        AND (@productType IS NULL OR product_type = @productType)
        AND (@namedIds IS NULL OR id IN (SELECT value FROM json_each(@namedIds)))
        AND (@pattern IS NULL
             OR product_name LIKE @pattern
             OR product_code LIKE @pattern
             OR hsn_code LIKE @pattern
             OR @byClass AND (category_id IN named_master OR brand_id IN named_master)
             OR id IN (SELECT product_id
                         FROM product_skus NOT INDEXED
                        WHERE is_deleted = 0
                          AND (sku_code LIKE @pattern OR sku_label LIKE @pattern OR barcode_value LIKE @pattern)))
      ORDER BY product_name COLLATE NOCASE
      LIMIT @limit`,
    {
      includeInactive: flag(input.includeInactive),
      categoryId: input.categoryId || null,
      brandId: input.brandId || null,
      productType: input.productType || null,
      namedIds: Array.isArray(input.namedIn) ? JSON.stringify(idsNamedIn(input.namedIn.map(String))) : null,
      pattern: containsPattern(input.query),
      byClass: flag(input.byClass),
      limit: listLimit(input.limit),
    },
  );
  const skus = Map.groupBy(readSkus(rows.map((row) => row.id)), (sku) => sku.productId);
  return rows.map((row) => toProduct(row, skus.get(row.id) ?? []));
}

function idsNamedIn(texts: string[]): string[] {
  const isNamed = namedIn(texts);
  return queryAll<{ id: string; name: string }>('SELECT id, product_name AS name FROM products WHERE is_deleted = 0')
    .filter(({ name }) => isNamed(name))
    .map(({ id }) => id);
}
