import type { DatabaseStatus } from '#common/database/maintenance';
import type { RuntimeInfo, RuntimeLogEntry } from '#common/runtime-log';

const REPORTED_ENTRIES = 30;
const UNKNOWN = 'Unknown';

export function formatEntry({ timestamp, level, source, module, message, details, stack }: RuntimeLogEntry): string {
  const lines = [
    `[${new Date(timestamp).toISOString()}] [${level}] [${source}] [${module}] ${message}`,
    details && `Details: ${details}`,
    stack && `Stack: ${stack}`,
  ];
  return lines.filter(Boolean).join('\n');
}

/** The entries are given newest first. */
export function supportReport(
  runtime: RuntimeInfo | null,
  database: DatabaseStatus | null,
  entries: readonly RuntimeLogEntry[],
): string {
  return [
    'Ormida ERP Support Report',
    `App version: ${runtime?.appVersion ?? UNKNOWN}`,
    `Environment: ${database?.environment ?? UNKNOWN}`,
    `Database version: ${database?.databaseVersion ?? UNKNOWN}`,
    `Platform: ${runtime?.platform ?? UNKNOWN}`,
    `Electron: ${runtime?.shellVersion || UNKNOWN}`,
    '',
    'Recent logs:',
    entries.slice(0, REPORTED_ENTRIES).map(formatEntry).join('\n\n') || 'No recent log entries.',
  ].join('\n');
}
