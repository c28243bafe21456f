import type { BillRow } from '#common/sales/bill';
import { queryOne } from '#core/database/connection';

export function findBill(idOrNumber: string): BillRow | undefined {
  return queryOne<BillRow>('SELECT * FROM sales_invoices WHERE id = @idOrNumber OR invoice_number = @idOrNumber', {
    idOrNumber,
  });
}

export function saleRow(idOrNumber: string): BillRow {
  const bill = findBill(idOrNumber);
  if (!bill) {
    throw new Error('Bill was not found.');
  }
  return bill;
}
