import { openWindow } from '#tests/support/screens';
import { beforeEach, expect, test, vi } from 'vitest';
import type { AiBillLine } from '#common/purchases/ai-bill';
import { InventoryClient } from '#screens/shared/clients/inventory-client';
import { ProductClient } from '#screens/shared/clients/product-client';
import { aMaster, aProduct, aStockedProduct, aVerifiedPurchase, itemsOf } from '#tests/support/catalogue';
import { chooseMode } from '#tests/support/network';
import { useShop } from '#tests/support/shop';
import { PurchaseDraftStore } from '../draft/purchase-draft-store';
import { type ValueField, withTypedValue } from '../draft/variant-values';
import { PurchaseLists } from '../purchase-lists';
import { AI_MODE, type AiMode } from './ai-mode';
import { AI_PROVIDERS } from './ai-providers';
import { HandOverStore } from './hand-over/hand-over-store';
import { MappingStore } from './mapping/mapping-store';
import { QuickProductStore } from './mapping/quick-product-store';
import { BillReadingStore } from './reading/bill-reading-store';
import { ReviewStore } from './review-store';
import { StructureTableStore } from './table/structure-table-store';

const shop = useShop();
beforeEach(() => chooseMode(shop, 'SINGLE'));

/** What the AI service answers for the next photo. */
function photograph(read: Partial<AiBillLine>): void {
  const names = { description: '', suggestedProductName: '', modelNames: [], colorNames: [], sizeNames: [] };
  const figures = { sl: 1, quantity: 12, purchasePrice: 100, total: 1200, confidence: 1, page: 1 };
  const header = { supplierName: '', invoiceNumber: '', purchaseDate: '', usedModel: '' };
  const lines = [{ ...names, ...read, ...figures }];
  vi.spyOn(shop.bridge.aiPurchase, 'extract').mockResolvedValue({ ...header, lines });
}

async function openScreen(mode: AiMode, sheet: string | File) {
  const window = openWindow(shop.bridge, [AI_PROVIDERS, { provide: AI_MODE, useValue: mode }]);
  const reading = window.get(BillReadingStore);
  const review = window.get(ReviewStore);
  const table = window.get(StructureTableStore);
  const mapping = window.get(MappingStore);
  await reading.start();
  reading.onBillSelected([typeof sheet === 'string' ? new File([sheet], 'sheet.csv') : sheet]);
  await reading.processBill();

  const line = (label: string) =>
    table.structureTableLines().find((shown) => shown.label === label) ?? expect.unreachable();
  return {
    window,
    reading,
    review,
    mapping,
    line,
    edit(label: string, field: ValueField, value: number) {
      table.beginStructureCellEdit({ line: line(label), field });
      table.setStructureCellValue(value);
      table.commitStructureCellEdit();
    },
    chooseProduct(label: string, search = label) {
      mapping.openProductMapping(line(label).row);
      mapping.searchText.set(search);
      mapping.previewBulkMapping(mapping.mappingMatches()[0] ?? expect.unreachable());
    },
    async handOver() {
      const leave = vi.fn(async (_successMessage?: string) => undefined);
      await window.get(HandOverStore).confirmPurchase(leave);
      return leave.mock.lastCall?.[0];
    },
  };
}

test('a file without lines, or one that cannot be read, stays chosen and gets its message', async () => {
  const empty = await openScreen('OPENING_STOCK', 'SL,Item,Qty,Price');
  expect(empty.review.feedback.error()).toMatch(/^No valid stock lines were found\./);

  const gone = Object.assign(new File([], 'gone.txt'), {
    arrayBuffer: () => Promise.reject(new Error('The file is gone.')),
  });
  const { review, reading } = await openScreen('PURCHASE', gone);
  expect([review.feedback.error(), review.step()]).toEqual(['The file is gone.', 'UPLOAD']);
  expect(reading.sourceStatus()).toBe('1 bill file attached.');
});

