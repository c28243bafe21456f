import { openWindow } from '#tests/support/screens';
import { Injector } from '@angular/core';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ProductClient } from '#screens/shared/clients/product-client';
import { aDraftPurchase, aMaster, aProduct, aSupplier } from '#tests/support/catalogue';
import { chooseMode } from '#tests/support/network';
import { useShop } from '#tests/support/shop';
import { PurchaseDraftStore } from '../draft/purchase-draft-store';
import { ChargesStore } from './charges/charges-store';
import { EntryFeedback } from './entry-feedback';
import { ENTRY_PROVIDERS } from './entry-providers';
import { PurchaseEntryStore } from './purchase-entry-store';
import { ProductSearchStore } from './sheet/product-search-store';
import { VariantEditorStore } from './variant-editor/variant-editor-store';
import { VariantTagsStore } from './variant-editor/variant-tags-store';

const shop = useShop();
beforeEach(() => chooseMode(shop, 'SINGLE'));
afterEach(() => void vi.useRealTimers());

async function openEntry(id: string | null = null, window = openWindow(shop.bridge, ENTRY_PROVIDERS)) {
  const entry = window.get(PurchaseEntryStore);
  await entry.loadPurchaseData(id);
  return { window, entry, drafts: window.get(PurchaseDraftStore), feedback: window.get(EntryFeedback).shown };
}

/** The editor on a saved line of Red / M and Red / S, in that stored order. S sorts first. */
async function openEditor() {
  aMaster('SIZE', 'S', { displayOrder: 1 });
  aMaster('SIZE', 'M', { displayOrder: 2 });
  const product = aProduct({
    variants: [
      { color: 'Red', size: 'M' },
      { color: 'Red', size: 'S' },
    ],
  });
  const lines = product.skus.map((sku) => ({ sku, quantity: 2, supplierLineNumber: 1, marginPercent: 40 }));
  const opened = await openEntry(aDraftPurchase({ lines }).id);
  const editor = opened.window.get(VariantEditorStore);
  opened.drafts.lines().forEach((line) => editor.openVariantEditor(line));
  const variants = () => opened.drafts.lines().flatMap((line) => line.variants);
  return { ...opened, product, editor, variants, tags: opened.window.get(VariantTagsStore) };
}

test('a new draft is dated by the local day and opens unchanged', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 5, 0, 30) });
  const { drafts } = await openEntry();

  expect(drafts.draft().purchaseDate).toBe('2026-03-05');
  expect(drafts.dirty()).toBe(false);
});

test('a saved draft gets charge rows from its amounts, and keeps a supplier who is not listed', async () => {
  const supplier = aSupplier();
  const saved = aDraftPurchase({ supplier, transportCharge: 200, discount: 30 });
  await shop.bridge.suppliers.update(supplier.id, { isActive: false }, supplier.version);
  const { window, entry, drafts } = await openEntry(saved.id);

  expect(window.get(ChargesStore).rows()).toMatchObject([
    { expenseTypeName: 'Transport', value: 200, paymentMode: 'CASH', discountMode: null },
    { expenseTypeName: 'Discount', value: 30, paymentMode: null, discountMode: 'AMOUNT' },
  ]);
  expect(drafts.dirty()).toBe(false);
  expect(await entry.saveDraft()).toBe(true);
  expect(await shop.bridge.purchases.getById(saved.id)).toMatchObject({ supplierId: supplier.id, grandTotal: 270 });
});

test('a charge that was given a type keeps it without an amount, and an untouched row is not stored', async () => {
  const [, freight] = [aMaster('EXPENSE_TYPE', 'Cartage'), aMaster('EXPENSE_TYPE', 'Freight')];
  const { window, entry, drafts } = await openEntry();
  const charges = window.get(ChargesStore);
  await entry.saveDraft();
  expect((await shop.bridge.purchases.getById(drafts.draft().id))?.expenses).toEqual([]);

  charges.chooseType(charges.rows()[0]?.id ?? '', freight);
  await entry.saveDraft();
  expect(charges.rows()).toMatchObject([{ expenseTypeName: 'Freight', value: 0 }]);
});

