/*
 * Runs the details store, the stock tree and the stock corrections together against a shop set up
 * by the test support, and checks what remains in stock after an edit. openDetails() wires the
 * stores and returns helpers that open the grid, change its rows and save. Many tests slip a sale,
 * an update or a lost answer in between opening and saving, to pin down how corrections behave
 * when the stock has moved. The expected lists depend on the size order set in beforeEach, M
 * before L.
 */
import { openWindow, overtaken } from '#tests/support/screens';
import { signal } from '@angular/core';
import { beforeEach, expect, test, vi } from 'vitest';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { aMaster, aProduct, aStockedProduct, aSupplier, aVerifiedPurchase, itemsOf } from '#tests/support/catalogue';
import { chooseMode } from '#tests/support/network';
import { labelService, printLabels, useVirtualPrinters } from '#tests/support/printers';
import { anOpenShift, aSale, freezeClock, moveClock, rowOf } from '#tests/support/sales';
import { useShop } from '#tests/support/shop';
import { CatalogueRights } from '../shared/catalogue-rights';
import { ProductDetailsStore } from './product-details-store';
import { StockCorrections, type StockTarget, type VariantEdit } from './stock-tree/stock-corrections';
import type { StockDraft } from './stock-tree/stock-drafts';
import { availableItems } from './stock-tree/stock-nodes';
import { StockTreeStore } from './stock-tree/stock-tree-store';

const shop = useShop();
useVirtualPrinters();
/**
 * Most multi-variant tests use this pair; row 0 of the grid is then M and row 1 is L.
 */
const RED_SIZES = [
  { color: 'Red', size: 'M' },
  { color: 'Red', size: 'L' },
];

beforeEach(async () => {
  await chooseMode(shop, 'SINGLE');
  // The display order fixes the order of the rows, which editRows() relies on because it matches
  // changes by position.
  aMaster('SIZE', 'M', { displayOrder: 1 });
  aMaster('SIZE', 'L', { displayOrder: 2 });
});

async function openDetails(productId: string, mayDelete = true) {
  // Replaces the real rights with signals, since the code under test calls them as functions.
  // mayDelete = false plays a user who may edit but not delete.
  const rights = {
    provide: CatalogueRights,
    useValue: { manageProducts: signal(true), deleteProducts: signal(mayDelete) },
  };
  const window = openWindow(shop.bridge, [ProductDetailsStore, StockTreeStore, StockCorrections, rights]);
  const details = window.get(ProductDetailsStore);
  const tree = window.get(StockTreeStore);
  const corrections = window.get(StockCorrections);
  const boxes = window.get(MessageBoxes);
  await details.load(productId);

  // A function, not a constant: it reads the tree anew at each call, so it follows edits, reloads
  // and searches. If no group is shown it has no variants.
  const model = (): StockTarget => ({
    scope: 'MODEL',
    path: ['No Model'],
    variants: tree.inventoryVariantGroups()[0]?.variants ?? [],
  });
  // Gives short strings such as '6 M', so that one comparison covers quantity, size and order.
  const sizes = () => model().variants.map((variant) => `${variant.available} ${variant.sizeName}`);

  async function openRows(): Promise<VariantEdit> {
    await corrections.beginHierarchyEdit(model());
    const edit = corrections.dialog();
    // Narrows the dialog to the grid's type and fails the test at once if another dialog, or none,
    // is open.
    return edit?.kind === 'edit-variants' ? edit : expect.unreachable();
  }

  /** Changes the rows of the model's grid, saves, and agrees to any question. */
  async function editRows(...changes: Partial<StockDraft>[]): Promise<void> {
    const edit = await openRows();
    // A row without a change gets undefined, which Object.assign ignores, so it is saved as it was
    // opened.
    edit.drafts.forEach((draft, row) => Object.assign(draft, changes[row]));
    // Set before saving, because saveHierarchyEdits() may wait for an answer that nobody would
    // give here.
    vi.spyOn(boxes, 'confirm').mockResolvedValue(true);
    await corrections.saveHierarchyEdits(edit);
  }

  return { details, tree, corrections, boxes, model, sizes, openRows, editRows };
}

