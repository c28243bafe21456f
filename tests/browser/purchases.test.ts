import type { Page } from '@playwright/test';
import Database from 'better-sqlite3';
import { billReply, failureReply, StubAiService } from '#tests/support/ai-service';
import { expect, test } from '#tests/support/application';
import { seedMaster, seedProduct } from '#tests/support/catalogue-over-bridge';
import type { Computer } from '#tests/support/computer';
import { button } from '#tests/support/controls';
import { enterByHand, FINGER_MS } from '#tests/support/keyboard';
import { addLine, enterHeader, reviewAndConfirm } from '#tests/support/purchase-entry';
import { logOut, openRoute, setUpComputer, signInAsAdministrator } from '#tests/support/sign-in';

const SUPPLIER = 'Surat Textiles';

async function openShop(computer: Computer): Promise<string> {
  await setUpComputer(computer);
  return (await computer.bridge.suppliers.create({ supplierName: SUPPLIER })).id;
}

/** Chooses the type of the last charge row, or creates it. */
async function chooseChargeType(page: Page, name: string): Promise<void> {
  const picker = page.locator('app-expense-type-picker').last();
  await picker.getByRole('button').click();
  await picker.getByLabel('Search expense types').fill(name);
  await picker.locator('.om-item', { hasText: name }).click();
  await expect(button(page, name)).toBeFocused();
}

async function chooseFile(page: Page, name: string, content: string): Promise<void> {
  await page
    .locator('app-ai-purchase-page > input')
    .setInputFiles({ name, mimeType: '', buffer: Buffer.from(content) });
}

async function stockOf(computer: Computer, skus: { id: string }[]): Promise<number[]> {
  const movements = await Promise.all(skus.map((sku) => computer.bridge.inventory.getMovements(sku.id)));
  return movements.map((own) => own.reduce((stock, movement) => stock + movement.quantityDelta, 0));
}

test('a bill with charges and a percent discount is entered, reviewed and received', async ({ page, computer }) => {
  await setUpComputer(computer);
  const shirt = await seedProduct(computer, 'Cotton Shirt', [{}]);
  const jeans = await seedProduct(computer, 'Slim Jeans', [{}]);
  await seedProduct(computer, 'Silk Scarf', [{}]);
  await signInAsAdministrator(page, computer, '/purchases');
  await page.getByRole('link', { name: 'Create Purchase' }).click();
  await expect(page.getByLabel('Add product')).toBeEnabled();
  await expect(page.getByText('Saved locally')).toBeVisible();

  const { id: supplierId } = await computer.bridge.suppliers.create({ supplierName: SUPPLIER });
  await enterHeader(page, SUPPLIER, 'INV-101');
  const line = await addLine(page, 'Cotton Shirt', {
    Quantity: '10',
    'Purchase price': '100',
    'Margin percentage': '40',
  });
  await expect(line.getByLabel('Selling price')).toHaveValue('149');
  await chooseChargeType(page, 'Transport');
  await page.getByLabel('Value').fill('50');
  await button(page, 'Add Item').click();
  await expect(page.locator('app-expense-type-picker')).toHaveCount(2);
  await chooseChargeType(page, 'Discount');
  await page.getByLabel('Discount mode').selectOption('PERCENT');
  await page.getByPlaceholder('0%').fill('10');
  await page.getByLabel('Paid', { exact: true }).fill('300');
  await addLine(page, 'Slim Jeans', { Quantity: '5', 'Purchase price': '200' });
  const summary = ['2 / 2', '15', '₹2,000.00', '₹50.00', '− ₹200.00', '₹1,850.00', '', '₹1,550.00'];
  await expect(page.locator('app-entry-summary dd')).toHaveText(summary);
  await addLine(page, 'Silk Scarf');
  await page.getByLabel('Purchase price').nth(1).focus();

  await page.keyboard.press('Control+s');
  await expect(page).toHaveURL(/purchases\/.+\/edit$/);
  await expect(page.getByLabel('Purchase price').last()).toBeFocused();
  await expect(page.getByText('PUR000001 has been saved.')).toContainText('without a quantity: Silk Scarf.');
  await expect(page.locator('app-entry-summary dd')).toHaveText(summary);
  await reviewAndConfirm(page);

  expect(await stockOf(computer, [...shirt.skus, ...jeans.skus])).toEqual([10, 5]);
  expect((await computer.bridge.barcodeCenter.getPendingLabels()).data).toHaveLength(15);
  expect(await computer.bridge.suppliers.getCurrentBalance(supplierId)).toBe(1550);
  const details = page.url();
  await openRoute(page, '/purchases');
  await page.goto(`${details}/edit`);
  await expect(page).toHaveURL(details);
});