test('a charge type is made once, and is then neither offered nor creatable on another row', async () => {
  const { window, drafts } = await openEntry();
  const charges = window.get(ChargesStore);
  charges.addRow();
  const [first = '', second = ''] = charges.rows().map((row) => row.id);

  charges.openPicker(first);
  charges.pickerText.set(' Hamali ');
  await charges.takeTypedType(first);
  charges.patchRow(first, { value: 40 });
  charges.patchRow(second, { value: -5 });
  expect(drafts.draft()).toMatchObject({ otherCharge: 40, transportCharge: 0, labourCharge: 0 });

  charges.openPicker(second);
  charges.pickerText.set('hamali');
  expect([charges.offeredTypes(), charges.newTypeName()]).toEqual([[], '']);
  charges.pickerText.set('disc');
  await charges.takeTypedType(second);
  expect(charges.rows()).toMatchObject([{}, { expenseTypeName: 'Discount' }]);
});

test('masters made elsewhere since the screen opened are taken, a chosen one stays chosen, an inactive one is explained', async () => {
  const { window, feedback, tags, variants, drafts } = await openEditor();
  const [teal, large, hamali] = [aMaster('COLOR', 'Teal'), aMaster('SIZE', 'L'), aMaster('EXPENSE_TYPE', 'Hamali')];
  const charges = window.get(ChargesStore);
  charges.openPicker(charges.rows()[0]?.id ?? '');
  charges.pickerText.set('hamali');

  await tags.enter('COLOR', 'teal');
  await tags.enter('COLOR', 'Teal');
  await tags.enter('SIZE', 'l');
  await charges.createAndSelectExpenseType(charges.rows()[0]?.id ?? '');

  expect(feedback()).toBeNull();
  expect(variants()).toContainEqual(expect.objectContaining({ colorId: teal.id, sizeId: large.id }));
  expect(drafts.draft().expenses).toMatchObject([{ expenseTypeMasterId: hamali.id }]);

  aMaster('SIZE', 'XL', { isActive: false });
  await tags.enter('SIZE', 'XL');
  expect(feedback()?.message).toContain('activate it in Masters');
});

test('an abandoned visit to the AI screen does not switch off the leave check of the next draft', async () => {
  const window = openWindow(shop.bridge, ENTRY_PROVIDERS);
  window.get(PurchaseDraftStore).beginAiItemImport();
  const { entry, drafts } = await openEntry(aDraftPurchase().id, window);
  drafts.patch({ notes: 'Damp carton' });

  const answer = entry.confirmLeave();
  await entry.chooseLeave('STAY');
  expect(await answer).toBe(false);
});

test('review lists each problem once, and a stale save takes in what was changed elsewhere', async () => {
  const { entry, drafts, feedback, editor, product } = await openEditor();
  for (const price of ['purchasePrice', 'sellingPrice'] as const) {
    editor.setVariantCopyEnabled(price, true);
    editor.updateEditorVariant(editor.sortedRows()[0]?.id ?? '', price, 0);
  }
  editor.applyEditor();
  entry.chooseSupplier(null);

  await entry.review(() => expect.unreachable());
  const problems = ['purchase', 'selling'].map((price) => `${product.productName}: ${price} price is required.`);
  expect(feedback()).toMatchObject({ field: 'supplierId', items: ['Supplier is required.', ...problems] });

  const stored = (await shop.bridge.purchases.getById(drafts.draft().id)) ?? expect.unreachable();
  const items = stored.items.map((item, position) => (position === 0 ? { ...item, quantity: 7 } : item));
  await shop.bridge.purchases.save({ ...stored, items, notes: 'Damp carton', expectedVersion: stored.version });
  expect(await entry.saveDraft()).toBe(false);
  expect(feedback()?.code).toBe('VERSION_CONFLICT');
  expect(await entry.saveDraft()).toBe(true);
  expect(await shop.bridge.purchases.getById(stored.id)).toMatchObject({
    supplierId: '',
    notes: 'Damp carton',
    items: [
      { quantity: 7, purchasePrice: 0 },
      { quantity: 2, purchasePrice: 0 },
    ],
  });
});

