/*
 * Answers requests about stock, corrections and stocktakes by passing them to `dataRoute`, which
 * serves them for the whole shop. The checks here cover the shape of the input and leave its
 * meaning to the operation. Changes mostly travel as `{ value }` through `valueBody`, while reads
 * and stocktake steps name the fields they send.
 */
import { assertCanPrintLabels } from '#core/barcode-center/print-target';
import { ShopInfrastructureManager } from '#core/shop-infrastructure/shop-infrastructure-manager';
import { asText } from '../argument-checks.ts';
import { HandlerRegistry } from '../handler-registry.ts';

/** A list passes too; the operation refuses it in its own words. */
function requireObject<Input>(input: Input, message: string): Input {
  // `typeof null` is 'object', so null needs its own test.
  if (typeof input !== 'object' || input === null) {
    throw new Error(message);
  }
  return input;
}

/**
 * Wraps the input unchanged under `value`, the form in which the changing operations are sent
 * here.
 */
function valueBody<Input>(input: Input, message: string): { value: Input } {
  return { value: requireObject(input, message) };
}

/**
 * Null, undefined and an empty string all give undefined. Another type is refused and not
 * converted: the number 0 throws, although it is falsy.
 */
function optionalId(id: unknown, message: string): string | undefined {
  if (id != null && typeof id !== 'string') {
    throw new Error(message);
  }
  return id || undefined;
}

export function registerInventoryIpcHandlers(): void {
  const shop = ShopInfrastructureManager.getInstance();

  HandlerRegistry.getInstance().handleGroup('inventory', {
    getStockSummary: () => shop.dataRoute('inventory', 'stock-summary', {}),
    getStockBatches: (id) =>
      shop.dataRoute('inventory', 'stock-batches', { productId: optionalId(id, 'Invalid product ID.') }),
    getMovements: (id) => shop.dataRoute('inventory', 'movements', { productSkuId: optionalId(id, 'Invalid SKU ID.') }),
    getBatchMovements(input) {
      // The check has to come before the destructuring, which would otherwise fail on null with a
      // message that means nothing to the user.
      const { productSkuId, sourceType, sourceId } = requireObject(input, 'Invalid inventory row.');
      return shop.dataRoute('inventory', 'batch-movements', {
        productSkuId: asText(productSkuId),
        sourceType: asText(sourceType),
        sourceId: asText(sourceId),
      });
    },
    getCorrectionVariants: (id) => shop.dataRoute('inventory', 'correction-variants', { productId: asText(id) }),

    createOpeningStock: (input) =>
      shop.dataRoute('inventory', 'create-opening-stock', valueBody(input, 'Invalid opening stock input.')),
    addItems: (input) => shop.dataRoute('inventory', 'add-items', valueBody(input, 'Invalid item add request.')),
    createAdjustment: (input) =>
      shop.dataRoute('inventory', 'create-adjustment', valueBody(input, 'Invalid stock adjustment.')),
    createBulkAdjustment: (input) =>
      shop.dataRoute('inventory', 'create-bulk-adjustment', valueBody(input, 'Invalid bulk stock adjustment.')),
    correctItem: (input) => shop.dataRoute('inventory', 'correct-item', valueBody(input, 'Invalid item correction.')),
    updateItems: (input) =>
      shop.dataRoute('inventory', 'update-items', valueBody(input, 'Invalid physical item update.')),
    removeItem: (input) => shop.dataRoute('inventory', 'remove-item', valueBody(input, 'Invalid item deletion.')),
    replaceLostLabels(input) {
      // Checks the input first, then the printer. Both come before the route, so lost labels are
      // not replaced in the stock records when this computer cannot print the new ones.
      const body = valueBody(input, 'Invalid Lost Label recovery.');
      assertCanPrintLabels();
      return shop.dataRoute('inventory', 'replace-lost-labels', body);
    },

    startStocktake(input) {
      const { scope, productId } = requireObject(input, 'Invalid Stocktake scope.');
      // An empty product ID is sent as undefined, so a stocktake without a product does not look
      // like one for a product with a blank ID.
      return shop.dataRoute('inventory', 'start-stocktake', { scope, productId: asText(productId) || undefined });
    },
    scanStocktake(input) {
      const { id, barcode, scansKnown } = requireObject(input, 'Invalid Stocktake scan.');
      // `scansKnown` goes on as it came, here and in `getStocktake`; the text fields are
      // converted.
      return shop.dataRoute('inventory', 'scan-stocktake', { id: asText(id), barcode: asText(barcode), scansKnown });
    },
    getStocktake(input) {
      const { id, scansKnown } = requireObject(input, 'Invalid Stocktake.');
      return shop.dataRoute('inventory', 'get-stocktake', { id: asText(id), scansKnown });
    },
    completeStocktake: (input) =>
      shop.dataRoute('inventory', 'complete-stocktake', valueBody(input, 'Invalid Stocktake completion.')),
    cancelStocktake: (id) => shop.dataRoute('inventory', 'cancel-stocktake', { id: asText(id) }),
  });
}