test('a bill is matched also when the lists could not be read as the screen opened', async () => {
  aProduct({ productName: 'Belt' });
  vi.spyOn(shop.bridge.masters, 'search').mockRejectedValueOnce(new Error('Main / Host request timed out.'));
  const { review, window } = await openScreen('PURCHASE', '1,Belt,5,100');
  expect([review.feedback.error(), review.mappedCount()]).toEqual(['', 1]);
  expect(window.get(PurchaseLists).masters('CATEGORY')).not.toEqual([]);
});

test('lines go into a new draft unless the entry screen sent the user, whose percent discount then follows', async () => {
  aProduct({ productName: 'Belt' });
  const direct = await openScreen('PURCHASE', '1,Belt,5,100');
  direct.window.get(PurchaseDraftStore).loadRecord(aVerifiedPurchase());
  await direct.handOver();
  expect(direct.window.get(PurchaseDraftStore).draft()).toMatchObject({
    status: 'DRAFT',
    lines: [{ productName: 'Belt' }],
  });

  const sent = await openScreen('PURCHASE', '1,Belt,5,100');
  const drafts = sent.window.get(PurchaseDraftStore);
  const discount = { id: 'row', expenseTypeMasterId: null, expenseTypeName: 'Discount', attachmentName: '' };
  drafts.patch({
    notes: 'By rail',
    expenses: [{ ...discount, paymentMode: null, discountMode: 'PERCENT', value: 10 }],
  });
  drafts.beginAiItemImport();
  await sent.handOver();
  expect(drafts.draft()).toMatchObject({ notes: 'By rail\nAI source: sheet.csv', discount: 50 });
});

test('a mapping covers the lines of one wording, and a failed one keeps its SKUs for the retry', async () => {
  const polo = aProduct({ productName: 'Polo', variants: [{ color: 'Red', size: 'S' }] });
  const teal = aMaster('COLOR', 'Teal', { isActive: false });
  const { review, mapping, chooseProduct } = await openScreen('PURCHASE', '1,POLO T,7,100\n2,Cap,1,9\n3,polo t,3,110');
  chooseProduct('POLO T', 'polo');
  mapping.form.typed.colorName.set(' red, Blue,Teal');

  await mapping.applyMappingVariant();
  expect(mapping.productError()).toMatch(/already exists\. Supplier lines were not mapped\. Added variants were kept/);
  expect(review.mappedCount()).toBe(0);

  await shop.bridge.masters.update(teal.id, { isActive: true }, teal.version);
  await mapping.applyMappingVariant();
  const quantities = review.rows().map((row) => [...(row.valuesBySku?.values() ?? [])].map(({ quantity }) => quantity));
  expect(quantities).toEqual([[3, 2, 2], [], [1, 1, 1]]);
  expect(await shop.bridge.products.getSkus(polo.id)).toHaveLength(3);
});

test('a mapping takes the variants that the product has, and makes one only for an added value', async () => {
  const variants = ['S', 'M'].map((size) => ({ color: 'Red', size }));
  const shirt = aProduct({ productName: 'Shirt', variants: [...variants, { color: 'Blue', size: 'S' }] });
  const other = aProduct({ productName: 'Kurta', variants: [{ color: 'Green', size: 'M' }] });
  const { review, mapping, line, chooseProduct } = await openScreen('PURCHASE', '1,COTTON SHIRT,6,100');
  const mapTo = async (name: string, change: () => void = () => undefined) => {
    chooseProduct(review.rows()[0]?.productName ?? '', name);
    change();
    await mapping.applyMappingVariant();
    const skus = await shop.bridge.products.getSkus(shirt.id);
    return [review.rows()[0]?.selectedVariantSkuIds?.length, skus.length];
  };

  expect(await mapTo('Shirt')).toEqual([3, 3]);
  expect(await mapTo('Shirt', () => mapping.form.add('sizeName', ['m', 'L']))).toEqual([5, 5]);
  expect(await mapTo('Kurta')).toEqual([1, 5]);
  expect(await shop.bridge.products.getSkus(other.id)).toHaveLength(1);

  chooseProduct('Kurta', 'Shirt');
  ['S', 'L'].forEach((size) => mapping.form.remove('sizeName', size));
  expect(mapping.form.chosen()).toMatchObject({ colorName: ['Red'], sizeName: ['M'] });
  mapping.form.remove('sizeName', 'M');
  mapping.form.add('sizeName', ['M']);
  mapping.form.add('colorName', ['Blue']);
  await mapping.applyMappingVariant();
  expect(line('Red').quantity).toBe(3);
  expect(await shop.bridge.products.getSkus(shirt.id)).toHaveLength(6);
});

