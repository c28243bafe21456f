/*
 * Drives ProductFormStore through the shop's bridge and checks both what the form shows and what
 * is stored afterwards. openForm gives a store to work with, and enter adds chips to its variant
 * editor. A second store opened on the same product plays another window that saves meanwhile. A
 * lost answer is imitated by wrapping a bridge call so that it does its work and then throws.
 * Expected proposals are the cost plus its margin, raised to an amount that ends in 9: 100 at 40
 * percent is 140, shown as 149.
 */
import { openWindow } from '#tests/support/screens';
import { beforeEach, expect, test, vi } from 'vitest';
import { variantKey } from '#common/catalogue/variant-key';
import { execute } from '#core/database/connection';
import { CHANGED_ELSEWHERE } from '#screens/shared/state/record-conflict';
import { aMaster, aProduct, aStockedProduct, aVerifiedPurchase, itemsOf } from '#tests/support/catalogue';
import { chooseMode } from '#tests/support/network';
import { aSale, rowOf } from '#tests/support/sales';
import { useShop } from '#tests/support/shop';
import type { ChipSource } from './chip-source';
import { ProductFormStore } from './product-form-store';
import { namesOf } from './variant-row';

const shop = useShop();

beforeEach(() => chooseMode(shop, 'SINGLE'));

/**
 * Without an id the form gets the name, category and unit that a save demands, so that a test
 * enters only what it is about. A test passes a bridge of its own to replace single calls.
 */
async function openForm(productId?: string, bridge = shop.bridge) {
  const store = openWindow(bridge, [ProductFormStore]).get(ProductFormStore);
  await store.variants.loadVariantMasters();
  if (productId) {
    await store.load(productId);
  } else {
    store.form.set('productName', 'Polo');
    store.selectedCategory.set(aMaster('CATEGORY'));
    store.setUnit(aMaster('UNIT'));
  }
  return store;
}

/**
 * The chips share one text signal, so each name is committed before the next one overwrites it.
 */
async function enter(chips: ChipSource, ...names: string[]): Promise<void> {
  for (const name of names) {
    chips.text.set(name);
    await chips.commit();
  }
}

test('a price is calculated only while none was typed, and the MRP only rises', async () => {
  const store = await openForm();
  // Each step goes on from the values that the one before left. Margin 50 on a cost of 100 gives
  // 150, raised to 159, and the later 119 leaves the MRP at 499. Once the cost is 0, a typed price
  // works backwards: 150 at margin 10 means a cost of 150 / 1.1 = 136.36.
  const steps = [
    ['purchasePrice', 100, { sellingPrice: 149, mrp: 149 }],
    ['marginPercent', 50, { sellingPrice: 159, mrp: 159 }],
    ['sellingPrice', 499, { purchasePrice: 100, marginPercent: 399, mrp: 499 }],
    ['marginPercent', 10, { purchasePrice: 100, sellingPrice: 119, mrp: 499 }],
    ['purchasePrice', 0, { sellingPrice: 0 }],
    ['sellingPrice', 150, { purchasePrice: 136.36 }],
    ['marginPercent', 50, { purchasePrice: 100, sellingPrice: 150 }],
    ['sellingPrice', 300, { purchasePrice: 200, marginPercent: 50 }],
    ['purchasePrice', 90, { sellingPrice: 300, marginPercent: 233.33 }],
    ['purchasePrice', 0, { sellingPrice: 300, marginPercent: 233.33 }],
    ['sellingPrice', 400, { purchasePrice: 120, marginPercent: 233.33 }],
    ['purchasePrice', 90, { sellingPrice: 400 }],
    ['sellingPrice', null, { sellingPrice: null }],
    ['purchasePrice', 200, { sellingPrice: 289, marginPercent: 40 }],
    ['sellingPrice', 80, { purchasePrice: 200, marginPercent: -60 }],
  ] as const;
  // From the typed cost of 90 on, the margin is what follows: (300 - 90) / 90 is 233.33 percent. A
  // cost of 0 leaves that margin standing, and the next price of 400 then gives a cost of 400 /
  // 3.3333 = 120. Emptying the price starts over: 200 at 40 percent is 280, raised to 289.
  for (const [price, value, expected] of steps) {
    store.typePrice(price, value);
    expect(store.form.values()).toMatchObject(expected);
  }

  // The last step left a price of 80 on a cost of 200. That is a margin of -60 percent, which the
  // form refuses.
  await store.save();
  expect(store.feedback.error()).toBe('Please correct the highlighted fields.');
  expect(store.form.showsInvalid('marginPercent')).toBe(true);
  store.typePrice('purchasePrice', null);
  // The emptied cost stays null in the form although the calculation takes it as 0, and neither
  // the typed 80 nor the MRP moves.
  expect(store.form.values()).toMatchObject({ purchasePrice: null, sellingPrice: 80, mrp: 499 });
});

