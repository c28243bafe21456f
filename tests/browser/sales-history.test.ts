import { randomUUID } from 'node:crypto';
import type { Page } from '@playwright/test';
import readWorkbook from 'read-excel-file/node';
import type { ManualSubmissionRow, SaleCompletionRequest } from '#common/sales/bill-requests';
import type { SettlementType } from '#common/sales/exchange';
import { expect, test } from '../support/application.ts';
import type { Computer } from '../support/computer.ts';
import { setUpComputer, signInAsAdministrator, signInAsEmployee } from '../support/sign-in.ts';

function alteration(unitPrice: number, quantity = 1): ManualSubmissionRow {
  const outsideStock = { productId: null, skuId: null, productItemIds: [], sellOverride: false };
  return {
    ...outsideStock,
    lineType: 'MANUAL',
    originalStockStatus: 'AVAILABLE',
    manualName: 'Alteration',
    quantity,
    unitPrice,
  };
}

function sell({ bridge }: Computer, row: ManualSubmissionRow, fields: Partial<SaleCompletionRequest> = {}) {
  return bridge.pos.completeSale({ items: [row], cashier: 'Asha', paymentMode: 'CASH', ...fields });
}

async function takeOneBack({ bridge }: Computer, originalSaleId: string, settlementType: SettlementType) {
  const { items: lines } = await bridge.pos.getSale(originalSaleId);
  const items = lines.map(({ id }) => ({ originalSaleItemId: id, quantity: 1, productItemIds: [] }));
  return bridge.pos.confirmExchange({ originalSaleId, idempotencyKey: randomUUID(), items, settlementType });
}

function billRows(page: Page) {
  return page.getByRole('table', { name: 'Sales', exact: true }).locator('tbody tr');
}

test.beforeEach(async ({ computer }) => {
  await setUpComputer(computer);
  await computer.bridge.pos.openCashSession({ denominations: { total: 1000 } });
});

test('"Today" moves on in a window that stands open over night', async ({ page, computer }) => {
  await sell(computer, alteration(250));
  await page.clock.install();
  await signInAsAdministrator(page, computer, '/sales');
  await expect(billRows(page)).toContainText('₹250.00');
  await page.clock.fastForward('24:00:00');
  await expect(billRows(page)).toContainText('No sales found');
});

test('a split payment shows by its parts, and the filters survive a visit to the bill', async ({ page, computer }) => {
  const { pos } = computer.bridge;
  const { saleId, invoiceNumber } = await pos.createBill({ items: [alteration(1000)], cashier: 'Priya' });
  const tendered = { amount: 1000, cashAmount: 400, upiAmount: 600 };
  await pos.recordPayment({ saleId, idempotencyKey: randomUUID(), method: 'SPLIT', ...tendered });
  await sell(computer, alteration(250), { paymentMode: 'CARD' });

  await signInAsAdministrator(page, computer, '/sales');
  await expect(page.getByRole('group', { name: 'Payments' }).getByRole('paragraph')).toHaveText([
    'Cash ₹400.00',
    'UPI ₹600.00',
    'Card ₹250.00',
    'Exchange ₹0.00',
  ]);
  await page.getByLabel('Date range').selectOption('This Month');
  await page.getByRole('button', { name: 'More Filters' }).click();
  await page.getByLabel('Min Amount').fill('500');
  await page.keyboard.press('Enter');
  await expect(billRows(page)).toHaveText([new RegExp(invoiceNumber)]);

  await billRows(page).click();
  await expect(page.getByRole('heading', { name: invoiceNumber })).toBeVisible();
  await expect(page.getByText('Cash ₹400.00 + UPI ₹600.00')).toBeVisible();

  await page.getByRole('button', { name: 'Sales History' }).click();
  await expect(page.getByLabel('Date range')).toHaveValue('MONTH');
  await expect(billRows(page)).toHaveText([new RegExp(invoiceNumber)]);
  await page.getByRole('button', { name: 'Clear Filters' }).click();
  await expect(billRows(page)).toHaveCount(2);
});

test('a visit to a bill on a later page comes back to it', async ({ page, computer }) => {
  for (let amount = 1; amount <= 61; amount++) {
    await sell(computer, alteration(amount));
  }
  await signInAsAdministrator(page, computer, '/sales');
  await page.getByLabel('Bills per page').selectOption('50');
  await page.getByRole('button', { name: 'Next page' }).click();
  const oldest = billRows(page).filter({ hasText: '₹1.00' });
  const wayBack = page.getByRole('button', { name: 'Sales History' });

  for (const goBack of [() => page.goBack(), () => wayBack.click()]) {
    await oldest.click();
    await expect(wayBack).toBeVisible();
    await goBack();
    await expect(page.getByText('Page 2 / 2')).toBeVisible();
    await expect(oldest).toHaveAttribute('aria-current', 'true');
    await expect(oldest).toBeInViewport();
  }
});

