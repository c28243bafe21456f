import type { LabelField } from '#common/labels/layout';
import { expect, test } from '../support/application.ts';
import { button } from '../support/controls.ts';
import { inkOfLabels, inkOfPicture, strayInk } from '../support/label-reader.ts';
import { labelPrinterInput } from '../support/printers.ts';
import { setUpComputer, signInAsAdministrator } from '../support/sign-in.ts';
import { VirtualPrinterDesk } from '../support/virtual-printer-desk.ts';

const ROLL = { width: 109, height: 24 };

const FIELDS: LabelField[] = [
  { key: 'shopName', x: 8, y: 6, width: 170, height: 24, fontWidth: 20, fontHeight: 20, reversePrint: true },
  { key: 'productName', x: 184, y: 8, width: 80, lineLimit: 2, rotation: 'R' },
  { key: 'color', x: 8, y: 40, width: 90, rotation: 'B', reversePrint: true, boldSimulation: true },
  { key: 'size', x: 36, y: 146, width: 60, fontWidth: 24, fontHeight: 24, rotation: 'I' },
  { key: 'barcode', x: 36, y: 40, width: 140, height: 60, showHumanReadable: true },
  { key: 'customText', value: 'Hand wash only', x: 36, y: 116, width: 130, alignment: 'RIGHT' },
  { key: 'sellingPrice', x: 110, y: 142, width: 90, height: 30, fontWidth: 26, fontHeight: 30, reversePrint: true },
  { key: 'barcode', symbology: 'QR', x: 212, y: 100, width: 64, height: 64, moduleWidth: 2 },
];

// Fine enough to see the thinnest stroke.
test.use({ deviceScaleFactor: 3 });

for (const dpi of [203, 300]) {
  test(`a label prints where its preview shows it at ${dpi} dpi, also when moved up and left`, async ({
    page,
    computer,
  }) => {
    const { barcodeCenter, shopProfile } = computer.bridge;
    const desk = new VirtualPrinterDesk(computer.spoolFolder);
    await setUpComputer(computer);
    await shopProfile.save({ shopName: 'Meera Textiles' });
    await barcodeCenter.savePrinter(labelPrinterInput({ dpi }));
    const { data: template } = await barcodeCenter.saveTemplate({
      templateCode: 'TRIAL',
      templateName: 'Trial',
      labelProfile: 'APPAREL_35X22',
      labelWidth: 35,
      labelHeight: 22,
      paperType: 'THERMAL',
      dpi: 203,
      layoutJson: JSON.stringify({ fields: FIELDS.map((field) => ({ ...field, visible: true })) }),
    });
    await signInAsAdministrator(page, computer, `/settings/printing/calibration/${template?.id}`);

    for (const job of [0, 1]) {
      await button(page, 'Save & Test Print').click();
      await expect.poll(() => desk.labelJobs().length).toBe(job + 1);
      const zpl = desk.labelJobs()[job] ?? '';
      const printed = await inkOfLabels(zpl, ROLL.width, ROLL.height, dpi);
      const shown = await inkOfPicture(await page.locator('.media').screenshot(), (width) => ROLL.width / width);
      expect(printed.length).toBeGreaterThan(10_000);
      expect(strayInk(printed, shown).slice(0, 5)).toEqual([]);
      expect(strayInk(shown, printed).slice(0, 5)).toEqual([]);

      for (const name of ['Horizontal steps', 'Vertical steps']) {
        await page
          .getByRole('group', { name })
          .getByRole('button', { name: /^[-−]10$/ })
          .click({ clickCount: 3 });
      }
    }
    expect(desk.labelJobs()[1]).toContain('^FO0,0^GB');
  });
}
