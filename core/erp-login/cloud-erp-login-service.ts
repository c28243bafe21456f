import { messageOf } from '#common/failure-text';
import { trimmedText } from '#common/plain-values';
import type { FirstAdministratorInput } from '#common/staff/employee';
import { afterWrongPin, INVALID_PIN_MESSAGE, isPin, PIN_RESET_REQUIRED, SHOP_USER_LOCK_MS } from '#common/staff/pin';
import {
  LOGIN_DISABLED,
  type ShopUser,
  type ShopUserLoginInput,
  type ShopUserLoginResult,
} from '#common/staff/shop-user';
import { isWaiting } from '#common/timed-wait';
import { AccessControlRepository } from '#core/access-control/access-control-repository';
import { hashPin, pinMatches } from '#core/employees/pin-hash';
import { log } from '#core/logging/log';
import { cloudUrl, postToCloud } from '#core/platform/cloud-request';
import { singleInstance } from '#core/platform/single-instance';
import { ErpUserControlSyncService } from './erp-user-control-sync-service.ts';
import { requireDeviceCredential, requireInstallation, type Installation } from './installation.ts';
import { parseLogin, parseUsers, record, type AcceptedLogin } from './login-contract.ts';
import { type CachedLogin, dropCachedLogins, readCachedLogins, writeCachedLogins } from './offline-login-cache.ts';
import { barredEmployeeIds, employeePinHash, ownEmployee } from './own-employees.ts';

const TIMEOUT_MS = 15_000;
const OFFLINE_PATIENCE_MS = 2000;
const USERS_PATH = '/v1/mobile-auth/users';
const SIGN_IN_ONLINE = 'Sign in online once to enable offline login for this user.';
/** Only these refusals also hold offline. The service may not know a new PIN yet, so a wrong one is no such refusal. */
const SHUT_OUT = [LOGIN_DISABLED, PIN_RESET_REQUIRED];

/** Signs shop users in at the cloud service or, once they have done so here, without it. */
export class CloudErpLoginService {
  /** As the service last said: the shop has no users at all, and this computer is the one to create the first. */
  awaitsAdministrator = false;

  static getInstance(): CloudErpLoginService {
    return singleInstance(CloudErpLoginService);
  }

  /** Also withdraws the offline login of everyone who is gone, has lost or changed their PIN or has another role. */
  async users(): Promise<ShopUser[]> {
    const installation = requireInstallation();
    log.info('[SETUP] Loading shop users.', { url: cloudUrl(USERS_PATH), ...installation });
    const answer = await currentUsers();
    const users = withoutBarred(parseUsers(answer, installation.shopId));
    this.awaitsAdministrator = answer['awaitsAdministrator'] === true;
    const kept = readCachedLogins(installation).flatMap((login) => {
      const user = users.find(({ id }) => id === login.user.id);
      return user?.pinStatus === 'CONFIGURED' && user.roleCode === login.user.roleCode ? [asListed(login, user)] : [];
    });
    writeCachedLogins(installation, kept);
    log.info('[SETUP] Shop users loaded.', { answered: users.length, keptOffline: kept.length });
    return users;
  }

  /** Everyone who has signed in here, also if they no longer may. */
  cachedUsers(): ShopUser[] {
    return readCachedLogins(requireInstallation()).map(({ user }) => user);
  }

  offlineUsers(): ShopUser[] {
    return withoutBarred(this.cachedUsers());
  }

  async login({ userId, pin, offline }: ShopUserLoginInput): Promise<ShopUserLoginResult> {
    if (!isPin(pin)) {
      throw new Error(INVALID_PIN_MESSAGE);
    }
    const installation = requireInstallation();
    if (barredEmployeeIds().has(userId)) {
      throw new Error(LOGIN_DISABLED);
    }
    const timeoutMs = offline ? OFFLINE_PATIENCE_MS : TIMEOUT_MS;
    const asking = ask('/v1/mobile-auth/login', { employeeId: userId, pin }, timeoutMs);
    const answer = await asking.catch((failure: unknown) => {
      if (SHUT_OUT.includes(messageOf(failure))) {
        dropCachedLogins(installation, new Set([userId]));
      } else if (offline) {
        return null;
      }
      throw failure;
    });
    return answer
      ? acceptOnlineLogin(installation, parseLogin(answer, installation.shopId, userId), pin)
      : logInOffline(installation, userId, pin);
  }

