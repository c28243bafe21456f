import { getQueue, getQueueSummary } from '#core/barcode-center/jobs/job-rows';
import { readPendingLabels } from '#core/barcode-center/jobs/pending-labels';
import { eachPrint } from '#core/barcode-center/jobs/print-history';
import { searchPrintedLabels } from '#core/barcode-center/jobs/printed-label-search';
import { backgroundThreads } from '#core/database/background-threads';
import { eachStockBatch } from '#core/inventory/stock-batches';
import { readMovements } from '#core/inventory/stock-movements';
import { readStockSummary } from '#core/inventory/stock-summary';
import { readStocktake } from '#core/inventory/stocktake-sessions';
import { readExpectedItems } from '#core/inventory/stocktake-start';
import { sessionHistory } from '#core/pos/cash/session-figures';
import { salesHistory } from '#core/pos/history/sales-history';
import { searchPurchases } from '#core/purchases/purchase-reads';

/** The reads that take longer as the shop grows. They cannot write. */
export const BACKGROUND_READS = {
  eachPrint,
  eachStockBatch,
  getQueue,
  getQueueSummary,
  readExpectedItems,
  readMovements,
  readPendingLabels,
  readStockSummary,
  readStocktake,
  salesHistory,
  searchPrintedLabels,
  searchPurchases,
  sessionHistory,
};

/** Runs a read on a background thread. The route hands its answer on as it is. */
export const inBackground = backgroundThreads.callerOf<typeof BACKGROUND_READS>();
