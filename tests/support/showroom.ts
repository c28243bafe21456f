/*
 * Plays a shop's day through the bridge: set-up, staff and stock, then three sales, one exchange
 * and the expenses. Stock must come before the sales, because sell picks real units from what the
 * computer reports as available. The rows that sell submitted travel back with its answer, so that
 * the exchange can name the very unit that was sold. The result joins the stock records with the
 * sales and the exchange that callers may want to look up.
 */
import { randomUUID } from 'node:crypto';
import type { Product } from '#common/catalogue/product';
import type { InventorySubmissionRow, SaleCompletionRequest } from '#common/sales/bill-requests';
import { seedMaster } from './catalogue-over-bridge.ts';
import type { Computer } from './computer.ts';
import { receiptPrinterInput } from './printers.ts';
import { stockShowroom } from './showroom-stock.ts';
import { hireWithLogin, OWNER } from './sign-in.ts';
import { StockRoom } from './stock-room.ts';

const PROFILE = {
  shopName: 'Meera Fashions',
  ownerName: 'Meera Nair',
  gstin: '32ABCDE1234F1Z9',
  phone: '9847012345',
  addressLine1: '18, Market Road',
  city: 'Kochi',
  state: 'Kerala',
  postalCode: '682011',
};

/**
 * The first entry is also the cashier named on every sale, so the order matters. The const
 * assertion keeps each role a literal that hireWithLogin accepts.
 */
const STAFF = [
  { role: 'CASHIER_BILLING', name: 'Asha Menon', designation: 'Senior Cashier', monthlySalary: 22000 },
  { role: 'BILLING', name: 'Imran Qureshi', designation: 'Sales Associate', monthlySalary: 17500 },
  { role: 'CASHIER', name: 'Lakshmi Venkataraman', designation: 'Cashier', monthlySalary: 19000 },
] as const;

const EXPENSES = [
  { expenseTypeName: 'Tea & Snacks', amount: 180, paymentMode: 'CASH' },
  { expenseTypeName: 'Electricity', amount: 6420, paymentMode: 'UPI', notes: 'Showroom and store room' },
  { expenseTypeName: 'Rent', amount: 123456.5, paymentMode: 'UPI' },
];

/** A small apparel shop in the middle of a day's trade, with its cash shift open. */
export async function openShowroom(computer: Computer) {
  const { bridge } = computer;
  const room = await StockRoom.open(computer);
  // Uses the same OWNER as signInAsAdministrator, which then finds this person by name and logs in
  // with the same PIN instead of creating another.
  await bridge.employee.createBootstrapAdmin(OWNER);
  await bridge.shopProfile.save(PROFILE);
  await addReceiptPrinter(computer);
  // No entry sets a PIN, so all of them sign in with EMPLOYEE_PIN.
  for (const { role, ...details } of STAFF) {
    await hireWithLogin(computer, role, details);
  }
  const stock = await stockShowroom(computer, room);
  const { shirt, jeans, kurta, saree, belt, socks } = stock.products;

  await bridge.pos.openCashSession({ denominations: { total: 5000 } });
  // Paid in cash by default: 1,199 + 1,799 + 549 = 3,547 at the selling prices. The shirt comes
  // first because the exchange takes back the first line.
  const exchangedSale = await sell(computer, [shirt, jeans, belt]);
  await sell(computer, [saree, kurta], { paymentMode: 'CARD' });
  const sale = await sell(computer, [shirt, socks], { paymentMode: 'UPI' });
  // The unit ids come from the first submitted row and the line id from the first line of the
  // stored sale, so both must mean the same product.
  const exchange = await takeFirstLineBack(computer, exchangedSale.invoiceId, exchangedSale.rows[0]?.productItemIds);
  for (const expense of EXPENSES) {
    const expenseTypeMasterId = await seedMaster(room, 'EXPENSE_TYPE', expense.expenseTypeName);
    await bridge.expenses.save({ ...expense, expenseTypeMasterId, expenseDate: Date.now() });
  }
  return { ...stock, sale, exchangedSale, exchange };
}

async function addReceiptPrinter({ bridge }: Computer): Promise<void> {
  const printerId = (await bridge.barcodeCenter.savePrinter(receiptPrinterInput())).data?.id ?? null;
  const current = await bridge.pos.getPrintingConfiguration();
  // Spreading the current values keeps the other settings. The printer id goes in twice, as the
  // default and inside the receipt settings, and both are null if saving the printer gave no id.
  await bridge.pos.savePrintingConfiguration({
    ...current,
    defaultReceiptPrinterId: printerId,
    receiptSettings: { ...current.receiptSettings, printerId },
  });
}

/** One piece of the first SKU of each product. */
async function sell({ bridge }: Computer, products: Product[], fields: Partial<SaleCompletionRequest> = {}) {
  const items: InventorySubmissionRow[] = [];
  for (const { id, productId, sellingPrice } of products.flatMap(({ skus }) => skus.slice(0, 1))) {
    // Read again for every sale, so a second sale of the same SKU works from the current list.
    // With no unit available, the row is still submitted, with an empty list of unit ids.
    const units = await bridge.pos.getAvailableProductItems(id);
    items.push({
      lineType: 'INVENTORY',
      productId,
      skuId: id,
      productItemIds: units.slice(0, 1).map(({ productItemId }) => productItemId),
      unitPrice: sellingPrice,
      originalStockStatus: 'AVAILABLE',
      sellOverride: false,
    });
  }
  // The caller's fields come last and so can replace the cash payment, the cashier or even the
  // items.
  const sale = await bridge.pos.completeSale({ items, cashier: STAFF[0].name, paymentMode: 'CASH', ...fields });
  return { ...sale, rows: items };
}

async function takeFirstLineBack({ bridge }: Computer, originalSaleId: string, productItemIds: string[] = []) {
  const { items: lines } = await bridge.pos.getSale(originalSaleId);
  // The exchange refers to the id of a stored sale line, which sell does not hand on, hence the
  // lookup above. Quantity 1 matches the single unit that sell puts in each row.
  const items = lines.slice(0, 1).map(({ id }) => ({ originalSaleItemId: id, quantity: 1, productItemIds }));
  return bridge.pos.confirmExchange({
    originalSaleId,
    idempotencyKey: randomUUID(),
    items,
    settlementType: 'STORE_CREDIT',
  });
}