test('a stored price that was only proposed follows another cost until pieces bear it, and one that was typed stays', async () => {
  const proposed = { purchasePrice: 100, marginPercent: 40, sellingPrice: 149 };
  const typed = { purchasePrice: 180, marginPercent: 177.22, sellingPrice: 499 };
  // In the order of the expected pairs: a proposed price, a typed one, and the proposed one again
  // with stock, first on a simple product and then on a variant.
  const products = [
    aProduct({ skus: [proposed] }),
    aProduct({ skus: [typed] }),
    aStockedProduct({ skus: [proposed] }),
    aStockedProduct({ variants: [{ size: 'M', ...proposed }] }),
  ];
  const sellingPrices = products.map(async ({ id, skus: [sku] }) => {
    const store = await openForm(id);
    store.typePrice('purchasePrice', 140);
    // The form's own price and that of the row decide separately whether they follow, so both get
    // the new cost.
    store.variants.updateVariant(variantKey(sku ?? {}), 'purchasePrice', 140);
    return [store.form.values().sellingPrice, store.variants.variantRows()[0]?.sellingPrice];
  });
  // A cost of 140 at 40 percent is 196, raised to 199. The stocked simple product stays at 149,
  // because fieldsOfProduct gives it no price source.
  expect(await Promise.all(sellingPrices)).toEqual([
    [199, 199],
    [499, 499],
    [149, 149],
    // The first of the two is what a new size would take.
    [199, 149],
  ]);
});

test('a form that was open while the product was restocked keeps the new prices, and no MRP below them', async () => {
  const { id, sku } = aProduct();
  const store = await openForm(id);
  store.form.set('description', 'Cotton');
  aVerifiedPurchase({ lines: [{ sku, purchasePrice: 150, sellingPrice: 299 }] });

  // The first save stores nothing. It only takes the restocked product into the form, and the
  // second one then sends the description on top of it.
  expect([await store.save(), store.feedback.error()]).toEqual([undefined, CHANGED_ELSEWHERE]);
  // Prices were not touched in this form, so those of the purchase win, and the MRP is up at the
  // new selling price.
  const skus = [{ purchasePrice: 150, sellingPrice: 299, mrp: 299 }];
  expect(await store.save()).toMatchObject({ description: 'Cotton', skus });
});

test('rows are copied from the first one shown, but saved and stocked in the order they were made', async () => {
  const store = await openForm();
  const { variants } = store;
  store.form.patch({ productType: 'VARIANT', includeInitialStock: true });
  // The last name is A again, in another case and with a blank and a comma. It adds no third
  // model, so two models and two colors make four rows.
  await enter(variants.models, 'A', 'B', ' a,');
  await enter(variants.colors, 'Red', 'Blue');
  store.generateVariants();
  // Only the sorted view turns round. The rows themselves stay as they were made, from A Red to B
  // Blue.
  variants.toggleVariantSortDirection();
  expect(variants.sortedVariantRows().map((row) => namesOf(row).join(' '))).toEqual([
    'B Blue',
    'A Blue',
    'B Red',
    'A Red',
  ]);

  // The first row shown is B Blue, which was made last, and the second is A Blue.
  const [first = '', second = ''] = variants.sortedVariantRows().map((row) => row.key);
  variants.setVariantCopyEnabled('sellingPrice', true);
  // With copying on, the 280 of the first row shown goes to the others too, while the 420 below
  // stays with its own row. At 40 percent the costs become 280 / 1.4 = 200 and 420 / 1.4 = 300.
  variants.updateVariant(first, 'sellingPrice', 280);
  variants.updateVariant(second, 'sellingPrice', 420);
  variants.updateVariant(first, 'openingQuantity', 2);
  variants.updateVariant(second, 'openingQuantity', 1.5);
  // Generating again must keep the prices and quantities that the rows already have.
  store.generateVariants();
  await store.save();
  expect(store.feedback.error()).toBe('Opening quantity must be a whole number.');
  // The quantity is checked before anything is sent, so not even the product was created.
  expect(await shop.bridge.products.search()).toEqual([]);

  variants.updateVariant(second, 'openingQuantity', 1);
  // The second call comes while the first is running. It answers nothing and creates no second
  // product.
  const [saved, savedAgain] = await Promise.all([store.save(), store.save()]);
  expect(savedAgain).toBeUndefined();
  // Quantities go to the SKUs by position, so they must be in the order of the rows as made and
  // not as shown: 0, 1, 0, 2.
  expect(saved?.skus.map((sku) => [sku.skuLabel, sku.purchasePrice, itemsOf(sku).length])).toEqual([
    ['A / Red', 200, 0],
    ['A / Blue', 300, 1],
    ['B / Red', 200, 0],
    ['B / Blue', 200, 2],
  ]);
  const batches = await shop.bridge.inventory.getStockBatches();
  // Both stocked SKUs carry the same source, since a save names its opening stock once.
  expect(new Set(batches.map((batch) => batch.sourceId)).size).toBe(1);
});

