/*
 * Turns submitted rows into priceable lines and later stores them with their units. draftLine only
 * reads: a manual row is filled from the request, an inventory row from the product tables. Once
 * the lines are priced and the bill row exists, insertLines writes them in order, counts manual
 * names and reserves each unit. The product's name, tax and returnability are copied onto the
 * line, so later changes to the product leave the bill as it was.
 */
import { type LineType, MANUAL_PRODUCT_ID } from '#common/sales/bill';
import type { LineAmounts, PriceableLine } from '#common/sales/bill-pricing';
import type { InventorySubmissionRow, ManualSubmissionRow, SaleSubmissionRow } from '#common/sales/bill-requests';
import { execute, insertRow, queryOne } from '#core/database/connection';
import { randomIdNear } from '#core/repositories/row-id';
import { itemBarcodeSql } from '#core/stock/item-rules';
import { resolvedPosSalePrice } from '../lookup/sale-policy.ts';
import { lineName } from './sellable-check.ts';

/** What a line keeps of its product, as that was at the time of the sale. */
interface SoldProduct extends Pick<PriceableLine, 'taxRate' | 'taxMode'> {
  productId: string;
  skuId: string;
  productName: string;
  variantLabel: string;
  /**
   * That of the line's first unit, also when the line holds several; null on a manual line.
   */
  barcode: string | null;
  isReturnable: number;
}

export interface DraftLine extends SoldProduct, PriceableLine {
  lineType: LineType;
  /**
   * The units sold on this line, one id for each piece. Empty on a manual line, whose quantity
   * comes from the request.
   */
  itemIds: string[];
}

export function draftLine(row: SaleSubmissionRow): DraftLine {
  return row.lineType === 'MANUAL' ? manualLine(row) : inventoryLine(row);
}

/**
 * With no product to look up, one fixed id fills both product columns. A row without tax details
 * counts as 0 percent, inclusive.
 */
function manualLine(row: ManualSubmissionRow): DraftLine {
  return {
    lineType: 'MANUAL',
    productId: MANUAL_PRODUCT_ID,
    skuId: MANUAL_PRODUCT_ID,
    productName: row.manualName.trim(),
    variantLabel: 'Non-inventory',
    barcode: null,
    isReturnable: 1,
    itemIds: [],
    quantity: row.quantity,
    unitPrice: row.unitPrice,
    taxRate: row.taxRate ?? 0,
    taxMode: row.taxMode ?? 'INCLUSIVE',
  };
}

function inventoryLine(row: InventorySubmissionRow): DraftLine {
  // The SKU must belong to the given product and both must be active, or no row comes back and the
  // sale is refused. Name and tax come from here, while the price comes from the request.
  const product = queryOne<SoldProduct>(
    `SELECT product.id AS productId, sku.id AS skuId, product.product_name AS productName,
            sku.sku_label AS variantLabel, sku.gst_rate AS taxRate, product.gst_mode AS taxMode,
            product.is_returnable AS isReturnable,
            (SELECT ${itemBarcodeSql('item')} FROM product_items item WHERE item.id = @firstItemId) AS barcode
     FROM product_skus sku
     JOIN products product ON product.id = sku.product_id
     WHERE sku.id = @skuId AND product.id = @productId
       AND product.is_active = 1 AND product.is_deleted = 0 AND sku.is_active = 1`,
    { skuId: row.skuId, productId: row.productId, firstItemId: row.productItemIds[0] ?? null },
  );
  if (!product) {
    throw new Error(`${lineName(row.skuId)} is inactive or deleted. Make it active again, or remove it from the bill.`);
  }
  // The quantity is counted from the units, so it cannot differ from what is reserved: three ids
  // make a quantity of 3.
  return {
    ...product,
    lineType: 'INVENTORY',
    itemIds: row.productItemIds,
    quantity: row.productItemIds.length,
    unitPrice: resolvedPosSalePrice(row.unitPrice),
  };
}

export function insertLines(billId: string, lines: (DraftLine & LineAmounts)[], now: number): void {
  for (const [index, line] of lines.entries()) {
    const lineId = randomIdNear(billId);
    const isManual = line.lineType === 'MANUAL';
    insertRow('sales_invoice_items', {
      id: lineId,
      invoice_id: billId,
      line_number: index + 1,
      line_type: line.lineType,
      product_id: line.productId,
      product_sku_id: line.skuId,
      manual_item_id: isManual ? lineId : null,
      product_name: line.productName,
      variant_label: line.variantLabel,
      barcode: line.barcode,
      quantity: line.quantity,
      unit_price: line.unitPrice,
      tax_rate: line.taxRate,
      tax_mode: line.taxMode,
      line_gross: line.gross,
      line_discount: line.discount,
      line_tax: line.tax,
      line_total: line.total,
      is_returnable_at_sale: line.isReturnable,
      created_at: now,
    });
    // On a manual line this same id is also stored as manual_item_id.
    if (isManual) {
      countManualName(lineId, line.productName, now);
    }
    for (const itemId of line.itemIds) {
      reserveItem(billId, lineId, itemId, now);
    }
  }
}

/** The till suggests the names that are used most. */
function countManualName(id: string, name: string, now: number): void {
  // The id is used only for a new row. A row that conflicts keeps its own id and has use_count
  // raised, so a name used twice stands at 2.
  execute(
    `INSERT INTO manual_pos_items (id, name, use_count, last_used_at, created_at, updated_at)
     VALUES (@id, @name, 1, @now, @now, @now)
     ON CONFLICT DO UPDATE SET use_count = use_count + 1, last_used_at = @now, updated_at = @now`,
    { id, name, now },
  );
}

/**
 * Ties the unit to its line and holds it for the bill. Cancelling an unpaid bill undoes both:
 * releaseUnits deletes the link and sets the ACTIVE reservation to RELEASED.
 */
function reserveItem(billId: string, lineId: string, itemId: string, now: number): void {
  insertRow('sales_invoice_product_items', { invoice_item_id: lineId, product_item_id: itemId });
  insertRow('sales_stock_reservations', {
    id: randomIdNear(billId),
    invoice_id: billId,
    invoice_item_id: lineId,
    product_item_id: itemId,
    status: 'ACTIVE',
    reserved_at: now,
    updated_at: now,
    version: 1,
  });
}
