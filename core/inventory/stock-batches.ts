/*
 * Groups product items into batches that share a SKU, a source and both prices, and gives each
 * batch its contents and profit. One query makes a row per batch, with the item ids and row
 * numbers packed as text. The generator unpacks them, lets describeContents sort the items by
 * means of facts that were read once beforehand, and hands row and contents to toStockBatch. The
 * same scope steers the facts and the rows: one product, or with null the whole shop.
 */
import { calculateInventoryProfit, type InventoryProfit } from '#common/inventory/inventory-profit';
import type { StockBatch } from '#common/inventory/stock-records';
import { optionalText } from '#common/plain-values';
import { queryEach } from '#core/database/connection';
import { sharedBarcodeOfSql } from '#core/stock/item-rules';
import { type BatchContents, describeContents, readItemFacts } from './batch-items.ts';
import { ITEM_COST_SQL, ITEM_PRICE_SQL } from './inventory-item.ts';
import { sourceLabel } from './source-label.ts';

/**
 * The fields worked out after the query, so BatchRow leaves them out of what a row must hold. A
 * field added to StockBatch and not named here is expected as a column of the SELECT, under the
 * same alias.
 */
type Derived = keyof BatchContents | keyof InventoryProfit | 'sourceLabel' | 'sharedBarcodes' | 'sharesBarcode';

interface BatchRow extends Omit<StockBatch, Derived> {
  /** Joined with commas, as are the scan codes. */
  productItemIds: string;
  /**
   * Null when no active pool matches the batch in product, SKU, source and both prices, since
   * GROUP_CONCAT over no rows is NULL. toStockBatch turns that into an empty list.
   */
  sharedBarcodes: string | null;
  /** The items' row numbers, as JSON. */
  itemRows: string;
  /**
   * Only whether it is null reaches the finished batch directly, as sharesBarcode. The text itself
   * goes to describeContents.
   */
  skuBarcode: string | null;
}

/** Every item ever received, of one product or of the whole shop, grouped by SKU, source and prices. */
export function readStockBatches(productId?: string | null): StockBatch[] {
  // Holds the whole result in memory. A caller that can work through one batch at a time may take
  // the generator instead.
  return [...eachStockBatch(productId)];
}

/**
 * Being a generator, it runs no query until the first batch is asked for, and a caller that stops
 * early spares the work of describing the rest.
 */
export function* eachStockBatch(productId?: string | null): Generator<StockBatch> {
  const scope = optionalText(productId);
  // Read once before the loop and passed to every batch, so the number of queries does not grow
  // with the number of batches.
  const facts = readItemFacts(scope);
  for (const row of readBatchRows(scope)) {
    // Both lists are gathered from the same rows of a group: ids "a,b" with row numbers "[7,9]"
    // make two lists of two. The split relies on ids that contain no comma.
    const ids = row.productItemIds.split(',');
    yield toStockBatch(row, describeContents(ids, JSON.parse(row.itemRows), row.skuBarcode, facts));
  }
}

