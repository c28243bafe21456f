import { isValidUpcA } from '#common/barcodes/check-digit';
import { queryValue } from '#core/database/connection';
import { IdentityService } from '#core/identity/identity-service';

const BARCODE_DIGITS = 12;
const MAXIMUM_ATTEMPTS = 100;

/**
 * Issues the next free 12-digit value. Item barcodes, SKU barcodes and the scan codes of replacement labels all come
 * from here, so that a scan can mean only one thing. Call it in the transaction that stores the value.
 */
export function allocateBarcode(): string {
  for (let attempt = 0; attempt < MAXIMUM_ATTEMPTS; attempt += 1) {
    const value = nextUnambiguousValue();
    if (!isBarcodeInUse(value)) {
      return value;
    }
  }
  throw new Error('Unable to allocate a unique numeric ProductItem barcode.');
}

/** A value that passes the UPC-A test is passed over: its scan would be tried as an older barcode first. */
function nextUnambiguousValue(): string {
  const { sequenceNumber } = IdentityService.getInstance().generate('BARCODE');
  const value = String(sequenceNumber).padStart(BARCODE_DIGITS, '0');
  if (value.length > BARCODE_DIGITS) {
    throw new Error('The 12-digit ProductItem barcode sequence is exhausted.');
  }
  return isValidUpcA(value) ? nextUnambiguousValue() : value;
}

export function isBarcodeInUse(value: string): boolean {
  // The conditions on the SKU repeat those of its partial index, or SQLite would read the whole table.
  const inUse = queryValue<number>(
    `SELECT EXISTS (SELECT 1 FROM barcodes WHERE barcode = @value)
         OR EXISTS (SELECT 1 FROM shared_barcode_pools WHERE scan_code = @value)
         OR EXISTS (SELECT 1 FROM product_skus
                    WHERE barcode_value = @value AND barcode_value <> '' AND is_deleted = 0)`,
    { value },
  );
  return inUse === 1;
}
