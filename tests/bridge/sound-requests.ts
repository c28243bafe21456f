import { randomUUID } from 'node:crypto';
import { BarcodeCenterService } from '#core/barcode-center/barcode-center-service';
import { EmployeeRepository } from '#core/employees/employee-repository';
import { InventoryRepository } from '#core/inventory/inventory-repository';
import { PosSettingsService } from '#core/pos/pos-settings-service';
import { PosReceiptPrinterService } from '#core/receipts/pos-receipt-printer-service';
import { queryValue } from '#core/database/connection';
import {
  aDraftPurchase,
  aMaster,
  aProduct,
  aProductInput,
  aPurchaseInput,
  aSkuInput,
  aStockedProduct,
  aSupplier,
} from '#tests/support/catalogue';
import { aLabelPrinter, labelPrinterInput } from '#tests/support/printers';
import {
  aPayment,
  aSale,
  aSaleRequest,
  anExchange,
  anOpenShift,
  anUnpaidBill,
  CASHIER,
  cashSessions,
  eligibilityOf,
  manualRow,
  rowOf,
} from '#tests/support/sales';
import { hireEmployee } from '#tests/support/staff';

const DATE = '2026-03-02';
const uniqueName = () => `N${randomUUID().slice(0, 8)}`;
const anEmployeeId = () => hireEmployee({ erpLoginEnabled: false, pin: undefined, dailyRate: 900 }).id;
const aUnit = () => aStockedProduct({ quantity: 1 });
const aUnitId = () => aUnit().items[0]?.id;
const aSoldUnit = () => aSale([rowOf(aUnit().items)]).invoiceId;
const discount = { discountType: 'PERCENTAGE', discountValue: 10 };
const cashCount = { denominations: { counts: { 500: 2 }, coins: 0, total: 1000 }, userId: CASHIER };

function anAttendanceSession() {
  const day = EmployeeRepository.getInstance().saveAttendance({ employeeId: anEmployeeId(), date: DATE });
  return { attendanceId: day.id, inTime: '09:00', outTime: '17:00', breakMinutes: 30 };
}

function aBatch() {
  const product = aUnit();
  const [batch] = InventoryRepository.getInstance().getStockBatches(product.id);
  return {
    productId: product.id,
    productSkuId: product.sku.id,
    sourceType: batch?.sourceType,
    sourceId: batch?.sourceId,
  };
}

function anItemOfTwoVariants() {
  const product = aStockedProduct({ quantity: 1, variants: [{ size: 'M' }, { size: 'L' }] });
  return { productItemId: product.items[0]?.id, targetProductSkuId: product.skus[1]?.id };
}

function noStocktake(): void {
  const running = queryValue<string>(`SELECT id FROM inventory_stocktake_sessions WHERE status = 'IN_PROGRESS'`);
  if (running) {
    InventoryRepository.getInstance().cancelStocktake(running);
  }
}

function aStocktake() {
  noStocktake();
  const { id: productId, items } = aUnit();
  return { id: InventoryRepository.getInstance().startStocktake('PRODUCT', productId).id, item: items[0] };
}

function withShift(wanted: 'OPEN' | 'CLOSED', request: object): unknown[] {
  const { status } = cashSessions().getStatus();
  if (status === 'OPEN') {
    cashSessions().close({ denominations: { total: 0 }, varianceReason: 'Recount' });
  }
  if (wanted === 'OPEN') {
    anOpenShift();
  }
  return [request];
}

function aLabelJob() {
  const unitId = aUnitId();
  return BarcodeCenterService.getInstance()
    .getQueue('PENDING')
    .find((job) => job.product_item_id === unitId);
}

function aLabelDesign() {
  const [template] = BarcodeCenterService.getInstance().getTemplates();
  return {
    templateCode: uniqueName(),
    templateName: uniqueName(),
    labelProfile: template?.label_profile,
    labelWidth: template?.label_width,
    labelHeight: template?.label_height,
    paperType: template?.paper_type,
    dpi: template?.dpi,
    layoutJson: template?.layout_json,
    isDefault: false,
    isActive: true,
  };
}

