import { randomUUID } from 'node:crypto';
import { MAX_JOB_COPIES } from '#common/labels/copy-limits';
import {
  CORRECTION_REASON,
  type LabelJobInput,
  type LabelJobRow,
  type ReprintRequest,
  type SharedLabelJobInput,
  type UnboundLabelJobInput,
} from '#common/labels/job-records';
import { isCount, isRecord, optionalText, trimmedText } from '#common/plain-values';
import { execute, insertRow, queryOne, queryValue, transaction, updateRow } from '#core/database/connection';
import { requiredText } from '#core/repositories/field-rules';
import { showsBarcodeOfSql } from '#core/stock/item-labels';
import { newLabelJobCode } from '#core/stock/label-rules';
import { getDefaultPrinter } from '../printers/default-printers.ts';
import { profileCode, profileRow } from '../printers/label-profiles.ts';
import { getPrinterById, printerSupports } from '../printers/printer-profiles.ts';
import { requireActiveTemplate } from '../templates/label-templates.ts';
import { labelledItemOf, requireJob } from './job-rows.ts';

type JobOrigin = Partial<
  Pick<LabelJobRow, 'source' | 'source_reference' | 'reprint_reason' | 'reprint_notes' | 'barcode_override'>
>;

/** A list is stored whole or not at all. */
export function queue(input: LabelJobInput | LabelJobInput[]): LabelJobRow | LabelJobRow[] {
  return transaction(() => (Array.isArray(input) ? input.map(createManualJob) : createManualJob(input)));
}

function createManualJob(input: LabelJobInput): LabelJobRow {
  const job = createJob(input, { source: 'MANUAL' });
  updateRow('barcode_print_jobs', job.id, requireBinding(input));
  return requireJob(job.id);
}

/** Replacement labels that carry the scan code of a shared barcode pool. */
export function createSharedLabelJob({ poolId, scanCode, reprint, ...input }: SharedLabelJobInput): LabelJobRow {
  return createJob(input, {
    source: 'SHARED_LABEL',
    source_reference: poolId,
    barcode_override: scanCode,
    reprint_reason: reprint ? 'SHARED_LABEL_REPRINT' : 'LOST_LABEL_REPLACEMENT',
  });
}

/** A duplicate of any job's label. */
export function reprint(request: ReprintRequest): LabelJobRow {
  const id = requiredText(request.id, 'Job ID');
  const reason = trimmedText(request.reason);
  if (reason === '') {
    throw new Error('Reprint reason is required.');
  }
  const copies = request.copies ?? 1;
  assertCopies(copies);

  const original = requireJob(id);
  return createJob(
    {
      barcodeId: original.barcode_id,
      productItemId: request.productItemId ? requireCarrier(request.productItemId, id) : labelledItemOf(original),
      copies,
      requestedBy: request.requestedBy,
    },
    { source: 'REPRINT', source_reference: id, reprint_reason: reason, reprint_notes: optionalText(request.notes) },
  );
}

/** Answers the job's id. A label shows the price at the time of printing, so one that is not being printed yet will do. */
export function queueCorrectedLabel(printedJobId: string, productItemId: string, notes: string): string | null {
  const waitingJobId = queryValue<string>(
    `SELECT job.id
     FROM barcode_print_jobs job
     WHERE job.product_item_id = ? AND job.reprint_reason = ? AND +job.status IN ('PENDING', 'FAILED')`,
    [productItemId, CORRECTION_REASON],
  );
  if (waitingJobId || areAllCorrected(printedJobId, productItemId)) {
    return waitingJobId ?? null;
  }
  return reprint({ id: printedJobId, productItemId, reason: CORRECTION_REASON, notes }).id;
}

/**
 * On a roll of cloth, or a box of pieces that share a barcode, fewer labels hang than there are pieces. Duplicates may
 * hang too, and a corrected label with another price does not serve this item.
 */
