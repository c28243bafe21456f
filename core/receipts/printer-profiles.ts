import { queryValue } from '#core/database/connection';

/** The Windows name of a printer that is active and fit for this use. */
export function usablePrinterName(printerId: string, usage: 'LABEL' | 'RECEIPT'): string | undefined {
  return queryValue<string>(
    `SELECT printer_name FROM printer_profiles WHERE id = ? AND is_active = 1 AND printer_usage IN (?, 'BOTH')`,
    [printerId, usage],
  );
}
