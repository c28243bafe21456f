/*
 * Answers label queues, searches and print history, and takes the reports of prints made over the
 * LAN. Lists that can grow long are read on a background thread; history for one barcode or job,
 * reprints and LAN print steps go to the barcode service.
 */
import type { ReprintRequest } from '#common/labels/job-records';
import type { LanCompletionReport, LanFailureReport, LanPrintRequest } from '#common/labels/lan-print-records';
import { BarcodeCenterService } from '#core/barcode-center/barcode-center-service';
import { inBackground } from './background-reads.ts';
import { list, numberIfPresent, text, textIfPresent } from './member-readers.ts';
import { action, type ById } from './route-action.ts';

const labels = () => BarcodeCenterService.getInstance();

/**
 * The same member `id` names a barcode in some of these actions and a job in others.
 */
const BY_ID = { reads: { id: text } };

/**
 * `query ?? ''` is needed even after a reader: `textIfPresent` turns an empty history query into
 * `undefined`, and a local call has no reader at all.
 */
export const LABEL_ROUTES = {
  queue: action(({ status }: { status?: string }) => inBackground('getQueue', status), {
    reads: { status: textIfPresent },
  }),
  'pending-labels': action(pendingLabels),
  'queue-summary': action(() => inBackground('getQueueSummary')),
  search: action(({ query }: { query?: string }) => inBackground('searchPrintedLabels', query ?? ''), {
    reads: { query: text },
  }),

  history: action(({ query }: { query?: string }) => inBackground('eachPrint', query ?? ''), {
    reads: { query: textIfPresent },
  }),
  'history-by-barcode': action(({ id }: ById) => labels().getHistoryByBarcode(id), BY_ID),
  'history-by-job': action(({ id }: ById) => labels().getHistoryByJob(id), BY_ID),
  'print-count': action(({ id }: ById) => labels().getPrintCountForBarcode(id), BY_ID),
  'last-print': action(({ id }: ById) => labels().getLastPrintForBarcode(id), BY_ID),
  reprint: action(
    ({ id, reason, requestedBy, copies, notes, productItemId }: ReprintRequest) =>
      labels().reprint(id, reason, requestedBy, copies, notes, productItemId),
    { reads: { id: text, reason: text, copies: numberIfPresent } },
  ),

  'prepare-print': action(
    ({ ids, copies, preparedAt }: LanPrintRequest) => labels().prepareLanPrint(ids, copies, preparedAt),
    { reads: { ids: list, copies: numberIfPresent, preparedAt: numberIfPresent } },
  ),
  'complete-print': action((report: LanCompletionReport) => labels().completeLanPrint(report)),
  'fail-print': action((report: LanFailureReport) => labels().failLanPrint(report)),
};

async function pendingLabels() {
  const answer = await inBackground('readPendingLabels');
  // Comes after the awaited read, so a failed read skips it. `void` marks that its result is not
  // waited for, and the labels are returned without it.
  void labels().warnAboutViolations();
  return answer;
}