test('a draft that was deleted elsewhere can be saved again, as a new purchase', async () => {
  const { purchases } = shop.bridge;
  const { id, version } = aDraftPurchase({ transportCharge: 40 });
  const { entry, drafts, feedback } = await openEntry(id);
  drafts.patch({ notes: 'Damp carton' });
  await purchases.deleteDraft(id, version);

  expect(await entry.saveDraft()).toBe(false);
  expect(feedback()?.message).toContain('save again to store them as a new purchase');
  expect(await entry.saveDraft()).toBe(true);
  const stored = { notes: 'Damp carton', transportCharge: 40, items: [{ quantity: 1 }], expenses: [{ value: 40 }] };
  expect(await purchases.search()).toMatchObject([stored]);
});

test('a purchase is not left for a draft that would lose a line without a quantity', async () => {
  const { window, entry, drafts, feedback } = await openEntry();
  const product = aProduct({ productName: 'Belt' });
  await window.get(ProductSearchStore).addProduct(product);

  const leaves = entry.confirmLeave();
  await entry.chooseLeave('SAVE');
  expect(await leaves).toBe(false);
  expect(feedback()?.message).toContain('Belt has no quantity yet');
  expect(drafts.lines()).toHaveLength(1);
});

test('a save names the variants that it leaves out without a quantity', async () => {
  const { entry, feedback, editor, product } = await openEditor();
  editor.updateEditorVariant(editor.sortedRows()[0]?.id ?? '', 'quantity', 0);
  editor.applyEditor();

  expect(await entry.saveDraft()).toBe(true);
  expect(feedback()?.message).toContain(`without a quantity: ${product.productName} (Red / S).`);
});

test('a discount that two people change at once is the one or the other, and other charges stand', async () => {
  const { purchases } = shop.bridge;
  const { id, ...draft } = aDraftPurchase();
  const discount = { id: 'discount', expenseTypeName: 'Discount', value: 5, discountMode: 'AMOUNT' } as const;
  const transport = { id: 'transport', expenseTypeName: 'Transport', value: 40, paymentMode: 'CASH' } as const;
  const saved = await purchases.save({ ...draft, id, expenses: [discount, transport], expectedVersion: draft.version });
  const { window, entry } = await openEntry(id);
  const percent = { ...discount, discountMode: 'PERCENT' } as const;
  const dearer = { ...transport, value: 70 };
  await purchases.save({ ...saved, expenses: [percent, dearer], expectedVersion: saved.version });

  window.get(ChargesStore).patchRow('discount', { value: 100 });
  expect([await entry.saveDraft(), await entry.saveDraft()]).toEqual([false, true]);
  expect(await purchases.getById(id)).toMatchObject({
    expenses: [{ value: 100, discountMode: 'AMOUNT' }, { value: 70 }],
  });
});

test('a new purchase whose first answer was lost is saved once, by the next save', async () => {
  const { purchases } = shop.bridge;
  const save = vi.fn(purchases.save).mockImplementationOnce(async (input) => {
    await purchases.save(input);
    throw new Error('Main / Host request timed out.');
  });
  const { entry, drafts } = await openEntry(
    null,
    openWindow({ ...shop.bridge, purchases: { ...purchases, save } }, ENTRY_PROVIDERS),
  );
  entry.chooseSupplier(aSupplier().id);
  drafts.patch({ supplierInvoiceNumber: 'INV-1' });

  expect([await entry.saveDraft(), await entry.saveDraft()]).toEqual([false, true]);
  expect(await purchases.search()).toMatchObject([{ purchaseNumber: 'PUR000001', supplierInvoiceNumber: 'INV-1' }]);
});

test('a model that could not be added because the product changed elsewhere can be added again', async () => {
  const { tags, variants, product, feedback } = await openEditor();
  await shop.bridge.products.createVariantSku(product.id, { modelName: 'Loose', colorId: product.skus[0]?.colorId });

  await tags.enter('MODEL', 'Slim');
  expect(feedback()?.message).toContain('changed elsewhere');
  await tags.enter('MODEL', 'Slim');

  expect(variants().map(({ modelName }) => modelName)).toEqual(['Slim', 'Slim']);
  expect((await shop.bridge.products.getSkus(product.id)).map(({ modelName }) => modelName)).toContain('Loose');
});

