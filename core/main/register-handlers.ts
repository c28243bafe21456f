import { registerActivationIpcHandlers } from '#core/ipc/handlers/activation';
import { registerDatabaseIpcHandlers } from '#core/ipc/handlers/database';
import { registerIdentityIpcHandlers } from '#core/ipc/handlers/identity';
import { registerRuntimeLogIpcHandlers } from '#core/ipc/handlers/runtime-log';
import { registerTemplateIpcHandlers } from '#core/ipc/handlers/templates';

export function registerHandlers(): void {
  registerRuntimeLogIpcHandlers();
  registerDatabaseIpcHandlers();
  registerActivationIpcHandlers();
  registerTemplateIpcHandlers();
  registerIdentityIpcHandlers();
}