test('the variant editor adds a color and a size to a stocked product', async ({ page, computer }) => {
  await openShop(computer);
  const { id } = await seedProduct(computer, 'Polo Tee', [{ color: 'Red', size: 'S', quantity: 3 }]);
  await seedMaster(computer, 'SIZE', 'M');
  await signInAsAdministrator(page, computer, '/purchases/new');
  await enterHeader(page, SUPPLIER, 'INV-7');
  await addLine(page, 'Polo Tee');
  await button(page, 'Select Variants').click();

  const editor = page.getByRole('dialog', { name: 'Polo Tee Variants' });
  const choices = [
    ['Color', 'red', 1],
    ['Color', 'Blue', 2],
    ['Size', 'S', 2],
  ] as const;
  for (const [label, name, rowCount] of choices) {
    const field = editor.getByRole('textbox', { name: label });
    await enterByHand(field, name);
    await expect(editor.getByLabel(/^Qty for/)).toHaveCount(rowCount);
    await expect(field).toBeFocused();
  }
  await page.keyboard.type('m');
  // Its second click finds the next suggestion in its place.
  await editor.getByRole('button', { name: /^M/ }).dblclick({ delay: FINGER_MS });
  await expect(editor.getByLabel(/^Qty for/)).toHaveCount(4);
  await editor.getByLabel('Qty', { exact: true }).fill('10');
  await expect(button(page, 'Apply')).toBeDisabled();
  await editor.getByLabel('Auto Split').check();
  for (const [variant, quantity] of Object.entries({
    'Red / S': '3',
    'Blue / S': '3',
    'Red / M': '2',
    'Blue / M': '2',
  })) {
    await expect(editor.getByLabel(`Qty for ${variant}`)).toHaveValue(quantity);
  }
  await page.keyboard.press('Control+s');
  await expect(editor.getByRole('alert')).toContainText('Finish editing variants');
  await button(page, 'Apply').click();
  await reviewAndConfirm(page);

  expect(await stockOf(computer, await computer.bridge.products.getSkus(id))).toEqual([6, 3, 2, 2]);
});

test('a duplicate invoice number is marked, and no entry is lost', async ({ page, computer, expectedErrors }) => {
  expectedErrors.push(/already exists/);
  const supplierId = await openShop(computer);
  await seedProduct(computer, 'Cotton Shirt', [{}]);
  await computer.bridge.purchases.save({
    supplierId,
    supplierInvoiceNumber: 'INV-101',
    purchaseDate: '2026-03-01',
    items: [],
  });
  await signInAsAdministrator(page, computer, '/purchases/new');
  await enterHeader(page, SUPPLIER, 'inv-101');
  const line = await addLine(page, 'Cotton Shirt', { Quantity: '4' });

  await button(page, 'Save Draft').click();
  const invoice = page.getByLabel('Supplier Invoice No.');
  await expect(invoice).toHaveAttribute('aria-invalid', 'true');
  await button(page, 'Go to invoice number').click();
  await expect(invoice).toBeFocused();
  await button(page, 'Back').click();
  const question = page.getByRole('dialog', { name: 'Unsaved purchase changes' });
  await question.getByRole('button', { name: 'Stay' }).click();
  await expect(line.getByLabel('Quantity')).toHaveValue('4');

  await invoice.fill('INV-102');
  await expect(invoice).not.toHaveAttribute('aria-invalid');
  await button(page, 'Back').click();
  await expect(question).toBeVisible();
  await page.keyboard.press('Control+s');
  await expect(page.getByRole('row', { name: /PUR000002.*INV-102.*₹400/ })).toBeVisible();
});

