import { z } from 'zod';
import { messageOf } from '#common/failure-text';
import type { LoginCommand, LoginCommandResult } from '#common/staff/login-exchange';
import { EmployeeRepository } from '#core/employees/employee-repository';
import { log } from '#core/logging/log';
import { cloudUrl, lenientBody, postToCloud, refusalMessage } from '#core/platform/cloud-request';
import { InstallationIdentityStore } from '#core/platform/installation-identity-store';
import { singleInstance } from '#core/platform/single-instance';
import { CloudErpLoginService } from './cloud-erp-login-service.ts';
import { requireDeviceCredential } from './installation.ts';

const TIMEOUT_MS = 10_000;
const COMMAND_LIMIT = 100;

const pullAnswerShape = z.object({
  commands: z.array(z.object({ id: z.string(), employeeId: z.string(), action: z.string() })).nullish(),
});

/** Applies the login commands that wait at the cloud service, then tells it this computer's employees. */
export class ErpUserControlSyncService {
  private running = false;

  static getInstance(): ErpUserControlSyncService {
    return singleInstance(ErpUserControlSyncService);
  }

  /** Never fails. A request during a run is dropped and a failed run is not repeated: the next change carries both. */
  async sync(reason: 'EMPLOYEE_CHANGE' | 'STARTUP' | 'FOCUS' | 'LOGIN'): Promise<void> {
    if (reason !== 'EMPLOYEE_CHANGE' || this.running) {
      return;
    }
    this.running = true;
    try {
      if (isProvisioned() && !awaitsFirstRunSetup()) {
        log.info('[ERPUsers] Control sync complete', { reason, ...(await exchange()) });
      }
    } catch (failure) {
      log.warn('[ERPUsers] Control sync deferred', { reason, message: messageOf(failure) });
    } finally {
      this.running = false;
    }
  }
}

function isProvisioned(): boolean {
  const store = InstallationIdentityStore.getInstance();
  return store.getIdentity() !== null && store.getDeviceCredential() !== null;
}

/** The first administrator lives only at the service, so a cached shop user also proves that setup is done. */
function awaitsFirstRunSetup(): boolean {
  return (
    EmployeeRepository.getInstance().loginState().setupRequired &&
    CloudErpLoginService.getInstance().cachedUsers().length === 0
  );
}

async function exchange(): Promise<{ users: number; commands: number }> {
  const { commands } = pullAnswerShape.parse(await ask('/v1/erp-users/commands/pull', { limit: COMMAND_LIMIT }));
  const results = (commands ?? []).map(apply);
  if (results.length > 0) {
    await ask('/v1/erp-users/commands/acknowledge', { results });
  }
  const users = EmployeeRepository.getInstance().adminSyncProjection();
  await ask('/v1/erp-users/sync', { users });
  return { users: users.length, commands: results.length };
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
