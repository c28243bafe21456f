import { VIRTUAL_LABEL_PRINTER } from '#core/spooler/virtual-printers';
import { expect, test } from '../support/application.ts';
import { holdAnswers } from '../support/held-answers.ts';
import { signInAsAdministrator, signInAsEmployee } from '../support/sign-in.ts';
import { StockRoom } from '../support/stock-room.ts';
import { Till } from '../support/till.ts';

test('all pending labels print, those of a shared barcode too, but not for a viewer', async ({ computer, page }) => {
  const room = await StockRoom.open(computer);
  await room.purchase([
    [await room.product('Kurta'), 3],
    [await room.product('Socks', { barcodeMode: 'PER_SKU' }), 12],
  ]);

  await signInAsEmployee(page, computer, { permissions: { 'feature.barcode.print': 'READ' } }, '/barcode-center');
  await page.getByRole('treeitem').press('Space');
  await expect(page.getByText('15 selected')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Print Selected' })).toBeDisabled();
  await expect(page.getByRole('button', { name: 'Print All Pending' })).toBeDisabled();
  await page.keyboard.press('Control+P');
  await page.keyboard.press('Control+Shift+P');
  await page.getByRole('treeitem').press('Space');
  await expect(page.getByText('0 selected')).toBeVisible();
  await expect(page.getByRole('dialog')).toBeHidden();

  await signInAsAdministrator(page, computer, '/barcode-center');
  await expect(page.getByText('15 pending')).toBeVisible();
  await page.getByRole('button', { name: 'Print All Pending' }).click();
  await page.getByRole('button', { name: 'Print 15 Labels' }).click();
  await expect(page.getByText('15 Labels Printed Successfully')).toBeVisible();
  await expect(page.getByText('All labels are printed')).toBeVisible();
  expect(room.printedBarcodes()).toHaveLength(15);
});

test('a run that the printer refuses is resumed after a restart', async ({ computer, page }) => {
  const room = await StockRoom.open(computer, { columnCount: 1 });
  const items = await room.openingStock(await room.product('Kurta'), 45);
  await computer.bridge.barcodeCenter.setBatchSize({ batchSize: 20 });
  room.printers.setFault(VIRTUAL_LABEL_PRINTER, 'PAPER_OUT', 2);
  await signInAsAdministrator(page, computer, '/barcode-center');

  await expect(page.getByText('45 pending')).toBeVisible();
  await page.keyboard.press('Control+Shift+P');
  await page.getByRole('button', { name: 'Print 45 Labels' }).click();
  const panel = page.getByRole('region', { name: 'Print progress' });
  await expect(panel).toContainText(/FAILED\s*20 \/ 45/);
  await expect(page.getByRole('alert')).toHaveText('PAPER_OUT: Printer is out of labels.');

  await page.goto('about:blank');
  room.printers.clearFaults();
  await computer.restart();
  await signInAsAdministrator(page, computer, '/barcode-center');
  await expect(panel).toContainText(/FAILED\s*20 \/ 45.*PAPER_OUT/);
  await panel.getByRole('button', { name: 'Resume Printing' }).click();
  await expect(page.getByText('45 Labels Printed Successfully')).toBeVisible();
  await expect(panel).toBeHidden();
  expect(room.printedBarcodes().sort()).toEqual(items.map(({ barcode }) => barcode).sort());
});

test('a printed barcode is duplicated, and the history finds both of its prints', async ({ computer, page }) => {
  const room = await StockRoom.open(computer);
  const [item] = await room.openingStock(await room.product('Kurta'), 3);
  const barcode = item?.barcode ?? '';
  await room.printPendingLabels();
  await signInAsAdministrator(page, computer, '/barcode-center/search');

  await page.getByLabel('Search printed labels').fill(barcode);
  await page.keyboard.press('Enter');
  await expect(page.getByText('1 printed · 0 selected')).toBeVisible();
  await page.getByRole('button', { name: 'Expand All' }).click();
  await page.getByRole('button', { name: 'Reprint with reason' }).click();
  await page.getByLabel('Copies per label').selectOption({ label: '2' });
  await page.getByRole('textbox', { name: 'Reason' }).fill('Torn');
  await page.getByRole('button', { name: 'Print Duplicate' }).click();
  await expect(page.getByText('2 Labels Printed Successfully')).toBeVisible();
  expect(room.printedBarcodes().slice(3)).toEqual([barcode, barcode]);

  await page.getByRole('link', { name: 'History', exact: true }).click();
  await page.getByLabel('Search print history').fill('kurta');
  await expect(page.getByRole('row').filter({ hasText: 'PRINTED' })).toHaveCount(4);
  await page.getByLabel('Search print history').fill(barcode);
  await expect(page.getByRole('row').filter({ hasText: 'PRINTED' })).toHaveText([
    new RegExp(`${barcode}\\s*2\\s*Torn`),
    new RegExp(`${barcode}\\s*1\\s*Original label`),
  ]);
});

test('garments scanned one after another each get their own label, however late a reload answers', async ({
  computer,
  page,
}) => {
  const room = await StockRoom.open(computer);
  const [kurta] = await room.openingStock(await room.product('Kurta'), 1);
  const [saree] = await room.openingStock(await room.product('Saree'), 1);
  await room.printPendingLabels();
  const answerTo = await holdAnswers(page);
  await signInAsAdministrator(page, computer, '/barcode-center/search');
  await expect(page.getByText('2 printed · 0 selected')).toBeVisible();
  const till = new Till(page);
  const details = page.getByRole('region', { name: 'Details' });
  const dialog = page.getByRole('dialog', { name: 'Print Duplicate Label' });

  for (const { item, name } of [
    { item: kurta, name: 'Kurta' },
    { item: saree, name: 'Saree' },
  ]) {
    const reload = answerTo('barcode:search');
    await page.keyboard.press('F5');
    const showOldLabels = await reload;
    await till.burst(`${item?.barcode}\n`);
    await expect(page.getByText('1 printed · 0 selected')).toBeVisible();
    showOldLabels();
    await expect(details).toContainText('Select a barcode');

    await page.getByRole('button', { name: 'Expand All' }).click();
    await page.getByRole('treeitem').filter({ hasText: item?.barcode }).click();
    await details.getByRole('button', { name: 'Reprint' }).click();
    await expect(dialog.getByRole('listitem')).toHaveText(`${name}${item?.barcode}`);
    await dialog.getByRole('textbox', { name: 'Reason' }).fill('Torn');
    await dialog.getByRole('button', { name: 'Print Duplicate' }).click();
    await expect(page.getByText('1 Labels Printed Successfully')).toBeVisible();
  }
  expect(room.printedBarcodes().slice(2)).toEqual([kurta?.barcode, saree?.barcode]);
});
