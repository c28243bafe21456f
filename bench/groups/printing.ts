/*
 * Times three printing jobs within one core: drawing ZPL labels, reading the queue of pending
 * labels, and printing a receipt. They run one after another in the order of the returned list. No
 * device is involved: the labels end as generated ZPL, and the receipts go to a stub that accepts
 * whatever it is sent.
 */
import assert from 'node:assert/strict';
import { parseLayout } from '#common/labels/parse-layout';
import { requirePrintTarget } from '#core/barcode-center/print-target';
import { printSettings } from '#core/barcode-center/printers/calibration';
import { ZplLabelGeneratorService } from '#core/barcode-center/zpl/zpl-label-generator-service';
import { getDatabase } from '#core/database/connection';
import { EscPosReceiptPrinterAdapter } from '#core/receipts/esc-pos-receipt-printer-adapter';
import { PosReceiptPrinterService } from '#core/receipts/pos-receipt-printer-service';
import { aShopProfile } from '#tests/support/catalogue';
import { labelService } from '#tests/support/printers';
import { configureReceipts, stripedPicture } from '#tests/support/receipts';
import { aSale } from '#tests/support/sales';
import type { Figure, Measure } from '../figure.ts';
import { withCore } from '../running-core.ts';
import { readShelvedUnits, Shelf } from '../shops/shelf.ts';
import { timeEach, timeRuns } from '../timing.ts';

export const measure: Measure = (folder) =>
  withCore(folder, async () => {
    const shelf = new Shelf(readShelvedUnits(getDatabase()));
    return [await labelDrawing(shelf), await pendingQueue(), await receipt(shelf)];
  });

async function labelDrawing(shelf: Shelf): Promise<Figure> {
  // The default template is looked up and resolved to its label profile and printer once, outside
  // the timed function.
  const defaultTemplate = labelService()
    .getTemplates()
    .find((template) => template.is_default);
  assert.ok(defaultTemplate);
  const { template, profile, printer } = requirePrintTarget(defaultTemplate);
  // The same 1,000 labels serve all runs. Shop, colour and size are fixed; name, barcode and price
  // come from the shelf, so the barcodes are those of real stock.
  const labels = Array.from({ length: 1000 }, () => {
    const { productName, barcode, unitPrice } = shelf.look();
    return { shopName: 'Meera Textiles', productName, color: 'Navy', size: 'XL', sellingPrice: unitPrice, barcode };
  });
  // Parsing the layout is inside the timed function, so the figure holds it once for each batch of
  // 1,000 labels, not once for each label.
  const samples = await timeRuns(30, () => {
    const layout = parseLayout(template.layout_json, profile.code);
    new ZplLabelGeneratorService().generate(labels, printSettings(profile, printer), layout);
  });
  return { name: 'ZPL of 1,000 labels', samples, targets: [{ under: 100 }] };
}

/** In both shops one delivery of much the same size waits. */
async function pendingQueue(): Promise<Figure> {
  // The assertion guards the figure: reading a queue that is nearly empty would be fast and say
  // nothing.
  const samples = await timeRuns(100, () => assert.ok(labelService().getPendingLabels().length > 200));
  return { name: 'Pending labels of one delivery', samples, bare: 'read', targets: [{ timesSmall: 2 }] };
}

/** From the bill's id to the bytes for the printer, which here takes them at once. */
async function receipt(shelf: Shelf): Promise<Figure> {
  // The logo must exist in the profile and be switched on in the receipt settings, or the receipt
  // would be timed without it.
  aShopProfile({ logoPath: stripedPicture(1000, 500, ['black', 'white', 'grey']) });
  configureReceipts({ autoPrintAfterPayment: true, printLogo: true });
  const instantPrinter = new EscPosReceiptPrinterAdapter({
    sendRaw: async () => ({ success: true, code: 'OK', message: '', errors: [] }),
  });
  const receipts = new PosReceiptPrinterService(instantPrinter);
  // Each run prints a new bill of 20 rows, so no receipt is a repeat of an earlier one.
  const samples = await timeEach(
    30,
    () => aSale(shelf.takeRows(20), { paymentMode: 'CARD' }).invoiceId,
    async (billId) => assert.ok((await receipts.printInvoice(billId)).success),
  );
  return { name: 'Receipt of 20 lines, logo and barcode', samples, targets: [{ under: 40 }] };
}