test('a figure that cannot be stored is refused by name', async () => {
  const { entry, drafts, feedback, editor, product } = await openEditor();
  const { variants } = editor.line() ?? expect.unreachable();
  editor.updateEditorVariant(editor.sortedRows()[0]?.id ?? '', 'sellingPrice', 90);
  editor.applyEditor();

  expect(await entry.saveDraft()).toBe(false);
  expect(feedback()?.message).toContain(`${product.productName}: margin cannot be negative.`);

  drafts.patch({ paidAmount: -1, lines: drafts.lines().map((line) => ({ ...line, variants })) });
  expect(await entry.saveDraft()).toBe(false);
  expect(feedback()?.message).toBe('Paid amount cannot be negative.');
});

test('review refuses a discount above the total, whose rest would be lost', async () => {
  const { entry, feedback } = await openEntry(aDraftPurchase({ transportCharge: 100, discount: 5000 }).id);
  const openReview = vi.fn(async () => undefined);
  await entry.review(openReview);
  expect(feedback()?.items).toEqual([expect.stringContaining('Discount is more than')]);
  expect(openReview).not.toHaveBeenCalled();
});

test.each(['load', 'save'])('a %s answered after the user left does not replace the next draft', async (request) => {
  const { id } = aDraftPurchase();
  const window = openWindow(shop.bridge);
  const visit = Injector.create({ providers: ENTRY_PROVIDERS, parent: window });
  const entry = visit.get(PurchaseEntryStore);
  const drafts = window.get(PurchaseDraftStore);
  const openReview = vi.fn(async () => undefined);

  let answered = entry.loadPurchaseData(id);
  if (request === 'save') {
    await answered;
    answered = entry.review(openReview);
  }
  visit.destroy();
  drafts.createNew();
  drafts.patch({ notes: 'The next bill' });
  await answered;

  expect(drafts.draft()).toMatchObject({ notes: 'The next bill', lines: [] });
  expect(openReview).not.toHaveBeenCalled();
});

test('the arrow keys reach the values that match the typed text before "General" and "All sizes"', async () => {
  aMaster('COLOR', 'Green');
  aMaster('SIZE', 'Small');
  const { tags } = await openEditor();
  const offered = (dimension: 'COLOR' | 'SIZE', text: string) =>
    tags.suggestions(dimension, text).map(({ label }) => label);

  expect(offered('SIZE', '')).toEqual(['All sizes', 'Small']);
  expect(offered('COLOR', 'gr')).toEqual(['Green']);
  expect(offered('COLOR', 'ge')).toEqual(['General']);
  expect(offered('SIZE', 'al')).toEqual(['Small', 'All sizes']);
  expect(offered('SIZE', 'XL')).toEqual(['Create size “XL”']);
});

test('an earlier search result does not bring back the product as it was before the editor', async () => {
  const { window, tags, product, feedback, variants } = await openEditor();

  await tags.enter('COLOR', 'Blue');
  await window.get(ProductSearchStore).addProduct(product);
  await tags.enter('COLOR', 'Green');

  expect(feedback()).toBeNull();
  expect(variants()).toHaveLength(6);
});

test('Enter adds a product of the text now typed, whenever an earlier answer arrives', async () => {
  const belt = aProduct({ productName: 'Belt' });
  aProduct({ productName: 'Long scarf' });
  aProduct({ productName: 'Scarf' });
  const { window, drafts } = await openEntry();
  const search = window.get(ProductSearchStore);
  const late = Promise.withResolvers<(typeof belt)[]>();
  vi.spyOn(window.get(ProductClient), 'search').mockReturnValueOnce(late.promise);

  search.onProductQuery('Belt');
  const overtaken = search.addHighlighted();
  search.onProductQuery('Scarf');
  late.resolve([belt]);
  await overtaken;
  await search.addHighlighted();

  expect(drafts.lines()).toMatchObject([{ productName: 'Scarf', supplierLineNumber: 1 }]);
});