test.each([
  ['Saree silk', [{ productName: 'Saree' }, { productName: 'Silk Border Saree' }]],
  ['Silk border saree 26', [{ productName: 'Silk Border Saree' }, { productName: 'Saree' }]],
  ['Ethnic', []],
])('"%s" finds the products whose names hold its words, not all of a category', async (text, found) => {
  aProduct({ productName: 'Saree' });
  aProduct({ productName: 'Silk Border Saree', categoryId: aMaster('CATEGORY', 'Ethnic').id });
  const { mapping, line } = await openScreen('PURCHASE', `1,${text},2,100`);
  mapping.openProductMapping(line(text).row);
  await vi.waitFor(() => expect(mapping.searching()).toBe(false));
  expect(mapping.mappingMatches()).toMatchObject(found);
});

test('a size that is typed for a line is found however the bill spells it', async () => {
  aProduct({ productName: 'Polo', variants: [{ size: 'S' }, { size: 'XXL' }] });
  const { mapping, chooseProduct } = await openScreen('PURCHASE', '1,POLO 3XL,2,100');
  chooseProduct('POLO 3XL', 'Polo');
  mapping.form.typed.sizeName.set('2 xl');
  expect([mapping.form.suggestions('sizeName'), mapping.form.newName('sizeName')]).toEqual([['XXL'], '']);
  mapping.form.addTyped('sizeName');
  expect(mapping.form.chosen().sizeName).toEqual(['XXL']);
});

test('a unit named Size makes the quick product a variant product, which needs a value', async () => {
  aMaster('CATEGORY', 'Ethnic');
  const { window, mapping, line } = await openScreen('PURCHASE', '1,Kurti,4,100');
  const quick = window.get(QuickProductStore);
  mapping.openProductMapping(line('Kurti').row);
  quick.openAddProduct();
  quick.chooseMaster('unit', aMaster('UNIT', 'Size'));

  await quick.saveMiniProduct();
  expect(quick.feedback.error()).toBe('Enter at least one variant value.');
  quick.form.add('colorName', ['Red', 'red', 'Blue']);
  await quick.saveMiniProduct();

  const skus = ['Red', 'Blue'].map((skuLabel) => ({ skuLabel, sellingPrice: 149, mrp: 149, gstRate: 5 }));
  expect(mapping.mappingVariantSelection()?.product).toMatchObject({ productType: 'VARIANT', skus });
});

test('a quick product gets the whole range of sizes of which a photo named the ends', async () => {
  ['M', 'L', 'XL', 'XXL'].forEach((size) => aMaster('SIZE', size));
  photograph({ description: 'RAYON KURTI M-XXL', sizeNames: ['M', 'XXL'] });
  const { window, mapping, line } = await openScreen('PURCHASE', new File([], 'bill.png'));
  mapping.openProductMapping(line('RAYON KURTI M-XXL').row);
  window.get(QuickProductStore).openAddProduct();
  expect(window.get(QuickProductStore).form.chosen().sizeName.toSorted()).toEqual(['L', 'M', 'XL', 'XXL']);
});

test('a quick product whose first answer was lost is made once, and mapped', async () => {
  aMaster('CATEGORY', 'Ethnic');
  aMaster('UNIT', 'Piece');
  const { window, mapping, line } = await openScreen('PURCHASE', '1,Cap,4,100');
  const [quick, products] = [window.get(QuickProductStore), window.get(ProductClient)];
  const { create } = products;
  vi.spyOn(products, 'create').mockImplementationOnce(async (input) => {
    await create(input);
    throw new Error('Cannot reach Main / Host.');
  });
  mapping.openProductMapping(line('Cap').row);
  quick.openAddProduct();

  await quick.saveMiniProduct();
  expect(quick.feedback.error()).toBe('Cannot reach Main / Host.');
  await quick.saveMiniProduct();
  expect(mapping.mappingVariantSelection()?.product).toMatchObject({ productName: 'Cap' });
});

