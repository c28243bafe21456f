/*
 * Holds the state of the product editor and carries a save through to the stored product and its
 * opening stock. Loading or resetting fills three parts that are edited separately: the checked
 * form, the chosen masters and the variant rows. A save first looks for a product that an earlier
 * attempt may have stored, then checks and builds the input, sends it, and adds the stock last.
 * When it is refused because of changes elsewhere, the present product is merged under the user's
 * own changes, and the user saves again. What a half-finished save has reached is kept in a signal
 * that the next attempt continues from.
 */
import { computed, inject, Injectable, signal } from '@angular/core';
import type { Master } from '#common/catalogue/master';
import type { Product, ProductInput, ProductSku, SkuInput, SkuPricing } from '#common/catalogue/product';
import { followingPricesWithMrp, type LinkedPrice } from '#common/catalogue/two-way-pricing';
import { roundMoney } from '#common/money';
import { optionalText } from '#common/plain-values';
import { InventoryClient } from '#screens/shared/clients/inventory-client';
import { MasterClient } from '#screens/shared/clients/master-client';
import { ProductClient } from '#screens/shared/clients/product-client';
import { sameName } from '#screens/shared/format/names';
import { Busy } from '#screens/shared/state/busy';
import { Feedback } from '#screens/shared/state/feedback';
import { isChanged, withChanges, withoutSent } from '#screens/shared/state/changes';
import { presentAfterConflict } from '#screens/shared/state/record-conflict';
import { refuseUnwantedStock } from '#screens/shared/stock/unwanted-stock';
import { CheckedForm } from '../shared/checked-form';
import { defaultPricing, fieldsOfProduct, NEW_PRODUCT_FIELDS, PRODUCT_CHECKS } from './product-fields';
import { VariantEditor } from './variant-editor';
import { roundedPricing, skuInputOf } from './variant-row';

/** A save whose product went through while some of its opening stock was refused. Saving again finishes it. */
interface UnfinishedSave {
  product: Product;
  /** Names the opening stock of every attempt, so that the core adds it once. */
  sourceId: string;
}

interface ChosenMasters {
  category: Master | null;
  brand: Master | null;
  unit: Master | null;
}

/** A product as it is stored now. */
interface PresentProduct {
  product: Product;
  masters: ChosenMasters;
  /**
   * Only SKUs with pieces still available, so a sold-out one is not among them.
   */
  stockedSkuIds: ReadonlySet<string>;
}

const NO_MASTERS: ChosenMasters = { category: null, brand: null, unit: null };

@Injectable()
export class ProductFormStore {
  private readonly masters = inject(MasterClient);
  private readonly products = inject(ProductClient);
  private readonly inventory = inject(InventoryClient);
  private readonly unfinished = signal<UnfinishedSave | null>(null);

  /** The last save went through, and nothing has been begun since. */
  private saved = false;
  /**
   * What the chosen masters are compared and merged with. It is partial because markSent keeps
   * only what withoutSent leaves of it.
   */
  private openedMasters: Partial<ChosenMasters> = NO_MASTERS;

  readonly feedback = new Feedback();
  readonly saving = new Busy();
  /**
   * Its newId identifies a new product over repeated attempts to create it.
   */
  readonly form = new CheckedForm(NEW_PRODUCT_FIELDS, PRODUCT_CHECKS);
  readonly variants = new VariantEditor(this.feedback);
  /** The product being edited. */
  readonly product = signal<Product | null>(null);
  /** What a save updates. It fixes the barcode mode, also for a new product whose opening stock was refused. */
  readonly storedProduct = computed(() => this.unfinished()?.product ?? this.product());
  readonly selectedCategory = signal<Master | null>(null);
  readonly selectedBrand = signal<Master | null>(null);
  readonly selectedUnit = signal<Master | null>(null);
  readonly hasStock = signal(false);
  readonly isVariant = computed(() => this.form.values().productType === 'VARIANT');

  /** Answers whether there is such a product. */
  async load(id: string): Promise<boolean> {
    // Everything is read before anything is set, so an unknown id leaves the editor as it was.
    const found = await this.read(id);
    if (!found) {
      return false;
    }
    const { product, masters, stockedSkuIds } = found;
    this.product.set(product);
    this.hasStock.set(stockedSkuIds.size > 0);
    this.openMasters(masters);
    // Whether there is stock decides if the price of a simple product may still follow its cost.
    this.form.reset(fieldsOfProduct(product, this.hasStock()));
    this.variants.load(product.skus, stockedSkuIds);
    return true;
  }

