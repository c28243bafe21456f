/*
 * Gathers the operations on stock, items and stocktakes in one object, so that callers need a
 * single import while each operation stays in its own module. Nearly all members are fields
 * holding an imported function unchanged, so checks, transactions and errors are those of that
 * function. The class keeps no data between calls.
 */
import type { StockMovement } from '#common/inventory/stock-records';
import { singleInstance } from '#core/platform/single-instance';
import { createBulkAdjustment } from './bulk-move.ts';
import { createAdjustment } from './item-adjustment.ts';
import { correctItem } from './item-correction.ts';
import { removeItem } from './item-removal.ts';
import { updateItems } from './item-update.ts';
import { replaceLostLabels } from './lost-labels.ts';
import { addItems, createOpeningStock } from './stock-additions.ts';
import { readStockBatches } from './stock-batches.ts';
import { readBatchMovements, readMovements } from './stock-movements.ts';
import { readStockSummary } from './stock-summary.ts';
import { completeStocktake } from './stocktake-completion.ts';
import { cancelStocktake, scanStocktake } from './stocktake-counting.ts';
import { readStocktake } from './stocktake-sessions.ts';
import { startStocktake } from './stocktake-start.ts';
import { readCorrectionVariants } from './variant-change.ts';

/** The inventory's one entrance. Purchases and sales change stock through the layer below it, `core/stock`. */
export class InventoryRepository {
  static getInstance(): InventoryRepository {
    return singleInstance(InventoryRepository);
  }

  /**
   * These are the functions themselves, not wrappers: a signature changed in its module changes
   * here as well.
   */
  readonly getStockSummary = readStockSummary;
  readonly getStockBatches = readStockBatches;
  readonly getMovements = readMovements;

  /**
   * Turns three positional values into the named ones that the reader takes. All three are
   * strings, so the compiler will not notice when a caller swaps two of them.
   */
  getBatchMovements(productSkuId: string, sourceType: string, sourceId: string): StockMovement[] {
    return readBatchMovements({ productSkuId, sourceType, sourceId });
  }

  readonly createOpeningStock = createOpeningStock;
  readonly addItems = addItems;

  readonly getCorrectionVariants = readCorrectionVariants;
  readonly correctItem = correctItem;
  readonly updateItems = updateItems;
  readonly removeItem = removeItem;
  readonly createAdjustment = createAdjustment;
  readonly createBulkAdjustment = createBulkAdjustment;
  readonly replaceLostLabels = replaceLostLabels;

  readonly startStocktake = startStocktake;
  readonly scanStocktake = scanStocktake;
  readonly cancelStocktake = cancelStocktake;
  readonly completeStocktake = completeStocktake;
  readonly getStocktake = readStocktake;
}
