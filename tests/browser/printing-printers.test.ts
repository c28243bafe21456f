import { VIRTUAL_LABEL_PRINTER, VIRTUAL_RECEIPT_PRINTER } from '#core/spooler/virtual-printers';
import { expect, test } from '../support/application.ts';
import { button } from '../support/controls.ts';
import { barcodesIn, labelPrinterInput } from '../support/printers.ts';
import { addDefaultPrinter, addLabelPrinter, printingStatus } from '../support/printing-pages.ts';
import { openRoute, setUpComputer, signInAsAdministrator, signInAsEmployee } from '../support/sign-in.ts';
import { VirtualPrinterDesk } from '../support/virtual-printer-desk.ts';

test('a new shop adds both printers, tests them and sets its receipt paper', async ({ page, computer }) => {
  const desk = new VirtualPrinterDesk(computer.spoolFolder);
  await signInAsAdministrator(page, computer, '/settings/printing/calibration');
  await expect(page.getByText('No label printer configured.')).toBeVisible();
  await page.getByRole('link', { name: 'Printers', exact: true }).click();
  await expect(page.getByText(/^No (label|receipt) printers configured.$/)).toHaveCount(2);

  await addDefaultPrinter(page, VIRTUAL_LABEL_PRINTER, 'Label');
  await addDefaultPrinter(page, VIRTUAL_RECEIPT_PRINTER, 'Receipt');
  await button(page, 'Test').click();
  await expect(printingStatus(page)).toHaveText('Rupee bitmap test sent. Confirm that ₹123 printed correctly.');
  await button(page, 'Test Print').click();
  await expect(printingStatus(page)).toHaveText(`Test receipt sent to ${VIRTUAL_RECEIPT_PRINTER}.`);
  expect([desk.labelJobs().length, desk.receiptJobs().length]).toEqual([1, 1]);

  await page.getByRole('group', { name: VIRTUAL_RECEIPT_PRINTER }).getByRole('button', { name: 'Settings' }).click();
  await page.getByLabel('Paper width').selectOption('58 mm');
  await page.getByLabel('Characters per line').fill('32');
  await page.keyboard.press('Enter');
  await expect(page.getByRole('dialog')).toBeHidden();
  await openRoute(page, '/settings/printing/receipt-template');
  await expect(page.getByText('58 mm · 32 characters')).toBeVisible();
});

test('a calibration is stored, printed and brought back by Cancel', async ({ page, computer }) => {
  const desk = new VirtualPrinterDesk(computer.spoolFolder);
  await addLabelPrinter(computer);
  await computer.bridge.barcodeCenter.savePrinter(labelPrinterInput({ printerName: 'Labels B', isDefault: false }));
  await signInAsAdministrator(page, computer, '/settings/printing/calibration');
  await page.getByRole('group', { name: 'Horizontal steps' }).getByRole('button', { name: '+10' }).click();
  await page.getByRole('group', { name: 'Column 2' }).getByRole('button', { name: '→' }).click({ clickCount: 2 });
  await page.getByLabel('Darkness').fill('20');
  await button(page, 'Save & Test Print').click();

  await expect.poll(() => desk.labelJobs().map((job) => barcodesIn(job).length)).toEqual([3]);
  const { data: printers } = await computer.bridge.barcodeCenter.getPrinters();
  expect(JSON.parse(printers?.[0]?.profile_calibrations_json ?? '').APPAREL_35X22).toMatchObject({
    leftOffsetMm: 1.251,
    darkness: 20,
    columnOffsets: [{ xMm: 0 }, { xMm: 0.2 }, { xMm: 0 }],
  });

  await expect(printingStatus(page)).toHaveText('Calibration saved.');
  await page.getByLabel('Darkness').fill('5');
  await expect(printingStatus(page)).toBeHidden();
  await expect(page.getByRole('group', { name: 'Print quality' })).toContainText('5');
  await button(page, 'Set as Default').click();
  await button(page, 'Stay').click();
  const chosenPrinter = page.getByRole('combobox', { name: 'Printer', exact: true });
  await chosenPrinter.selectOption('Labels B');
  await button(page, 'Stay').click();
  await expect(chosenPrinter.locator('option:checked')).not.toHaveText('Labels B');
  await expect(page.getByLabel('Darkness')).toHaveValue('5');
  await button(page, 'Cancel').click();
  await expect(page.getByLabel('Darkness')).toHaveValue('20');

  await page.getByLabel('Template').selectOption('Label 60 × 12');
  await expect(page.getByText('60 × 12 mm · 203 DPI · single label preview')).toBeVisible();
  await expect(page.getByLabel('Column pitch')).toBeHidden();
  await page.getByLabel('Boundary tolerance').fill('-1');
  await page.keyboard.press('Enter');
  await expect(printingStatus(page)).toHaveText('Boundary tolerance must be a non-negative whole number of dots.');
});

