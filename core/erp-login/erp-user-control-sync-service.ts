import { z } from 'zod';
import { messageOf } from '#common/failure-text';
import type { LoginCommand, LoginCommandResult } from '#common/staff/login-exchange';
import { untilLogIsOnDisk } from '#core/database/checkpoints';
import { EmployeeRepository } from '#core/employees/employee-repository';
import { MachineConfigurationStore } from '#core/installation/machine-configuration-store';
import { log } from '#core/logging/log';
import { cloudUrl, lenientBody, postToCloud, refusalMessage } from '#core/platform/cloud-request';
import { InstallationIdentityStore } from '#core/platform/installation-identity-store';
import { singleInstance } from '#core/platform/single-instance';
import { isExchangeOwed, recordAttempt, recordSuccess } from './exchange-record.ts';
import { requireDeviceCredential, requireInstallation } from './installation.ts';
import { dropCachedLogins, readCachedLogins } from './offline-login-cache.ts';
import { barredEmployeeIds, ownEmployees } from './own-employees.ts';

const TIMEOUT_MS = 10_000;
const COMMAND_LIMIT = 100;

const pullAnswerShape = z.object({
  commands: z.array(z.object({ id: z.string(), employeeId: z.string(), action: z.string() })).nullish(),
});

/** An older service does not count those whom it skips because another computer keeps them. */
const pushAnswerShape = z.object({ skipped: z.number().nullish() });

/** A change always starts an exchange. The other occasions only make up one that is owed. */
type Occasion = 'EMPLOYEE_CHANGE' | 'STARTUP' | 'LOGIN' | 'SYNC';

/** Applies the login commands that wait at the cloud service, then tells it this computer's employees. */
export class ErpUserControlSyncService {
  private running: Promise<boolean> | null = null;
  private changed = false;

  static getInstance(): ErpUserControlSyncService {
    return singleInstance(ErpUserControlSyncService);
  }

  /** Never fails. A change during a run gets a run of its own afterwards. Answers whether the service was told. */
  sync(reason: Occasion): Promise<boolean> {
    this.changed ||= reason === 'EMPLOYEE_CHANGE';
    this.running ??= this.runUntilUnchanged(reason).finally(() => (this.running = null));
    return this.running;
  }

  private async runUntilUnchanged(reason: Occasion): Promise<boolean> {
    let told = false;
    do {
      told = (await this.runIfDue(reason)) || told;
    } while (this.changed);
    return told;
  }

  private async runIfDue(reason: Occasion): Promise<boolean> {
    const { changed } = this;
    this.changed = false;
    try {
      if (isProvisioned() && (changed ? !awaitsFirstRunSetup() : hasJoinedShop() && isExchangeOwed(ownEmployees()))) {
        log.info('[ERPUsers] Control sync complete', { reason, ...(await exchange()) });
        return true;
      }
    } catch (failure) {
      log.warn('[ERPUsers] Control sync deferred', { reason, message: messageOf(failure) });
    }
    return false;
  }
}

function isProvisioned(): boolean {
  const store = InstallationIdentityStore.getInstance();
  return store.getIdentity() !== null && store.getDeviceCredential() !== null;
}

/** The first administrator lives only at the service, so a cached shop user also proves that setup is done. */
function awaitsFirstRunSetup(): boolean {
  return EmployeeRepository.getInstance().loginState().setupRequired && !hasCachedLogin();
}

/** Sooner, a counter would pass on its trial staff, and a new service would refuse its first administrator. */
function hasJoinedShop(): boolean {
  return MachineConfigurationStore.getInstance().get() !== null && hasCachedLogin();
}

function hasCachedLogin(): boolean {
  return readCachedLogins(requireInstallation()).length > 0;
}

async function exchange(): Promise<{ users: number; skipped: number; commands: number }> {
  recordAttempt(ownEmployees());
  const { commands } = pullAnswerShape.parse(await ask('/v1/erp-users/commands/pull', { limit: COMMAND_LIMIT }));
  const results = (commands ?? []).map(apply);
  // After a power cut this computer would otherwise have the service let someone in again who was just dismissed.
  await untilLogIsOnDisk();
  if (results.length > 0) {
    await ask('/v1/erp-users/commands/acknowledge', { results });
  }
  const users = ownEmployees();
  recordAttempt(users);
  const { skipped } = pushAnswerShape.parse(await ask('/v1/erp-users/sync', { users }));
  // The record is about to forget the deleted, so the offline cache must not hold them any longer.
  dropCachedLogins(requireInstallation(), barredEmployeeIds());
  // The other computer may yet let go of those who were skipped, as it does when it becomes a counter.
  if (!skipped) {
    recordSuccess(users);
  }
  return { users: users.length, skipped: skipped ?? 0, commands: results.length };
}

function apply(command: LoginCommand): LoginCommandResult {
  try {
    EmployeeRepository.getInstance().applyAdminLoginCommand(command);
    return { id: command.id, status: 'APPLIED' };
  } catch (failure) {
    return { id: command.id, status: 'FAILED', error: messageOf(failure) };
  }
}

async function ask(path: string, body: object): Promise<unknown> {
  const credential = requireDeviceCredential();
  const response = await postToCloud({ url: cloudUrl(path), credential, body, timeoutMs: TIMEOUT_MS });
  const answer = lenientBody(response);
  if (!response.ok) {
    throw new Error(refusalMessage(answer) || `Control plane request failed (${response.status}).`);
  }
  return answer;
}