test('copying a column to all variants leaves the prices that were typed', async () => {
  const store = await openForm();
  const { variants } = store;
  store.typePrice('purchasePrice', 180);
  await enter(variants.sizes, 'S', 'M');
  store.generateVariants();
  const [small = ''] = variants.sortedVariantRows().map((row) => row.key);
  // Only the small size gets a typed price. The medium one keeps the price proposed from 180: 252,
  // raised to 259.
  variants.updateVariant(small, 'sellingPrice', 500);

  variants.setVariantCopyEnabled('purchasePrice', true);
  expect(variants.variantRows().map((row) => [row.purchasePrice, row.sellingPrice])).toEqual([
    [180, 500],
    [180, 259],
  ]);
  // A price of 500 on a cost of 180 is a margin of 177.78 percent. Copied to the medium size it
  // gives just over 500, raised to 509, while the typed 500 stays.
  variants.setVariantCopyEnabled('marginPercent', true);
  expect(variants.variantRows().map((row) => row.sellingPrice)).toEqual([500, 509]);
});

test('a default price reaches every new variant without a price of its own, and no stored one', async () => {
  const store = await openForm();
  const { variants } = store;
  store.form.patch({ productType: 'VARIANT' });
  await enter(variants.sizes, 'S', 'M', 'L');
  store.generateVariants();
  const [small = '', medium = ''] = variants.variantRows().map((row) => row.key);
  // The small size gets a selling price of its own, the medium one only an MRP, so the medium one
  // still follows the default selling price.
  variants.updateVariant(small, 'sellingPrice', 25);
  variants.updateVariant(medium, 'mrp', 900);

  // As it is typed, digit by digit: on its way the price passes the one that a row has of its own.
  for (const price of [2, 25, 250]) {
    // The default is 25 for a moment, just like the small size's own price. That must not make the
    // row follow it on to 250.
    store.typePrice('sellingPrice', price);
  }

  const saved = await store.save();
  expect(saved?.skus.map((sku) => [sku.sizeName, sku.sellingPrice, sku.mrp])).toEqual([
    ['S', 25, 25],
    ['M', 250, 900],
    ['L', 250, 250],
  ]);

  const again = await openForm(saved?.id);
  // These rows are stored now and keep their prices, so 300 would be lost without a word. The save
  // is refused instead.
  again.typePrice('sellingPrice', 300);
  expect(await again.save()).toBeUndefined();
  expect(again.feedback.error()).toContain('in the table');
  // With a new row there is one that takes the default, so the same kind of change is accepted,
  // and the stored prices still stay.
  await enter(again.variants.sizes, 'XL');
  again.generateVariants();
  again.typePrice('sellingPrice', 30);
  expect((await again.save())?.skus.map((sku) => sku.sellingPrice)).toEqual([25, 250, 250, 30]);
});