/** By member: makes what a request needs, and answers arguments that the member accepts. */
export const SOUND_REQUESTS: Record<string, () => unknown[]> = {
  'accessControl.saveRole': () => [
    { name: uniqueName(), code: uniqueName(), description: 'Floor', modules: ['POS'], actions: [], permissions: {} },
  ],
  'accessControl.saveUser': () => [{ name: 'Asha', username: uniqueName(), roleId: 'ROLE_CASHIER', active: true }],

  'employee.save': () => [
    { name: 'Ravi', roleId: 'ROLE_CASHIER', mobile: '', joiningDate: DATE, salaryMethod: 'DAILY', dailyRate: 900 },
  ],
  'employee.saveAttendance': () => [
    { employeeId: anEmployeeId(), date: DATE, status: 'PRESENT', breakMinutes: 0, remarks: '', source: 'MANUAL' },
  ],
  'employee.addSession': () => [anAttendanceSession()],
  'employee.setPrimarySession': () => [anAttendanceSession()],
  'employee.saveLeave': () => [
    { employeeId: anEmployeeId(), fromDate: DATE, toDate: DATE, leaveType: 'PAID', reason: '', status: 'APPROVED' },
  ],
  'employee.saveAdvanceLoan': () => [
    { employeeId: anEmployeeId(), type: 'LOAN', date: DATE, amount: 3000, installmentAmount: 1000, reason: '' },
  ],
  'employee.payrollPreview': () => [{ employeeId: anEmployeeId(), month: '2026-03' }],
  'employee.paySalary': () => [
    { employeeId: anEmployeeId(), month: '2026-03', recovery: 0, paidAmount: 1, paymentMode: 'CASH', paidDate: DATE },
  ],

  'shopProfile.save': () => [{ shopName: 'Meera Textiles', city: 'Pune', gstin: '' }],
  'masters.search': () => [{ masterType: 'BRAND', query: 'a', includeInactive: true, limit: 5 }],
  'masters.create': () => [{ masterType: 'BRAND', name: uniqueName(), isActive: true }],
  'masters.update': () => [aMaster('BRAND').id, { name: uniqueName(), isActive: true }, 1],
  'suppliers.search': () => [{ query: 'a', includeInactive: true, limit: 5 }],
  'suppliers.create': () => [{ supplierName: uniqueName(), phone: '9876543210', creditDays: 30, openingBalance: 50 }],
  'suppliers.update': () => [aSupplier().id, { supplierName: uniqueName(), creditDays: 30, isActive: true }, 1],
  'suppliers.createPayment': () => [
    { supplierId: aSupplier({ openingBalance: 500 }).id, amount: 50, paymentMode: 'CASH', paymentDate: 1, notes: '' },
  ],
  'products.search': () => [{ query: 'a', includeInactive: true, limit: 5 }],
  'products.create': () => [aProductInput({ gstRate: 5, variants: [{ size: 'M' }] })],
  'products.update': () => [aProduct().id, aProductInput({ productName: uniqueName(), sellingPrice: 250 }), 1],
  'products.createVariantSku': () => [
    aProduct({ variants: [{ size: 'M' }] }).id,
    aSkuInput({ size: 'L', purchasePrice: 100, sellingPrice: 200 }),
  ],
  'purchases.search': () => [{ query: 'a', status: 'DRAFT', limit: 5 }],
  'purchases.save': () => [aPurchaseInput({ notes: 'By rail' })],
  'purchases.changeStatus': () => [aDraftPurchase().id, 'VERIFIED', 1],

  'inventory.getBatchMovements': () => [aBatch()],
  'inventory.createOpeningStock': () => [
    { productSkuId: aProduct().sku.id, quantity: 2, unitCost: 100, sellingPrice: 200, notes: '', sourceId: null },
  ],
  'inventory.addItems': () => [
    { productSkuId: aUnit().sku.id, quantity: 2, purchasePrice: 100, sellingPrice: 200, reason: 'Found' },
  ],
  'inventory.createAdjustment': () => [{ productItemId: aUnitId(), targetStatus: 'LOST', notes: 'Gone' }],
  'inventory.createBulkAdjustment': () => {
    const { productId, ...source } = aBatch();
    const lines = [{ ...source, quantity: 1 }];
    return [{ selectionMethod: 'UNPRINTED', targetStatus: 'LOST', productId, reason: 'Gone', notes: '', lines }];
  },
  'inventory.correctItem': () => [{ ...anItemOfTwoVariants(), reason: 'Wrong size' }],
  'inventory.updateItems': () => [
    { productItemIds: [aUnitId()], reason: 'Sale', sellingPrice: 150, purchasePrice: 90, reprint: false },
  ],
  'inventory.removeItem': () => [{ productItemId: aUnitId(), reason: 'Entered twice' }],
  'inventory.startStocktake': () => {
    noStocktake();
    return [{ scope: 'PRODUCT', productId: aUnit().id }];
  },
  'inventory.scanStocktake': () => {
    const { id, item } = aStocktake();
    return [{ id, barcode: item?.barcode }];
  },
  'inventory.getStocktake': () => [{ id: aStocktake().id }],
  'inventory.completeStocktake': () => {
    const { id, item } = aStocktake();
    return [{ id, resolutions: [{ productItemId: item?.id, resolution: 'LOST' }] }];
  },

  'expenses.list': () => [{ search: 'a', start: 0, end: 1, status: 'ALL' }],
  'expenses.save': () => [
    {
      id: null,
      expenseTypeMasterId: aMaster('EXPENSE_TYPE', 'Transport').id,
      expenseTypeName: 'Transport',
      amount: 80,
      paymentMode: 'CASH',
      expenseDate: 1,
      userId: CASHIER,
    },
  ],

  'pos.lookupBarcode': () => [{ barcode: aUnit().items[0]?.barcode, excludedProductItemIds: ['x'] }],
  'pos.salesHistory': () => [
    { search: 'a', start: 0, end: 1, status: 'ALL', paymentMode: 'ALL', cashier: '', minAmount: 0, gstRate: 5 },
  ],
  'pos.completeSale': () => [
    { ...aSaleRequest([rowOf(aUnit().items)]), discount, receivedAmount: 500, referenceNumber: null },
  ],
  'pos.replaceCompletedSale': () => [aSoldUnit(), aSaleRequest([manualRow(100, { taxRate: 5 })])],
  'pos.createBill': () => [
    {
      items: [rowOf(aUnit().items)],
      cashier: CASHIER,
      userId: CASHIER,
      customerName: 'Anil',
      pendingPrintCopies: 2,
      returnCashAmount: null,
      exchangeCreditId: null,
    },
  ],
  'pos.recordPayment': () => {
    const { saleId } = anUnpaidBill([manualRow(100)]);
    return [
      { saleId, idempotencyKey: saleId, method: 'SPLIT', amount: 100, cashAmount: 60, upiAmount: 40, userId: null },
    ];
  },
  'pos.completeDelivery': () => {
    const { saleId } = aPayment(anUnpaidBill([manualRow(100)]));
    return [{ saleId, idempotencyKey: saleId, userId: CASHIER }];
  },
  'pos.confirmExchange': () => {
    const originalSaleId = aSoldUnit();
    const [line] = eligibilityOf(originalSaleId).items;
    const items = [{ originalSaleItemId: line?.saleItemId, quantity: 1, productItemIds: line?.productItemIds }];
    return [{ originalSaleId, idempotencyKey: originalSaleId, items, settlementType: 'STORE_CREDIT', userId: null }];
  },
  'pos.reserveExchangeCredit': () => [
    { creditNumber: anExchange(aSoldUnit()).creditNumber, reservationToken: randomUUID(), userId: CASHIER },
  ],
  'pos.openCashSession': () => withShift('CLOSED', cashCount),
  'pos.recordCashMovement': () =>
    withShift('OPEN', { direction: 'OUT', reasonMasterId: null, reasonName: 'Tea', amount: 20, userId: CASHIER }),
  'pos.closeCashSession': () => withShift('OPEN', { ...cashCount, varianceReason: 'None' }),
  'pos.saveSettings': () => [PosSettingsService.getInstance().get()],
  'pos.savePrintingConfiguration': () => [
    { ...new PosReceiptPrinterService().getConfiguration(), receiptTemplate: { shopName: true, shopNameFontSize: 18 } },
  ],

  'barcodeCenter.savePrinter': () => [labelPrinterInput({ printerName: uniqueName(), isDefault: false })],
  'barcodeCenter.setDefaultPrinter': () => [
    { id: aLabelPrinter({ printerName: uniqueName() }).id, labelProfile: 'APPAREL_35X22' },
  ],
  'barcodeCenter.saveTemplate': () => [aLabelDesign()],
  'barcodeCenter.queuePrint': () => {
    aLabelPrinter({ printerName: uniqueName() });
    const job = aLabelJob();
    BarcodeCenterService.getInstance().cancelJob(job?.id ?? '');
    const { barcode_id: barcodeId, product_item_id: productItemId } = job ?? {};
    const templateId = BarcodeCenterService.getInstance().getTemplates()[0]?.id;
    return [{ barcodeId, productItemId, templateId, copies: 1, requestedBy: CASHIER }];
  },
  'barcodeCenter.markPrinted': () => [
    { id: BarcodeCenterService.getInstance().markPrinting(aLabelJob()?.id ?? '').id, copies: 1, printedBy: CASHIER },
  ],
};