test("a short shift is reconciled, and the day's export holds the return", async ({ page, computer }) => {
  const { pos } = computer.bridge;
  const { invoiceId, invoiceNumber } = await sell(computer, alteration(100, 5));
  await pos.recordCashMovement({ direction: 'OUT', reasonName: 'Courier', amount: 250 });
  const { exchangeNumber } = await takeOneBack(computer, invoiceId, 'CASH_REFUND');
  await pos.closeCashSession({ denominations: { total: 1140 }, varianceReason: 'Change given twice' });

  await signInAsAdministrator(page, computer, '/sales');
  await expect(page.getByRole('table', { name: 'Cash shifts' }).locator('td:nth-child(n + 3)')).toHaveText([
    ...['₹1,000.00', '₹500.00', '₹0.00', '₹350.00'],
    ...['₹1,150.00', '₹1,140.00', '-₹10.00'],
  ]);

  const downloading = page.waitForEvent('download');
  await page.getByRole('button', { name: 'Excel' }).click();
  const download = await downloading;
  const [sales, items, summary] = await readWorkbook(await download.createReadStream());

  expect(download.suggestedFilename()).toMatch(/^ormida-sales-\d{4}-\d\d-\d\d\.xlsx$/);
  expect([sales?.sheet, items?.sheet, summary?.sheet]).toEqual(['Sales', 'Items', 'Summary']);
  expect(sales?.data.map((row) => [row[0], row[2], row[10]])).toEqual([
    ['Invoice', 'Type', 'Total'],
    [exchangeNumber, 'RETURN', -100],
    [invoiceNumber, 'SALE', 500],
  ]);
  expect(items?.data.map((row) => row[0])).toEqual(['Invoice', invoiceNumber]);
  expect(summary?.data[1]).toEqual(['Cash', 400]);

  await page.keyboard.press('Control+P');
  await expect(page.getByRole('alertdialog')).toContainText('Exchange receipt can be reprinted later.');
  await page.getByRole('button', { name: 'OK' }).click();

  await billRows(page).filter({ hasText: 'RETURN' }).click();
  await expect(page.getByRole('heading', { name: invoiceNumber })).toBeVisible();
  await expect(page.getByText('1 returned · 4 left')).toBeVisible();
});

test('the keyboard reprints and opens a bill, whose credit leads on to the next', async ({ page, computer }) => {
  const { pos } = computer.bridge;
  const first = await sell(computer, alteration(300));
  const { creditNumber, creditId } = await takeOneBack(computer, first.invoiceId, 'STORE_CREDIT');
  await pos.reserveExchangeCredit({ creditNumber, reservationToken: 'tab' });
  const second = await sell(computer, alteration(500), { exchangeCreditId: creditId, exchangeReservationToken: 'tab' });

  await signInAsAdministrator(page, computer, '/sales');
  await expect(billRows(page)).toHaveCount(2);
  await billRows(page).last().focus();
  await expect(billRows(page).last(), 'what Ctrl+P prints').toHaveAttribute('aria-current', 'true');
  await billRows(page).first().focus();
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Control+P');
  await expect(page.getByRole('alertdialog')).toContainText(/receipt printer/i);
  await page.getByRole('button', { name: 'OK' }).click();
  await expect(page.getByRole('alertdialog')).toBeHidden();
  await page.keyboard.press('Enter');

  await expect(page.getByRole('heading', { name: first.invoiceNumber })).toBeVisible();
  await expect(page.getByRole('button', { name: 'Exchange / Return' })).toBeDisabled();

  await page.getByRole('link', { name: second.invoiceNumber }).click();
  await expect(page.getByText(`From invoice ${first.invoiceNumber}`)).toBeVisible();
  await expect(page.getByRole('group', { name: 'AMOUNT PAID' })).toContainText('₹200.00');
  await expect(page).toHaveURL(/\?history=/);
  await page.getByRole('button', { name: 'Exchange / Return' }).click();
  await expect(page).toHaveTitle('POS Billing · Ormida ERP');
  await expect(page.getByRole('dialog')).toContainText(second.invoiceNumber);
});

test('a role without the actions can only look', async ({ page, computer }) => {
  await sell(computer, alteration(300));
  await signInAsEmployee(page, computer, { modules: ['SALES_HISTORY'] }, '/sales');
  await expect(page.getByRole('button', { name: 'Excel' })).toBeDisabled();

  await billRows(page).filter({ hasText: '₹300.00' }).click();
  await expect(page.getByText('Eligible')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Reprint Receipt' })).toBeDisabled();
  await expect(page.getByRole('button', { name: 'Exchange / Return' })).toBeDisabled();
});
