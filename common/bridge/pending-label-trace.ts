/*
 * Counts pending label rows by source and writes the totals to a developer console. A failed
 * answer is traced as zero rows with no sources.
 */
import type { LabelEnvelope } from './groups/barcode-center.ts';

export interface DeveloperConsole {
  debug(message: string, details: object): void;
}

interface TracedRow {
  source_type?: string;
  sourceType?: string;
}

export function tracePendingLabels(answer: LabelEnvelope<TracedRow[]>, developerConsole: DeveloperConsole): void {
  const rows = answer.success && Array.isArray(answer.data) ? answer.data : [];
  const sources: Record<string, number> = {};
  for (const row of rows) {
    // The snake_case name wins when a row has both; a row with neither counts as UNKNOWN.
    const source = row.source_type ?? row.sourceType ?? 'UNKNOWN';
    sources[source] = (sources[source] ?? 0) + 1;
  }
  developerConsole.debug('[BarcodeLifecycle] IPC pending response', { count: rows.length, sources });
}
