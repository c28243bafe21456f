import type { BillDesign } from '#common/receipts/bill-design';
import type { PrintingConfiguration, ReceiptSettings } from '#common/receipts/printing-configuration';
import { PosReceiptPrinterService } from '#core/receipts/pos-receipt-printer-service';
import { newSurface } from '#core/receipts/raster/drawing';
import { aReceiptPrinter } from './printers.ts';

/** Saves the virtual receipt printer as the default, with these settings and design changes. Can be called again. */
export function configureReceipts(
  settings: Partial<ReceiptSettings> = {},
  design: BillDesign = {},
): PrintingConfiguration {
  const receipts = new PosReceiptPrinterService();
  const current = receipts.getConfiguration();
  const printerId = current.defaultReceiptPrinterId ?? aReceiptPrinter().id;
  return receipts.saveConfiguration({
    ...current,
    defaultReceiptPrinterId: printerId,
    receiptSettings: { ...current.receiptSettings, ...settings, printerId },
    receiptTemplate: { ...current.receiptTemplate, ...design },
  });
}

/** A PNG data URL of upright stripes of equal width, in these CSS colours from left to right. */
export function stripedPicture(width: number, height: number, colors = ['black']): string {
  const surface = newSurface(width, height);
  const stripe = width / colors.length;
  for (const [index, color] of colors.entries()) {
    surface.fillStyle = color;
    surface.fillRect(index * stripe, 0, stripe, height);
  }
  return surface.canvas.toDataURL('image/png');
}