test('without a key, a text bill is mapped and appended to the purchase being entered', async ({ page, computer }) => {
  await openShop(computer);
  await seedProduct(computer, 'Cotton Shirt', [{}]);
  await seedProduct(computer, 'Slim Jeans', [{}]);
  await signInAsAdministrator(page, computer, '/purchases/new');
  await enterHeader(page, SUPPLIER, 'INV-9');
  await addLine(page, 'Slim Jeans', { Quantity: '1' });
  await button(page, 'AI Purchase').click();

  await chooseFile(page, 'bill.jpg', 'a photo');
  await expect(button(page, 'Process bill')).toBeDisabled();
  await expect(page.getByText('AI connected')).toBeHidden();
  await chooseFile(page, 'bill.csv', '1,Cotton Shirt,2,150\n2,Denim Cap,3,80');
  await button(page, 'Process bill').click();
  await expect(page.getByText('2 supplier lines · 1 mapped')).toBeVisible();
  await button(page, 'Find or add product').click();
  await button(page, 'Add new product').click();
  await button(page, 'Create & map').click();
  await button(page, 'Confirm mapping').click();
  await button(page, 'Add Items to Purchase').click();

  await expect(page.getByLabel('Supplier Invoice No.')).toHaveValue('INV-9');
  await button(page, 'Save Draft').click();
  await expect(page).toHaveURL(/edit$/);
  expect(await computer.bridge.purchases.search()).toMatchObject([
    {
      notes: 'AI source: bill.csv',
      items: [
        { productName: 'Slim Jeans', quantity: 1 },
        { productName: 'Cotton Shirt', quantity: 2, purchasePrice: 150 },
        { productName: 'Denim Cap', quantity: 3, purchasePrice: 80, sellingPrice: 119 },
      ],
    },
  ]);
});

test('a photo is read by the AI service after a failed try, and edited by the keyboard', async ({
  page,
  newComputer,
  expectedErrors,
}) => {
  expectedErrors.push(/overloaded/);
  const ai = new StubAiService();
  const computer = await newComputer({ OPENAI_BASE_URL: await ai.start() }).start();
  const supplierId = await openShop(computer);
  await seedProduct(computer, 'Polo Tee', [
    { color: 'Red', size: 'S' },
    { color: 'Red', size: 'M' },
  ]);
  await computer.bridge.aiPurchase.saveApiKey('sk-test-0123456789abcdefghij');
  const lines = [{ description: 'POLO TEE red S/M', quantity: 5 }];
  ai.willReply(
    failureReply(503, 'The service is overloaded.'),
    billReply({ supplierName: 'surat textiles', invoiceNumber: 'B-4', lines }),
  );
  await signInAsAdministrator(page, computer, '/purchases/ai');

  await expect(page.getByText('AI connected')).toBeVisible();
  await page.getByLabel('AI model').selectOption('ZIDA');
  await chooseFile(page, 'bill.png', 'a photo');
  await button(page, 'Process bill').click();
  await expect(page.getByRole('alert')).toContainText('The service is overloaded.');
  await button(page, 'Process bill').click();

  await button(page, 'Edit Quantity for S').click();
  await page.getByLabel('Quantity for S', { exact: true }).fill('2.5');
  await button(page, 'Add Items to Purchase').click();
  await expect(page.getByRole('alert')).toHaveText('Enter a whole-number quantity of zero or more.');
  await page.getByLabel('Quantity for S', { exact: true }).fill('7');
  await page.keyboard.press('Tab');
  await expect(page.getByLabel('Purchase price for S', { exact: true })).toBeFocused();
  await page.keyboard.type('120');
  await page.keyboard.press('Enter');
  await expect(button(page, 'Edit Purchase price for S')).toBeFocused();
  await expect(button(page, 'Edit Purchase price for Polo Tee')).toHaveText('Mixed');
  await button(page, 'Add Items to Purchase').click();
  await reviewAndConfirm(page);
  await ai.stop();

  const items = [
    { sizeName: 'S', quantity: 7, purchasePrice: 120, aiConfidence: 0.9 },
    { sizeName: 'M', quantity: 2, purchasePrice: 100 },
  ];
  expect(await computer.bridge.purchases.search()).toMatchObject([{ supplierId, supplierInvoiceNumber: 'B-4', items }]);
});

test('opening stock that fails midway is completed by a second press', async ({ page, computer, expectedErrors }) => {
  expectedErrors.push(/The disk hiccuped/);
  await setUpComputer(computer);
  const skus = [];
  for (const name of ['Belt', 'Cap', 'Scarf']) {
    skus.push(...(await seedProduct(computer, name, [{}])).skus);
  }
  const database = new Database((await computer.bridge.database.getStatus()).databasePath ?? '');
  database.exec(`CREATE TRIGGER hiccup BEFORE INSERT ON inventory_stock_movements WHEN NEW.quantity_delta = 5
                 BEGIN SELECT RAISE(ABORT, 'The disk hiccuped.'); END`);
  await signInAsAdministrator(page, computer);
  await openRoute(page, '/products/ai-opening-stock');
  await chooseFile(page, 'stock.tsv', '1\tBelt\t4\t90\n2\tCap\t5\t60\n3\tScarf\t6\t70');
  await button(page, 'Read Opening Stock').click();

  await button(page, 'Apply Opening Stock').click();
  await expect(page.getByRole('alert')).toContainText('Stock already added was kept and its quantities are now 0.');
  database.exec('DROP TRIGGER hiccup').close();
  await button(page, 'Apply Opening Stock').click();

  await expect(page.getByText('AI opening stock added: 2 products · 2 SKUs · 11 pcs.')).toBeVisible();
  expect(await stockOf(computer, skus)).toEqual([4, 5, 6]);
});

