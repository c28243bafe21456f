// The Main / Host's side of LAN printing: it reserves jobs for an Additional System and records what that reports.
import { PRINT_JOB_NOT_RESERVED } from '#common/known-failures';
import type { LabelJobRow } from '#common/labels/job-records';
import type { PreparedLanPrint } from '#common/labels/lan-print-records';
import { finiteNumber, isCount, isRecord, listOrEmpty, optionalText } from '#common/plain-values';
import { transaction } from '#core/database/connection';
import { requiredText } from '#core/repositories/field-rules';
import type { ActiveExecutions } from '../executions/active-executions.ts';
import { printableJobs, selectedJobIds } from '../executions/job-selection.ts';
import { releaseAbandonedJobs } from '../executions/recovery.ts';
import { addPrintedCopies, changeJob, failIfPrinting, findJob, requireJob } from '../jobs/job-rows.ts';
import { labelData, shopName } from '../jobs/label-data.ts';
import { insertHistory } from '../jobs/print-history.ts';

export const LAN_PRINT_FAILURE = 'Printing failed on the Additional System.';

export function prepareLanPrint(
  ids: unknown,
  copies: number | undefined,
  active: ActiveExecutions,
  preparedAt = Date.now(),
): PreparedLanPrint {
  const jobIds = selectedJobIds(ids);
  releaseAbandonedJobs(jobIds);
  const jobs = printableJobs(jobIds, copies);
  const shop = shopName();
  const items = jobs.map((job) => ({
    jobId: job.id,
    barcodeId: job.barcode_id,
    copies: job.remaining_copies,
    source: job.source,
    reason: job.reprint_reason,
    data: labelData(job, shop),
  }));
  active.assertNoneHolds(jobIds);

  transaction(() => {
    for (const job of jobs) {
      changeJob(job, {
        requested_copies: job.requested_copies,
        remaining_copies: job.remaining_copies,
        status: 'PRINTING',
        last_attempt_at: preparedAt,
        failure_message: null,
      });
    }
  });
  return { preparedAt, items };
}

/** One refused item undoes the whole report. */
export function completeLanPrint(body: unknown): { ok: true; completedAt: number } {
  const report = isRecord(body) ? body : {};
  const items = listOrEmpty(report['items']);
  if (items.length === 0) {
    throw new Error('No completed LAN labels were reported.');
  }
  const print = {
    templateId: optionalText(report['templateId']) ?? 'lan-template',
    // The printer is known by its id only where it stands.
    printerId: optionalText(report['printerName']) ?? optionalText(report['printerId']) ?? 'lan-printer',
    printedBy: optionalText(report['printedBy']),
  };
  const spoolerJobId = finiteNumber(report['spoolerJobId']) || null;

  transaction(() => {
    for (const item of items) {
      const { job, copies } = reservedCopies(isRecord(item) ? item : {}, report['preparedAt']);
      addPrintedCopies(job, copies, { status: 'PENDING' }, spoolerJobId);
      insertHistory(job, { ...print, copies, source: job.source, reason: job.reprint_reason });
    }
  });
  return { ok: true, completedAt: Date.now() };
}

export function failLanPrint(body: unknown): { ok: true; failedAt: number } {
  const report = isRecord(body) ? body : {};
  const message = optionalText(report['message']) ?? LAN_PRINT_FAILURE;
  transaction(() => {
    for (const id of listOrEmpty(report['ids'])) {
      const job = findJob(id);
      if (job && isReserved(job, report['preparedAt'])) {
        failIfPrinting(id, message);
      }
    }
  });
  return { ok: true, failedAt: Date.now() };
}

function reservedCopies({ jobId, copies }: Record<string, unknown>, preparedAt: unknown) {
  const id = requiredText(jobId, 'Job ID');
  if (!isCount(copies)) {
    throw new Error('Invalid completed LAN label quantity.');
  }
  const job = requireJob(id);
  if (!isReserved(job, preparedAt)) {
    throw new Error(PRINT_JOB_NOT_RESERVED);
  }
  return { job, copies: Math.min(copies, job.remaining_copies) };
}

/** Another computer may have reserved the job since. Earlier versions do not tell when theirs was made. */
function isReserved(job: LabelJobRow, preparedAt: unknown): boolean {
  return job.status === 'PRINTING' && (!preparedAt || job.last_attempt_at === preparedAt);
}
