import type { RestoreProgress } from '../database/maintenance.ts';
import type { LocalEvent } from '../network/local-event.ts';
import { CATALOGUE_CHANNELS } from './channel-names/catalogue.ts';
import { COMPUTER_CHANNELS } from './channel-names/computer.ts';
import { SALES_CHANNELS } from './channel-names/sales.ts';
import { STAFF_CHANNELS } from './channel-names/staff.ts';
import { STOCK_CHANNELS } from './channel-names/stock.ts';
import type { AccessControlApi } from './groups/access-control.ts';
import type { ActivationApi } from './groups/activation.ts';
import type { AiPurchaseApi } from './groups/ai-purchase.ts';
import type { ApplicationApi } from './groups/application.ts';
import type { BarcodeCenterApi } from './groups/barcode-center.ts';
import type { CloudSyncApi } from './groups/cloud-sync.ts';
import type { DatabaseApi } from './groups/database.ts';
import type { EmployeeApi } from './groups/employee.ts';
import type { ExpensesApi } from './groups/expenses.ts';
import type { IdentityApi } from './groups/identity.ts';
import type { InventoryApi } from './groups/inventory.ts';
import type { LogsApi } from './groups/logs.ts';
import type { MastersApi } from './groups/masters.ts';
import type { PosApi } from './groups/pos.ts';
import type { ProductsApi } from './groups/products.ts';
import type { PurchasesApi } from './groups/purchases.ts';
import type { ReceiptPrintingApi } from './groups/receipt-printing.ts';
import type { ShopProfileApi } from './groups/shop-profile.ts';
import type { SuppliersApi } from './groups/suppliers.ts';
import type { TemplatesApi } from './groups/templates.ts';

/** Every request that the screens can make, by group. The page object and the handlers both take their types here. */
export interface DesktopApi {
  activation: ActivationApi;
  cloudSync: CloudSyncApi;
  accessControl: AccessControlApi;
  employee: EmployeeApi;
  templates: TemplatesApi;
  database: DatabaseApi;
  identity: IdentityApi;
  shopProfile: ShopProfileApi;
  masters: MastersApi;
  suppliers: SuppliersApi;
  aiPurchase: AiPurchaseApi;
  purchases: PurchasesApi;
  inventory: InventoryApi;
  expenses: ExpensesApi;
  pos: PosApi & ReceiptPrintingApi;
  products: ProductsApi;
  barcodeCenter: BarcodeCenterApi;
  application: ApplicationApi;
  logs: LogsApi;
}

export type GroupName = keyof DesktopApi;

type ChannelTable = { [Group in GroupName]: Record<keyof DesktopApi[Group], string> };

/** The names follow no one rule, so each is written out. */
export const IPC_CHANNELS: ChannelTable = {
  ...STAFF_CHANNELS,
  ...CATALOGUE_CHANNELS,
  ...STOCK_CHANNELS,
  ...SALES_CHANNELS,
  ...COMPUTER_CHANNELS,
};

/** The one message that the page sends without waiting for an answer. */
export const LOG_WRITE_CHANNEL = 'runtime-log:write';

/** What the core sends to a window unasked, by channel. */
export interface Pushes {
  'database:restore-progress': RestoreProgress;
  'pos:sales-event': LocalEvent;
}

export type PushChannel = keyof Pushes;