test('a bill reaches products past the first 500, and a freight row of 0 blocks nothing', async ({
  page,
  computer,
}) => {
  const supplierId = await openShop(computer);
  const saree = await seedProduct(computer, 'Zari Saree', [{}]);
  const { categoryId, unitId } = saree;
  for (let number = 1; number <= 500; number++) {
    await computer.bridge.products.create({
      productName: `Item ${number}`,
      productType: 'SIMPLE',
      categoryId,
      unitId,
      skus: [{}],
    });
  }
  const top = await seedProduct(computer, 'Zip Top', [{ color: 'Red', size: 'S' }]);
  await signInAsAdministrator(page, computer, '/purchases/new');
  await enterHeader(page, SUPPLIER, 'INV-3');
  await button(page, 'AI Purchase').click();
  const bill = 'SL,Item,Qty,Rate\n1,Zari Saree,3,"1,250.00"\n2,Ladies top,2,₹300\n3,Freight,1,90\n4,Jeans,5,1,100';
  await chooseFile(page, 'bill.csv', bill);
  await button(page, 'Process bill').click();
  await expect(page.getByLabel('Lines to check')).toContainText('4,Jeans,5,1,100');

  await button(page, 'Find or add product').first().click();
  await page.getByLabel('Search products').fill('zip');
  await page.getByRole('button', { name: /Zip Top/ }).click();
  await button(page, 'Confirm mapping').click();
  await expect(page.getByRole('row', { name: /Zip Top Ladies top/ })).toBeVisible();
  await button(page, 'Edit Quantity for Freight').click();
  await enterByHand(page.getByLabel('Quantity for Freight', { exact: true }), '0');
  await button(page, 'Add Items to Purchase').click();

  await button(page, 'Edit (1 Variants)').click();
  const editor = page.getByRole('dialog', { name: 'Zip Top Variants' });
  await enterByHand(editor.getByRole('textbox', { name: 'Size' }), 'M');
  await editor.getByLabel('Qty for Red / M').fill('1');
  await editor.getByLabel(/^Purchase.* for Red \/ M/).fill('300');
  await editor.getByLabel(/^Selling.* for Red \/ M/).fill('499');
  await button(page, 'Apply').click();
  await reviewAndConfirm(page);

  expect(await stockOf(computer, [...saree.skus, ...(await computer.bridge.products.getSkus(top.id))])).toEqual([
    3, 2, 1,
  ]);
  expect(await computer.bridge.suppliers.getCurrentBalance(supplierId)).toBe(4650);
});

test('review refuses a payment above the total and a fraction of a piece, and warns of what is easily overlooked', async ({
  page,
  computer,
}) => {
  const supplierId = await openShop(computer);
  await seedProduct(computer, 'Belt', [{ quantity: 3, sellingPrice: 250 }]);
  await seedProduct(computer, 'Scarf', [{}]);
  await signInAsAdministrator(page, computer, '/purchases/new');
  await enterHeader(page, SUPPLIER, 'INV-4');
  const line = await addLine(page, 'Belt', { Quantity: '1.5', 'Purchase price': '200', 'Selling price': '279' });
  await page.getByLabel('Paid', { exact: true }).fill('2300');
  await button(page, 'Review Purchase').click();
  await expect(page.getByRole('alert')).toContainText('Belt: quantity must be a whole number (SL 1).');
  await expect(page.getByRole('alert')).toContainText(/Paid is more than the grand total of ₹300.*Pay Supplier/);

  await line.getByLabel('Quantity').fill('2');
  await button(page, 'Save Draft').click();
  await expect(page).toHaveURL(/edit$/);
  await page.goto(page.url().replace(/edit$/, 'review'));
  await button(page, 'Confirm Purchase').first().click();
  await expect(page.getByRole('alert')).toContainText('Pay Supplier');
  await page.getByRole('alert').getByRole('button').click();
  await page.getByLabel('Payment Status').selectOption('Paid');
  await page.getByLabel('Paid', { exact: true }).fill('300');
  await addLine(page, 'Scarf');
  await button(page, 'Review Purchase').click();
  await expect(page.getByText('Payment Status is PAID, but ₹100 stays owed')).toBeVisible();
  await expect(page.getByText('Left out without a quantity: Scarf.')).toBeVisible();
  await expect(page.getByLabel('Stock at another price')).toHaveText(/Belt: 3 at ₹250, this purchase at ₹279/);
  await button(page, 'Edit Purchase').click();
  await page.getByLabel('Paid', { exact: true }).fill('400');
  await reviewAndConfirm(page);
  expect(await computer.bridge.suppliers.getCurrentBalance(supplierId)).toBe(0);
});

