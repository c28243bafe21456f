/*
 * Serves stock reads, stock changes and stocktakes. Reads that span the whole shop run on a
 * background thread, while reads for one product or SKU and all changes go to the inventory
 * repository here. The stocktake functions combine both: the repository makes the change, then the
 * thread reads the session with its items. Callers that send the number of scans they know can be
 * spared that long list.
 */
import type {
  AddItemsInput,
  AdjustmentInput,
  BulkAdjustmentInput,
  CorrectItemInput,
  LostLabelsInput,
  OpeningStockInput,
  RemoveItemInput,
  UpdateItemsInput,
} from '#common/inventory/stock-changes';
import type { StockSource } from '#common/inventory/stock-records';
import type {
  CompleteStocktakeInput,
  GetStocktakeInput,
  ScanStocktakeInput,
  StartStocktakeInput,
} from '#common/inventory/stocktake';
import { withCheckpointAfter } from '#core/database/checkpoints';
import { InventoryRepository } from '#core/inventory/inventory-repository';
import { requireSession } from '#core/inventory/stocktake-sessions';
import { inBackground } from './background-reads.ts';
import { onlyText, text, textIfPresent } from './member-readers.ts';
import { action, type ById, valueAction } from './route-action.ts';

const inventory = () => InventoryRepository.getInstance();

/**
 * Batches and movements choose their path by the ID. Null, a missing ID and an empty string are
 * all falsy, so each of them leads to the read of the whole shop.
 */
export const INVENTORY_ROUTES = {
  'stock-summary': action(() => inBackground('readStockSummary')),
  'stock-batches': action(
    ({ productId }: { productId?: string | null }) =>
      productId ? inventory().getStockBatches(productId) : inBackground('eachStockBatch'),
    {
      reads: { productId: onlyText },
    },
  ),
  movements: action(
    ({ productSkuId }: { productSkuId?: string | null }) =>
      productSkuId ? inventory().getMovements(productSkuId) : inBackground('readMovements'),
    {
      reads: { productSkuId: onlyText },
    },
  ),
  'batch-movements': action(
    ({ productSkuId, sourceType, sourceId }: StockSource) =>
      inventory().getBatchMovements(productSkuId, sourceType, sourceId),
    { reads: { productSkuId: text, sourceType: text, sourceId: text } },
  ),

  'create-opening-stock': valueAction((value: OpeningStockInput) =>
    withCheckpointAfter(() => inventory().createOpeningStock(value)),
  ),
  'add-items': valueAction((value: AddItemsInput) => withCheckpointAfter(() => inventory().addItems(value))),
  'correction-variants': action(
    ({ productId }: { productId: string }) => inventory().getCorrectionVariants(productId),
    { reads: { productId: text } },
  ),
  'correct-item': valueAction((value: CorrectItemInput) => inventory().correctItem(value)),
  'update-items': valueAction((value: UpdateItemsInput) => inventory().updateItems(value)),
  'remove-item': valueAction((value: RemoveItemInput) => inventory().removeItem(value)),
  'create-adjustment': valueAction((value: AdjustmentInput) => inventory().createAdjustment(value)),
  'create-bulk-adjustment': valueAction((value: BulkAdjustmentInput) => inventory().createBulkAdjustment(value)),
  'replace-lost-labels': valueAction((value: LostLabelsInput) => inventory().replaceLostLabels(value)),

  'start-stocktake': action(startStocktake, { reads: { scope: text, productId: textIfPresent } }),
  'scan-stocktake': action(scanStocktake, {
    reads: { id: text, barcode: text },
  }),
  'get-stocktake': action(getStocktake, { reads: { id: text } }),
  'complete-stocktake': valueAction(completeStocktake),
  'cancel-stocktake': action(({ id }: ById) => withEveryItem(inventory().cancelStocktake(id)), { reads: { id: text } }),
};

/** A count of the whole shop has tens of thousands. */
function withEveryItem({ id }: ById) {
  // Only the ID crosses to the thread, which reads the session anew. Callers pass the result of
  // their change as the argument, so the change has run before this read is asked for.
  return inBackground('readStocktake', id);
}

async function completeStocktake(input: CompleteStocktakeInput) {
  return withEveryItem(await withCheckpointAfter(() => inventory().completeStocktake(input)));
}

async function startStocktake({ scope, productId }: StartStocktakeInput) {
  // The expected items are gathered on the thread too, and `read()` must be awaited to get them in
  // hand, because `startStocktake` takes them as an argument.
  const expected = await inBackground('readExpectedItems', scope, productId);
  return withEveryItem(inventory().startStocktake(scope, productId, await expected.read()));
}

async function scanStocktake({ id, barcode, scansKnown }: ScanStocktakeInput) {
  const withOwnItem = inventory().scanStocktake(id, barcode);
  // Takes this scan off the new total. With 7 matched and 2 unexpected the result is 8, so a
  // caller that knew 8 scans gets the short answer. A caller that knew 6, or sent no number, gets
  // every item.
  const earlierScans = withOwnItem.matchedCount + withOwnItem.unexpectedCount - 1;
  return scansKnown === earlierScans ? withOwnItem : withEveryItem(withOwnItem);
}

async function getStocktake({ id, scansKnown }: GetStocktakeInput) {
  const session = requireSession(id);
  // Equal totals mean the caller is up to date. The empty `items` then stands for "nothing new"
  // and must not be taken for a stocktake without items.
  return scansKnown === session.matchedCount + session.unexpectedCount
    ? { ...session, items: [] }
    : withEveryItem(session);
}