// M holds 2 items at cost 100 and 1 at cost 120, L holds 2. Moving M to XL must yield two XL
// batches of 2 and 1 with their old costs, both at the new price 240, while L drops to 1 and keeps
// 200.
test('moving a size keeps the cost of each batch, and only a changed price is written', async () => {
  const product = aStockedProduct({ variants: RED_SIZES, quantity: 2 });
  aVerifiedPurchase({ lines: [{ sku: product.sku, purchasePrice: 120 }] });
  const { details, editRows } = await openDetails(product.id);

  await editRows({ sizeId: aMaster('SIZE', 'XL').id, sellingPrice: 240 }, { quantity: 1 });

  expect(
    details
      .inventoryBatches()
      .map((batch) => [batch.sizeName, batch.availableQuantity, batch.purchaseCost, batch.sellingPrice]),
  ).toEqual([
    ['L', 1, 100, 200],
    ['XL', 2, 100, 240],
    ['XL', 1, 120, 240],
  ]);
  // The new variant carries the price 240 against the latest cost 120, hence a margin of (240 -
  // 120) / 120 = 100 percent.
  expect(details.skus().at(-1)).toMatchObject({ sizeName: 'XL', marginPercent: 100, mrp: 240 });
});

test('a row shows the prices of its available items, and a typed one reaches all of them', async () => {
  const product = aStockedProduct({ quantity: 201, sellingPrice: 300 });
  aVerifiedPurchase({ lines: [400, 500].map((sellingPrice) => ({ sku: product.sku, sellingPrice })) });
  // Sells the last item, the one priced 500. The range below therefore ends at 400, because sold
  // items do not count.
  aSale([rowOf(itemsOf(product.sku).slice(-1))]);
  const { details, model, editRows } = await openDetails(product.id);
  const prices = () => details.inventoryBatches().map((batch) => [batch.availableQuantity, batch.sellingPrice]);
  // A null range means that the available items agree on one price; here only the selling price
  // differs.
  expect(model().variants).toMatchObject([{ priceRanges: { purchasePrice: null, sellingPrice: [300, 400] } }]);

  await editRows({ purchasePrice: 90 });
  // Changing the cost alone must not level the selling prices: the 201 items still stand at 300.
  expect(prices()).toContainEqual([201, 300]);
  await editRows({ sellingPrice: 400 });

  expect(prices()).toContainEqual([201, 400]);
  // With 400 on all items the range is gone and the row shows a single price.
  expect(model().variants).toMatchObject([{ sellingPrice: 400, priceRanges: { sellingPrice: null } }]);
});

test('a price that is typed for a sold-out size is named as not taken', async () => {
  const { id, items } = aStockedProduct({ quantity: 1 });
  aSale([rowOf(items)]);
  const { boxes, editRows } = await openDetails(id);
  await editRows({ sellingPrice: 400 });
  // The confirm question is mocked by editRows(), so the box found here is a separate message
  // raised by the save.
  expect(boxes.current()?.message).toContain('Sold out, so the price stays');
});

test('a sale made while the question stands stops a change of quantity', async () => {
  const product = aStockedProduct({ quantity: 11 });
  const { details, corrections, boxes, openRows } = await openDetails(product.id);
  // Sold after the details were loaded. The draft of 10 instead of 11 shows that opening the grid
  // reads the stock again.
  aSale([rowOf(product.items.slice(0, 1))]);
  const edit = await openRows();
  expect(edit.drafts).toMatchObject([{ quantity: 10 }]);
  // Two more items are sold while the question is open, leaving 8; the sale's result, made a
  // boolean, serves as the yes.
  vi.spyOn(boxes, 'confirm').mockImplementation(() =>
    Promise.resolve(Boolean(aSale([rowOf(product.items.slice(1, 3))]))),
  );

  // The wanted 8 happens to equal what is left. Applied as a difference from 10 it would remove
  // two more items and leave 6, so the save has to be refused.
  edit.drafts.forEach((draft) => Object.assign(draft, { quantity: 8, sellingPrice: 150 }));
  await corrections.saveHierarchyEdits(edit);

  expect(details.feedback.error()).toContain('now has 8 available, not 10.');
  // The typed values survive the refusal, and the price in stock is still 200.
  expect(corrections.dialog()).toMatchObject({ drafts: [{ quantity: 8, sellingPrice: 150 }] });
  expect(details.inventoryBatches()).toMatchObject([{ availableQuantity: 8, sellingPrice: 200 }]);
});

