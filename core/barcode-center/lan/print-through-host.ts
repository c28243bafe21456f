import { messageOf } from '#common/failure-text';
import type { PrintExecutionRow, PrintJobsRequest } from '#common/labels/execution-records';
import type { LanPrintRequest } from '#common/labels/lan-print-records';
import { finiteNumber, isRecord } from '#common/plain-values';
import { LAN_PRINT_FAILURE } from './host-reservations.ts';
import { type LanPrintExecution, PartialLanPrintError } from './prepared-printing.ts';
import type { PrintReports, ReportRoutes } from './print-reports.ts';

/** The three requests of a LAN print, as whoever routes to the Main / Host carries them. */
export interface HostLabelRoutes extends ReportRoutes {
  prepare(request: LanPrintRequest): Promise<unknown>;
}

/** A print request on an Additional System: reserve the jobs there, print here, and report back. */
export async function printThroughHost(
  { ids, copies, printedBy }: PrintJobsRequest,
  host: HostLabelRoutes,
  reports: PrintReports,
  print: (prepared: unknown) => Promise<LanPrintExecution>,
): Promise<PrintExecutionRow> {
  const report = reports.open(ids);
  const prepared = await host.prepare({ ids, copies, preparedAt: report.preparedAt }).catch((failure: unknown) => {
    // Without an answer the jobs may be reserved all the same.
    reports.close(report);
    void reports.deliver(host);
    throw failure;
  });
  // An earlier version of the Main / Host chooses the time itself.
  report.preparedAt = finiteNumber(isRecord(prepared) ? prepared['preparedAt'] : 0);
  try {
    const { lanResult, ...execution } = await print(prepared);
    reports.close(report, { completion: { ...lanResult, printedBy }, failure: null });
    return execution;
  } catch (failure) {
    const completion = failure instanceof PartialLanPrintError ? { ...failure.lanResult, printedBy } : null;
    reports.close(report, { completion, failure: messageOf(failure, LAN_PRINT_FAILURE) });
    throw failure;
  } finally {
    await reports.deliver(host);
  }
}
