import { expect, type Page } from '@playwright/test';
import type { Computer } from './computer.ts';
import { button } from './controls.ts';
import { labelPrinterInput } from './printers.ts';

/** The line in the bottom bar of a printing page. */
export function printingStatus(page: Page) {
  return page.locator('app-status-line');
}

export async function addLabelPrinter({ bridge }: Computer): Promise<void> {
  await bridge.barcodeCenter.savePrinter(labelPrinterInput());
}

/** The first printer of its kind, which is the default. */
export async function addDefaultPrinter(page: Page, name: string, kind: 'Label' | 'Receipt'): Promise<void> {
  await button(page, 'Add Printer').click();
  await page.getByLabel('Installed printer').selectOption(name);
  await page.getByLabel('Printer use').selectOption(`${kind} printer`);
  await button(page, 'Save').click();
  await expect(page.getByText(`✓ Default ${kind} Printer`)).toBeVisible();
}