  async createAdmin(input: FirstAdministratorInput): Promise<ShopUserLoginResult> {
    const installation = requireInstallation();
    if ((await this.users()).length > 0) {
      throw new Error('ERP users already exist. Reload and select your user.');
    }
    const answer = await ask('/v1/erp-users/bootstrap-admin', input);
    this.awaitsAdministrator = false;
    return acceptOnlineLogin(installation, parseLogin(answer, installation.shopId), input.pin);
  }
}

function asListed(login: CachedLogin, user: ShopUser): CachedLogin {
  const saltBefore = login.user.pinSalt;
  const hasNewPin = saltBefore && user.pinSalt && saltBefore !== user.pinSalt;
  return { ...login, user, hash: hasNewPin ? '' : login.hash };
}

/** An owed exchange waits until the service has answered, so an unreachable one costs no extra time. */
async function currentUsers(): Promise<Record<string, unknown>> {
  const answer = await ask(USERS_PATH, {});
  return (await ErpUserControlSyncService.getInstance().sync('LOGIN')) ? ask(USERS_PATH, {}) : answer;
}

function withoutBarred(users: ShopUser[]): ShopUser[] {
  const barred = barredEmployeeIds();
  return users.filter(({ id }) => !barred.has(id));
}

async function ask(path: string, body: object, timeoutMs = TIMEOUT_MS): Promise<Record<string, unknown>> {
  const credential = requireDeviceCredential();
  const response = await postToCloud({ url: cloudUrl(path), credential, body, timeoutMs });
  const answer = record(JSON.parse(response.text));
  if (response.ok && answer['success'] === true) {
    return answer;
  }
  if (answer['error']) {
    throw new Error(trimmedText(record(answer['error'])['message']) || 'ERP login request failed.');
  }
  throw new Error(`ERP login request failed (${response.status}).`);
}

function acceptOnlineLogin(installation: Installation, login: AcceptedLogin, pin: string): ShopUserLoginResult {
  const result = placeSession(login);
  const others = readCachedLogins(installation).filter(({ user }) => user.id !== login.user.id);
  const employeeSalt = employeePinHash(login.user.id)?.salt;
  writeCachedLogins(installation, [
    ...others,
    { ...login, ...hashPin(pin), employeeSalt, failures: 0, lockedUntil: 0 },
  ]);
  return result;
}

function logInOffline(installation: Installation, userId: string, pin: string): ShopUserLoginResult {
  const logins = readCachedLogins(installation);
  const login = logins.find(({ user }) => user.id === userId);
  if (!login) {
    throw new Error(SIGN_IN_ONLINE);
  }
  if (isWaiting(login.lockedUntil, SHOP_USER_LOCK_MS)) {
    throw new Error('Too many incorrect PIN attempts. Try again later.');
  }
  const employeePin = employeePinHash(userId);
  const verifier = employeePin && employeePin.salt !== login.employeeSalt ? employeePin : login;
  if (!verifier.hash) {
    throw new Error(SIGN_IN_ONLINE);
  }
  const isCorrect = pinMatches(pin, verifier);
  const attempts = isCorrect ? { failures: 0, lockedUntil: null } : afterWrongPin(login.failures, SHOP_USER_LOCK_MS);
  login.failures = attempts.failures;
  login.lockedUntil = attempts.lockedUntil ?? 0;
  writeCachedLogins(installation, logins);
  if (!isCorrect) {
    throw new Error('Incorrect PIN.');
  }
  return placeSession(withPresentRole(login));
}

/** This computer knows of its employees' new roles before the service does. */
function withPresentRole(login: AcceptedLogin): AcceptedLogin {
  const employee = ownEmployee(login.user.id);
  if (!employee?.roleCode) {
    return login;
  }
  const { roleCode, roleName, permissions } = employee;
  return { user: { ...login.user, roleCode, roleName }, permissions };
}

function placeSession({ user, permissions }: AcceptedLogin): ShopUserLoginResult {
  AccessControlRepository.getInstance().setErpSession(user, permissions);
  return { userId: user.id, roleCode: user.roleCode, roleName: user.roleName, landing: 'DASHBOARD' };
}
