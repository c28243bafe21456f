import { AccessControlRepository } from '#core/access-control/access-control-repository';
import { asText } from '../argument-checks.ts';
import { afterStaffChange } from '../follow-ups.ts';
import { HandlerRegistry } from '../handler-registry.ts';

/** Always this computer's own access store, also on an Additional System. */
export function registerAccessControlIpcHandlers(): void {
  const access = AccessControlRepository.getInstance();

  HandlerRegistry.getInstance().handleGroup('accessControl', {
    get: () => access.getStore(),
    saveRole: (input) => afterStaffChange(access.saveRole(input)),
    deleteRole: (id) => afterStaffChange(access.deleteRole(asText(id))),
    saveUser: (input) => access.saveUser(input),
    deleteUser: (id) => access.deleteUser(asText(id)),
    setActiveUser: (id) => access.setActiveUser(asText(id)),
  });
}
