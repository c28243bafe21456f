import { ErpUserControlSyncService } from '#core/erp-login/erp-user-control-sync-service';
import { log } from '#core/logging/log';
import { ShopInfrastructureManager } from '#core/shop-infrastructure/shop-infrastructure-manager';

// What a successful change sets going. The answer never waits for it and never depends on it.

/** Requests a business sync. Only the computer that owns the cloud link acts on it. */
export async function afterLocalChange<Result>(change: Result | Promise<Result>, logTag = '[Sync]'): Promise<Result> {
  const result = await change;
  ShopInfrastructureManager.getInstance()
    .requestAutomaticSync('LOCAL_CHANGE')
    .catch((failure: unknown) => log.warn(`${logTag} Sync deferred.`, failure));
  return result;
}

/** Starts the exchange of logins with the cloud service. */
export async function afterStaffChange<Result>(change: Result | Promise<Result>): Promise<Result> {
  const result = await change;
  void ErpUserControlSyncService.getInstance().sync('EMPLOYEE_CHANGE');
  return result;
}