test('Auto Split follows the stored order, and copying the displayed one', async () => {
  const { editor, variants } = await openEditor();
  const [small = '', medium = ''] = editor.sortedRows().map((row) => row.id);

  editor.toggleAutoSplit(true);
  editor.updateTotalQty(5);
  expect(variants()).toMatchObject([
    { sizeName: 'M', quantity: 3 },
    { sizeName: 'S', quantity: 2 },
  ]);

  const { sellingPrice } = variants()[0] ?? expect.unreachable();
  editor.updateEditorVariant(medium, 'purchasePrice', sellingPrice / 2);
  expect(variants()[0]).toMatchObject({ sellingPrice, marginPercent: 100 });
  editor.updateEditorVariant(medium, 'marginPercent', 40);
  editor.updateEditorVariant(medium, 'purchasePrice', 0);
  editor.updateEditorVariant(medium, 'sellingPrice', 50);
  expect(variants()[0]).toMatchObject({ sellingPrice: 50, marginPercent: 40 });
  editor.updateEditorVariant(small, 'sellingPrice', 90);
  editor.setVariantCopyEnabled('sellingPrice', true);
  expect(variants()).toMatchObject([
    { sellingPrice: 90, marginPercent: 0 },
    { sellingPrice: 90, marginPercent: -10 },
  ]);

  editor.updateEditorVariant(small, 'quantity', 9);
  expect(editor.editor()).toMatchObject({ totalQty: 12, autoSplit: false });
});

test('pieces that were typed stay with their size when another is removed, and only a typed total then differs', async () => {
  const { editor, variants } = await openEditor();
  const removeFirst = () => editor.removeEditorVariant(editor.sortedRows()[0]?.id ?? '');
  removeFirst();
  expect([variants(), editor.remainingQty()]).toMatchObject([[{ quantity: 2 }], 0]);
  editor.updateTotalQty(2);
  removeFirst();
  expect(editor.remainingQty()).toBe(2);
});

test('a size that is added takes the copied prices, and brings back none that was removed', async () => {
  const { editor, tags, variants } = await openEditor();
  const [small, medium] = editor.sortedRows();
  editor.updateEditorVariant(medium?.id ?? '', 'purchasePrice', 190);
  editor.removeEditorVariant(small?.id ?? '');
  editor.setVariantCopyEnabled('purchasePrice', true);
  await tags.enter('SIZE', 'XL');
  expect(variants()).toMatchObject([
    { sizeName: 'M', purchasePrice: 190 },
    { sizeName: 'XL', purchasePrice: 190 },
  ]);
});

test('a new color takes the price that each size has', async () => {
  const variants = [20, 24].map((size) => ({ color: 'Pink', size: `${size}`, sellingPrice: 10 * size }));
  const lines = aProduct({ variants }).skus.map((sku) => ({ sku, supplierLineNumber: 1 }));
  const { window, drafts } = await openEntry(aDraftPurchase({ lines }).id);
  drafts.lines().forEach((line) => window.get(VariantEditorStore).openVariantEditor(line));
  await window.get(VariantTagsStore).enter('COLOR', 'Yellow');
  expect(drafts.lines()[0]?.variants.map(({ sellingPrice }) => sellingPrice)).toEqual([200, 240, 200, 240]);
});

test('a size is found however the bill spells it, and one of exactly that name before others', async () => {
  ['XXL', '3XL', '3 XL'].forEach((size) => aMaster('SIZE', size));
  const { tags, variants } = await openEditor();
  expect(tags.suggestions('SIZE', '2 xl')).toMatchObject([{ label: 'XXL' }]);
  await tags.enter('SIZE', '2 xl');
  await tags.enter('SIZE', '3 xl');
  expect(variants().map(({ sizeName }) => sizeName)).toEqual(['M', 'S', 'XXL', '3 XL']);
});

test('a size that is added to an article without prices takes its margin', async () => {
  const unpriced = { purchasePrice: 0, marginPercent: 40, sellingPrice: 0 };
  const product = aProduct({ variants: [{ size: 'S', ...unpriced }] });
  aMaster('SIZE', 'M');
  const { window, drafts } = await openEntry();
  drafts.addProduct(product);
  drafts.lines().forEach((line) => window.get(VariantEditorStore).openVariantEditor(line));
  await window.get(VariantTagsStore).enter('SIZE', 'M');
  expect(drafts.lines()[0]?.variants).toMatchObject([{ marginPercent: 40 }]);
});