test('generating again keeps the stored variants, even those of a color that is no longer active', async () => {
  const product = aProduct({
    variants: [
      { color: 'Red', size: 'M' },
      { color: 'Teal', size: 'M', sellingPrice: 399, isActive: false },
    ],
  });
  const teal = aMaster('COLOR', 'Teal');
  // Deactivating the color comes after the product has used it, so a stored variant refers to a
  // master that can no longer be chosen anew.
  await shop.bridge.masters.update(teal.id, { isActive: false }, teal.version);
  const store = await openForm(product.id);

  await enter(store.variants.sizes, 'XL');
  store.generateVariants();

  // Both new sizes start at 200, the price of the first SKU, and not at the 399 of the other Teal
  // one. The new Teal variant is active although its stored neighbor is not.
  expect((await store.save())?.skus).toMatchObject([
    { id: product.skus[0]?.id },
    { skuLabel: 'Red / XL', sellingPrice: 200 },
    { id: product.skus[1]?.id, sellingPrice: 399, isActive: false },
    { skuLabel: 'Teal / XL', sellingPrice: 200, isActive: true },
  ]);
});

test('a product that was changed elsewhere is shown with the own changes, and the next save stores both', async () => {
  const { id, skus } = aProduct({ hsnCode: '6109', variants: [{ size: 'L' }, { size: 'M' }] });
  const [large = '', medium = ''] = skus.map(variantKey);
  // Both windows load the product before either saves, so the second one holds an outdated version
  // once the first has saved.
  const [first, second] = [await openForm(id), await openForm(id)];
  await enter(first.variants.sizes, 'XL');
  first.generateVariants();
  first.variants.updateVariant(large, 'sellingPrice', 249);
  first.form.set('hsnCode', '6205');
  await first.save();

  second.form.set('description', 'Cotton');
  second.variants.updateVariant(medium, 'mrp', 500);
  // The refused save leaves the second form showing the other window's values together with its
  // own changes.
  expect([await second.save(), second.feedback.error()]).toEqual([undefined, CHANGED_ELSEWHERE]);

  // Changes are merged field by field and row by row: the price of L and the new XL come from the
  // first window, the MRP of M from the second.
  expect(await second.save()).toMatchObject({
    hsnCode: '6205',
    description: 'Cotton',
    skus: [{ sizeName: 'L', sellingPrice: 249 }, { sizeName: 'M', sellingPrice: 200, mrp: 500 }, { sizeName: 'XL' }],
  });
});

test('a size that was removed elsewhere comes back neither with a new price nor when variants are generated again', async () => {
  const { id, skus } = aProduct({ variants: [{ size: 'L' }, { size: 'M' }] });
  const [first, second] = [await openForm(id), await openForm(id)];
  // M was added last, so that is the size which goes.
  first.variants.sizes.removeLast();
  first.generateVariants();
  await first.save();

  second.variants.updateVariant(variantKey(skus[0] ?? {}), 'purchasePrice', 120);
  expect([await second.save(), second.feedback.error()]).toEqual([undefined, CHANGED_ELSEWHERE]);
  // Generating combines the chips that are chosen, so M would return here if its chip had outlived
  // the conflict.
  await enter(second.variants.sizes, 'XL');
  second.generateVariants();
  expect((await second.save())?.skus.map((sku) => sku.sizeName)).toEqual(['L', 'XL']);
});

test("a price that was typed elsewhere for one size outlasts another size's new price", async () => {
  const { id, skus } = aProduct({ variants: [{ size: 'L' }, { size: 'M' }, { size: 'S' }] });
  const [first, second] = [await openForm(id), await openForm(id)];
  first.variants.updateVariant(variantKey(skus[1] ?? {}), 'sellingPrice', 249);
  await first.save();

  // Only L was changed in this window, so the 249 of M is taken from the stored product and not
  // set back to 200.
  second.variants.updateVariant(variantKey(skus[0] ?? {}), 'sellingPrice', 300);
  await second.save();
  expect((await second.save())?.skus.map((sku) => sku.sellingPrice)).toEqual([300, 249, 200]);
});

test("a new product's price typed after a lost answer reaches the sizes that follow it", async () => {
  const { products } = shop.bridge;
  // The product is stored, but the form learns only of a failure. That is how a lost answer looks
  // from here.
  const create = vi.fn(products.create).mockImplementationOnce(async (input) => {
    await products.create(input);
    throw new Error('Main / Host request timed out.');
  });
  const store = await openForm(undefined, { ...shop.bridge, products: { ...products, create } });
  store.form.set('productType', 'VARIANT');
  await enter(store.variants.sizes, 'L', 'M');
  store.generateVariants();
  store.typePrice('sellingPrice', 250);
  store.variants.updateVariant(store.variants.variantRows()[0]?.key ?? '', 'sellingPrice', 150);
  await store.save();

  // M is stored at 250 by now. The form still treats it as a new variant, so the default price
  // reaches it, while L keeps the 150 typed for it.
  store.typePrice('sellingPrice', 300);
  expect((await store.save())?.skus.map((sku) => sku.sellingPrice)).toEqual([150, 300]);
});

