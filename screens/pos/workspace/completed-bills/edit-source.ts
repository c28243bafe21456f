import type { SaleDetails, SaleDetailsLine } from '#common/sales/sale-details';
import { paymentBreakdown } from '../../history/sale-texts';
import { type CartLine, type EditSource, MANUAL_VARIANT, newId, timestamp } from '../bills/bill-session';
import { priced, withItems } from '../bills/cart-lines';

/** A completed sale as the contents of an open bill. */
export function editSourceOf({ sale, items, payment }: SaleDetails): EditSource {
  return {
    saleId: sale.id,
    invoiceNumber: sale.invoice_number,
    items: items.flatMap(editLines),
    payment: payment && {
      breakdown: paymentBreakdown(payment),
      amount: payment.amount,
      mode: payment.payment_mode,
    },
    discountType: sale.discount_type,
    discountValue: sale.discount_value,
    returnCashAmount: sale.cash_return_amount,
  };
}

/** Units with barcodes of their own get a line each, so that the garment which comes back can be taken off. */
function editLines(saleLine: SaleDetailsLine): CartLine[] {
  const line = editLine(saleLine);
  const barcodes = saleLine.barcodes.split(' · ');
  const haveTheirOwn = new Set(barcodes).size === line.productItemIds.length;
  return haveTheirOwn
    ? line.productItemIds.map((itemId, position) => {
        return { ...withItems(line, [itemId]), id: `edit-${itemId}-${newId()}`, barcode: barcodes[position] ?? '' };
      })
    : [line];
}

function editLine(line: SaleDetailsLine): CartLine {
  const isManual = line.line_type === 'MANUAL';
  const isDamaged = line.original_stock_status === 'DAMAGED';
  const skuId = isManual ? null : line.product_sku_id;
  return priced({
    id: `edit-${line.id}-${newId()}`,
    lineType: isManual ? 'MANUAL' : 'INVENTORY',
    productId: isManual ? null : line.product_id,
    skuId,
    productItemIds: isManual ? [] : line.product_item_ids.split('|').filter(Boolean),
    barcode: line.barcode ?? line.barcodes,
    sku: skuId,
    productName: line.product_name || 'Item',
    variant: isManual ? MANUAL_VARIANT : line.variant_label,
    quantity: line.quantity,
    rate: line.unit_price,
    taxRate: line.tax_rate,
    taxMode: line.tax_mode,
    isReturnable: line.is_returnable_at_sale !== 0,
    originalStockStatus: isDamaged ? 'DAMAGED' : 'AVAILABLE',
    sellOverride: isDamaged,
    addedAt: timestamp(),
  });
}