/** Grouped by the SKU's row number first: the items are stored nearly in that order, so they sort and join quickly. */
function readBatchRows(productId: string | null): Iterable<BatchRow> {
  // Two units of one SKU and purchase that cost 80 and 85 fall into two batches, as cost and price
  // are part of the grouping. The booking time is looked up once per source, not per batch. Pool
  // prices are compared with IS, because = would never match a price that is null on both sides. A
  // deleted supplier, or one with an empty name, gives way to the name kept on the purchase. The
  // comparison with OPENING_STOCK yields 0 for opening stock, which therefore sorts before the
  // other sources of products with the same name.
  return queryEach<BatchRow>(
    `WITH batch AS MATERIALIZED (
       SELECT item.product_id, sku.rowid AS sku_row, item.source_type, item.source_id,
              ${ITEM_COST_SQL} AS cost, ${ITEM_PRICE_SQL} AS price,
              MIN(item.source_line_id) AS source_line_id, MIN(item.created_at) AS received_at,
              GROUP_CONCAT(item.id) AS item_ids, json_group_array(item.rowid) AS item_rows
       FROM product_items item ${productId === null ? 'NOT INDEXED' : ''}
       JOIN product_skus sku ON sku.id = item.product_sku_id
       WHERE ${productId === null ? 'TRUE' : 'item.product_id = @productId'}
       GROUP BY sku.rowid, item.product_id, item.source_type, item.source_id, cost, price
     ),
     source AS MATERIALIZED (
       SELECT source_type, source_id,
              (SELECT MIN(movement.occurred_at)
               FROM inventory_stock_movements movement
               WHERE movement.source_type = batch.source_type AND movement.source_id = batch.source_id) AS booked_at
       FROM batch
       GROUP BY source_type, source_id
     )
     SELECT product.id AS productId, product.product_name AS productName, product.product_code AS productCode,
            sku.id AS productSkuId, sku.sku_label AS skuLabel, sku.sku_code AS skuCode,
            category.name AS categoryName, brand.name AS brandName, sku.model_name AS modelName,
            color.name AS colorName, size.name AS sizeName, size.display_order AS sizeDisplayOrder,
            batch.source_type AS sourceType, batch.source_id AS sourceId, batch.source_line_id AS sourceLineId,
            purchase.purchase_number AS purchaseNumber, purchase.supplier_id AS supplierId,
            COALESCE(NULLIF(supplier.supplier_name, ''), purchase.supplier_name) AS supplierName,
            COALESCE(purchase.purchase_date, source.booked_at, batch.received_at) AS sourceDate,
            IIF(batch.source_type IN ('PURCHASE', 'OPENING_STOCK'),
                COALESCE(source.booked_at, purchase.created_at, batch.received_at),
                batch.received_at) AS sourceTimestamp,
            batch.cost AS purchaseCost, batch.price AS sellingPrice, batch.item_ids AS productItemIds,
            batch.item_rows AS itemRows, ${sharedBarcodeOfSql('sku', 'product')} AS skuBarcode,
            (SELECT GROUP_CONCAT(pool.scan_code)
             FROM shared_barcode_pools pool
             WHERE pool.active = 1 AND pool.product_id = batch.product_id AND pool.product_sku_id = sku.id
               AND pool.source_type = batch.source_type AND pool.source_id = batch.source_id
               AND pool.purchase_price_snapshot IS batch.cost AND pool.selling_price_snapshot IS batch.price
            ) AS sharedBarcodes
     FROM batch
     JOIN source ON source.source_type = batch.source_type AND source.source_id = batch.source_id
     JOIN products product ON product.id = batch.product_id
     JOIN product_skus sku ON sku.rowid = batch.sku_row
     LEFT JOIN masters category ON category.id = product.category_id
     LEFT JOIN masters brand ON brand.id = product.brand_id
     LEFT JOIN masters color ON color.id = sku.color_id
     LEFT JOIN masters size ON size.id = sku.size_id
     LEFT JOIN purchases purchase ON batch.source_type = 'PURCHASE' AND purchase.id = batch.source_id
     LEFT JOIN suppliers supplier ON supplier.id = purchase.supplier_id AND supplier.is_deleted = 0
     ORDER BY product.product_name COLLATE NOCASE, batch.source_type <> 'OPENING_STOCK', purchase.purchase_date,
              sku.display_order, batch.received_at`,
    { productId },
  );
}

/** Written out: a spread makes a record this wide a hash table, which is slow to build, to send and to collect. */
function toStockBatch(row: BatchRow, contents: BatchContents): StockBatch {
  // Reckoned on the available units alone, so sold, damaged or lost ones add nothing to the
  // potential profit. Three available units with cost 0 and price 20 give 60.
  const profit = calculateInventoryProfit(row.purchaseCost, row.sellingPrice, contents.availableQuantity);
  // The compiler notices a field forgotten here, but not a column forgotten in the SQL, which is
  // plain text to it. A new column needs both.
  return {
    productId: row.productId,
    productName: row.productName,
    productCode: row.productCode,
    productSkuId: row.productSkuId,
    skuLabel: row.skuLabel,
    skuCode: row.skuCode,
    categoryName: row.categoryName,
    brandName: row.brandName,
    modelName: row.modelName,
    colorName: row.colorName,
    sizeName: row.sizeName,
    sizeDisplayOrder: row.sizeDisplayOrder,
    sourceType: row.sourceType,
    sourceId: row.sourceId,
    sourceLineId: row.sourceLineId,
    purchaseNumber: row.purchaseNumber,
    supplierId: row.supplierId,
    supplierName: row.supplierName,
    sourceDate: row.sourceDate,
    sourceTimestamp: row.sourceTimestamp,
    purchaseCost: row.purchaseCost,
    sellingPrice: row.sellingPrice,
    sourceLabel: sourceLabel(row.sourceType, row.purchaseNumber),
    sharedBarcodes: row.sharedBarcodes?.split(',') ?? [],
    productItemIds: contents.productItemIds,
    productItemBarcodes: contents.productItemBarcodes,
    sharesBarcode: row.skuBarcode !== null,
    productItemStatuses: contents.productItemStatuses,
    availableProductItemIds: contents.availableProductItemIds,
    reprintEligibleProductItemIds: contents.reprintEligibleProductItemIds,
    printedBulkMoveProductItemIds: contents.printedBulkMoveProductItemIds,
    unprintedBulkMoveProductItemIds: contents.unprintedBulkMoveProductItemIds,
    receivedQuantity: contents.receivedQuantity,
    availableQuantity: contents.availableQuantity,
    damagedQuantity: contents.damagedQuantity,
    lostQuantity: contents.lostQuantity,
    theftQuantity: contents.theftQuantity,
    soldQuantity: contents.soldQuantity,
    profitPerUnit: profit.profitPerUnit,
    marginPercent: profit.marginPercent,
    potentialProfit: profit.potentialProfit,
  };
}