test('a missing garment takes no label from those that wait for theirs', async () => {
  const product = aStockedProduct({ barcodeMode: 'PER_SKU', quantity: 2 });
  // The first 2 items have their labels now; the 2 bought next are the ones still waiting.
  await printLabels();
  aVerifiedPurchase({ lines: [{ sku: product.sku, quantity: 2 }] });
  const { editRows } = await openDetails(product.id);

  // Takes 1 of 4 items away. Both waiting labels must remain, so the item removed has to be one
  // that is already labelled.
  await editRows({ quantity: 3 });

  expect(labelService().getPendingLabels()).toMatchObject([{ remaining_copies: 2 }]);
});

test('a corrected cost leaves alone the selling price that another person has changed', async () => {
  const product = aStockedProduct({ quantity: 1 });
  const { details, corrections, model } = await openDetails(product.id);
  const [variant = expect.unreachable()] = model().variants;
  const [item = expect.unreachable()] = availableItems(variant);
  corrections.openPhysicalItemEdit(item, variant);
  // Changes the price to 300 after the dialog has copied the item, so the draft holds an outdated
  // selling price.
  await shop.bridge.inventory.updateItems({ productItemIds: [item.id], sellingPrice: 300, reason: 'Markup' });

  const edit = corrections.dialog();
  if (edit?.kind === 'edit-item') {
    edit.draft.purchasePrice = 90;
    await corrections.savePhysicalItemEdit(edit);
  }

  // The cost comes from the draft and the price from the other person: a save must not write back
  // fields that were left alone.
  expect(details.inventoryBatches()).toMatchObject([{ purchaseCost: 90, sellingPrice: 300 }]);
});

test('stock whose answer was lost is named when another size is chosen, and shown once its dialog is closed', async () => {
  const { id, skus } = aProduct({ variants: RED_SIZES });
  aVerifiedPurchase({ lines: skus.slice(0, 1).map((sku) => ({ sku, quantity: 3 })) });
  const { details, corrections, model, sizes } = await openDetails(id);
  const { addItems } = shop.bridge.inventory;
  // The items are stored first and the error follows, so the caller cannot tell that the addition
  // worked.
  vi.spyOn(shop.bridge.inventory, 'addItems').mockImplementationOnce(async (input) => {
    await addItems(input);
    throw new Error('No answer.');
  });

  corrections.beginHierarchyAdd({ ...model(), scope: 'COLOR', path: ['No Model', 'Red'] });
  const addition = corrections.dialog();
  // The first round adds M and loses the answer. The second asks for L in the same dialog and must
  // be stopped with a note about M, or the earlier addition would go unnoticed.
  for (const size of ['M', 'L']) {
    if (addition?.kind === 'add') {
      addition.draft.sizeId = aMaster('SIZE', size).id;
      await corrections.saveHierarchyAdd(addition);
    }
    // Identity, not equality: the same dialog object stays open through both failures.
    expect(corrections.dialog()).toBe(addition);
  }
  expect(details.feedback.error()).toContain('Red - M are in stock already');
  corrections.close();
  // 3 bought plus the 1 whose answer was lost. L is absent, so the second attempt added nothing.
  expect(sizes()).toEqual(['4 M']);
});

test('stock that was added is reported even if it cannot be read again', async () => {
  const { id } = aStockedProduct({ quantity: 2 });
  const { boxes, corrections, model } = await openDetails(id);
  corrections.beginHierarchyAdd({ ...model(), scope: 'SIZE', path: ['No Model', '—', '—'] });
  const { inventory } = shop.bridge;
  // Makes the next read of the batches fail as part of the addition, so the stock is written but
  // cannot be shown.
  const add = overtaken(inventory.addItems, async () => {
    vi.spyOn(inventory, 'getStockBatches').mockRejectedValueOnce(new Error('No answer.'));
  });
  vi.spyOn(inventory, 'addItems').mockImplementationOnce(add);
  const addition = corrections.dialog();
  if (addition?.kind === 'add') {
    await corrections.saveHierarchyAdd(addition);
  }
  expect(boxes.current()?.message).toContain('1 item(s) added');
});

