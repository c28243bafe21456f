/*
 * Looks up the `employee` group of the desktop bridge at each call, so that importing this needs
 * no bridge.
 */
import { requireGroup } from '#screens/shared/clients/desktop-bridge';

export function employeeApi() {
  return requireGroup('employee', 'Employees are available only in the Ormida desktop application.');
}
