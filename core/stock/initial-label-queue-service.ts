import { randomUUID } from 'node:crypto';
import { CORRECTION_REASON, type LabelJobSource } from '#common/labels/job-records';
import { isCount } from '#common/plain-values';
import { execute } from '#core/database/connection';
import { IdentityService } from '#core/identity/identity-service';
import { singleInstance } from '#core/platform/single-instance';
import { randomIdNear } from '#core/repositories/row-id';
import { type BarcodeConfig, barcodeConfigForSku, claimSharedBarcode, issueItemBarcode } from './item-barcodes.ts';
import { newLabelJobCode } from './label-rules.ts';

interface ReceivedStock extends Partial<BarcodeConfig> {
  productId: string;
  productSkuId: string;
  quantity: number;
  purchasePrice: number;
  sellingPrice: number;
  source: 'PURCHASE' | 'OPENING_STOCK';
  sourceId: string;
  sourceLineId?: string | null;
}

interface NewItem {
  productItemId: string;
  productSkuId: string;
  createdAt: number;
}

interface JobOrigin {
  source: LabelJobSource;
  sourceId: string | null;
  reason?: string;
}

/** Every unit gets rows of its own, so a barcode scanned into a quantity field would stall the core. */
const MOST_ITEMS_AT_ONCE = 100_000;

/** Turns received stock into physical items, each with its barcode and its first label waiting to be printed. */
export class InitialLabelQueueService {
  static getInstance(): InitialLabelQueueService {
    return singleInstance(InitialLabelQueueService);
  }

  /** Runs in the caller's transaction, which also writes the ledger. Answers the number of items created. */
  createForStock(stock: ReceivedStock): number {
    if (!isCount(stock.quantity)) {
      throw new Error('Physical item quantity must be a positive whole number.');
    }
    if (stock.quantity > MOST_ITEMS_AT_ONCE) {
      throw new Error('At most 100,000 physical items can be received at once.');
    }
    const createdAt = Date.now();
    const firstItem = insertItem(randomUUID(), stock, createdAt);
    const otherItems = Array.from({ length: stock.quantity - 1 }, () =>
      insertItem(randomIdNear(firstItem.productItemId), stock, createdAt),
    );

    if (stock.barcodeMode === 'PER_SKU') {
      queueFirstLabels(stock, firstItem, claimSharedBarcode(stock.skuBarcode, firstItem), stock.quantity);
    } else {
      for (const item of [firstItem, ...otherItems]) {
        queueFirstLabels(stock, item, issueItemBarcode(item), 1);
      }
    }
    return stock.quantity;
  }
}

/** For a unit that has just joined a SKU with a shared barcode. To that barcode its label is a first one. */
export function queueLabelOfMovedItem(productItemId: string, productSkuId: string): void {
  const item = { productItemId, productSkuId, createdAt: Date.now() };
  const barcodeId = claimSharedBarcode(barcodeConfigForSku(productSkuId).skuBarcode, item);
  queueFirstLabels({ source: 'MANUAL', sourceId: null, reason: CORRECTION_REASON }, item, barcodeId, 1);
}

function insertItem(productItemId: string, stock: ReceivedStock, createdAt: number): NewItem {
  execute(
    `INSERT INTO product_items (
       id, product_id, product_sku_id, item_code, source_type, source_id, source_line_id,
       purchase_price_snapshot, selling_price_snapshot, created_at
     ) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
    [
      productItemId,
      stock.productId,
      stock.productSkuId,
      IdentityService.getInstance().generate('PRODUCT_ITEM').formattedValue,
      stock.source,
      stock.sourceId,
      stock.sourceLineId ?? null,
      stock.purchasePrice,
      stock.sellingPrice,
      createdAt,
    ],
  );
  return { productItemId, productSkuId: stock.productSkuId, createdAt };
}

/** Template and printer are bound when printing starts, so receiving stock needs neither. */
function queueFirstLabels(origin: JobOrigin, item: NewItem, barcodeId: string, copies: number): void {
  execute(
    `INSERT INTO barcode_print_jobs (
       id, job_code, barcode_id, product_item_id, template_id, printer_id,
       requested_copies, printed_copies, remaining_copies, status, requested_at, source, source_reference, reprint_reason
     ) VALUES (
       @id, @jobCode, @barcodeId, @productItemId, 'UNRESOLVED', 'UNRESOLVED',
       @copies, 0, @copies, 'PENDING', @requestedAt, @source, @sourceId, @reason
     )`,
    {
      id: randomIdNear(item.productItemId),
      jobCode: newLabelJobCode(item.createdAt),
      barcodeId,
      productItemId: item.productItemId,
      copies,
      requestedAt: item.createdAt,
      source: origin.source,
      sourceId: origin.sourceId,
      reason: origin.reason ?? null,
    },
  );
}