test('a price that was only proposed follows a cost that is corrected, also in a saved draft, and no other does', async () => {
  aMaster('CATEGORY', 'Ethnic');
  aMaster('UNIT', 'Piece');
  const { window, mapping, line, edit, handOver } = await openScreen('PURCHASE', '1,Cap,4,100');
  mapping.openProductMapping(line('Cap').row);
  window.get(QuickProductStore).openAddProduct();
  await window.get(QuickProductStore).saveMiniProduct();
  await mapping.applyMappingVariant();
  edit('Cap', 'purchasePrice', 140);
  expect(line('Cap').sellingPrice).toBe(199);
  await handOver();

  const drafts = window.get(PurchaseDraftStore);
  const sellingPricesAt = (cost: number) => {
    drafts.lines().forEach(({ id }) => drafts.patchVariants(id, (row) => withTypedValue(row, 'purchasePrice', cost)));
    return drafts.lines().map(({ variants: [variant] }) => variant?.sellingPrice);
  };
  expect(sellingPricesAt(1800)).toEqual([2529]);
  drafts.addProduct(aProduct({ skus: [{ purchasePrice: 100, marginPercent: 40, sellingPrice: 149 }] }));
  drafts.patchVariants(drafts.lines()[1]?.id ?? '', (row) => withTypedValue(row, 'quantity', 1));
  drafts.loadRecord(await drafts.save());
  expect(sellingPricesAt(110)).toEqual([159, 149]);
});

test('in opening stock an edit reaches the SKUs under its line, and the purchase price stands', async () => {
  aProduct({
    productName: 'Polo',
    variants: [
      { color: 'Red', size: 'S' },
      { color: 'Blue', size: 'S' },
    ],
  });
  const { mapping, line, edit, chooseProduct } = await openScreen('OPENING_STOCK', '1,Polo,2,100');
  chooseProduct('Polo');
  await mapping.applyMappingVariant();

  edit('Blue', 'quantity', 3);
  edit('Blue', 'purchasePrice', 200);
  edit('Blue', 'sellingPrice', 300);

  expect(line('Blue')).toMatchObject({ sellingPrice: 300, marginPercent: 50, purchasePrice: 200, mixedFields: [] });
  expect(line('Red')).toMatchObject({ quantity: 1, purchasePrice: 100 });
  expect(line('Polo')).toMatchObject({ quantity: 4, purchasePrice: 175 });
  expect(line('Polo').mixedFields).toContain('purchasePrice');
});

test('a selling price typed before the mapping is the one that the stock gets, and an unknown cost follows it', async () => {
  const [belt, cap] = ['Belt', 'Cap'].map((productName) => aProduct({ productName }));
  const { mapping, edit, chooseProduct, handOver } = await openScreen('OPENING_STOCK', '1,Leather,2,0\n2,Cloth,1,180');
  edit('Leather', 'sellingPrice', 1490);
  edit('Cloth', 'sellingPrice', 250);
  chooseProduct('Leather', 'Belt');
  await mapping.applyMappingVariant();
  chooseProduct('Cloth', 'Cap');
  await mapping.applyMappingVariant();
  edit('Belt', 'sellingPrice', 149);
  await handOver();

  const { inventory } = shop.bridge;
  expect(await inventory.getStockBatches(belt?.id)).toMatchObject([{ sellingPrice: 149, purchaseCost: 106.43 }]);
  expect(await inventory.getStockBatches(cap?.id)).toMatchObject([{ sellingPrice: 250, purchaseCost: 180 }]);
});