test('new variants take the GST rate that the product was given elsewhere', async () => {
  const { id } = aProduct({ gstRate: 5, variants: [{ size: 'L', gstRate: 5 }] });
  const [first, second] = [await openForm(id), await openForm(id)];
  first.setGstRate(18);
  await first.save();
  // This window still shows 5, so XL is made with 5. It moves to 18 together with the form when
  // the conflict is taken in.
  await enter(second.variants.sizes, 'XL');
  second.generateVariants();
  await second.save();
  expect(await second.save()).toMatchObject({ gstRate: 18, skus: [{ gstRate: 18 }, { gstRate: 18 }] });
});

test('variants that were added elsewhere take the GST rate that the product is given here', async () => {
  const { id } = aProduct({ gstRate: 5, variants: [{ size: 'L', gstRate: 5 }] });
  const [first, second] = [await openForm(id), await openForm(id)];
  await enter(first.variants.sizes, 'XL');
  first.generateVariants();
  await first.save();
  // Here the form's own 18 outlasts the stored 5, and the XL that arrives from the other window
  // with 5 has to take it too.
  second.setGstRate(18);
  await second.save();
  expect(await second.save()).toMatchObject({ gstRate: 18, skus: [{ gstRate: 18 }, { gstRate: 18 }] });
});

test('a new product that is saved again after a lost answer keeps what others have added', async () => {
  const { products } = shop.bridge;
  const create = vi.fn(products.create).mockImplementationOnce(async (input) => {
    // The rate of others' changes does not matter, only their moment: they fall between the
    // storing and the lost answer, so the form has not seen them when it saves again.
    const { id, version } = await products.create(input);
    await products.update(id, { hsnCode: '6109' }, version);
    await products.createVariantSku(id, { modelName: 'Slim', purchasePrice: 100, sellingPrice: 200, gstRate: 5 });
    throw new Error('Main / Host request timed out.');
  });
  const store = await openForm(undefined, { ...shop.bridge, products: { ...products, create } });
  store.form.set('productType', 'VARIANT');
  await enter(store.variants.sizes, 'M');
  store.generateVariants();
  await store.save();
  store.form.set('description', 'Cotton');
  // The second save finds the product by the form's newId and takes it in first. Otherwise its
  // input would lack the HSN code and the Slim variant.
  expect(await store.save()).toMatchObject({
    description: 'Cotton',
    hsnCode: '6109',
    skus: [{ sizeName: 'M' }, { modelName: 'Slim' }],
  });
  // Both attempts send the same newId, so there is one product and not two.
  expect(await products.search()).toHaveLength(1);
});

// Pieces in stock belong to the plain SKU, so it has to remain beside the new variants. It comes
// last and has no size.
test.each([
  { stock: 'with stock keeps', build: aStockedProduct, sizes: ['M', null] },
  { stock: 'without stock loses', build: aProduct, sizes: ['M'] },
])('a simple product $stock its plain SKU when it gains variants', async ({ build, sizes }) => {
  const store = await openForm(build().id);

  // A unit called size turns the product into one with variants, so the type need not be set here.
  store.setUnit(aMaster('UNIT', 'SIZE'));
  await enter(store.variants.sizes, 'M');
  store.generateVariants();

  expect((await store.save())?.skus.map((sku) => sku.sizeName)).toEqual(sizes);
});

test('a new simple product that gains variants after a lost answer keeps no plain SKU', async () => {
  const { products } = shop.bridge;
  const create = vi.fn(products.create).mockImplementationOnce(async (input) => {
    await products.create(input);
    throw new Error('Main / Host request timed out.');
  });
  const store = await openForm(undefined, { ...shop.bridge, products: { ...products, create } });
  await store.save();

  // The first attempt has stored a plain SKU that has no stock. The form must not take it in as a
  // variant to keep.
  store.form.set('productType', 'VARIANT');
  await enter(store.variants.sizes, 'M');
  store.generateVariants();
  expect((await store.save())?.skus.map((sku) => sku.sizeName)).toEqual(['M']);
});