test('a visit to an older purchase comes back to it and the next one', async ({ page, computer }) => {
  const supplierId = await openShop(computer);
  for (let day = 1; day <= 31; day++) {
    const purchaseDate = `2026-03-${String(day).padStart(2, '0')}`;
    await computer.bridge.purchases.save({ supplierId, purchaseDate, items: [] });
  }
  await signInAsAdministrator(page, computer, '/purchases');
  const visited = button(page, 'PUR000003');
  const edit = page.getByRole('row').filter({ has: visited }).getByRole('button', { name: 'Edit' });
  const linkBack = page.getByRole('link', { name: '← Purchases' });
  const visits = [
    { open: visited, wayBack: linkBack, goBack: () => page.goBack() },
    { open: visited, wayBack: linkBack, goBack: () => linkBack.click() },
    { open: edit, wayBack: button(page, 'Back'), goBack: () => button(page, 'Back').click() },
  ];

  for (const { open, wayBack, goBack } of visits) {
    await page.getByLabel('Purchases', { exact: true }).press('End');
    await open.click();
    await expect(wayBack).toBeVisible();
    await goBack();
    await expect(visited).toBeInViewport();
    await expect(button(page, 'PUR000002')).toBeInViewport();
  }
});

test('the back button leads from the review of a new purchase to its draft', async ({ page, computer }) => {
  await openShop(computer);
  await seedProduct(computer, 'Belt', [{}]);
  await signInAsAdministrator(page, computer, '/purchases');
  await page.getByRole('link', { name: 'Create Purchase' }).click();
  await enterHeader(page, SUPPLIER, 'INV-7');
  const line = await addLine(page, 'Belt', { Quantity: '2', 'Purchase price': '200' });
  await button(page, 'Review Purchase').click();
  await expect(page).toHaveURL(/review$/);
  await page.goBack();
  await expect(line.getByLabel('Quantity')).toHaveValue('2');

  await line.getByLabel('Quantity').fill('3');
  await page.goBack();
  await button(page, 'Stay').click();
  await expect(page).toHaveURL(/edit$/);
  await reviewAndConfirm(page);
  expect(await computer.bridge.purchases.search()).toMatchObject([{ items: [{ quantity: 3 }] }]);
});

test('a changed purchase is left only by choice, also by way of the AI screen or a logout', async ({
  page,
  computer,
}) => {
  await openShop(computer);
  await seedProduct(computer, 'Belt', [{}]);
  await signInAsAdministrator(page, computer, '/purchases/new');
  await enterHeader(page, SUPPLIER, 'INV-5');
  const line = await addLine(page, 'Belt', { Quantity: '2' });
  const question = page.getByRole('dialog', { name: 'Unsaved purchase changes' });
  const openPurchases = () => page.getByRole('navigation').getByRole('link', { name: 'Purchases' }).click();

  await logOut(page);
  await question.getByRole('button', { name: 'Stay' }).click();
  await expect(question).toBeHidden();
  await button(page, 'Save Draft').click();
  await expect(page).toHaveURL(/edit$/);

  await line.getByLabel('Quantity').fill('3');
  await button(page, 'AI Purchase').click();
  await expect(button(page, 'Upload bill')).toBeVisible();
  await page.goBack();
  await expect(line.getByLabel('Quantity')).toHaveValue('3');

  await button(page, 'AI Purchase').click();
  await expect(button(page, 'Upload bill')).toBeVisible();
  await openPurchases();
  await question.getByRole('button', { name: 'Stay' }).click();
  await openPurchases();
  await question.getByRole('button', { name: 'Save Draft' }).click();
  await expect(page.getByRole('row', { name: /PUR000001.*INV-5.*₹300/ })).toBeVisible();

  await openRoute(page, '/purchases/new');
  await expect(page.getByRole('heading', { name: /^DRAFT-/ })).toBeVisible();
  await page.getByLabel('Supplier Invoice No.').fill('INV-6');
  await logOut(page);
  await question.getByRole('button', { name: 'Clear & Leave' }).click();
  await expect(page).toHaveURL(/login$/);
});
