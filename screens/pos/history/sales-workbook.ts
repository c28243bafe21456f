import type { Cell, Row, Sheet } from 'write-excel-file/browser';
import type { SaleDetailsLine } from '#common/sales/sale-details';
import type { SalesHistory, SalesHistoryRow } from '#common/sales/sales-history';
import { cutListNote, listedTime } from './sale-texts';

/** The lines of the listed bills, by the id of their row. */
export type LinesBySale = ReadonlyMap<string, readonly SaleDetailsLine[]>;

interface Column<Entry> {
  header: string;
  /** In characters. */
  width: number;
  cell(entry: Entry): Cell;
}

interface SoldItem {
  row: SalesHistoryRow;
  line: SaleDetailsLine;
  barcode: string;
}

const SALES_COLUMNS: Column<SalesHistoryRow>[] = [
  { header: 'Invoice', width: 16, cell: (row) => text(row.invoice_number) },
  { header: 'Date & Time', width: 20, cell: (row) => text(listedTime(row.sale_time)) },
  { header: 'Type', width: 12, cell: (row) => text(row.bill_type) },
  { header: 'Cashier', width: 18, cell: (row) => text(row.cashier) },
  { header: 'Terminal', width: 38, cell: (row) => text(row.device_id) },
  { header: 'Items', width: 8, cell: (row) => row.line_count },
  { header: 'Quantity', width: 10, cell: (row) => row.item_quantity },
  { header: 'Subtotal', width: 12, cell: (row) => amount(row.subtotal) },
  { header: 'Discount', width: 12, cell: (row) => amount(row.discount_total) },
  { header: 'GST', width: 12, cell: (row) => amount(row.tax_amount) },
  { header: 'Total', width: 12, cell: (row) => amount(row.amount_payable ?? row.grand_total) },
  { header: 'Exchange Credit', width: 16, cell: (row) => amount(row.exchange_credit_amount) },
  { header: 'Payment Mode', width: 15, cell: (row) => text(row.payment_mode) },
  { header: 'Reference', width: 20, cell: (row) => text('reference_number' in row ? row.reference_number : null) },
  { header: 'Status', width: 20, cell: (row) => text(row.workflow_status) },
];

/** Every barcode of a line repeats the figures of the whole line. */
const ITEM_COLUMNS: Column<SoldItem>[] = [
  { header: 'Invoice', width: 16, cell: ({ row }) => text(row.invoice_number) },
  { header: 'Date & Time', width: 20, cell: ({ row }) => text(listedTime(row.sale_time)) },
  { header: 'Product', width: 36, cell: ({ line }) => text(line.product_name) },
  { header: 'Model', width: 14, cell: ({ line }) => text(line.model_name) },
  { header: 'Color', width: 14, cell: ({ line }) => text(line.color_name) },
  { header: 'Size', width: 10, cell: ({ line }) => text(line.size_name) },
  { header: 'Quantity', width: 10, cell: ({ line }) => line.quantity },
  { header: 'Rate', width: 12, cell: ({ line }) => amount(line.unit_price) },
  { header: 'Discount', width: 12, cell: ({ line }) => amount(line.line_discount) },
  { header: 'GST', width: 12, cell: ({ line }) => amount(line.line_tax) },
  { header: 'Total', width: 12, cell: ({ line }) => amount(line.line_total) },
  { header: 'Barcode', width: 16, cell: ({ barcode }) => text(barcode) },
];

const SUMMARY_COLUMNS: Column<[mode: string, total: number]>[] = [
  { header: 'Mode', width: 14, cell: ([mode]) => text(mode) },
  { header: 'Amount', width: 16, cell: ([, total]) => amount(total) },
];

/** Returns and exchange receipts are listed beside the bills, but have no lines of their own. */
export function isBill({ bill_type }: SalesHistoryRow): boolean {
  return bill_type !== 'RETURN' && bill_type !== 'EXCHANGE RECEIPT';
}

export function salesWorkbook({ rows, summary }: SalesHistory, lines: LinesBySale): Sheet<Blob>[] {
  const items = rows.flatMap((row) => (lines.get(row.id) ?? []).flatMap((line) => soldItems(row, line)));
  const sheets = [
    sheet('Sales', SALES_COLUMNS, rows),
    sheet('Items', ITEM_COLUMNS, items),
    sheet('Summary', SUMMARY_COLUMNS, [
      ['Cash', summary.cash_total],
      ['UPI', summary.upi_total],
      ['Card', summary.card_total],
      ['Split', summary.split_total],
      ['Exchange', summary.exchange_total],
    ]),
  ];
  const note = cutListNote({ rows, summary });
  return note ? sheets.map((cut) => withNote(cut, note)) : sheets;
}

function soldItems(row: SalesHistoryRow, line: SaleDetailsLine): SoldItem[] {
  const barcodes = line.barcodes.split(' · ').filter(Boolean);
  return (barcodes.length > 0 ? barcodes : ['']).map((barcode) => ({ row, line, barcode }));
}

/** Without entries a sheet has no header row either. */
function sheet<Entry>(name: string, columns: Column<Entry>[], entries: readonly Entry[]): Sheet<Blob> {
  const headers: Row = columns.map(({ header }) => ({ value: header, fontWeight: 'bold' }));
  const rows = entries.map((entry) => columns.map((column) => column.cell(entry)));
  return {
    sheet: name,
    data: rows.length > 0 ? [headers, ...rows] : [],
    columns: columns.map(({ width }) => ({ width })),
    stickyRowsCount: 1,
  };
}

/** Above the headers, where nobody who adds up a column can miss it. */
function withNote(cut: Sheet<Blob>, note: string): Sheet<Blob> {
  return { ...cut, data: [[{ value: note, fontWeight: 'bold' }], ...cut.data], stickyRowsCount: 2 };
}

/** Stays text even where it looks like a number or a formula. */
function text(value: string | null | undefined): Cell {
  return { type: String, value: value ?? '', format: '@' };
}

function amount(value: number | null | undefined): Cell {
  return { type: Number, value: value ?? 0, format: '#,##0.00' };
}
