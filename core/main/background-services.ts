/*
 * Starts, prompts and stops the work that runs beside the window. The start returns without
 * waiting for any of it, and the stop function for print reports is kept in the module until
 * shutdown.
 */
import { ErpUserControlSyncService } from '#core/erp-login/erp-user-control-sync-service';
import { keepDeliveringPrintReports } from '#core/ipc/host-label-routes';
import { log } from '#core/logging/log';
import { ShopInfrastructureManager } from '#core/shop-infrastructure/shop-infrastructure-manager';
import { CloudTemplateSyncService } from '#core/templates/cloud-template-sync-service';

/**
 * Does nothing until the services have started, so stopping is possible after a start that failed
 * early.
 */
let stopDelivery = () => {};

/** Started once the window exists and never waited for: the till must not depend on the network. */
export function startBackgroundServices(): void {
  // The catch at each chain keeps a failed sync from surfacing as an unhandled rejection.
  CloudTemplateSyncService.getInstance()
    .sync('STARTUP')
    .then((result) => log.info('[Templates] Startup default-template sync', result))
    .catch((failure: unknown) => log.warn('[Templates] Startup default-template sync failed', failure));
  void ErpUserControlSyncService.getInstance().sync('STARTUP');
  ShopInfrastructureManager.getInstance()
    .start()
    .catch((failure: unknown) => log.error('[Hub] Infrastructure startup failed', failure));
  stopDelivery = keepDeliveringPrintReports();
}

export function requestSync(reason: 'FOCUS' | 'RESUME'): void {
  ShopInfrastructureManager.getInstance().syncInBackground(reason);
}

export function stopBackgroundServices(): Promise<void> {
  stopDelivery();
  return ShopInfrastructureManager.getInstance().stop();
}
