import type { UpdateItemsResult } from '#common/inventory/stock-changes';

/** The success text of saved item updates, followed by the reasons why labels could not be queued. */
export function withPrintErrors(successText: string, results: readonly UpdateItemsResult[]): string {
  const printErrors = new Set(results.map((result) => result.printError).filter(Boolean));
  return [successText, ...printErrors].join('\n\n');
}
