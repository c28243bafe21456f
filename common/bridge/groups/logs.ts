/*
 * Lists, sums up, clears and exports the runtime log; filters are optional.
 */
import type { RuntimeLogEntry, RuntimeLogQuery, RuntimeLogSummary, SupportLogExport } from '../../runtime-log.ts';

export interface LogsApi {
  list(input?: RuntimeLogQuery): RuntimeLogEntry[];
  summary(since?: number): RuntimeLogSummary;
  clear(): void;
  export(): SupportLogExport;
}
