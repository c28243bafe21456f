import type { Page } from '@playwright/test';
import type { Computer } from './computer.ts';
import { labelPrinterInput } from './printers.ts';

/** The line in the bottom bar of a printing page. */
export function printingStatus(page: Page) {
  return page.locator('app-status-line');
}

export async function addLabelPrinter({ bridge }: Computer): Promise<void> {
  await bridge.barcodeCenter.savePrinter(labelPrinterInput());
}