test('a size that was taken off the product when it had sold out stops no other, and can be restocked', async () => {
  const { id, skus, version } = aProduct({ variants: RED_SIZES });
  aVerifiedPurchase({ lines: skus.map((sku) => ({ sku, quantity: 1 })) });
  aSale([rowOf(skus.slice(0, 1).flatMap(itemsOf))]);
  // Drops the sold-out M from the product while its sold item stays on record.
  await shop.bridge.products.update(id, { skus: skus.slice(1) }, version);
  const { corrections, model, sizes, editRows } = await openDetails(id);

  // The untouched row of the removed size must not block the price change for L.
  await editRows({}, { sellingPrice: 250 });
  expect(model().variants).toMatchObject([{ sizeName: 'M' }, { sizeName: 'L', sellingPrice: 250 }]);

  corrections.beginHierarchyAdd({ ...model(), scope: 'SIZE', path: ['No Model', 'Red', 'M'] });
  const addition = corrections.dialog();
  if (addition?.kind === 'add') {
    await corrections.saveHierarchyAdd(addition);
  }

  // The 1 M comes from the restock, as the only earlier M was sold.
  expect(sizes()).toEqual(['1 M', '1 L']);
});

test('stock from before the first color of a product can be counted up and restocked', async () => {
  const { id, skus, version } = aStockedProduct({ variants: [{ size: 'M' }], quantity: 2 });
  // Adds a red variant beside the old one, whose stock has no color.
  const red = { colorId: aMaster('COLOR', 'Red').id, sizeId: skus[0]?.sizeId };
  await shop.bridge.products.update(id, { hasColorVariants: true, skus: [...skus, red] }, version);
  const { details, corrections, model, editRows } = await openDetails(id);

  await editRows({ quantity: 3 });
  corrections.beginHierarchyAdd({ ...model(), scope: 'SIZE', path: ['No Model', '—', 'M'] });
  const addition = corrections.dialog();
  if (addition?.kind === 'add') {
    await corrections.saveHierarchyAdd(addition);
  }

  expect(details.feedback.error()).toBe('');
  // 2 items counted up to 3, plus 1 restocked, make 4, still with a null color rather than moved
  // to red.
  expect(model().variants).toMatchObject([{ colorId: null, available: 4 }]);
});

test('a quantity that two people raise at once is raised once', async () => {
  const { id, sku } = aStockedProduct({ quantity: 24 });
  const { details, corrections, openRows } = await openDetails(id);
  const edit = await openRows();
  edit.drafts.forEach((draft) => Object.assign(draft, { quantity: 26 }));
  const { inventory } = shop.bridge;
  const raise = { productSkuId: sku.id, quantity: 2, purchasePrice: 100, sellingPrice: 200, reason: 'Recount' };
  // Couples the read during the save with another person's addition of the same 2 items.
  const read = overtaken(inventory.getStockBatches, () => inventory.addItems(raise));
  vi.spyOn(inventory, 'getStockBatches').mockImplementationOnce(read);

  await corrections.saveHierarchyEdits(edit);
  expect(details.feedback.error()).toContain('26 are available now, not 24.');
  // 24 + 2 = 26. Had both raises gone through there would be 28.
  expect(itemsOf(sku)).toHaveLength(26);
});

