import { afterAll, afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import type { EraseCategory } from '#common/database/erase';
import { shownCloudState } from '#common/network/infrastructure-status';
import type { SaleSubmissionRow } from '#common/sales/bill-requests';
import { execute, insertRow } from '#core/database/connection';
import { ExpenseService } from '#core/expense/expense-service';
import { EscPosReceiptPrinterAdapter } from '#core/receipts/esc-pos-receipt-printer-adapter';
import { ShopInfrastructureManager } from '#core/shop-infrastructure/shop-infrastructure-manager';
import { VIRTUAL_LABEL_PRINTER } from '#core/spooler/virtual-printers';
import { storeIdentity } from '#hosts/provisioning/identity-file';
import { firstSkuOf, seedProduct } from '#tests/support/catalogue-over-bridge';
import { aShopProfile } from '#tests/support/catalogue';
import { Computer } from '#tests/support/computer';
import { printedLines, scannedBarcodes } from '#tests/support/escpos-reader';
import { chooseMode, connectionTo, enrolAt, untilSettled } from '#tests/support/network';
import { aLabelPrinter, useVirtualPrinters } from '#tests/support/printers';
import { configureReceipts } from '#tests/support/receipts';
import { countRows, databaseContent } from '#tests/support/refusals';
import { aSaleRequest, CASHIER, manualRow } from '#tests/support/sales';
import { useShop } from '#tests/support/shop';
import { VirtualPrinterDesk } from '#tests/support/virtual-printer-desk';

// The Main / Host is an application of its own. The Additional System, a fresh one for each test, runs in this process.
const host = new Computer();
const printers = useVirtualPrinters();
const counter = useShop();

beforeAll(async () => {
  await host.start();
  await chooseMode(host, 'HOST');
  await host.bridge.shopProfile.save({ shopName: 'Meera Textiles', addressLine1: '12 MG Road' });
});

beforeEach(async () => {
  storeIdentity(enrolAt(host), { selfProvisioned: false });
  await chooseMode(counter, 'ADDITIONAL', await connectionTo(host));
  await untilSettled(counter);
  configureReceipts();
});

afterEach(() => {
  const hostPrinters = new VirtualPrinterDesk(host.spoolFolder);
  expect([...hostPrinters.receiptJobs(), ...hostPrinters.labelJobs()]).toEqual([]);
});

afterAll(() => host.discard());

const lastReceipt = () => printers.receiptJobs().at(-1) ?? expect.unreachable();
const lastReceiptText = () => printedLines(lastReceipt()).join('\n');

const anExpense = (amount: number) => ({
  expenseTypeName: 'Tea',
  amount,
  paymentMode: 'CASH',
  expenseDate: Date.now(),
});

async function payBill(items: SaleSubmissionRow[] = [manualRow(750)]) {
  const { saleId, amountPayable: amount } = await counter.bridge.pos.createBill({ items, cashier: CASHIER });
  return counter.bridge.pos.recordPayment({ saleId, idempotencyKey: saleId, method: 'CASH', amount });
}

/** A product of the Main / Host, bought at 100 and sold at 200, with opening stock. */
async function stockProduct(productName: string, quantity: number) {
  const product = await seedProduct(counter, productName, [{ quantity }]);
  return { productId: product.id, skuId: firstSkuOf(product).id };
}

async function pendingJobsOf(productName: string): Promise<string[]> {
  const { data } = await counter.bridge.barcodeCenter.getPendingLabels();
  return (data ?? []).filter((label) => label.product_name === productName).map((label) => label.id);
}

async function jobsOnHost(ids: string[]) {
  const { data } = await host.bridge.barcodeCenter.getQueue();
  return ids.map((id) => data?.find((job) => job.id === id));
}

it('prints a test label under the shop name of the Main / Host', async () => {
  const { id } = aLabelPrinter();
  await counter.bridge.barcodeCenter.testLabel({ id, profileCode: 'APPAREL_35X22', mode: 'SINGLE' });
  expect(printers.labelJobs()[0]).toContain('^FDMeera Textiles^FS');
});

it('prints a receipt under the shop name of the Main / Host, also while that cannot be read', async () => {
  aShopProfile({ shopName: 'Local Counter', addressLine1: 'Back room' });
  // The shop name is printed as a picture, so it is read where the printer is handed the document.
  const printReceipt = vi.spyOn(EscPosReceiptPrinterAdapter.prototype, 'printReceipt');

  const { saleId, print } = await payBill();
  expect(print.success).toBe(true);
  expect(printReceipt.mock.lastCall?.[2].invoice).toMatchObject({ shop_name: 'Meera Textiles' });
  expect(lastReceiptText()).toContain('12 MG Road');
  expect(countRows('sales_invoices')).toBe(0);

  const printed = printers.receiptJobs().length;
  vi.spyOn(ShopInfrastructureManager.getInstance(), 'shopProfileRoute').mockRejectedValue(new Error('No answer.'));
  await counter.bridge.pos.reprintSale(saleId);
  expect(printers.receiptJobs().length).toBeGreaterThan(printed);
  expect(lastReceiptText()).toContain('12 MG Road');
});

it('reprints the last bill that it paid or sent, also when the answer was lost, and no other', async () => {
  const { pos } = counter.bridge;
  const aBill = { items: [manualRow(300)], cashier: CASHIER };
  const manager = ShopInfrastructureManager.getInstance();
  const sentElsewhere = () => manager.createSalesBill(aBill);
  const reprinted = async () => {
    await sentElsewhere();
    return (await pos.reprintLastBill()).invoiceNumber;
  };
  expect(await reprinted()).toBeNull();

  const [sent, waiting] = [await pos.createBill(aBill), await sentElsewhere()];
  const payment = { saleId: waiting.saleId, idempotencyKey: waiting.saleId, method: 'CASH', amount: 300 } as const;
  await expect(pos.recordPayment({ ...payment, amount: 1 })).rejects.toThrow('must equal');
  expect(await reprinted()).toBe(sent.invoiceNumber);

  const recordPayment = manager.recordSalesPayment.bind(manager);
  vi.spyOn(manager, 'recordSalesPayment').mockImplementation((request) =>
    recordPayment(request).then(() => Promise.reject(new Error('No answer.'))),
  );
  await expect(pos.recordPayment(payment)).rejects.toThrow('No answer.');
  const { invoice_number: paidNumber } = (await pos.getSale(waiting.saleId)).sale;
  expect(await reprinted()).toBe(paidNumber);
  expect(lastReceiptText()).toContain(paidNumber);
  expect((await host.bridge.pos.getSale(waiting.saleId)).sale).toMatchObject({
    print_status: 'PRINTED',
    reprint_count: 1,
  });
});

it('stamps its bills with its own id, but shares the shift of the Main / Host', async () => {
  const { pos } = counter.bridge;
  const idOf = async ({ bridge }: Pick<typeof counter, 'bridge'>) =>
    (await bridge.activation.getInstallationIdentity())?.deviceId ?? expect.unreachable();
  const { sessionId } = await pos.openCashSession({ denominations: { total: 500 } });
  const separate = await payBill();
  const direct = await pos.completeSale(aSaleRequest([manualRow(120)]));
  const atHost = await host.bridge.pos.completeSale(aSaleRequest([manualRow(80)]));

  const soldAt = async (deviceId: string) =>
    (await host.bridge.pos.salesHistory({ deviceId })).rows.map((row) => row.invoice_number);
  expect(await soldAt(await idOf(counter))).toEqual([direct.invoiceNumber, separate.invoiceNumber]);
  expect(await soldAt(await idOf(host))).toContain(atHost.invoiceNumber);
  const [shift] = await host.bridge.pos.cashSessionHistory(0, Date.now() + 1);
  expect(shift).toMatchObject({ id: sessionId, device_id: await idOf(host) });
  await pos.closeCashSession({ sessionId, denominations: { total: 1450 } });
});

it('prints the delivery slip and the exchange receipt from the records of the Main / Host', async () => {
  const { pos } = counter.bridge;
  await pos.savePrintingConfiguration({ ...configureReceipts(), billingWorkflow: 'SEPARATE_COUNTERS' });
  const product = await stockProduct('Kurta', 1);
  const productItemIds = (await pos.getAvailableProductItems(product.skuId)).map((item) => item.productItemId);
  const { saleId, invoiceNumber } = await payBill([
    {
      ...product,
      productItemIds,
      lineType: 'INVENTORY',
      unitPrice: 200,
      originalStockStatus: 'AVAILABLE',
      sellOverride: false,
    },
  ]);

  expect((await pos.completeDelivery({ saleId, idempotencyKey: saleId })).print.success).toBe(true);
  expect(printers.receiptJobs()).toHaveLength(4);
  expect(lastReceiptText()).toContain(invoiceNumber);

  const originalSaleItemId = (await pos.getSale(saleId)).items[0]?.id ?? '';
  const exchange = await pos.confirmExchange({
    originalSaleId: saleId,
    idempotencyKey: saleId,
    items: [{ originalSaleItemId, quantity: 1, productItemIds }],
  });
  expect(exchange.print).toMatchObject({ success: true });
  expect(await scannedBarcodes(lastReceipt())).toEqual([exchange.creditNumber]);

  const receipt = lastReceiptText();
  await pos.reprintSale(exchange.exchangeId);
  expect([printers.receiptJobs().length, lastReceiptText()]).toEqual([6, receipt]);
});

it('takes a cash expense out of the shift of the Main / Host, and puts it back when it is cancelled', async () => {
  const { masters, expenses, pos } = counter.bridge;
  const { id: expenseTypeMasterId } = await masters.create({ masterType: 'EXPENSE_TYPE', name: 'Tea' });
  await pos.openCashSession({ denominations: { total: 1000 } });
  const expectedCash = async () => (await host.bridge.pos.getCashSession()).expectedCash;

  const expense = await expenses.save({ ...anExpense(180), expenseTypeMasterId });

  expect(await expectedCash()).toBe(820);
  expect([await host.bridge.expenses.list(), await expenses.list()]).toEqual([[expense], [expense]]);
  expect(await expenses.summary(0, Date.now() + 1)).toEqual({ count: 1, total: 180, cash: 180 });
  expect(countRows('expenses')).toBe(0);
  await expenses.cancel(expense.id);
  expect(await expectedCash()).toBe(1000);
});

it('lists the expenses of its own database as not in the books until they are cancelled', async () => {
  const { expenses, cloudSync } = counter.bridge;
  const unbooked = ExpenseService.getInstance().save({ ...anExpense(70), notes: 'Porter' });
  // As on a computer that was once filled from the cloud.
  const copied = await expenses.save({ ...anExpense(90), notes: 'Porter', paymentMode: 'UPI' });
  insertRow('expenses', { ...copied, expense_number: 'COPY' });
  const anotherPeriod = { search: 'Porter', start: 0, end: 1 };

  expect(await expenses.list({ search: 'Porter' })).toEqual([{ ...unbooked, notInBooks: true }, copied]);
  expect(await expenses.list(anotherPeriod)).toMatchObject([{ id: unbooked.id }]);
  expect(await cloudSync.getStatus()).toMatchObject({ pendingChanges: 0 });
  await expenses.cancel(unbooked.id);
  expect(await expenses.list(anotherPeriod)).toEqual([]);
});

it('refuses what would leave the shop untouched, and still erases its own printers', async () => {
  const { database, accessControl, expenses, suppliers } = counter.bridge;
  aLabelPrinter();
  const role = { name: 'Floor', code: 'FLOOR', description: '', modules: [], actions: [] };
  const selection = (...categories: EraseCategory[]) => ({ categories, scope: 'LOCAL_ONLY' as const });
  const before = databaseContent();

  for (const request of [
    () => database.createBackup(),
    () => database.selectRestore(),
    () => database.restoreBackup({ token: 'token' }),
    () => database.eraseDataPreview(selection('SALES')),
    () => database.eraseData({ selection: selection('PRINTER_PROFILES', 'SALES'), confirmation: 'ERASE' }),
    () => accessControl.saveRole(role),
    () => accessControl.deleteRole('ROLE_BILLING'),
    () => expenses.chooseAttachment(),
    () => suppliers.choosePaymentReference(),
  ]) {
    await expect(request(), String(request)).rejects.toThrow(/is an Additional System.* at the Main \/ Host/);
  }
  expect(databaseContent()).toEqual(before);

  expect(await accessControl.shopRoles()).not.toContainEqual(expect.objectContaining(role));
  const roleOfHost = await host.bridge.accessControl.saveRole(role);
  expect(await accessControl.shopRoles()).toContainEqual(roleOfHost);
  await database.eraseData({ selection: selection('PRINTER_PROFILES'), confirmation: 'ERASE' });
  expect(countRows('printer_profiles')).toBe(0);
});

it('prints the labels of the Main / Host, also after its printer was offline', async () => {
  const labels = counter.bridge.barcodeCenter;
  aLabelPrinter();
  await stockProduct('Shirt', 3);
  const ids = await pendingJobsOf('Shirt');
  const offline = 'PRINTER_OFFLINE: Printer is offline or its USB connection was removed.';

  printers.setFault(VIRTUAL_LABEL_PRINTER, 'OFFLINE');
  expect(await labels.printJobs({ ids })).toMatchObject({ success: false, message: offline });
  expect(await jobsOnHost(ids)).toMatchObject(Array(3).fill({ status: 'FAILED', failure_message: offline }));

  printers.clearFaults();
  const answer = await labels.printJobs({ ids, printedBy: CASHIER });
  expect(answer).toMatchObject({ success: true, data: { status: 'COMPLETED' } });
  expect(answer.data).not.toHaveProperty('lanResult');
  expect(await jobsOnHost(ids)).toMatchObject(Array(3).fill({ status: 'PRINTED' }));
  expect(
    printers
      .labelJobs()
      .join()
      .match(/\^FDShirt/gi),
  ).toHaveLength(3);
});

it('prints replacements and duplicates although the Main / Host has no label printer', async () => {
  const { barcodeCenter: labels, inventory } = counter.bridge;
  aLabelPrinter();
  const { productId } = await stockProduct('Towel', 2);
  const [firstJobId = '', ...others] = await pendingJobsOf('Towel');
  await labels.printJobs({ ids: [firstJobId, ...others] });
  const batch = (await inventory.getStockBatches(productId))[0] ?? expect.unreachable();
  const lost = { ...batch, purchasePrice: batch.purchaseCost, copies: 2 };

  const { jobIds, scanCode } = await inventory.replaceLostLabels(lost);
  const duplicate = await labels.reprint({ id: firstJobId, reason: 'TORN' });
  const ids = [...jobIds, duplicate.data?.id ?? ''];
  expect((await labels.printJobs({ ids })).success).toBe(true);
  expect(printers.labelJobs().at(-1)).toContain(scanCode);
  expect(await jobsOnHost(ids)).toMatchObject([{ status: 'PRINTED' }, { status: 'PRINTED' }]);

  execute('UPDATE printer_profiles SET is_active = 0');
  const queue = await host.bridge.barcodeCenter.getQueue();
  await expect(inventory.replaceLostLabels(lost)).rejects.toThrow('No active default printer');
  expect((await labels.reprint({ id: firstJobId, reason: 'TORN' })).message).toContain('No active default printer');
  expect(await host.bridge.barcodeCenter.getQueue()).toEqual(queue);
});

it('reports the labels that it printed before the paper ran out', async () => {
  const labels = counter.bridge.barcodeCenter;
  aLabelPrinter({ columnCount: 1 });
  await labels.setBatchSize({ batchSize: 10 });
  await stockProduct('Scarf', 2);
  const ids = await pendingJobsOf('Scarf');

  printers.setFault(VIRTUAL_LABEL_PRINTER, 'PAPER_OUT', 2);
  expect((await labels.printJobs({ ids, copies: 10 })).success).toBe(false);
  expect(await jobsOnHost(ids)).toMatchObject([
    { status: 'PRINTED' },
    { status: 'FAILED', failure_message: 'PAPER_OUT: Printer is out of labels.' },
  ]);

  printers.clearFaults();
  expect((await labels.printJobs({ ids: ids.slice(1) })).success).toBe(true);
  expect(await jobsOnHost(ids)).toMatchObject([{ status: 'PRINTED' }, { status: 'PRINTED' }]);
});

it('says that the Main / Host synchronizes for it', async () => {
  const { cloudSync } = counter.bridge;
  expect(shownCloudState(await cloudSync.getStatus())).toBe('VIA_HOST');
  const message = expect.stringContaining('The Main / Host synchronizes for this computer.');
  expect(await cloudSync.testConnection()).toMatchObject({ ok: false, error: { message } });
});

it('leaves the checks of a routed label request to the Main / Host', async () => {
  expect((await counter.bridge.barcodeCenter.getHistoryByBarcode({ id: '' })).message).toBe('Barcode ID is required.');
});

it('adopts the access store of the Main / Host at a PIN check, and keeps it out of the answer', async () => {
  const { employee, accessControl } = counter.bridge;
  const ravi = await employee.save({ name: 'Ravi', roleId: 'ROLE_CASHIER', erpLoginEnabled: true, pin: '1357' });

  expect(await employee.verifyPin({ employeeId: ravi.id, pin: '1357' })).toEqual({
    ok: true,
    employeeId: ravi.id,
    name: 'Ravi',
    roleCode: 'CASHIER',
    landing: 'POS',
  });
  expect((await accessControl.get()).activeUserId).toBe(ravi.accessUserId);
});

it('answers a payment although the Main / Host stops right after it', async () => {
  const manager = ShopInfrastructureManager.getInstance();
  const recordPayment = manager.recordSalesPayment.bind(manager);
  vi.spyOn(manager, 'recordSalesPayment').mockImplementation((payment) =>
    recordPayment(payment).finally(() => host.kill()),
  );

  const payment = await payBill();

  expect(payment).toMatchObject({
    status: 'COMPLETED',
    print: { success: false, message: expect.stringContaining('Cannot reach Main / Host.') },
  });
  await untilSettled(await host.start());
  expect((await host.bridge.pos.getSale(payment.saleId)).payment).toMatchObject({ id: payment.paymentId });
});
