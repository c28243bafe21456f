/*
 * Reads stock as summaries, batches and movements, and changes it through adjustments, stocktakes
 * and work on single items. Adjustments and opening stock answer the movements they lead to,
 * whereas the item calls have result types of their own. A stocktake is started, scanned into, and
 * then either completed or cancelled, and each of these steps answers the `Stocktake`.
 */
import type {
  AddItemsInput,
  AddItemsResult,
  AdjustmentInput,
  BulkAdjustmentInput,
  CorrectionVariant,
  CorrectItemInput,
  CorrectItemResult,
  LostLabelsInput,
  LostLabelsResult,
  OpeningStockInput,
  RemoveItemInput,
  RemoveItemResult,
  UpdateItemsInput,
  UpdateItemsResult,
} from '#common/inventory/stock-changes';
import type { StockBatch, StockMovement, StockSource, StockSummaryRow } from '#common/inventory/stock-records';
import type {
  CompleteStocktakeInput,
  GetStocktakeInput,
  ScanStocktakeInput,
  StartStocktakeInput,
  Stocktake,
} from '#common/inventory/stocktake';

export interface InventoryApi {
  getStockSummary(): StockSummaryRow[];
  /** The batches of one product, or of the whole shop. */
  getStockBatches(productId?: string | null): StockBatch[];
  /** The newest 500 movements of one SKU, or of the whole shop. */
  getMovements(productSkuId?: string | null): StockMovement[];
  /**
   * Narrowed by a stock source, where `getMovements` narrows by SKU.
   */
  getBatchMovements(input: StockSource): StockMovement[];
  createAdjustment(input: AdjustmentInput): StockMovement;
  /**
   * One call answers a list of movements, where `createAdjustment` answers a single one.
   */
  createBulkAdjustment(input: BulkAdjustmentInput): StockMovement[];
  startStocktake(input: StartStocktakeInput): Stocktake;
  scanStocktake(input: ScanStocktakeInput): Stocktake;
  getStocktake(input: GetStocktakeInput): Stocktake;
  completeStocktake(input: CompleteStocktakeInput): Stocktake;
  /**
   * Takes the bare id, unlike the other stocktake steps, which take an input object.
   */
  cancelStocktake(id: string): Stocktake;
  replaceLostLabels(input: LostLabelsInput): LostLabelsResult;
  /** Every active SKU of the product, the item's current one included. */
  getCorrectionVariants(productId: string): CorrectionVariant[];
  correctItem(input: CorrectItemInput): CorrectItemResult;
  addItems(input: AddItemsInput): AddItemsResult;
  updateItems(input: UpdateItemsInput): UpdateItemsResult;
  removeItem(input: RemoveItemInput): RemoveItemResult;
  createOpeningStock(input: OpeningStockInput): StockMovement;
}