test('a variant that joins a line of several prices does not get their mean', async () => {
  const polo = aProduct({ productName: 'Polo', variants: [{ size: 'S' }, { size: 'M' }] });
  const { mapping, edit, chooseProduct, handOver } = await openScreen('OPENING_STOCK', '1,Polo,3,100');
  chooseProduct('Polo');
  await mapping.applyMappingVariant();
  edit('S', 'sellingPrice', 149);
  edit('M', 'sellingPrice', 159);

  chooseProduct('Polo');
  mapping.form.typed.sizeName.set('L');
  await mapping.applyMappingVariant();
  await handOver();

  const batches = await shop.bridge.inventory.getStockBatches(polo.id);
  const prices = Object.fromEntries(batches.map((batch) => [batch.sizeName, batch.sellingPrice]));
  expect(prices).toEqual({ S: 149, M: 159, L: 159 });
});

test('goods that the shop has keep their selling price on a bill, whatever they cost and however they are found', async () => {
  const prices = [
    { size: 'S', purchasePrice: 300, sellingPrice: 499 },
    { size: 'M', purchasePrice: 300, sellingPrice: 549 },
  ];
  aProduct({ productName: 'Track Pant', variants: prices });
  aProduct({ productName: 'Belt', purchasePrice: 210, sellingPrice: 449 });
  const { review, mapping, chooseProduct } = await openScreen('PURCHASE', '1,Trackpant,4,310\n2,Belt,2,210');
  chooseProduct('Trackpant', 'Track');
  await mapping.applyMappingVariant();
  const [pants, belt] = review.rows();
  expect([...(pants?.valuesBySku?.values() ?? [])].map(({ sellingPrice }) => sellingPrice)).toEqual([499, 549]);
  expect(belt).toMatchObject({ sellingPrice: 449, marginPercent: 113.81 });

  const sized = await openScreen('PURCHASE', '1,Trackpant M,4,310');
  sized.chooseProduct('Trackpant M', 'Track');
  sized.mapping.form.add('sizeName', ['L']);
  await sized.mapping.applyMappingVariant();
  expect([sized.line('M'), sized.line('L')]).toMatchObject([{ sellingPrice: 549 }, { sellingPrice: 549 }]);

  const colored = await openScreen('PURCHASE', '1,Trackpant M,4,310');
  colored.chooseProduct('Trackpant M', 'Track');
  colored.mapping.form.add('colorName', ['Navy']);
  await colored.mapping.applyMappingVariant();
  expect(colored.line('Navy')).toMatchObject({ sellingPrice: 549 });
});

test('a margin that was typed on a line holds for the product that it is mapped to', async () => {
  aProduct({ productName: 'Kurta', variants: [{ size: 'S', purchasePrice: 300, sellingPrice: 499 }] });
  const { mapping, line, edit, chooseProduct } = await openScreen('PURCHASE', '1,Kurta,2,310');
  edit('Kurta', 'marginPercent', 100);
  chooseProduct('Kurta');
  await mapping.applyMappingVariant();
  expect(line('S')).toMatchObject({ sellingPrice: 629 });
});

test.each([
  ['RED KURTI M-2XL', 9],
  ['RED KURTI BLUE-GREEN M', 2],
  ['RED KURTI BLUE M TO XXL', 3],
  ['RED KURTI NAVY BLUE M', 1],
  ['RED KURTI BLUE M/L', 2],
  ['RED KURTI GREEN-M', 1],
  ['RED KURTI XXL', 3],
  ['RED KURTI ASSORTED', 9],
  ['LADIES RED KURTI 2XL 12 PCS', 3],
  ['LADIES RED KURTI GREEN', 3],
  ['RED KURTI GREEN L-M', 2],
  ['RED KURTI GREEN L-42', 1],
  ['RED KURTI L/BLUE M', 3],
  ['RED KURTI M/BLUE', 1],
  ['RED KURTI H/S L', 3],
  ['RED KURTI BLUE 2 XL', 1],
  ['RED KURTI BLUE M/L/XXL', 3],
])('"%s" proposes %i of the variants', async (wording, count) => {
  const sizes = ['XXL', 'M', 'L'];
  const colors = ['Blue', 'Navy Blue', 'Green'];
  const variants = colors.flatMap((color) => sizes.map((size) => ({ color, size })));
  aProduct({ productName: 'Red Kurti', variants });
  const { review, mapping, chooseProduct } = await openScreen('PURCHASE', `1,${wording},12,300`);
  chooseProduct(wording, 'Red Kurti');
  await mapping.applyMappingVariant();
  expect(review.rows()).toMatchObject([{ selectedVariantSkuIds: { length: count } }]);
});