  isUnsaved(): boolean {
    const hasChangedMasters = isChanged(this.openedMasters, this.chosenMasters());
    // A save does not reset the editors, so they may still differ from what was opened. The flag
    // settles it until resetForm clears it.
    return !this.saved && (hasChangedMasters || this.form.isChanged() || this.variants.isChanged());
  }

  resetForm(): void {
    this.saved = false;
    this.openMasters(NO_MASTERS);
    this.form.reset(NEW_PRODUCT_FIELDS);
    this.variants.load([]);
    this.feedback.clear();
  }

  /**
   * Another unit does not turn the product back into a simple one.
   */
  setUnit(unit: Master | null): void {
    this.selectedUnit.set(unit);
    if (sameName(unit?.name, 'size')) {
      this.form.patch({ productType: 'VARIANT' });
    }
  }

  /** The till bills a variant's own rate, so the rows that followed the product's rate go on following it. */
  setGstRate(gstRate: number): void {
    // This has to come first, as it needs the rate that the form still holds. From 5 to 18, rows
    // at 5 move and a row at 0 stays.
    this.variants.replaceGstRate(this.form.values().gstRate, gstRate);
    this.form.set('gstRate', gstRate);
  }

  typePrice(price: LinkedPrice | 'mrp', value: number | null): void {
    // The typed value must be in the form before the others are worked out from it. It is kept as
    // typed, so an emptied field stays null while the calculation takes it as 0.
    this.form.set(price, value);
    if (price !== 'mrp') {
      this.form.patch(followingPricesWithMrp(defaultPricing(this.form.values()), price));
    }
    // The rows get the prices after the calculation: a cost of 100 at 40 percent reaches them
    // together with its 149. A typed MRP moves no other field, but goes to the rows as well.
    this.variants.followDefaultPricing(defaultPricing(this.form.values()));
  }

  generateVariants(): void {
    this.variants.generateVariants(defaultPricing(this.form.values()));
  }

  /** Answers the saved product, or nothing when the save was refused or is already running. */
  save(): Promise<Product | undefined> {
    return this.saving.run(async () => {
      this.feedback.clear();
      try {
        // The input is built from the form and the rows, so a product that is stored already has
        // to be merged into them before that.
        await this.takeInRepeated();
        // Without the await, a rejected request would leave the try block unhandled.
        return await this.persist(this.checkedInput());
      } catch (failure) {
        // The merged product is only shown, not sent, so the user sees what others changed before
        // saving again.
        await this.showPresent(failure);
        this.feedback.fail(failure, 'Unable to save product.');
        return undefined;
      }
    });
  }

  private chosenMasters(): ChosenMasters {
    return { category: this.selectedCategory(), brand: this.selectedBrand(), unit: this.selectedUnit() };
  }

  /**
   * After a load both are the same. After a conflict the base is what is stored, while the choice
   * may keep what the user picked.
   */
  private openMasters(opened: ChosenMasters, chosen = opened): void {
    this.openedMasters = opened;
    this.selectedCategory.set(chosen.category);
    this.selectedBrand.set(chosen.brand);
    this.selectedUnit.set(chosen.unit);
  }

  /**
   * Called before the request goes out, as its answer can get lost after the values were stored.
   * From then on the opened values are no longer a sure base for comparing.
   */
  private markSent(): void {
    this.form.markSent();
    this.variants.markSent();
    this.openedMasters = withoutSent(this.openedMasters, this.chosenMasters());
  }

  private async read(id: string): Promise<PresentProduct | null> {
    const product = await this.products.getById(id);
    if (!product) {
      return null;
    }
    // The four reads do not depend on each other and run together. A product without a brand just
    // passes null through.
    const [category, brand, unit, batches] = await Promise.all([
      this.masters.getById(product.categoryId),
      product.brandId ? this.masters.getById(product.brandId) : null,
      this.masters.getById(product.unitId),
      this.inventory.getStockBatches(id),
    ]);
    // A batch that is sold out does not make its SKU count as stocked.
    const stocked = batches.filter((batch) => batch.availableQuantity > 0);
    const stockedSkuIds = new Set(stocked.map((batch) => batch.productSkuId));
    return { product, masters: { category, brand, unit }, stockedSkuIds };
  }