test('copying a margin leaves the prices that have it already', async () => {
  const { editor, variants } = await openEditor();
  for (const { id } of editor.sortedRows()) {
    editor.updateEditorVariant(id, 'purchasePrice', 190);
    editor.updateEditorVariant(id, 'sellingPrice', 299);
  }
  editor.setVariantCopyEnabled('marginPercent', true);
  expect(variants()).toMatchObject([{ sellingPrice: 299 }, { sellingPrice: 299 }]);
});

test('a size that is added beside a copied margin keeps the price that has it already', async () => {
  const prices = { purchasePrice: 110, marginPercent: 44.55, sellingPrice: 159 };
  const product = aProduct({ variants: ['S', 'M'].map((size) => ({ size, ...prices })) });
  const { window, drafts } = await openEntry();
  drafts.addProduct(product);
  const editor = window.get(VariantEditorStore);
  drafts.lines().forEach((line) => editor.openVariantEditor(line));
  editor.setVariantCopyEnabled('marginPercent', true);
  await window.get(VariantTagsStore).enter('SIZE', 'S');
  await window.get(VariantTagsStore).enter('SIZE', 'M');
  expect(editor.sortedRows()).toMatchObject([{ sellingPrice: 159 }, { sellingPrice: 159 }]);
});

test('the payment status fits what is paid of the total, unless another one was chosen', async () => {
  const { drafts } = await openEntry(aDraftPurchase({ lines: [{ sku: aProduct().sku, quantity: 5 }] }).id);
  const statusAt = (fields: Parameters<typeof drafts.patch>[0]) => {
    drafts.patch(fields);
    return drafts.draft().paymentStatus;
  };
  expect([300, 500, 0].map((paidAmount) => statusAt({ paidAmount }))).toEqual(['PARTIALLY_PAID', 'PAID', 'UNPAID']);
  expect([statusAt({ paidAmount: 500 }), statusAt({ lines: [] })]).toEqual(['PAID', 'PAID']);
  expect([statusAt({ paymentStatus: 'PARTIALLY_PAID' }), statusAt({ paidAmount: 0 })]).toEqual([
    'PARTIALLY_PAID',
    'PARTIALLY_PAID',
  ]);
});

test('quick choices queue up, and Cancel restores the line but keeps the new SKUs', async () => {
  const { editor, tags, variants, product, feedback } = await openEditor();
  const original = variants();

  editor.toggleAutoSplit(true);
  await Promise.all([tags.enter('COLOR', 'Blue'), tags.enter('SIZE', 'L')]);
  expect(feedback()).toBeNull();
  expect(variants().map((variant) => variant.quantity)).toEqual([1, 1, 1, 1, 0, 0]);
  editor.closeEditor();

  expect(variants()).toEqual(original);
  expect(await shop.bridge.products.getSkus(product.id)).toHaveLength(6);
});

test('a refresh that ends after Cancel leaves the line alone, even when it is open again', async () => {
  const { editor, tags, variants, drafts } = await openEditor();
  const original = variants();

  const refresh = tags.enter('MODEL', 'Slim');
  await Promise.resolve();
  expect(editor.refreshingVariants()).toBe(true);
  editor.closeEditor();
  drafts.lines().forEach((line) => editor.openVariantEditor(line));
  await refresh;

  expect(variants()).toEqual(original);
  expect(editor.editorModelNames()).toEqual(['Slim']);
});

test('two lines of one simple product and serial number stay two lines', async () => {
  const { sku } = aProduct();
  const lines = [2, 5].map((quantity) => ({ sku, quantity, supplierLineNumber: 1 }));
  const { drafts } = await openEntry(aDraftPurchase({ lines }).id);

  expect(drafts.lines()).toMatchObject(
    lines.map(({ quantity }) => ({ productType: 'SIMPLE', variants: [{ quantity }] })),
  );
});
