// This computer knows of a change to its own employees before the cloud service and the offline cache do.
import { EmployeeRepository } from '#core/employees/employee-repository';
import { announcedEmployeeIds } from './exchange-record.ts';

/** Those who were deleted or may no longer sign in. */
export function barredEmployeeIds(): Set<string> {
  const employees = EmployeeRepository.getInstance();
  const known = [...announcedEmployeeIds(), ...employees.list().map(({ id }) => id)];
  const admitted = new Set(employees.loginCandidates().map(({ id }) => id));
  return new Set(known.filter((id) => !admitted.has(id)));
}

/** Undefined for someone who is no employee of this computer or has no PIN here. */
export function employeePinHash(id: string): { salt: string; hash: string } | undefined {
  const projection = EmployeeRepository.getInstance().adminSyncProjection();
  const verifier = projection.find(({ employeeId }) => employeeId === id)?.pinVerifier;
  return verifier && { salt: verifier.salt, hash: Buffer.from(verifier.hash, 'base64url').toString('hex') };
}