  /** After a save that was refused because someone else had changed the product. */
  private async showPresent(failure: unknown): Promise<void> {
    const stored = this.storedProduct();
    // Without a stored product there is nothing to read again, so a failed first creation leaves
    // the form as it is.
    const present = stored && (await presentAfterConflict(failure, () => this.read(stored.id)));
    if (present) {
      this.takeIn(present);
    }
  }

  /** A new product is stored already when the answer to the first save was lost, and others may have added to it since. */
  private async takeInRepeated(): Promise<void> {
    // On a first attempt this finds nothing, and the save goes on as a plain creation.
    const repeated = this.storedProduct() ? null : await this.read(this.form.newId);
    if (repeated) {
      this.takeIn(repeated);
    }
  }

  /** Shows the product as it is now, with only what the user changed in it. */
  private takeIn({ product, masters, stockedSkuIds }: PresentProduct): void {
    // The merged choice is worked out before openMasters runs, so it still sees the old base and
    // the old choice.
    this.openMasters(masters, withChanges(masters, this.openedMasters, this.chosenMasters()));
    // Noted before the form changes, since the rows made here carry this rate. If the product went
    // from 5 to 18 elsewhere, a new XL row at 5 must follow.
    const { gstRate } = this.form.values();
    this.form.rebase(fieldsOfProduct(product, stockedSkuIds.size > 0));
    const { gstRate: presentRate } = this.form.values();
    // The rows are merged first, and those still at the former rate of the form are then moved to
    // the present one.
    this.variants.rebase(product, stockedSkuIds, presentRate);
    this.variants.followGstRate(gstRate, presentRate);
    // A new product stays null here, so its variants still count as new and go on taking the
    // default prices.
    this.product.update((edited) => edited && product);
    // Keeps the source of the stock already sent, but takes the present version, which the next
    // update has to name.
    this.unfinished.update((save) => save && { ...save, product });
  }

  private checkedInput(): ProductInput {
    const [category, unit] = [this.selectedCategory(), this.selectedUnit()];
    // The first check that fails decides the message, and nothing has been sent by then.
    if (!this.form.validate()) {
      throw new Error('Please correct the highlighted fields.');
    }
    if (!category) {
      throw new Error('Category is required.');
    }
    if (!unit) {
      throw new Error('Unit is required.');
    }
    if (this.isVariant() && this.variants.variantRows().length === 0) {
      throw new Error('Generate at least one variant.');
    }
    // The form checks only its own margin, so those of the rows are checked here.
    if (this.isVariant() && this.variants.variantRows().some(({ marginPercent }) => marginPercent < 0)) {
      throw new Error('The selling price of a variant is below its purchase price.');
    }
    // With stored prices of 25 and 250, a default of 300 would end up on no SKU. Once a new row
    // has taken it, the save may go on.
    if (this.isVariant() && this.losesDefaultPrices()) {
      throw new Error('Default Pricing reaches new variants only. Change stored ones in the table below.');
    }
    if (this.openingQuantities().some((quantity) => quantity > 0 && !Number.isInteger(quantity))) {
      throw new Error('Opening quantity must be a whole number.');
    }
    return this.productInput(category, unit);
  }

  /** Stored variants keep their prices, so those typed for all of them would be stored nowhere. */
  private losesDefaultPrices(): boolean {
    const { purchasePrice, sellingPrice, mrp } = this.form.values();
    const hasThem = (prices: SkuPricing) => !isChanged(prices, { purchasePrice, sellingPrice, mrp });
    const rows = this.variants.variantRows();
    // The stored SKUs are looked at besides the rows, because the fields open with the first SKU's
    // prices. Changing that row from 200 to 249 leaves the untouched default at 200, which is no
    // loss.
    return !this.product()?.skus.some(hasThem) && !rows.some((row) => row.ownPricing || hasThem(row));
  }

  /**
   * Chips can remain chosen while the product is simple, so the flags for models, colors and sizes
   * count them only for one with variants.
   */
  private productInput(category: Master, unit: Master): ProductInput {
    const fields = this.form.values();
    const { models, colors, sizes } = this.variants;
    return {
      productName: fields.productName.trim(),
      productType: fields.productType,
      categoryId: category.id,
      brandId: this.selectedBrand()?.id ?? null,
      unitId: unit.id,
      description: optionalText(fields.description),
      hsnCode: optionalText(fields.hsnCode.toUpperCase()),
      gstRate: roundMoney(fields.gstRate),
      gstMode: fields.gstMode,
      barcodeMode: this.storedProduct()?.barcodeMode ?? fields.barcodeMode,
      isReturnable: fields.isReturnable,
      isActive: fields.isActive,
      hasModelVariants: this.isVariant() && models.chosen().length > 0,
      hasColorVariants: this.isVariant() && colors.chosen().length > 0,
      hasSizeVariants: this.isVariant() && sizes.chosen().length > 0,
      skus: this.skuInputs(),
    };
  }