test.each([
  ['FROCK 18-22', ['16', '18', '20', '22', '24'], ['18', '20', '22']],
  ['FROCK 6 to 10', ['5', '6', '8', '10'], ['6', '8', '10']],
  ['FROCK 80-100', ['75', '80', '90'], []],
  ['FROCK 14/16', ['16', '18'], []],
  ['FROCK S-XL', ['S', 'M', 'XL', 'Free Size'], ['S', 'M', 'XL']],
  ['FROCK 5 BUTTON 22 12 PCS', ['18', '20', '22'], ['22']],
  ['FROCK 18-2 20-4 22-6', ['16', '18', '20', '22'], ['18', '20', '22']],
  ['FROCK M-2 L-4 XL-6', ['S', 'M', 'L', 'XL'], ['M', 'L', 'XL']],
  ['FROCK M 2 L 2 XL 2', ['S', 'M', 'L', 'XL', 'XXL'], ['M', 'L', 'XL']],
  ['FROCK M-2 XL-4', ['S', 'M', 'L', 'XL', 'XXL'], ['M', 'XL']],
  ['FROCK 38-40-42', ['38', '39', '40', '42'], ['38', '40', '42']],
  ['FROCK 100% COTTON SET OF 3 16*20', ['16', '18', '20', '100', '3'], ['16', '18', '20']],
  ['FROCK M-38', ['M-38', 'L-40'], ['M-38']],
  ['FROCK 3-XL', ['L', 'XL', '3XL'], ['3XL']],
  ['FROCK 16x20', ['16', '18', '20', '22'], ['16', '18', '20']],
  ['FROCK 1-16 2-20 40X40 COTTON', ['16', '18', '20'], ['16', '20']],
  ['FROCK 3/4 SLEEVE 2 XL', ['XL', 'XXL'], ['XXL']],
  ['FROCK 2 L 2 XL', ['L', 'XL', 'XXL'], ['L', 'XL']],
  ['FROCK NEW STYLE 16 18 20', ['16', '18', '20'], ['16', '18', '20']],
  ['FROCK ART 34 LOT-18 D.NO. 28 14 OZ SET OF 30-34', ['28', '30', '32', '34'], ['30', '32', '34']],
])(
  '"%s" means the sizes that it names, and in a range those between, if the product has both ends',
  async (wording, sizes, meant) => {
    aProduct({ productName: 'Frock', variants: sizes.map((size) => ({ size })) });
    const { mapping, chooseProduct } = await openScreen('PURCHASE', `1,${wording},12,300`);
    chooseProduct(wording, 'Frock');
    expect(mapping.form.chosen().sizeName).toEqual(meant);
  },
);

test.each([
  ['POLO M', [], ['M'], 2, 4],
  ['POLO RED', ['Red'], [], 2, 4],
  ['POLO BLUE M L', ['Blue'], ['M', 'L'], 2, 5],
  ['POLO GREEN', ['Green'], [], 0, 4],
  ['POLO RED GREEN M', ['Red'], ['M'], 2, 5],
  ['POLO SKY BLUE M', ['Blue'], ['M'], 1, 5],
])('a photographed "%s" gets a new variant only if it names it in full', async (...line) => {
  const [description, colorNames, sizeNames, chosen, stored] = line;
  const variants = ['Red', 'Blue'].flatMap((color) => ['M', 'XXL'].map((size) => ({ color, size })));
  const polo = aProduct({ productName: 'Polo', variants });
  photograph({ description, suggestedProductName: 'Polo', colorNames, sizeNames });
  const { review, mapping, chooseProduct } = await openScreen('PURCHASE', new File([], 'bill.png'));
  expect(review.mappedCount()).toBe(0);
  chooseProduct('Polo');
  await mapping.applyMappingVariant();
  expect(review.rows()[0]?.selectedVariantSkuIds ?? []).toHaveLength(chosen);
  expect(await shop.bridge.products.getSkus(polo.id)).toHaveLength(stored);
});

