// Some scanners drop or add leading zeros. A code that is found under no exact form may still be meant.
import { numericKeys } from '#common/barcodes/barcode-normalizer';
import { queryAll } from '#core/database/connection';

/** Well beyond the 12 digits that the shop issues and the 14 of the longest retail code. */
const LONGEST_STORED_CODE = 20;

/** The one stored code that differs from a scanned value only in leading zeros. Between several we do not choose. */
export function uniqueNumericAlias(scannedValues: string[]): string | null {
  const keys = numericKeys(scannedValues);
  if (keys.length === 0) {
    return null;
  }
  const [match, ...others] = queryAll<{ code: string }>(
    `WITH matching_sku AS (
       SELECT sku.barcode_value AS code, product.barcode_mode
       FROM json_each(@paddedForms) form
       CROSS JOIN product_skus sku ON sku.barcode_value = form.value COLLATE NOCASE
       CROSS JOIN products product ON product.id = sku.product_id
       WHERE sku.is_deleted = 0
     )
     SELECT code FROM matching_sku
     UNION ALL
     SELECT barcode
     FROM barcodes
     CROSS JOIN product_items item ON item.id = barcodes.product_item_id
     WHERE ltrim(barcode, '0') IN (SELECT value FROM json_each(@keys))
       AND +barcodes.status = 'ACTIVE'
       AND barcode NOT IN (SELECT code FROM matching_sku WHERE barcode_mode = 'PER_SKU')
     UNION ALL
     SELECT scan_code
     FROM shared_barcode_pools
     WHERE scan_code IN (SELECT value FROM json_each(@paddedForms)) AND +active = 1`,
    { keys: JSON.stringify(keys), paddedForms: JSON.stringify(keys.flatMap(zeroPaddedForms)) },
  );
  return match && others.length === 0 ? match.code : null;
}

/** Every form in which a code with this key may be stored, for a search by an index of the codes themselves. */
export function zeroPaddedForms(key: string): string[] {
  const mostZeros = Math.max(0, LONGEST_STORED_CODE - key.length);
  return Array.from({ length: mostZeros + 1 }, (_, zeros) => '0'.repeat(zeros) + key).filter(Boolean);
}
