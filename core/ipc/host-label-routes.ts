/*
 * Lets an Additional System prepare and report label prints through the Main / Host, and regularly
 * retries the delivery of print reports. The routes and the timer each look up the computer's mode
 * when they run, not when they are set up.
 */
import { BarcodeCenterService } from '#core/barcode-center/barcode-center-service';
import type { HostLabelRoutes } from '#core/barcode-center/lan/print-through-host';
import { ShopInfrastructureManager } from '#core/shop-infrastructure/shop-infrastructure-manager';

const PREPARATION = 'LAN preparation must be owned by the Main / Host System.';
const COMPLETION = 'LAN completion must be owned by the Main / Host System.';
const RETRY_MS = 10_000;

/** How an Additional System reaches the label jobs of the Main / Host. */
export const HOST_LABEL_ROUTES: HostLabelRoutes = {
  // Being async, the route turns a refusal thrown by toHost into a rejected promise.
  prepare: async (request) => toHost(PREPARATION).dataRoute('barcode', 'prepare-print', request),
  complete: async (report) => toHost(COMPLETION).dataRoute('barcode', 'complete-print', report),
  fail: async (report) => toHost(COMPLETION).dataRoute('barcode', 'fail-print', report),
};

/** Answers the function that ends it. */
export function keepDeliveringPrintReports(): () => void {
  const deliver = () => {
    // The timer keeps running in the other mode and merely does nothing, so a later change of mode
    // needs no restart.
    if (ShopInfrastructureManager.getInstance().isAdditionalSystem()) {
      void BarcodeCenterService.getInstance().deliverPrintReports(HOST_LABEL_ROUTES);
    }
  };
  // The first delivery comes after one full interval, not at once.
  const timer = setInterval(deliver, RETRY_MS);
  return () => clearInterval(timer);
}

/** The computer's mode can change while the labels print. */
function toHost(refusal: string): ShopInfrastructureManager {
  const shop = ShopInfrastructureManager.getInstance();
  if (!shop.isAdditionalSystem()) {
    throw new Error(refusal);
  }
  return shop;
}