test('a save whose opening stock was refused part-way can be finished without stocking twice', async () => {
  const product = aProduct({ variants: [{ size: 'M' }, { size: 'L' }] });
  // The large size has opening stock already, so a second one for it is refused.
  await shop.bridge.inventory.createOpeningStock({
    productSkuId: product.skus[1]?.id ?? '',
    quantity: 1,
    unitCost: 100,
  });
  const store = await openForm(product.id);
  const [medium = '', large = ''] = store.variants.variantRows().map((row) => row.key);
  store.form.set('includeInitialStock', true);
  store.variants.updateVariant(medium, 'openingQuantity', 2);
  store.variants.updateVariant(large, 'openingQuantity', 2);
  // The product and the two pieces of M go through before L is refused, which leaves the save
  // unfinished.
  expect(await store.save()).toBeUndefined();

  store.variants.updateVariant(large, 'openingQuantity', 0);
  // M is sent again under the source of the first attempt and stays at 2. The single piece of L
  // came from another source, so it does not stop a save that wants none.
  expect((await store.save())?.skus.map((sku) => itemsOf(sku).length)).toEqual([2, 1]);
});

test('opening stock whose answers are lost is added once, also for variants that are new or come back', async () => {
  const product = aProduct({ variants: [{ size: 'M' }, { size: 'L' }] });
  const [medium, large = expect.unreachable()] = product.skus;
  await shop.bridge.inventory.createOpeningStock({ productSkuId: large.id, quantity: 1, unitCost: 100 });
  // The only piece of L is sold and the size is then removed. Adding it again brings back a SKU
  // that has stock movements.
  aSale([rowOf(itemsOf(large))]);
  await shop.bridge.products.update(product.id, { skus: [{ sizeId: medium?.sizeId }] }, product.version);
  const { inventory } = shop.bridge;
  const answered = new Set<string>();
  // The request is awaited before the error is thrown, so the stock is really added and only the
  // news of it is lost, once for each SKU.
  const loseFirst = async <Answer>(productSkuId: string, request: Promise<Answer>) => {
    const answer = await request;
    if (!answered.has(productSkuId)) {
      answered.add(productSkuId);
      throw new Error('Main / Host request timed out.');
    }
    return answer;
  };
  const store = await openForm(product.id, {
    ...shop.bridge,
    inventory: {
      ...inventory,
      createOpeningStock: (input) => loseFirst(input.productSkuId, inventory.createOpeningStock(input)),
      addItems: (input) => loseFirst(input.productSkuId, inventory.addItems(input)),
    },
  });
  store.form.set('includeInitialStock', true);
  await enter(store.variants.sizes, 'L', 'XL');
  store.generateVariants();
  store.variants.variantRows().forEach((row) => store.variants.updateVariant(row.key, 'openingQuantity', 3));

  // Each attempt gets one SKU further: the first loses the answer for M, the second that for L,
  // the third that for XL, and the fourth completes.
  const attempts = [await store.save(), await store.save(), await store.save(), await store.save()];
  expect(attempts.map(Boolean)).toEqual([false, false, false, true]);
  const stocked = await inventory.getStockSummary();
  // Every SKU was sent more than once, yet has 3 pieces and not 6 or more, because the attempts
  // share a source.
  expect(stocked.map((sku) => sku.quantityOnHand)).toEqual([3, 3, 3]);
});

test('opening stock that is taken back after its answer was lost does not stay unseen', async () => {
  const { inventory } = shop.bridge;
  const createOpeningStock = vi.fn(inventory.createOpeningStock).mockImplementationOnce(async (input) => {
    await inventory.createOpeningStock(input);
    throw new Error('Main / Host request timed out.');
  });
  const store = await openForm(undefined, { ...shop.bridge, inventory: { ...inventory, createOpeningStock } });
  store.form.patch({ includeInitialStock: true, openingQuantity: 5 });
  await store.save();

  // The user gives up the opening stock without knowing that the five pieces are stored.
  // Completing the save now would hide them.
  store.form.set('includeInitialStock', false);
  expect(await store.save()).toBeUndefined();
  expect(store.feedback.error()).toContain('5 of Polo are in stock already');
  store.form.set('includeInitialStock', true);
  // Asking for the stock again is the way out. The five pieces are recognized by their source and
  // not doubled.
  expect((await store.save())?.skus.map((sku) => itemsOf(sku).length)).toEqual([5]);
});

