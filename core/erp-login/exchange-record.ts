// What the cloud service has been told about this computer's employees. The record lies outside the database, so an
// exchange is owed after whatever changes the staff: a save, a restore, a reset, or a kill between two steps.
import { createHash } from 'node:crypto';
import { z } from 'zod';
import { parseJson } from '#common/plain-values';
import type { EmployeeProjection } from '#common/staff/login-exchange';
import { readTextIfPresent, writeJsonAtomically } from '#core/platform/atomic-file';
import { userDataPath } from '#core/platform/platform';
import { requireInstallation } from './installation.ts';

const recordShape = z.object({
  /** The digest of the list that the service holds; null from the start of an exchange until it has succeeded. */
  told: z.string().nullable(),
  /** Everyone whom the service may know as an employee of this computer. */
  employeeIds: z.array(z.string()),
});

type ExchangeRecord = z.infer<typeof recordShape>;

export function isExchangeOwed(employees: EmployeeProjection[]): boolean {
  return readRecord().told !== digestOf(employees);
}

/** The service lets only the computer that told it of a login change it again. */
export function keepsLoginsAtService(): boolean {
  return Boolean(storedRecord()?.employeeIds.length);
}

export function announcedEmployeeIds(): string[] {
  return readRecord().employeeIds;
}

/** Before a request goes out, because the service may take a list whose answer is then lost. */
export function recordAttempt(employees: EmployeeProjection[]): void {
  writeRecord({ told: null, employeeIds: [...new Set([...announcedEmployeeIds(), ...idsOf(employees)])] });
}

export function recordSuccess(employees: EmployeeProjection[]): void {
  writeRecord({ told: digestOf(employees), employeeIds: idsOf(employees) });
}

/** For a service that may have started from an older copy, and so not know of the last dismissals. */
export function oweExchangeAgain(): void {
  const record = storedRecord();
  if (record) {
    writeRecord({ ...record, told: null });
  }
}

/** A new computer owes nothing: its empty list would remove the staff of the computer that it replaces. */
function readRecord(): ExchangeRecord {
  return storedRecord() ?? { told: digestOf([]), employeeIds: [] };
}

function storedRecord(): ExchangeRecord | undefined {
  return recordShape.safeParse(parseJson(readTextIfPresent(recordPath()) ?? '')).data;
}

function writeRecord(record: ExchangeRecord): void {
  writeJsonAtomically(recordPath(), record);
}

/** A list told to another shop's service does not count. The times move without any login changing. */
function digestOf(employees: EmployeeProjection[]): string {
  const logins = employees.map(({ lastLoginAt, updatedAt, ...login }) => login);
  const told = JSON.stringify([requireInstallation().shopId, logins]);
  return createHash('sha256').update(told).digest('hex');
}

function idsOf(employees: EmployeeProjection[]): string[] {
  return employees.map(({ employeeId }) => employeeId);
}

function recordPath(): string {
  return userDataPath('configuration', 'login-exchange.json');
}
