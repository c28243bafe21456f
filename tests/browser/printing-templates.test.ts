import path from 'node:path';
import type { Page } from '@playwright/test';
import { answerFileDialog, expect, test } from '../support/application.ts';
import type { Computer } from '../support/computer.ts';
import { asksBeforeClosing } from '../support/controls.ts';
import { inkOfPicture } from '../support/label-reader.ts';
import { receiptPrinterInput } from '../support/printers.ts';
import { addLabelPrinter, printingStatus } from '../support/printing-pages.ts';
import { stripedPicture } from '../support/receipts.ts';
import { openRoute, setUpComputer, signInAsAdministrator } from '../support/sign-in.ts';
import { stockUnits } from '../support/till.ts';
import { VirtualPrinterDesk } from '../support/virtual-printer-desk.ts';

const APPAREL_LABEL = 'Label 35 × 22';

function card(page: Page, name: string) {
  return page.getByRole('group', { name, exact: true });
}

function button(page: Page, name: string) {
  return page.getByRole('button', { name, exact: true });
}

async function layoutOf({ bridge }: Computer, name: string) {
  const { data } = await bridge.barcodeCenter.getTemplates();
  return JSON.parse(data?.find((template) => template.template_name === name)?.layout_json ?? '');
}

async function duplicate(page: Page, source: string, name: string): Promise<void> {
  await card(page, source).getByRole('button', { name: 'Duplicate template' }).click();
  await page.getByLabel('Template name').fill(name);
  await page.keyboard.press('Enter');
}

async function answerPrompt(page: Page, answer: string): Promise<void> {
  await expect(page.locator('input:focus')).toHaveValue('CANCEL');
  await page.keyboard.press('ArrowDown');
  await page.locator('input:focus').fill(answer);
  await page.keyboard.press('Enter');
}

async function queueOneLabel(computer: Computer): Promise<string[]> {
  await stockUnits(computer, 'Cotton Kurta', 599, 1);
  return (await computer.bridge.barcodeCenter.getPendingLabels()).data?.map(({ id }) => id) ?? [];
}

test.beforeEach(async ({ page, computer }) => {
  await setUpComputer(computer);
  await computer.bridge.shopProfile.save({ shopName: 'Meera Textiles' });
  await signInAsAdministrator(page, computer, '/settings/printing/templates');
});

test('a text that is dragged and nudged in the designer prints where it was left', async ({ page, computer }) => {
  await duplicate(page, APPAREL_LABEL, 'Sale Tag');
  await button(page, 'Add').click();
  await page.getByLabel('Text', { exact: true }).fill('SALE');

  const [x, y] = [page.getByLabel('X (dots)'), page.getByLabel('Y (dots)')];
  await x.fill('');
  await x.pressSequentially('101');
  await x.blur();
  await expect(printingStatus(page)).toHaveText('Object extends outside the label.');
  await expect(x).toHaveValue('8');
  await x.fill('10');
  await x.blur();

  const text = await page.locator('[data-key="customText"]').boundingBox();
  const { x: left = 0, y: top = 0, width = 0 } = text ?? {};
  const pixelsPerDot = width / 180;
  await page.mouse.move(left + 5, top + 5);
  await page.mouse.down();
  await page.mouse.move(left + 5 + 20 * pixelsPerDot, top + 5 + 132 * pixelsPerDot, { steps: 5 });
  await page.mouse.up();
  await page.keyboard.press('Shift+ArrowRight');
  await expect(x).toHaveValue('35');
  await expect(y).toHaveValue('140');
  expect(await asksBeforeClosing(page)).toBe(true);

  await button(page, 'Save').click();
  await expect(page.getByText('Saved', { exact: true })).toBeVisible();
  await button(page, 'Back').click();
  await card(page, 'Sale Tag').getByRole('button', { name: 'Set as Default' }).click();
  await expect(printingStatus(page)).toHaveText('Default template updated.');

  await addLabelPrinter(computer);
  await computer.bridge.barcodeCenter.printJobs({ ids: await queueOneLabel(computer) });
  const desk = new VirtualPrinterDesk(computer.spoolFolder);
  await expect.poll(() => desk.labelJobs().join('')).toMatch(/\^FO35,140\^A0N,16,16\^FB[^^]*\^FDSALE\^FS/);

  const saved = await layoutOf(computer, 'Sale Tag');
  await page.close();
  await computer.restart();
  expect(await layoutOf(computer, 'Sale Tag')).toEqual(saved);
});

test('a supplied template can be tried out on the printer but not saved', async ({
  page,
  computer,
  expectedErrors,
}) => {
  expectedErrors.push(/Test Print failed/);
  const supplied = await layoutOf(computer, APPAREL_LABEL);
  await page.getByRole('button', { name: 'Refresh Ormida templates' }).click();
  await expect(printingStatus(page)).toHaveText((await computer.bridge.templates.refreshSystem()).message);
  await expect(card(page, APPAREL_LABEL).getByRole('button', { name: 'Default', exact: true })).toBeDisabled();
  await expect(card(page, 'Label 60 × 12').getByRole('button', { name: 'Delete template' })).toBeDisabled();

  await card(page, APPAREL_LABEL).getByRole('link', { name: 'Preview template' }).click();
  await page.getByLabel('Y (dots)').fill('150');
  await button(page, 'Test Print').click();
  await expect(printingStatus(page)).toHaveText('Printer is not configured.');
  await addLabelPrinter(computer);
  await button(page, 'Test Print').click();
  const desk = new VirtualPrinterDesk(computer.spoolFolder);
  await expect.poll(() => desk.labelJobs()).toEqual([expect.stringContaining('^FO8,150')]);

  await button(page, 'Save As').click();
  await answerPrompt(page, 'SAVE');
  await expect(printingStatus(page)).toHaveText(
    'Ormida SYSTEM templates are read-only. Create a customized copy instead.',
  );
  await expect(page.getByLabel('Y (dots)')).toHaveValue('150');

  await page.getByRole('link', { name: 'Templates', exact: true }).first().click();
  await answerPrompt(page, ' discard');
  await expect(card(page, APPAREL_LABEL)).toBeVisible();
  expect(await layoutOf(computer, APPAREL_LABEL)).toEqual(supplied);
});