test.each([
  'COTTON SHIRT RED XL',
  'COTTON SHIRT MAROON S',
  'COTTON SHIRT BLUE M-XL',
  'COTTON SHIRT RED M',
  'SHIRT WHITE M',
  'SHIRT LIGHT BLUE M',
  'SHIRT RED 3XL',
  'SHIRT S-3XL',
])('"%s" proposes no other variant in place of the one that the product lacks', async (wording) => {
  aProduct({ productName: 'Polo', variants: [{ color: 'Maroon', size: 'XL' }] });
  const variants = ['Red S', 'Blue M', 'Blue S'].map((name) => name.split(' '));
  aProduct({ productName: 'Shirt', variants: variants.map(([color, size]) => ({ color, size })) });
  const { review, mapping, chooseProduct } = await openScreen('PURCHASE', `1,${wording},6,100`);
  chooseProduct(wording, 'Shirt');
  expect(mapping.productError()).toContain(`no variant like "${wording}"`);
  await mapping.applyMappingVariant();
  expect(review.mappedCount()).toBe(0);
});

test('opening stock keeps each price that was entered, adds to a stocked SKU and prices a costless one', async () => {
  const belt = aStockedProduct({ productName: 'Belt', quantity: 1 });
  const gift = aProduct({ productName: 'Gift', purchasePrice: 0, sellingPrice: 199 });
  const { window, handOver } = await openScreen(
    'OPENING_STOCK',
    '1,Belt,1,100\n2,Gift,1,0\n3,Belt,3,110\n4,Belt,1,100\n5,Gift,1,150',
  );
  const addItems = vi.spyOn(window.get(InventoryClient), 'addItems');

  expect(await handOver()).toBe(
    'AI opening stock added: 2 products · 2 SKUs · 7 pcs. 1 existing SKU received additional stock. ' +
      'Pending labels are ready in Barcode Center.',
  );
  expect(addItems.mock.calls).toMatchObject([
    [{ quantity: 2, purchasePrice: 100, reason: 'AI Opening Stock import · sheet.csv' }],
    [{ quantity: 3, purchasePrice: 110 }],
    [{ quantity: 1, purchasePrice: 150 }],
  ]);
  expect(itemsOf(belt.sku)).toHaveLength(6);
  expect(await shop.bridge.inventory.getStockBatches(gift.id)).toContainEqual(
    expect.objectContaining({ sellingPrice: 199 }),
  );
});

test('an entry without an answer is stocked once, also when a line above it is typed anew', async () => {
  const belt = aProduct({ productName: 'Belt' });
  const cap = aProduct({ productName: 'Cap' });
  const { window, edit, handOver } = await openScreen('OPENING_STOCK', '1,Belt,2,100\n2,Cap,3,60');
  const inventory = window.get(InventoryClient);
  const createOpeningStock = inventory.createOpeningStock.bind(inventory);
  vi.spyOn(inventory, 'createOpeningStock').mockImplementation(async (stock) => {
    const movement = await createOpeningStock(stock);
    return stock.quantity === 3 ? Promise.reject(new Error('Main / Host request timed out.')) : movement;
  });
  await handOver();

  edit('Belt', 'quantity', 5);
  await handOver();
  expect([belt, cap].map(({ sku }) => itemsOf(sku).length)).toEqual([7, 3]);
});

test.each([
  ['Unicode text', Buffer.from('\ufeff1\tBedsheet 90×100\t2\t₹1,250', 'utf16le')],
  ['plain CSV', Buffer.from('1,Bedsheet 90×100,2,1250', 'latin1')],
])('a sheet that a spreadsheet saved as %s is read', async (_, bytes) => {
  const { line } = await openScreen('PURCHASE', new File([bytes], 'bill.txt'));
  expect(line('Bedsheet 90×100')).toMatchObject({ quantity: 2, purchasePrice: 1250 });
});
