import { expect, it } from 'vitest';
import { withoutTransportPrefix } from '#common/failure-text';
import { enveloped } from '#core/ipc/label-envelope';
import { aMaster, aStockedProduct } from '#tests/support/catalogue';
import { requestMembers } from './members.ts';
import { useSingleSystem } from './single-system.ts';

const shop = useSingleSystem();

function call(name: string, ...args: unknown[]): Promise<unknown> {
  const member = requestMembers(shop.bridge).find((candidate) => candidate.name === name) ?? expect.unreachable();
  return member.call(...args);
}

it('checks the arguments in the order that the screens rely on', async () => {
  const refusals: [name: string, args: unknown[], message: string][] = [
    ['masters.search', [{ masterType: 'BRANDS' }], 'Invalid master type: BRANDS'],
    ['masters.update', [' ', null, 1], 'Master ID is required.'],
    ['masters.update', ['id', {}, 1.5], 'A valid expected version is required.'],
    ['products.create', [{ productName: 'Shirt', skus: {} }], 'Product SKUs are required.'],
    ['products.update', [' ', 'text', 0], 'Invalid product update input.'],
    ['products.update', ['id', {}, 0], 'A valid product version is required.'],
    ['suppliers.search', ['text'], 'Invalid supplier search input.'],
    ['suppliers.openPaymentReference', [process.execPath], 'Reference file is no longer available.'],
    ['purchases.changeStatus', [' ', 'DRAFT', 0], 'Invalid purchase status.'],
    ['inventory.getMovements', [7], 'Invalid SKU ID.'],
    ['inventory.startStocktake', [{}], 'Select Entire Store or Product.'],
    ['inventory.cancelStocktake', [], 'Active Stocktake session was not found.'],
    ['pos.lookupBarcode', [7], 'Barcode is required.'],
    ['pos.validateCartAllocations', [['id', 7]], 'Invalid ProductItem IDs.'],
    ['pos.replaceCompletedSale', [' ', {}], 'Original sale ID is required.'],
    ['pos.replaceCompletedSale', [' ', 'text'], 'Invalid edited POS sale input.'],
    ['aiPurchase.extract', [], 'At least one bill image or PDF is required.'],
    ['templates.list', ['RECEIPT'], 'Template type is invalid.'],
    ['templates.updateBillDesign', [{ id: 'id', design: [] }], 'Bill template design is invalid.'],
  ];

  for (const [name, args, message] of refusals) {
    const failure = await call(name, ...args).catch((error: Error) => withoutTransportPrefix(error.message));
    expect(failure, name).toBe(message);
  }
  await expect(shop.bridge.masters.delete(aMaster('BRAND').id, 0)).rejects.toThrow(/RecordConflictError/);
});

it('answers the refusals of label requests in their envelope', async () => {
  const refusals: [member: string, request: unknown, message: string][] = [
    ['getQueue', { status: 'LOST' }, 'Invalid print job status.'],
    ['getQueue', [], 'A valid request object is required.'],
    ['getTemplateById', { id: ' ' }, 'ID is required.'],
    ['getHistoryByBarcode', {}, 'ID is required.'],
    ['printJobs', { ids: 'id' }, 'Job IDs are required.'],
  ];

  for (const [member, request, message] of refusals) {
    const answer = await call(`barcodeCenter.${member}`, request);
    expect(answer, member).toEqual({ success: false, message, data: null, errors: [message] });
  }
});

it('keeps internal detail out of a label refusal', async () => {
  for (const failure of [new Error('UNIQUE constraint failed: x'), new Error('Stacked'), new Error(''), 'No.']) {
    const answer = await enveloped(() => Promise.reject(failure))();
    expect(answer).toMatchObject({ message: 'Barcode operation failed.' });
  }
});

it('reads the stock of one product or of all', async () => {
  const { inventory } = shop.bridge;
  const shirt = aStockedProduct();
  aStockedProduct();

  expect(await inventory.getStockBatches(shirt.id)).toMatchObject([{ productSkuId: shirt.sku.id }]);
  expect(await inventory.getStockBatches()).toHaveLength(2);
  expect(await inventory.getMovements('')).toHaveLength(2);
});
