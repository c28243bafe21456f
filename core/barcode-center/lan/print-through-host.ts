import { messageOf } from '#common/failure-text';
import type { PrintExecutionRow, PrintJobsRequest } from '#common/labels/execution-records';
import type { LanCompletionReport, LanFailureReport } from '#common/labels/lan-print-records';
import { log } from '#core/logging/log';
import { LAN_PRINT_FAILURE } from './host-reservations.ts';
import { type LanPrintExecution, PartialLanPrintError } from './prepared-printing.ts';

/** The three requests of a LAN print, as whoever routes to the Main / Host carries them. */
export interface HostLabelRoutes {
  prepare(request: Pick<PrintJobsRequest, 'ids' | 'copies'>): Promise<unknown>;
  complete(report: LanCompletionReport): Promise<unknown>;
  fail(report: LanFailureReport): Promise<unknown>;
}

/** A print request on an Additional System: reserve the jobs there, print here, and report back. */
export async function printThroughHost(
  { ids, copies, printedBy }: PrintJobsRequest,
  host: HostLabelRoutes,
  print: (prepared: unknown) => Promise<LanPrintExecution>,
): Promise<PrintExecutionRow> {
  const prepared = await host.prepare({ ids, copies });
  try {
    const { lanResult, ...execution } = await print(prepared);
    await host.complete({ ...lanResult, printedBy });
    return execution;
  } catch (failure) {
    // The accepted copies go first: the failure report ends the reservation that they are counted against.
    if (failure instanceof PartialLanPrintError) {
      await host.complete({ ...failure.lanResult, printedBy }).catch(warnUndelivered);
    }
    await host.fail({ ids, message: messageOf(failure, LAN_PRINT_FAILURE) }).catch(warnUndelivered);
    throw failure;
  }
}

function warnUndelivered(failure: unknown): void {
  log.warn('[BarcodeLAN] Unable to report print failure to Main / Host.', failure);
}
