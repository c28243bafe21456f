import type {
  EmployeeSignIn,
  LoginCandidate,
  PinCheckAnswer,
  PinRefusal,
  RoutedPinCheckAnswer,
} from '#common/staff/employee';
import { afterWrongPin, isPin, PIN_RESET_REQUIRED } from '#common/staff/pin';
import { isWaiting } from '#common/timed-wait';
import { AccessControlRepository } from '#core/access-control/access-control-repository';
import { readAccessStore } from '#core/access-control/access-store-file';
import { updateRow } from '#core/database/connection';
import { findRole, roleLabels } from './employee-access-user.ts';
import { findEmployeeRow, listEmployeeRows, mayLogIn, toEmployee, type EmployeeRow } from './employee-rows.ts';
import { pinMatches } from './pin-hash.ts';

const LOCK_MS = 60_000;

export function listLoginCandidates(): LoginCandidate[] {
  const store = readAccessStore();
  return listEmployeeRows()
    .filter(mayLogIn)
    .map(toEmployee)
    .map(({ id, employeeCode, name, designation, roleId, hasPin, pinResetRequired }) => ({
      id,
      employeeCode,
      name,
      designation,
      roleId,
      ...roleLabels(findRole(store, roleId)),
      hasPin,
      pinResetRequired,
    }));
}

export function checkPin(employeeId: string, pin: string): PinCheckAnswer {
  return whenPinMatches(employeeId, pin, (row) => {
    if (row.access_user_id) {
      AccessControlRepository.getInstance().setActiveUser(row.access_user_id);
    }
    return signIn(row);
  });
}

/** The employee's rights go to the computer that asked. Whoever works at this one keeps their own. */
export function checkPinForOtherComputer(employeeId: string, pin: string): RoutedPinCheckAnswer {
  return whenPinMatches(employeeId, pin, (row) => {
    const accessStore = AccessControlRepository.getInstance().storeFor(row.access_user_id ?? '');
    return { ...signIn(row), accessStore };
  });
}

function whenPinMatches<SignIn>(
  employeeId: string,
  pin: string,
  admit: (row: EmployeeRow) => SignIn,
): SignIn | PinRefusal {
  if (!isPin(pin)) {
    return { ok: false, message: 'Enter your 4 digit PIN.' };
  }
  const row = findEmployeeRow(employeeId);
  if (!row || !mayLogIn(row)) {
    throw new Error('Employee login is unavailable.');
  }
  if (isWaiting(row.pin_locked_until ?? 0, LOCK_MS)) {
    return { ok: false, lockedUntil: row.pin_locked_until, message: 'Too many incorrect attempts. Try again shortly.' };
  }
  if (row.pin_reset_required) {
    return { ok: false, pinResetRequired: true, message: PIN_RESET_REQUIRED };
  }
  if (!row.pin_salt || !row.pin_hash) {
    return { ok: false, message: 'PIN has not been configured for this employee.' };
  }
  return pinMatches(pin, { salt: row.pin_salt, hash: row.pin_hash }) ? admit(row) : countWrongPin(row);
}

function countWrongPin(row: EmployeeRow): PinRefusal {
  const { failures, lockedUntil } = afterWrongPin(row.pin_failed_attempts, LOCK_MS);
  updateRow('employees', row.id, { pin_failed_attempts: failures, pin_locked_until: lockedUntil });
  const message = lockedUntil ? 'Too many incorrect attempts. Locked for 1 minute.' : 'Incorrect PIN.';
  return { ok: false, lockedUntil, message };
}

function signIn(row: EmployeeRow): EmployeeSignIn {
  updateRow('employees', row.id, { pin_failed_attempts: 0, pin_locked_until: null, last_login_at: Date.now() });
  const { roleCode } = roleLabels(findRole(readAccessStore(), row.role_id));
  return {
    ok: true,
    employeeId: row.id,
    name: row.name,
    roleCode,
    landing: roleCode === 'CASHIER' ? 'POS' : 'DASHBOARD',
  };
}
