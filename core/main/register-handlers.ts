import { registerAccessControlIpcHandlers } from '#core/ipc/handlers/access-control';
import { registerActivationIpcHandlers } from '#core/ipc/handlers/activation';
import { registerAiPurchaseIpcHandlers } from '#core/ipc/handlers/ai-purchase';
import { registerBarcodeIpcHandlers } from '#core/ipc/handlers/barcode';
import { registerDatabaseIpcHandlers } from '#core/ipc/handlers/database';
import { registerEmployeeIpcHandlers } from '#core/ipc/handlers/employee';
import { registerIdentityIpcHandlers } from '#core/ipc/handlers/identity';
import { registerInventoryIpcHandlers } from '#core/ipc/handlers/inventory';
import { registerMasterIpcHandlers } from '#core/ipc/handlers/masters';
import { registerPosIpcHandlers } from '#core/ipc/handlers/pos';
import { registerProductIpcHandlers } from '#core/ipc/handlers/products';
import { registerPurchaseIpcHandlers } from '#core/ipc/handlers/purchases';
import { registerRuntimeLogIpcHandlers } from '#core/ipc/handlers/runtime-log';
import { registerShopProfileIpcHandlers } from '#core/ipc/handlers/shop-profile';
import { registerSupplierIpcHandlers } from '#core/ipc/handlers/suppliers';
import { registerTemplateIpcHandlers } from '#core/ipc/handlers/templates';

export function registerHandlers(): void {
  registerRuntimeLogIpcHandlers();
  registerDatabaseIpcHandlers();
  registerActivationIpcHandlers();
  registerTemplateIpcHandlers();
  registerAccessControlIpcHandlers();
  registerEmployeeIpcHandlers();
  registerIdentityIpcHandlers();
  registerBarcodeIpcHandlers();
  registerShopProfileIpcHandlers();
  registerMasterIpcHandlers();
  registerSupplierIpcHandlers();
  registerProductIpcHandlers();
  registerPurchaseIpcHandlers();
  registerAiPurchaseIpcHandlers();
  registerInventoryIpcHandlers();
  registerPosIpcHandlers();
}
