/*
 * Connects the access control channels to the local access store, except that the list of shop
 * roles is fetched through the data route. Role changes are refused on an additional system and,
 * once saved, start the exchange of logins. Changes to users do neither.
 */
import { AccessControlRepository } from '#core/access-control/access-control-repository';
import { ShopInfrastructureManager } from '#core/shop-infrastructure/shop-infrastructure-manager';
import { asText } from '../argument-checks.ts';
import { afterStaffChange } from '../follow-ups.ts';
import { HandlerRegistry } from '../handler-registry.ts';
import { refuseOnAdditionalSystem } from '../host-only.ts';

const ROLES_AT_HOST = 'Change roles at the Main / Host.';

/** The roles that employees are given are the Main / Host's. The rest is this computer's own access store. */
export function registerAccessControlIpcHandlers(): void {
  const access = AccessControlRepository.getInstance();

  HandlerRegistry.getInstance().handleGroup('accessControl', {
    get: () => access.getStore(),
    shopRoles: () => ShopInfrastructureManager.getInstance().dataRoute('employees', 'roles', {}),
    saveRole(input) {
      // Comes first because the save runs as the argument of afterStaffChange. If either throws,
      // no exchange is started.
      refuseOnAdditionalSystem(ROLES_AT_HOST);
      return afterStaffChange(access.saveRole(input));
    },
    deleteRole(id) {
      refuseOnAdditionalSystem(ROLES_AT_HOST);
      return afterStaffChange(access.deleteRole(asText(id)));
    },
    saveUser: (input) => access.saveUser(input),
    deleteUser: (id) => access.deleteUser(asText(id)),
    setActiveUser: (id) => access.setActiveUser(asText(id)),
  });
}
