import fs from 'node:fs';
import path from 'node:path';
import { answerFileDialog, expect, test } from '../support/application.ts';
import { seedProduct } from '../support/catalogue-over-bridge.ts';
import { openRoute, setUpComputer, signInAsAdministrator, signInAsEmployee } from '../support/sign-in.ts';

test('a supplier is created with an opening balance and paid in part', async ({ page, computer }) => {
  const receipt = path.join(computer.folder, 'upi-receipt.pdf');
  fs.writeFileSync(receipt, '%PDF-1.4');
  await signInAsAdministrator(page, computer, '/suppliers/new');
  await page.getByLabel('Supplier name').fill('Surat Weaves');
  await page.getByRole('button', { name: 'Tax' }).click();
  await page.getByLabel('GSTIN').fill('24abcde1234f1y5');
  await page.getByRole('button', { name: 'Financial' }).click();
  await page.getByLabel('Opening balance').fill('1500');
  await page.keyboard.press('Enter');
  await expect(page.getByText('Please correct the highlighted fields before saving.')).toBeVisible();
  await expect(page.getByLabel('GSTIN')).toBeFocused();
  await expect(page.getByText('Enter a valid GSTIN.')).toBeVisible();
  await page.getByLabel('GSTIN').fill('24abcde1234f1z5');
  await page.getByRole('button', { name: 'Next' }).click();
  await page.getByRole('button', { name: 'Next' }).click();
  await page.getByRole('button', { name: 'Create Supplier' }).click();

  await expect(page.getByText('Surat Weaves saved successfully.')).toBeVisible();
  const row = page.getByRole('row', { name: /Surat Weaves/ });
  await expect(row).toContainText(/24ABCDE1234F1Z5.*₹1,500\.00\s*Due/);
  await row.press('Enter');

  await page.getByRole('button', { name: 'Pay Supplier' }).click();
  await page.getByLabel('Payment Amount').fill('2000');
  await page.getByRole('button', { name: 'Confirm Payment' }).click();
  await expect(page.getByRole('alert')).toHaveText('Payment cannot exceed the outstanding balance of ₹1,500.00.');
  await page.getByLabel('Payment Amount').fill('500');
  await page.getByLabel('Payment Amount').press('Enter');
  await page.getByLabel('Payment Mode').selectOption('UPI');
  await page.getByRole('button', { name: 'Choose PDF / Image' }).click();
  await answerFileDialog(page, 'Select supplier payment reference', receipt);
  await expect(page.getByRole('group', { name: 'Reference File' })).toContainText('upi-receipt.pdf');
  await page.getByRole('button', { name: 'Confirm Payment' }).click();

  await expect(page.getByRole('group', { name: 'Outstanding Balance' })).toContainText('₹1,000.00');
  await page.getByRole('tab', { name: 'Payment History' }).click();
  await expect(page.locator('tbody tr')).toHaveText([/₹500\.00\s*UPI.*upi-receipt\.pdf\s*₹1,000\.00/]);
});

test('a visit to a supplier comes back to the search, the order and the page', async ({ page, computer }) => {
  await setUpComputer(computer);
  for (const supplierName of [
    'Mumbai Mills',
    ...Array.from({ length: 16 }, (_, index) => `Surat Weaves ${10 + index}`),
  ]) {
    await computer.bridge.suppliers.create({ supplierName });
  }
  await signInAsAdministrator(page, computer, '/suppliers');
  await page.getByLabel('Search suppliers').fill('surat');
  await page.getByRole('button', { name: 'Supplier', exact: true }).dblclick();
  await page.getByRole('button', { name: 'Next page' }).click();
  const last = page.getByRole('row', { name: 'Surat Weaves 10' });

  await last.click();
  await expect(page.getByRole('button', { name: 'Edit Supplier' })).toBeVisible();
  await page.goBack();
  await last.click();
  await page.getByRole('button', { name: 'Edit Supplier' }).click();
  await page.getByRole('button', { name: 'Back to suppliers' }).click();
  await page.getByRole('navigation', { name: 'Breadcrumb' }).getByRole('button', { name: 'Suppliers' }).click();
  await expect(last).toBeVisible();
  await expect(page.getByLabel('Search suppliers')).toHaveValue('surat');
});

test('a role that may only read is offered nothing that changes the catalogue', async ({ page, computer }) => {
  await setUpComputer(computer);
  await computer.bridge.suppliers.create({ supplierName: 'Surat Weaves', openingBalance: 1500 });
  await seedProduct(computer, 'Scarf', [{ quantity: 1 }]);
  const features = ['suppliers.manage', 'suppliers.payment', 'products.manage', 'products.delete', 'masters.manage'];
  const permissions = Object.fromEntries(features.map((feature) => [`feature.${feature}`, 'READ' as const]));
  const changing = page.getByRole('button', {
    name: /^(New|Edit|Delete|Deactivate|Activate|Pay|AI) ?/,
    disabled: false,
  });

  await signInAsEmployee(page, computer, { permissions }, '/suppliers');
  const supplier = page.getByRole('row', { name: /Surat Weaves/ });
  await expect(supplier).toBeVisible();
  await expect(changing).toHaveCount(0);
  await supplier.click();
  await page.getByRole('tab', { name: 'Payment History' }).click();
  await expect(page.getByText('No supplier payments')).toBeVisible();
  await expect(changing).toHaveCount(0);

  await openRoute(page, '/products');
  await expect(page.getByText('1 in stock')).toBeVisible();
  await expect(changing).toHaveCount(0);
  await page.getByRole('button', { name: 'View details' }).click();
  await page.getByRole('tab', { name: 'Variants' }).click();
  await expect(page.getByRole('group', { name: 'No Model' })).toBeVisible();
  await expect(changing).toHaveCount(0);

  await openRoute(page, '/masters');
  await page.getByRole('button', { name: 'Manage' }).first().click();
  await expect(page.getByText('Apparel')).toBeVisible();
  await expect(changing).toHaveCount(0);
});
