/*
 * Formats log entries as the plain text of a support file: a header about the running program,
 * then one block per entry with a blank line between blocks. The order is the caller's, since
 * nothing is sorted here.
 */
import type { RuntimeLogEntry } from '#common/runtime-log';
import { getPlatform } from '#core/platform/platform';

function entryBlock(entry: RuntimeLogEntry): string {
  const time = new Date(entry.timestamp).toISOString();
  const lines = [`[${time}] [${entry.level}] [${entry.source}] [${entry.module}] ${entry.message}`];
  if (entry.details) {
    lines.push(`Details: ${entry.details}`);
  }
  if (entry.stack) {
    lines.push(`Stack: ${entry.stack}`);
  }
  return lines.join('\n');
}

export function supportLogText(entriesOldestFirst: RuntimeLogEntry[]): string {
  // These values describe the program at the time of export, though the entries may come from
  // earlier runs.
  const { appVersion, environment, shell } = getPlatform();
  const header = [
    'Ormida ERP Support Log',
    `App version: ${appVersion}`,
    `Environment: ${environment}`,
    `Platform: ${process.platform}`,
    `${shell.name}: ${shell.version}`,
    `Node: ${process.versions.node}`,
    `Exported: ${new Date().toISOString()}`,
  ];
  return `${header.join('\n')}\n${entriesOldestFirst.map(entryBlock).join('\n\n')}\n`;
}
