import type { RestoreProgress } from '../database/maintenance.ts';
import { CATALOGUE_CHANNELS } from './channel-names/catalogue.ts';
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
  database: DatabaseApi;
  identity: IdentityApi;
  application: ApplicationApi;
  logs: LogsApi;
  activation: ActivationApi;
  accessControl: AccessControlApi;
  employee: EmployeeApi;
  shopProfile: ShopProfileApi;
  masters: MastersApi;
  products: ProductsApi;
  suppliers: SuppliersApi;
  purchases: PurchasesApi;
  aiPurchase: AiPurchaseApi;
  inventory: InventoryApi;
  barcodeCenter: BarcodeCenterApi;
  pos: PosApi & ReceiptPrintingApi;
  expenses: ExpensesApi;
  cloudSync: CloudSyncApi;
  templates: TemplatesApi;
}

export type GroupName = keyof DesktopApi;

type ChannelTable = { [Group in GroupName]: Record<keyof DesktopApi[Group], string> };

export const IPC_CHANNELS: ChannelTable = {
  ...STAFF_CHANNELS,
  ...CATALOGUE_CHANNELS,
  ...STOCK_CHANNELS,
  ...SALES_CHANNELS,
  cloudSync: {
    getStatus: 'cloudSync:getStatus',
  },
  database: {
    getStatus: 'database:get-status',
    changeLocation: 'database:change-location',
    createBackup: 'database:createBackup',
    selectRestore: 'database:selectRestore',
    restoreBackup: 'database:restoreBackup',
    openBackupFolder: 'database:openBackupFolder',
    exitApplication: 'database:exitApplication',
    rebuildFromCloud: 'database:rebuildFromCloud',
    eraseDataPreview: 'database:eraseDataPreview',
    eraseData: 'database:eraseData',
    factoryReset: 'database:factoryReset',
  },
  templates: {
    list: 'templates:list',
    get: 'templates:get',
    duplicate: 'templates:duplicate',
    rename: 'templates:rename',
    delete: 'templates:delete',
    import: 'templates:import',
    export: 'templates:export',
    setDefault: 'templates:setDefault',
    assignBillRole: 'templates:assignBillRole',
    updateBillDesign: 'templates:updateBillDesign',
    getDefault: 'templates:getDefault',
    refreshSystem: 'templates:refreshSystem',
  },
  identity: {
    generate: 'identity:generate',
    getStatus: 'identity:get-status',
    listStatuses: 'identity:list-statuses',
  },
  application: {
    getRuntimeInfo: 'application:getRuntimeInfo',
  },
  logs: {
    list: 'runtime-log:list',
    summary: 'runtime-log:summary',
    clear: 'runtime-log:clear',
    export: 'runtime-log:export',
  },
};

/** The one message that the page sends without waiting for an answer. */
export const LOG_WRITE_CHANNEL = 'runtime-log:write';

/** What the core sends to a window unasked, by channel. */
export interface Pushes {
  'database:restore-progress': RestoreProgress;
}

export type PushChannel = keyof Pushes;