test('a refused check keeps the grid open and sends nothing; a failure part-way closes it over fresh stock', async () => {
  const product = aProduct({ variants: [...RED_SIZES, { color: 'Red', size: 'XL', isActive: false }] });
  aVerifiedPurchase({ lines: product.skus.slice(0, 2).map((sku) => ({ sku, quantity: 2 })) });
  const { details, corrections, sizes, editRows } = await openDetails(product.id, false);
  // In each case row 0 asks for a valid 9 while row 1 is wrong, so a check made row by row would
  // already have written the first.
  const refusals: [Partial<StockDraft>, string][] = [
    [{ quantity: null }, 'You do not have permission to delete stock items.'],
    [
      { sizeId: aMaster('SIZE', 'M').id },
      'Two edited rows cannot finish with the same Model / Color / Size combination.',
    ],
    [{ sellingPrice: null }, `Enter valid prices for ${product.skus[1]?.skuCode}.`],
    [{ colorId: '' }, `Select a color for ${product.skus[1]?.skuCode}.`],
  ];
  // Each pass opens a fresh grid, so no change carries over from the case before.
  for (const [change, message] of refusals) {
    await editRows({ quantity: 9 }, change);
    expect(details.feedback.error()).toBe(message);
    expect(corrections.dialog()).not.toBeNull();
  }

  // M can go from 2 to 5, but XL is inactive and is refused only after that step. The grid then
  // closes, because its drafts no longer match the stock.
  await editRows({ quantity: 5 }, { sizeId: aMaster('SIZE', 'XL').id });

  expect(details.feedback.error()).toBe('The selected target variant is not available for this product.');
  expect(corrections.dialog()).toBeNull();
  // Going to 5 adds 3 to the original 2. Had a refused save gone through, M would have stood at 9
  // and needed a deletion this user may not make.
  expect(sizes()).toEqual(['5 M', '2 L']);
});

test('under a search the counts stay whole, and a deletion takes only the items shown', async () => {
  const product = aStockedProduct({ variants: RED_SIZES, quantity: 8 });
  anOpenShift();
  aSale([rowOf(itemsOf(product.sku).slice(-1))]);
  const { tree, corrections, boxes, model, sizes } = await openDetails(product.id);

  // The search ignores case and matches the sold M. The model keeps 16 - 1 = 15 available, and the
  // color shows the 8 - 1 = 7 of size M.
  tree.onVariantSearchChange('red SOLD');
  expect(tree.inventoryVariantGroups()).toMatchObject([{ available: 15, sold: 1, colors: [{ available: 7 }] }]);

  tree.onVariantSearchChange('000000000017');
  expect(tree.focusedPhysicalItemId()).toBe(product.items[0]?.id);

  tree.onVariantSearchChange(product.items[1]?.barcode ?? '');
  // Not awaited yet, since the promise settles only after the box below has been answered.
  const deletion = corrections.confirmDeleteItems(model());
  expect(boxes.current()?.message).toContain(`Barcode: ${product.items[1]?.barcode}`);
  boxes.current()?.answer('');
  await deletion;

  tree.onVariantSearchChange('');
  // M falls from 7 to 6: only the item found by its barcode went, although the deletion was asked
  // for the whole model.
  expect(sizes()).toEqual(['6 M', '8 L']);
  // Rows opened by a search do not stay open once it is cleared.
  expect(tree.expandedModelKeys.has('no model')).toBe(false);
});

test('the histories weigh each supplier’s costs by quantity, newest first', async () => {
  const { id, sku } = aProduct();
  const [surat, erode] = [aSupplier({ supplierName: 'Surat' }), aSupplier({ supplierName: 'Erode' })];
  freezeClock();
  for (const [supplier, quantity, purchasePrice] of [
    [surat, 1, 100],
    [erode, 2, 90],
    [surat, 3, 120],
  ] as const) {
    // Moves the frozen clock before each purchase, so that their times differ and newest first is
    // well defined.
    moveClock();
    aVerifiedPurchase({ supplier, lines: [{ sku, quantity, purchasePrice }] });
  }

  const { details } = await openDetails(id);

  expect(details.purchaseHistory().map((entry) => entry.totalCost)).toEqual([360, 180, 100]);
  // Surat's average is (1 × 100 + 3 × 120) / 4 = 115; a plain mean of the two prices would be 110.
  expect(details.supplierHistory()).toMatchObject([
    { supplierName: 'Surat', purchaseCount: 2, latestPurchasePrice: 120, averagePurchaseCost: 115 },
    { supplierName: 'Erode', totalReceivedQuantity: 2 },
  ]);
});
