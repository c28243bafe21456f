import { LABEL_PROFILES } from '#common/labels/label-profiles';
import type { PrinterInput, PrinterRow } from '#common/labels/printer-records';
import type { BarcodeCenterClient } from '#screens/shared/clients/barcode-center-client';

export async function presentPrinter(client: BarcodeCenterClient, id: string): Promise<PrinterRow> {
  const present = (await client.getPrinters()).find((row) => row.id === id);
  return present ?? Promise.reject(new Error('This printer was removed elsewhere.'));
}

/**
 * The core makes an updated default printer the default of every label stock that it suits. This update hands each
 * stock that another printer held back to that printer.
 */
export async function updatePrinterKeepingDefaults(
  client: BarcodeCenterClient,
  id: string,
  input: PrinterInput,
): Promise<void> {
  const holdings = await Promise.all(
    LABEL_PROFILES.map(async (profile) => ({ profile, holder: await client.getDefaultPrinter(profile) })),
  );
  await client.updatePrinter(id, input);
  for (const { profile, holder } of holdings) {
    if (input.isDefault && holder && holder.id !== id) {
      await client.setDefaultPrinter(holder.id, profile);
    }
  }
}