function areAllCorrected(printedJobId: string, productItemId: string): boolean {
  const areCorrected = queryValue<number>(
    `SELECT job.printed_copies + (
       SELECT COALESCE(SUM(duplicate.printed_copies), 0)
       FROM barcode_print_jobs duplicate
       WHERE duplicate.source = 'REPRINT' AND duplicate.source_reference = job.id AND duplicate.reprint_reason <> @reason
     ) <= (
       SELECT COUNT(*)
       FROM barcode_print_jobs correction
       JOIN product_items fellow ON fellow.id = correction.product_item_id
       WHERE correction.source = 'REPRINT' AND correction.source_reference = job.id
         AND correction.reprint_reason = @reason AND +correction.status IN ('PENDING', 'FAILED')
         AND fellow.selling_price_snapshot IS item.selling_price_snapshot
     )
     FROM barcode_print_jobs job, product_items item
     WHERE job.id = @printedJobId AND job.status = 'PRINTED' AND item.id = @productItemId`,
    { printedJobId, productItemId, reason: CORRECTION_REASON },
  );
  return areCorrected === 1;
}

function requireCarrier(productItemId: string, jobId: string): string {
  const carrierId = queryValue<string>(
    `SELECT item.id
     FROM product_items item, barcode_print_jobs job
     WHERE item.id = ? AND job.id = ? AND ${showsBarcodeOfSql('job', 'item')}`,
    [requiredText(productItemId, 'Product item ID'), jobId],
  );
  if (!carrierId) {
    throw new Error('The selected ProductItem no longer carries this barcode. Refresh Inventory and try again.');
  }
  return carrierId;
}

/** A print run binds the job, to the template and the printer of whichever computer prints it. */
function createJob(input: UnboundLabelJobInput, origin: JobOrigin): LabelJobRow {
  assertCopies(isRecord(input) ? input.copies : undefined);
  const barcodeId = requiredText(input.barcodeId, 'Barcode ID');
  if (!queryOne("SELECT 1 FROM barcodes WHERE id = ? AND status = 'ACTIVE'", [barcodeId])) {
    throw new Error('Active barcode not found.');
  }

  withdrawFailedTries(origin, input.productItemId);
  const id = randomUUID();
  const now = Date.now();
  insertRow('barcode_print_jobs', {
    id,
    job_code: newLabelJobCode(now),
    barcode_id: barcodeId,
    product_item_id: requiredText(input.productItemId, 'Product item ID'),
    template_id: 'UNRESOLVED',
    printer_id: 'UNRESOLVED',
    requested_copies: input.copies,
    remaining_copies: input.copies,
    status: 'PENDING',
    requested_by: input.requestedBy ?? null,
    requested_at: now,
    ...origin,
  });
  return requireJob(id);
}

/** The same label is asked for again after its print failed, so resuming that run would print it twice. */
function withdrawFailedTries({ source, source_reference }: JobOrigin, productItemId: string): void {
  execute(
    `UPDATE barcode_print_jobs
     SET status = 'CANCELLED', remaining_copies = 0, failure_message = 'Asked for again'
     WHERE product_item_id = @productItemId AND source = @source AND source_reference = @sourceReference
       AND status IN ('PENDING', 'FAILED') AND reprint_reason <> '${CORRECTION_REASON}' AND id IN (
         SELECT listed.value
         FROM barcode_print_executions execution, json_each(execution.job_ids_json) listed
         WHERE execution.status = 'FAILED' AND execution.remaining_labels > 0
       )`,
    { productItemId, source: source ?? null, sourceReference: source_reference ?? null },
  );
}

function assertCopies(copies: unknown): void {
  if (!isCount(copies, MAX_JOB_COPIES)) {
    throw new Error('Copies must be 1, 2, 3, or 4 per selected ProductItem.');
  }
}

function requireBinding({ templateId, printerId }: LabelJobInput) {
  const template = requireActiveTemplate(templateId);
  const code = profileCode(template.label_profile);
  const profileId = template.label_profile_id ?? profileRow(code).id;

  const printer = printerId ? getPrinterById(printerId) : getDefaultPrinter(code);
  if (!printer?.is_active) {
    throw new Error('No active default printer is configured for the selected label profile.');
  }
  if (!printerSupports(printer, code)) {
    throw new Error('Printer is not compatible with the template profile.');
  }
  return { template_id: template.id, printer_id: printer.id, label_profile_id: profileId };
}