test("a printer's card opens its own calibration, and is the default only while labels print on it", async ({
  page,
  computer,
}) => {
  await signInAsAdministrator(page, computer, '/settings/printing/printers');
  await addDefaultPrinter(page, VIRTUAL_LABEL_PRINTER, 'Label');
  const { barcodeCenter } = computer.bridge;
  const { id = '' } = (await barcodeCenter.getPrinters()).data?.[0] ?? {};
  const { data: other } = await barcodeCenter.savePrinter(labelPrinterInput({ printerName: 'Back', isDefault: false }));
  await openRoute(page, '/settings/printing/calibration');
  await expect(page.getByRole('combobox', { name: 'Printer', exact: true })).toHaveValue(id);
  await button(page, 'Deactivate').click();
  await expect(page.getByLabel('Darkness')).toBeVisible();
  await expect.poll(async () => (await barcodeCenter.getDefaultPrinter()).data).toBeNull();
  await barcodeCenter.activatePrinter({ id });

  for (const printer of [{ id, printer_name: VIRTUAL_LABEL_PRINTER }, other]) {
    await page.getByRole('link', { name: 'Printers', exact: true }).click();
    const calibration = page
      .getByRole('group', { name: printer?.printer_name })
      .getByRole('button', { name: 'Calibration' });
    await expect(calibration).toBeVisible();
    await expect(page.getByText('✓ Default Label Printer')).toBeHidden();
    await calibration.click();
    await expect(page.getByRole('combobox', { name: 'Printer', exact: true })).toHaveValue(printer?.id ?? '');
  }
});

test('a role that may only read the printing settings can test but store nothing', async ({ page, computer }) => {
  await setUpComputer(computer);
  await addLabelPrinter(computer);
  const role = { permissions: { 'feature.settings.printing': 'READ' } } as const;
  const expectDisabled = async (route: string, ...names: string[]) => {
    await openRoute(page, `/settings/printing/${route}`);
    for (const name of names) {
      await expect(button(page, name).first()).toBeDisabled();
    }
  };
  await signInAsEmployee(page, computer, role, '/settings/printing/printers');
  await expectDisabled('printers', 'Add Printer', 'Remove');
  await expect(page.getByRole('radio')).toBeDisabled();
  await expectDisabled('templates', 'Import label template', 'Duplicate template', 'Set as Default');
  await expectDisabled('receipt-template', 'Save');
  await expectDisabled('designer/template-apparel', 'Save');
  await expectDisabled('calibration', 'Calibrate Media', 'Feed Test', 'Set as Default', 'Deactivate', 'Save');

  await page.getByLabel('Speed').fill('6');
  await page.keyboard.press('Enter');
  await button(page, 'Test Print').click();
  await expect(page.getByText('Test print sent.')).toBeVisible();
  expect((await computer.bridge.barcodeCenter.getPrinters()).data).toMatchObject([{ print_speed: 3 }]);
});
