import { randomUUID } from 'node:crypto';
import { type LabelJobRow, MOST_LISTED_PRINTS, type PrintHistoryRow } from '#common/labels/job-records';
import { isCount } from '#common/plain-values';
import { insertRow, queryAll, queryEach, queryOne, queryValue } from '#core/database/connection';
import { requiredText } from '#core/repositories/field-rules';
import { containsPattern } from '#core/repositories/list-search';

const NEWEST_FIRST = 'ORDER BY printed_at DESC, rowid DESC';

interface AcceptedPrint {
  templateId: string;
  printerId: string;
  copies: number;
  printedBy?: string | null;
  source: PrintHistoryRow['source'];
  reason?: string | null;
  /** Where in an execution the copies were printed. */
  batch?: Pick<
    PrintHistoryRow,
    'execution_id' | 'batch_number' | 'requested' | 'remaining' | 'started_at' | 'completed_at'
  >;
}

/** Every accepted print of a job leaves one row. */
export function insertHistory(job: Pick<LabelJobRow, 'id' | 'barcode_id'>, print: AcceptedPrint): void {
  if (!isCount(print.copies)) {
    throw new Error('History copies must be positive.');
  }
  const barcode = queryOne<Pick<PrintHistoryRow, 'barcode' | 'product_item_id'>>(
    'SELECT barcode, product_item_id FROM barcodes WHERE id = ?',
    [job.barcode_id],
  );
  insertRow('print_history', {
    id: randomUUID(),
    print_job_id: job.id,
    barcode_id: job.barcode_id,
    ...barcode,
    template_id: print.templateId,
    printer_id: print.printerId,
    copies: print.copies,
    printed_by: print.printedBy ?? null,
    printed_at: Date.now(),
    source: print.source,
    reason: print.reason ?? null,
    success: 1,
    is_reprint: print.source === 'REPRINT' ? 1 : 0,
    ...print.batch,
  });
}

export function getPrintHistory(): PrintHistoryRow[] {
  return [...eachPrint()];
}

export function* eachPrint(query = ''): Generator<PrintHistoryRow> {
  yield* queryEach<PrintHistoryRow>(
    `SELECT print.*, product.product_name
    FROM print_history print
    LEFT JOIN product_items item ON item.id = print.product_item_id
    LEFT JOIN products product ON product.id = item.product_id
    WHERE @pattern IS NULL OR concat_ws(
      char(10), product.product_name, print.barcode, print.barcode_id, print.template_id, print.printer_id, print.reason
    ) LIKE @pattern
    ORDER BY print.printed_at DESC, print.rowid DESC
    LIMIT ${MOST_LISTED_PRINTS}`,
    { pattern: containsPattern(query) },
  );
}

export function getHistoryByBarcode(barcodeId: string): PrintHistoryRow[] {
  const id = requiredText(barcodeId, 'Barcode ID');
  return queryAll<PrintHistoryRow>(`SELECT * FROM print_history WHERE barcode_id = ? ${NEWEST_FIRST}`, [id]);
}

export function getHistoryByJob(jobId: string): PrintHistoryRow[] {
  const id = requiredText(jobId, 'Job ID');
  return queryAll<PrintHistoryRow>(`SELECT * FROM print_history WHERE print_job_id = ? ${NEWEST_FIRST}`, [id]);
}

export function getPrintCountForBarcode(barcodeId: string): number {
  const id = requiredText(barcodeId, 'Barcode ID');
  return (
    queryValue<number | null>('SELECT SUM(copies) FROM print_history WHERE barcode_id = ? AND success = 1', [id]) ?? 0
  );
}