test('an exported label comes back as a label and is refused as a receipt', async ({
  page,
  computer,
  expectedErrors,
}) => {
  expectedErrors.push(/cannot be imported/);
  const file = path.join(computer.folder, 'sale-tag.ormida-template');
  await duplicate(page, APPAREL_LABEL, 'Sale Tag');
  await button(page, 'Save As').click();
  await card(page, 'Sale Tag').getByRole('button', { name: 'Export template' }).click();
  await answerFileDialog(page, 'Export Template', file);
  await expect(printingStatus(page)).toHaveText('Template exported.');

  await button(page, 'Import receipt template').click();
  await answerFileDialog(page, 'Import Template', file);
  await expect(printingStatus(page)).toHaveText('This is a Label template and cannot be imported as a Bill template.');

  await button(page, 'Import label template').click();
  await answerFileDialog(page, 'Import Template', file);
  await expect(card(page, 'Sale Tag (Imported)')).toHaveCount(1);
  expect(await layoutOf(computer, 'Sale Tag (Imported)')).toEqual(await layoutOf(computer, 'Sale Tag'));
});

test('a copy of the standard bill is designed from its preview and keeps its changes', async ({ page }) => {
  await card(page, 'Standard Bill').getByRole('button', { name: 'Preview template' }).click();
  await expect(button(page, 'Read Only')).toBeDisabled();
  await page.getByRole('link', { name: 'Back' }).click();

  await duplicate(page, 'Standard Bill', 'Festival Bill');
  const preview = page.locator('app-receipt-preview');
  await preview
    .getByRole('button', { name: /000000000123/ })
    .first()
    .click();
  const widths = card(page, 'Bill row widths');
  await widths.getByLabel('Bill number').fill('50');
  await widths.getByLabel('Date').fill('30');
  await widths.getByLabel('Time').fill('19');
  await expect(button(page, 'Test Print')).toBeDisabled();
  await expect(printingStatus(page)).toHaveText('All configured row widths must total exactly 100%.');
  await widths.getByLabel('Time').fill('20');
  await button(page, 'Test Print').click();
  await expect(printingStatus(page)).toHaveText('Select and save a default receipt printer first.');

  const shopName = preview.getByRole('button', { name: 'Meera Textiles' });
  await shopName.click();
  await expect(shopName).toHaveAttribute('aria-current', 'true');
  await page.getByLabel('Font size').fill('20');
  await expect(shopName).toHaveCSS('font-size', '20px');
  expect(await asksBeforeClosing(page)).toBe(true);
  await button(page, 'Save').click();
  await expect(printingStatus(page)).toHaveText('Receipt template saved.');
  expect(await asksBeforeClosing(page)).toBe(false);

  await page.getByRole('link', { name: 'Back' }).click();
  const copy = page.getByRole('region', { name: 'Standard Bill' }).getByRole('group', { name: 'Festival Bill' });
  await copy.getByRole('button', { name: 'Preview template' }).click();
  await expect(page.getByLabel('Font size')).toHaveValue('20');
});

test('the preview shows a logo in the black and white of the print', async ({ page, computer }) => {
  const logoPath = stripedPicture(120, 60, ['#999999', '#d4af37']);
  await computer.bridge.shopProfile.save({ shopName: 'Meera Textiles', logoPath });
  await openRoute(page, '/settings/printing/receipt-template');
  await button(page, 'Shop Logo').click();
  await page.getByLabel('Visible').check();
  const picture = await page.getByAltText('Shop logo').screenshot();
  const ink = await inkOfPicture(picture, (width) => 120 / width);
  expect(Math.round(Math.max(...ink.map(({ x }) => x)) / 10)).toBe(6);
});

test('opening and saving a bill in the designer changes no byte of its receipt', async ({ page, computer }) => {
  const { pos, templates } = computer.bridge;
  const desk = new VirtualPrinterDesk(computer.spoolFolder);
  await computer.bridge.shopProfile.save({ shopName: 'Meera Textiles', addressLine1: '12 MG Road', phone: '98470' });
  const { data: printer } = await computer.bridge.barcodeCenter.savePrinter(receiptPrinterInput());
  const printed = async (id: string) => {
    const receiptTemplate = (await templates.get(id))?.design ?? {};
    const configuration = { ...(await pos.getPrintingConfiguration()), receiptTemplate };
    expect(await pos.testReceiptPrinter(printer?.id, configuration)).toMatchObject({ success: true });
    return desk.receiptJobs().at(-1)?.toString('hex');
  };

  for (const bill of await templates.list('BILL')) {
    const { id } = bill.source === 'SYSTEM' ? await templates.duplicate({ id: bill.id }) : bill;
    const before = await printed(id);
    await openRoute(page, `/settings/printing/receipt-template?templateId=${id}`);
    await expect(page.locator('app-receipt-line-view').first()).toBeVisible();
    await button(page, 'Save').click();
    await expect(printingStatus(page)).toHaveText('Receipt template saved.');
    await page.getByRole('link', { name: 'Back' }).click();
    await expect(card(page, APPAREL_LABEL)).toBeVisible();
    expect(await printed(id), bill.name).toBe(before);
  }
});