test('a variant that was sold out and removed takes an opening quantity when it is added again', async () => {
  const product = aProduct({ variants: [{ size: 'M' }, { size: 'L' }] });
  const [medium, large = expect.unreachable()] = product.skus;
  await shop.bridge.inventory.createOpeningStock({ productSkuId: large.id, quantity: 1, unitCost: 100 });
  aSale([rowOf(itemsOf(large))]);
  await shop.bridge.products.update(product.id, { skus: [{ sizeId: medium?.sizeId }] }, product.version);
  const store = await openForm(product.id);

  store.form.set('includeInitialStock', true);
  await enter(store.variants.sizes, 'L');
  store.generateVariants();
  // The key is made from what the variant is, so the key of the removed SKU also finds the row
  // that was just generated.
  store.variants.updateVariant(variantKey(large), 'openingQuantity', 3);
  await store.save();

  expect(store.feedback.error()).toBe('');
  // The pieces are for sale under the id that the SKU had before it was removed.
  expect(await shop.bridge.pos.getAvailableProductItems(large.id)).toHaveLength(3);
});

test('a new product whose opening stock was refused keeps the barcode mode it was saved with', async () => {
  const store = await openForm();
  store.form.patch({ barcodeMode: 'PER_SKU', includeInitialStock: true, openingQuantity: 2 });
  // The trigger lets the product through and stops its stock movements, so the save fails between
  // the two.
  execute(`CREATE TEMP TRIGGER no_stock BEFORE INSERT ON inventory_stock_movements
           BEGIN SELECT RAISE(ABORT, 'The disk is full.'); END`);
  expect(await store.save()).toBeUndefined();
  // The product comes from the unfinished save here, as this form was opened for a new one.
  expect(store.storedProduct()).toMatchObject({ barcodeMode: 'PER_SKU' });

  execute('DROP TRIGGER no_stock');
  expect((await store.save())?.skus.map((sku) => itemsOf(sku).length)).toEqual([2]);
  // Nothing is unfinished any more, and a new product is not made the edited one by saving it.
  expect(store.storedProduct()).toBeNull();
});

test('a size made elsewhere meanwhile is taken, and an inactive one is refused', async () => {
  const { variants, feedback } = await openForm();
  // Both sizes are made after the form has loaded its masters, so its own list knows neither of
  // them.
  const { id } = aMaster('SIZE', 'XL');
  aMaster('SIZE', 'XS', { isActive: false });

  await enter(variants.sizes, 'xl', 'XS');

  expect(variants.sizes.chosen()).toMatchObject([{ id }]);
  expect(feedback.error()).toContain('already exists');
  // The refused name stays in the field, while the accepted one has become a chip.
  expect(variants.sizes.text()).toBe('XS');
});

test("the product's GST rate takes along the rows that had it, also those generated again", async () => {
  const product = aProduct({ gstRate: 5, variants: [{ size: 'M' }, { size: 'L', gstRate: 0 }] });
  const store = await openForm(product.id);

  // M had the product's 5 and moves to 18. L has a rate of its own, 0, and keeps it. XL is
  // generated afterwards and takes the new rate.
  store.setGstRate(18);
  await enter(store.variants.sizes, 'XL');
  store.generateVariants();
  const saved = await store.save();

  expect(Object.fromEntries(saved?.skus.map((sku) => [sku.sizeName, sku.gstRate]) ?? [])).toEqual({
    M: 18,
    L: 0,
    XL: 18,
  });
});

test('the stock of a deactivated simple product sells again as that of an active variant product', async () => {
  const product = aStockedProduct({ isActive: false, skus: [{ isActive: false }] });
  const store = await openForm(product.id);

  // The plain SKU is kept for its stock, but was stored as inactive. It has to become active with
  // the product, or its pieces could not be sold.
  store.form.patch({ productType: 'VARIANT', isActive: true });
  await enter(store.variants.sizes, 'M');
  store.generateVariants();

  expect((await store.save())?.skus).toMatchObject([{ sizeName: 'M' }, { id: product.sku.id, isActive: true }]);
});
