import type { ExchangeReceiptData, ExchangeReceiptLine, ExchangeRow } from '#common/sales/exchange';
import { queryAll, queryOne } from '#core/database/connection';

export function findExchangeReceipt(exchangeId: string): ExchangeReceiptData | null {
  const exchange = queryOne<ExchangeRow>('SELECT * FROM exchanges WHERE id = ?', [exchangeId]);
  if (!exchange) {
    return null;
  }
  const lines = queryAll<ExchangeReceiptLine>(
    `SELECT line.product_name, returned.quantity,
            returned.original_unit_value AS unit_price, returned.exchange_value AS line_total
     FROM exchange_items returned
     JOIN sales_invoice_items line ON line.id = returned.original_sale_item_id
     WHERE returned.exchange_id = ?
     ORDER BY returned.created_at, returned.id`,
    [exchangeId],
  );
  return { exchange, lines };
}
