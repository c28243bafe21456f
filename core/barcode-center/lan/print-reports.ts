// What this counter printed for the Main / Host and has yet to report. The record is a file, because the labels are on
// paper whatever becomes of the link, of this process or of its database.
import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { messageOf } from '#common/failure-text';
import { PRINT_JOB_NOT_RESERVED, PRINT_JOB_IS_GONE } from '#common/known-failures';
import type { LanCompletionReport, LanFailureReport } from '#common/labels/lan-print-records';
import { parseJson } from '#common/plain-values';
import { log } from '#core/logging/log';
import { readTextIfPresent, writeJsonAtomically } from '#core/platform/atomic-file';
import { userDataPath } from '#core/platform/platform';
import { INTERRUPTED } from '../executions/recovery.ts';
import { LAN_PRINT_FAILURE } from './host-reservations.ts';

/** Reports that the Main / Host will never take. After any other failure the report is sent again. */
const FINAL_REFUSALS = [PRINT_JOB_NOT_RESERVED, PRINT_JOB_IS_GONE];

const reportShape = z.object({
  id: z.string(),
  ids: z.array(z.string()),
  preparedAt: z.number(),
  completion: z.custom<LanCompletionReport>().nullable(),
  /** Why the copies that are not in the completion were not printed. */
  failure: z.string().nullable(),
});

type PrintReport = z.infer<typeof reportShape>;

/** Where the reports go. */
export interface ReportRoutes {
  complete(report: LanCompletionReport): Promise<unknown>;
  fail(report: LanFailureReport): Promise<unknown>;
}

export class PrintReports {
  /** The prints that still run, and the reports that are on their way. */
  private readonly busy = new Set<string>();

  /** Kept from before the reservation on, so that the Main / Host gets its labels back whatever becomes of the print. */
  open(ids: string[]): PrintReport {
    const report: PrintReport = {
      id: randomUUID(),
      ids,
      preparedAt: Date.now(),
      completion: null,
      failure: INTERRUPTED,
    };
    keep(report);
    this.busy.add(report.id);
    return report;
  }

  /** Without an outcome the print counts as interrupted. */
  close(report: PrintReport, outcome: Pick<PrintReport, 'completion' | 'failure'> = report): void {
    keep({ ...report, ...outcome });
    this.busy.delete(report.id);
  }

  /** Never fails: what cannot be delivered now stays for the next time. */
  async deliver(routes: ReportRoutes): Promise<void> {
    for (const report of keptReports().filter(({ id }) => !this.busy.has(id))) {
      this.busy.add(report.id);
      try {
        await send(report, routes);
        forget(report);
      } catch (failure) {
        log.warn('[BarcodeLAN] A print report waits for Main / Host.', failure);
      } finally {
        this.busy.delete(report.id);
      }
    }
  }
}

/** The accepted copies go first: the failure report ends the reservation that they are counted against. */
async function send(report: PrintReport, routes: ReportRoutes): Promise<void> {
  const { ids, preparedAt, completion } = report;
  const refusal = completion && (await refusalOf({ ...completion, preparedAt }, routes));
  const failure = report.failure ?? refusal;
  if (failure !== null) {
    await routes.fail({ ids, message: failure, preparedAt });
  }
}

/** Null when all copies were counted. The Main / Host refuses them all for the sake of one item that has gone since. */
async function refusalOf(completion: LanCompletionReport, routes: ReportRoutes): Promise<string | null> {
  try {
    await routes.complete(completion);
    return null;
  } catch (failure) {
    const message = messageOf(failure, LAN_PRINT_FAILURE);
    if (!FINAL_REFUSALS.includes(message)) {
      throw failure;
    }
    if (completion.items.length > 1) {
      for (const item of completion.items) {
        await refusalOf({ ...completion, items: [item] }, routes);
      }
    }
    return message;
  }
}

function keptReports(): PrintReport[] {
  return z
    .array(reportShape)
    .catch([])
    .parse(parseJson(readTextIfPresent(reportsPath()) ?? ''));
}

function keep(report: PrintReport): void {
  writeJsonAtomically(reportsPath(), [...reportsBeside(report), report]);
}

function forget(report: PrintReport): void {
  writeJsonAtomically(reportsPath(), reportsBeside(report));
}

function reportsBeside(report: PrintReport): PrintReport[] {
  return keptReports().filter(({ id }) => id !== report.id);
}

function reportsPath(): string {
  return userDataPath('configuration', 'label-print-reports.json');
}
