// This computer knows of a change to its own employees before the cloud service and the offline cache do.
import type { EmployeeProjection } from '#common/staff/login-exchange';
import { isDamage } from '#core/database/damage';
import { EmployeeRepository } from '#core/employees/employee-repository';
import { MachineConfigurationStore } from '#core/installation/machine-configuration-store';
import { announcedEmployeeIds } from './exchange-record.ts';

/** An Additional System has none. Any in its database are left from a trial, and no screen could remove them. */
export function ownEmployees(): EmployeeProjection[] {
  const isAdditionalSystem = MachineConfigurationStore.getInstance().get()?.mode === 'ADDITIONAL';
  return isAdditionalSystem ? [] : EmployeeRepository.getInstance().adminSyncProjection();
}

/** Those who were deleted or may no longer sign in. */
export function barredEmployeeIds(): Set<string> {
  const barred = new Set(announcedEmployeeIds());
  for (const { employeeId, accessStatus } of readableEmployees()) {
    if (accessStatus === 'ACTIVE') {
      barred.delete(employeeId);
    } else {
      barred.add(employeeId);
    }
  }
  return barred;
}

/** Undefined for someone who is no employee of this computer. */
export function ownEmployee(id: string): EmployeeProjection | undefined {
  return readableEmployees().find(({ employeeId }) => employeeId === id);
}

/** Undefined for someone who is no employee of this computer or has no PIN here. */
export function employeePinHash(id: string): { salt: string; hash: string } | undefined {
  const verifier = ownEmployee(id)?.pinVerifier;
  return verifier && { salt: verifier.salt, hash: Buffer.from(verifier.hash, 'base64url').toString('hex') };
}

/**
 * When the employees are damaged, none of them can be vouched for. The first administrator must still get in, to
 * restore a backup. Never for the exchange, in which an empty list dismisses everyone.
 */
function readableEmployees(): EmployeeProjection[] {
  try {
    return ownEmployees();
  } catch (failure) {
    if (isDamage(failure)) {
      return [];
    }
    throw failure;
  }
}
