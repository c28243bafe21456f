import { ErpUserControlSyncService } from '#core/erp-login/erp-user-control-sync-service';
import { ShopInfrastructureManager } from '#core/shop-infrastructure/shop-infrastructure-manager';

// What a successful change sets going. The answer never waits for it and never depends on it.

/** Requests a business sync. Only the computer that owns the cloud link acts on it. */
export async function afterLocalChange<Result>(change: Result | Promise<Result>, warning?: string): Promise<Result> {
  const result = await change;
  ShopInfrastructureManager.getInstance().syncInBackground('LOCAL_CHANGE', warning);
  return result;
}

/** Starts the exchange of logins with the cloud service. */
export async function afterStaffChange<Result>(change: Result | Promise<Result>): Promise<Result> {
  const result = await change;
  void ErpUserControlSyncService.getInstance().sync('EMPLOYEE_CHANGE');
  return result;
}