  /**
   * A simple product sends exactly one SKU, which is active just when the product is. For variants
   * each row makes one, in the order they were made.
   */
  private skuInputs(): SkuInput[] {
    const fields = this.form.values();
    return this.isVariant()
      ? this.variants.variantRows().map(skuInputOf)
      : [{ ...roundedPricing(defaultPricing(fields)), displayOrder: 0, isActive: fields.isActive }];
  }

  /** In the order of the SKUs that are sent. */
  private openingQuantities(): number[] {
    const { includeInitialStock, openingQuantity } = this.form.values();
    // Without opening stock the list is empty, and its readers take a missing position as 0.
    if (!includeInitialStock) {
      return [];
    }
    return this.isVariant() ? this.variants.variantRows().map((row) => row.openingQuantity) : [openingQuantity ?? 0];
  }

  private async persist(input: ProductInput): Promise<Product> {
    // Read before the first request, so that typing during the save does not change what is
    // stocked.
    const quantities = this.openingQuantities();
    const stored = this.storedProduct();
    this.markSent();
    // An update names the version it started from, which lets a change made elsewhere be noticed.
    // A creation names the newId, so repeating it does not make a second product.
    const product = await (stored
      ? this.products.update(stored.id, input, stored.version)
      : this.products.create({ ...input, newId: this.form.newId }));
    const earlier = this.unfinished();
    // The order of the parts matters: an earlier attempt's sourceId replaces the fresh one, and
    // the product just stored replaces the earlier one.
    const save = { sourceId: crypto.randomUUID(), ...earlier, product };
    // Set before any stock is sent, so that a failure below leaves the product and the source for
    // the next attempt.
    this.unfinished.set(save);
    if (earlier) {
      // A quantity of 0 or none leaves the SKU out. If 5 pieces were added by an attempt whose
      // answer was lost and are no longer asked for, the next line refuses the save rather than
      // leave them unnoticed.
      const wanted = product.skus.filter((_sku, position) => quantities[position]).map(({ id }) => id);
      refuseUnwantedStock(await this.inventory.getStockBatches(product.id), save.sourceId, wanted);
    }
    await this.applyOpeningStock(save, quantities);
    // Reached only when all the stock was accepted.
    this.unfinished.set(null);
    this.saved = true;
    return product;
  }

  private async applyOpeningStock(save: UnfinishedSave, quantities: readonly number[]): Promise<void> {
    // One after the other, so a refusal stops here and the next save repeats the list. SKUs
    // already done are sent again under the same source and are not added twice.
    for (const [position, sku] of save.product.skus.entries()) {
      // The SKUs come back in the order they were sent. A plain SKU kept for its stock follows
      // after the variants, so it has no quantity and gets 0.
      const quantity = quantities[position] ?? 0;
      if (quantity > 0) {
        await this.addStock(sku, quantity, save);
      }
    }
  }

  private async addStock(sku: ProductSku, quantity: number, { product, sourceId }: UnfinishedSave): Promise<void> {
    // The stored prices are used, not those in the form, which may have been edited since.
    const { id: productSkuId, purchasePrice, sellingPrice } = sku;
    const notes = `Opening stock set while saving ${product.productName}`;
    if (await this.isRevivedWithMovements(sku)) {
      await this.inventory.addItems({ productSkuId, quantity, purchasePrice, sellingPrice, reason: notes, sourceId });
    } else {
      await this.inventory.createOpeningStock({ productSkuId, quantity, unitCost: purchasePrice, notes, sourceId });
    }
  }

  /** A removed variant is new in this form, but comes back as the SKU that it was, and that takes no opening stock. */
  private async isRevivedWithMovements({ id }: ProductSku): Promise<boolean> {
    // Compared with the product as it was opened, so a variant added here still counts as added on
    // a later attempt. A new product has no removed SKUs, hence false.
    const isAdded = this.product()?.skus.every((loaded) => loaded.id !== id) ?? false;
    // A SKU whose stock was added by an attempt with a lost answer can have movements too. It then
    // goes through addItems, and the shared source keeps the pieces from being added twice.
    return isAdded && (await this.inventory.getMovements(id)).length > 0;
  }
}
