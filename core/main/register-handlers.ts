import { registerDatabaseIpcHandlers } from '#core/ipc/handlers/database';
import { registerIdentityIpcHandlers } from '#core/ipc/handlers/identity';
import { registerRuntimeLogIpcHandlers } from '#core/ipc/handlers/runtime-log';

export function registerHandlers(): void {
  registerRuntimeLogIpcHandlers();
  registerDatabaseIpcHandlers();
  registerIdentityIpcHandlers();
}
