/*
 * Finds the sale that returned goods came from, starting from whatever was scanned or typed. The
 * value is tried as a bill number first, then as a barcode exactly as stored, and last as a number
 * whose leading zeros may differ. A single match is answered with the full assessment of its bill
 * and the scanned goods marked in it. Several matches become a list to choose from, each with its
 * own verdict from the same assessment.
 */
import { barcodeLookupCandidates, numericKeys } from '#common/barcodes/barcode-normalizer';
import {
  type ExchangeSaleCandidate,
  type ExchangeSaleLookup,
  MOST_EXCHANGE_CANDIDATES,
  type ScannedGoods,
} from '#common/sales/exchange';
import { ALREADY_RETURNED, isAlreadyReturned, NEVER_SOLD, withScannedGoods } from '#common/sales/scanned-return';
import { queryAll } from '#core/database/connection';
import { saleRow } from '#core/sale-records/bill-records';
import { returnedByExchangeSql, sharedBarcodeSql } from '#core/stock/item-rules';
import { zeroPaddedForms } from '#core/stock/numeric-alias';
import { findScannedBill } from '../bills/scanned-bill.ts';
import { POOL_UNITS_SQL } from '../lookup/pool-units.ts';
import { describeSale } from './exchange-eligibility.ts';

type SaleMatch = Omit<ExchangeSaleCandidate, 'eligible' | 'reason'>;
/**
 * The query returns the scanned line and unit as flat columns, which are nested under "scanned"
 * afterwards.
 */
type SaleMatchRow = Omit<SaleMatch, 'scanned'> & ScannedGoods;

/** Finds the sale of returned goods by its bill number or by the barcode of a unit that it sold. */
export function lookupSale(value: string): ExchangeSaleLookup {
  if (!value) {
    throw new Error('Scan or enter an original bill or sold-item barcode.');
  }
  // A value that fits both a bill and a barcode is taken as the bill.
  const bill = findScannedBill(value);
  if (bill) {
    return describeSale(bill);
  }
  const matches = salesOfBarcode(value);
  const [first] = matches;
  if (!first) {
    throw new Error(NEVER_SOLD);
  }
  return matches.length === 1
    ? withScannedGoods(describeSale(saleRow(first.saleId)), first.scanned)
    : matches.map(toCandidate);
}

function salesOfBarcode(value: string): SaleMatch[] {
  const barcodes = barcodeLookupCandidates(value);
  const matches = saleRowsForBarcodes(barcodes);
  if (matches.length > 0) {
    return matches;
  }
  const aliases = storedCodesWithKeys(numericKeys(barcodes));
  // The looser search counts only if it leads to one stored code. If the key 123 finds both 0123
  // and 00123, nobody can tell which was meant, and the search gives no sale.
  return aliases.length === 1 ? saleRowsForBarcodes(aliases) : [];
}

function saleRowsForBarcodes(barcodes: string[]): SaleMatch[] {
  // Collects lines by three ways: the barcode on the line, the barcode of a sold unit, and a pool
  // code. The unit stays null where the code does not point to one particular unit. Lines of one
  // bill with equal totals merge, so two at 500 give one row, while 500 and 300 give two. MAX
  // prefers a known unit over null, and SQLite then takes the line id from that same row. The
  // CROSS JOINs fix the join order, starting from the few scanned codes.
  const rows = queryAll<SaleMatchRow>(
    `WITH matching_line (id, unit_id) AS (
       -- The lines are indexed by their barcode without its leading zeros.
       SELECT line.id, NULL
       FROM json_each(@barcodes) scanned
       CROSS JOIN sales_invoice_items line
         ON ltrim(line.barcode, '0') = ltrim(scanned.value, '0') AND line.barcode = scanned.value
       UNION
       SELECT link.invoice_item_id, IIF(barcodes.barcode = ${sharedBarcodeSql('item.product_sku_id')}, NULL, item.id)
       FROM json_each(@barcodes) scanned
       CROSS JOIN barcodes ON barcodes.barcode = scanned.value
       CROSS JOIN sales_invoice_product_items link ON link.product_item_id = barcodes.product_item_id
       CROSS JOIN product_items item ON item.id = link.product_item_id
       UNION
       -- Any unit of its batch that is still out will do for a replacement label.
       SELECT link.invoice_item_id, IIF(${returnedByExchangeSql('link')}, NULL, link.product_item_id)
       FROM (SELECT item.id ${POOL_UNITS_SQL} AND pool.scan_code IN (SELECT value FROM json_each(@barcodes))) unit
       CROSS JOIN sales_invoice_product_items link ON link.product_item_id = unit.id
     )
     SELECT bill.id AS saleId, bill.invoice_number AS invoiceNumber, bill.completed_at AS completedAt,
            line.line_total AS lineValue, line.id AS saleItemId, MAX(matching_line.unit_id) AS productItemId
     FROM matching_line
     CROSS JOIN sales_invoice_items line ON line.id = matching_line.id
     CROSS JOIN sales_invoices bill ON bill.id = line.invoice_id
     GROUP BY bill.id, line.line_total
     ORDER BY bill.completed_at DESC, bill.invoice_number DESC
     LIMIT ${MOST_EXCHANGE_CANDIDATES}`,
    { barcodes: JSON.stringify(barcodes) },
  );
  return rows.map(({ saleItemId, productItemId, ...match }) => ({ ...match, scanned: { saleItemId, productItemId } }));
}

/**
 * UNION drops duplicates, so a code found both on a bill line and among the barcodes counts once.
 * The caller depends on that when it asks for exactly one code. Pool codes are compared as stored,
 * hence the list of zero-padded forms for them.
 */
function storedCodesWithKeys(keys: string[]): string[] {
  const rows = queryAll<{ barcode: string }>(
    `SELECT barcode FROM sales_invoice_items WHERE ltrim(barcode, '0') IN (SELECT value FROM json_each(@keys))
     UNION
     SELECT barcode FROM barcodes WHERE ltrim(barcode, '0') IN (SELECT value FROM json_each(@keys))
     UNION
     SELECT scan_code FROM shared_barcode_pools WHERE scan_code IN (SELECT value FROM json_each(@paddedForms))`,
    { keys: JSON.stringify(keys), paddedForms: JSON.stringify(keys.flatMap(zeroPaddedForms)) },
  );
  return rows.map((row) => row.barcode);
}

function toCandidate(match: SaleMatch): ExchangeSaleCandidate {
  const { items } = describeSale(saleRow(match.saleId));
  // This comes first because another line of the bill may still be eligible, which would make the
  // bill look open for goods that are already back.
  if (isAlreadyReturned(items, match.scanned)) {
    return { ...match, eligible: false, reason: ALREADY_RETURNED };
  }
  const eligible = items.some((line) => line.eligible);
  // One eligible line is enough to offer the bill. Otherwise the first line's reason speaks for
  // the bill, and the general text serves a bill without lines.
  return { ...match, eligible, reason: eligible ? null : (items[0]?.reason ?? 'This sale is not exchangeable.') };
}
